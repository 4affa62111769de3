#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "kernel/data/ShaderTypes.h"
#include "kernel/pool/PoolBase.h"
#include "runtime/core/Value.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Animator;
class ClipPlayer;
class Collider2D;
class Material;
class Mesh;
class Node;
class ParticleSystem;
class Renderer;
class Shader;
class Texture;
}  // namespace runtime

namespace LightQz {

class CustomAnimationController;
class ECCollider;
class SceneNodeOption;
class SCENENODEOPTIONS;

/// Holds a record. An option component shares the records of the option components nested in its tree, and either may
/// be destroyed first, so the last holder returns the record to the pool. Never pass one to `PoolManager::Delete`.
using OptionRecord = std::shared_ptr<SCENENODEOPTIONS>;

/// What `SceneNodeOption` caches of one node, and the operations on that node. An operation does nothing where the
/// renderer, material or property that it needs is missing.
class SCENENODEOPTIONS final : public PoolObject {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eSceneNodeOpS;

    SCENENODEOPTIONS();
    ~SCENENODEOPTIONS() override;

    /// Takes a record from the pool and calls `SetInitData`.
    static OptionRecord New(SceneNodeOption* parent, std::string_view name);
    void SetInitData(SceneNodeOption* parent, std::string_view name);
    /// The component that created the record.
    SceneNodeOption* Parent() const;

    /// The name, the queue and the debug boxes keep the values of their previous use.
    void Initialize() override;
    /// Destroys the material unless it is shared.
    void Destroy() override;
    /// Copies only `_ROVMask`.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Remembers the shader, queue and colour of `_mtrl` as those to restore. Whoever fills the record calls it.
    void RememberMaterial();

    /// Calls `visit` with this record and then with each of its siblings.
    template <class Visit>
    void WithSiblings(Visit&& visit) {
        visit(*this);
        for (const OptionRecord& sibling : _brother) {
            visit(*sibling);
        }
    }

    // Operations on this record and its siblings.
    /// Remembers the current shader and queue for `ReSetShader`, in place of any remembered earlier.
    void SetShader(runtime::Shader* sha);
    void ReSetShader();
    void SetColor(runtime::Vec4 vec);
    /// Keeps the alpha, and leaves materials with "_EffectSymbol" alone.
    void SetColorV3(float x, float y, float z);
    void ReSetMainColor();
    /// Below 1, it also switches to the shader's transparent twin, which is not undone at 1.
    void SetAlphaWithShader(float alpha);
    void SetFlashLevel(float level);
    /// False, and nothing is set on the siblings either, when this record has no material.
    bool SetTexture(int32_t propertyId, runtime::Texture* texture);
    /// Returns the removed texture. The siblings lose theirs only when this record has no material.
    runtime::Texture* RemoveTexture(int32_t propertyId);

    // Operations on this record alone.
    void ChangeToRTShader();
    void SetXRayColor(runtime::Vec4 /*vec*/) {}
    /// The renderer gets its own copy of the material, and the previous one is destroyed unless it is shared.
    void SetMaterial(runtime::Material* material);
    /// A float, a packed Vec4 or a packed Mat4; none for the other types.
    runtime::Value _GetConst(std::string_view propertyName, eShaderDataType type) const;
    /// Arrays are packed as `std::vector<float>` or `std::vector<Vec4>`, and another value for them is ignored. For the
    /// other types, a value of the wrong kind throws ArgumentError.
    void SetConst(std::string_view propertyName, const runtime::Value& value, eShaderDataType type);
    void SetMaterialFloat(std::string_view propertyName, float value);
    void SetMaterialVector(std::string_view propertyName, runtime::Vec4 vec);
    void SetOpenShadow(runtime::Vec4 direction);
    void SetCloseShadow();
    void SetMesh(runtime::Mesh* mesh);
    void SetVisibleBoundMinMax(runtime::Vec3 vmin, runtime::Vec3 vmax);
    void UpdateSpeed(float speed);
    void ReplayCusAnim();

    std::string _name;
    std::vector<OptionRecord> _brother;  // the records of later nodes with the same name
    uint32_t _ROVMask = 0;               // That of the root record decides for the whole object.

    runtime::Ref<runtime::Renderer> _render;
    runtime::Ref<runtime::Material> _mtrl;  // the renderer's own material, unless `_bSharedMat` is set
    bool _bSharedMat = false;
    runtime::Ref<runtime::Mesh> _sharemesh;

    // What the `ReSet` operations restore. A queue of 0 means none.
    runtime::Ref<runtime::Shader> _lastshader;
    int32_t _lastQueue = 0;
    runtime::Vec4 _originColor;

    runtime::Ref<runtime::ParticleSystem> _particle;
    runtime::Ref<runtime::ClipPlayer> _ani;
    runtime::Ref<runtime::Animator> _ator;  // cached in development mode only
    runtime::Ref<CustomAnimationController> _cusAtor;

    std::unique_ptr<ECCollider> _collider;  // the pick volume
    runtime::Ref<runtime::Collider2D> _collider2D;

    // The debug boxes that the object system shows.
    runtime::Ref<runtime::Node> _visibleBoundObject;
    runtime::Ref<runtime::Node> _physicalBoundObject;

private:
    /// Replaces a shared material with a copy, so that a change does not affect other objects.
    void TakeOwnMaterial();
    void SetOwnShader(runtime::Shader* sha);
    bool HasProperty(int32_t propertyId) const;
    bool HasShadowPass() const;
    void DropReferences();

    runtime::Ref<SceneNodeOption> _parent;
};

/// The pool of the records. The object registry registers it with the pool manager.
class SCENENODEOPTIONSPool final : public PoolBase {
public:
    explicit SCENENODEOPTIONSPool(std::optional<std::string> name = std::nullopt);

    /// Releases what the record holds, so that idle records keep no assets loaded.
    void Delete(PoolObject* obj) override;

private:
    std::unique_ptr<PoolObject> _Create() override;
};

}  // namespace LightQz
