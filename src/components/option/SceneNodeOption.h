#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "components/option/SCENENODEOPTIONS.h"
#include "kernel/core/RuvoBehaviour.h"
#include "kernel/data/WorldType.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

class ColliderShapeParamsBase;
class MeshEx;

/// The values of `RuvoBehaviour::GetTrueType` for the engine's own behaviours.
enum class eInnerBehaviour : int32_t { eSceneNodeOption = 33, eSceneNodeOption2D = 34 };

/// Sits on the root node of every shown object and caches the object's renderers, materials and animations in records.
/// Its owner then changes the look of the whole object, or of the nodes of one name, without searching the tree.
///
/// The owner calls `CatchComponent` or fills the records itself, and then calls `Optimize`. Most operations do nothing
/// unless the root record has a renderer. A component that was added before the engine started has no root record.
class SceneNodeOption : public RuvoBehaviour {
public:
    /// No name, or `_rootName`, addresses the root record. Any other name addresses the child record of that name with
    /// its siblings; an unknown name makes the operation do nothing.
    using NodeName = std::optional<std::string_view>;

    SceneNodeOption() { m_typeValue = static_cast<int>(eInnerBehaviour::eSceneNodeOption); }
    void Init();

    int GetTrueType() const override { return static_cast<int>(eInnerBehaviour::eSceneNodeOption); }
    /// Copies the settings, and makes empty child records with the same names and masks.
    void CloneTo(RuvoBehaviour* other) const override;
    void Update() override;

    /// False while the object is part of another one.
    virtual bool IsRoot() const { return _bRoot; }
    virtual void SetIsRoot(bool value) { _bRoot = value; }

    // Caching.
    /// Caches the node and everything below it. The records of nested option components are shared, not cached again.
    virtual void CatchComponent(runtime::Node& node, bool bRoot);
    /// Creates a record: a child record for a new name, a sibling for a known one.
    SCENENODEOPTIONS* CheckChild(std::string_view name);
    /// Files an existing record in the same way, without counting it in `_childCount`.
    void CheckChildWithOption(std::string_view name, const OptionRecord& record);
    SCENENODEOPTIONS* GetChildByName(std::string_view name) const;
    /// Dropping the result returns the record to the pool. `_childCount` stays as it is.
    OptionRecord RemoveChildByName(std::string_view name);
    /// Gives the root record the first renderer, particle system and animations of the children where it has none, and
    /// removes the child records that are then empty.
    void Optimize();
    /// Moves the first child's animation to the root record. False when there is none.
    bool OptimizeAnim();
    bool _CheckRenderer() const { return RootRenderer() != nullptr; }
    runtime::Renderer* GetRenderer(NodeName name) const;

    // Visibility, which is applied by enabling and disabling the renderers.
    bool visible() const { return _bVisible; }
    bool GetVisible() const { return _bVisible; }
    void Setvisible(bool value);
    /// Sets the render-object mask, which takes effect at the next `OnVisibleChange`.
    void SetROV(uint32_t mask);
    /// Applies the visible flag, the mask and the shadow flags, also to the objects in `_nextOri`.
    void OnVisibleChange();
    void DirtyVisible() { OnVisibleChange(); }
    /// Shows and hides the renderer together with the object that it belongs to, if there is one. For the renderers
    /// that trails, bolts, beams and chains create after the tree was cached; no other operation reaches those.
    static void AddEffectRenderer(runtime::Renderer& renderer);
    /// The next update applies `_fUpdateScale`.
    void DirtyAnimation() { _bAnimtionChange = true; }
    void DirtyPostEffect() { _bPostChange = true; }
    void DirtyExtra() { _bExtraChange = true; }
    void DirtyAll();

    // Shaders and materials.
    /// Here only a missing name addresses the root record.
    void SetShader(runtime::Shader* sha, NodeName name);
    runtime::Shader* GetShader(NodeName name) const;
    void SetAllShader(runtime::Shader* sha);
    /// Undoes the last replacement of each shader, and the switch to transparent twins.
    void ReSetAllShader();
    void SetMaterial(NodeName name, runtime::Material* material);

    // Colours and textures. Slots 0 to 3 are those of `RenderConfig::TextureID2ID`.
    void SetColor(NodeName name, runtime::Vec4 vec);
    void SetColorV3(float x, float y, float z, NodeName name);
    void SetAllColor(runtime::Vec4 vec);
    void ReSetMainColor();
    void SetAlphaWithShader(float alpha);
    void SetFlashLevel(float level);
    void SetGray(bool gray) { _bGray = gray; }
    /// A name that does not address the root record sets the texture on all child records.
    virtual void SetTexture(int32_t slot, runtime::Texture* texture, NodeName name);
    void SetAllTexture(int32_t slot, runtime::Texture* texture);
    runtime::Texture* RemoveTexture(NodeName name, int32_t propertyId);

    // Material constants.
    runtime::Value _GetConst(NodeName name, std::string_view propertyName, eShaderDataType type) const;
    runtime::Value GetConstVary(NodeName name, std::string_view propertyName, eShaderDataType type) const {
        return _GetConst(name, propertyName, type);
    }
    void _SetConst(std::string_view propertyName, const runtime::Value& value, eShaderDataType type, NodeName name);
    /// Does not reach the siblings.
    void SetMatPropertyVec(NodeName nodeName, std::string_view propertyName, runtime::Vec4 vec);
    /// Sets the vector whether or not the shader has the property.
    void SetVector(std::string_view propertyName, runtime::Vec4 vec, NodeName name);
    void SetAllFloat(std::string_view propertyName, float value);

    // Shadows and draw order.
    void SetOpenShadow(runtime::Vec4 direction);
    void SetCloseShadow();
    virtual void SetSortingOrder(int32_t order);
    // While `GlobalConfig::s_RenderOrder` is 1, these move an opaque root material ahead of the other opaque ones.
    void SetSceneModelRenderOrder() { MoveOpaqueQueueTo(1998); }
    void SetMVPRenderOrder() { MoveOpaqueQueueTo(1999); }

    // Meshes and bounds.
    void _SetMesh(NodeName name, runtime::Mesh* mesh);
    void SetSharePrimitive(const MeshEx* meshObject, NodeName name);
    runtime::Mesh* GetSharePrimitive() const;
    /// Appends the meshes of that name. The root record matches only when the name equals `_rootName`.
    void GetSharePrimitives(NodeName name, std::vector<runtime::Mesh*>& meshes) const;
    /// 0 when the root record has no mesh.
    int32_t GetVertexNum() const;
    /// An estimate from the vertex counts.
    int32_t GetTriangleNum() const;
    void SetVisibleBoundMinMax(NodeName name, runtime::Vec3 vmin, runtime::Vec3 vmax);
    void UpdateVisibleBoundFromExtremes(float ix, float iy, float iz, float ax, float ay, float az, NodeName name);
    void UpdateVisibleBoundSphere(NodeName name, float cx, float cy, float cz, float radius);
    /// The bounds of the root mesh, whatever the name.
    runtime::Bounds GetVisibleBound(NodeName name) const;
    runtime::Bounds GetVisibleWorldBound() const;

    // The pick volume.
    /// The volume is a sphere in the ball game and a box in all others.
    void SetPhysicalBoundMinMax(runtime::Vec3 vmin, runtime::Vec3 vmax);
    /// Keeps the volume while `_bNeedCollider` is set.
    void RemovePhysicalBound();
    /// The bounds of the node's runtime collider, for debug boxes. Adds a box collider when there is none.
    runtime::Bounds GetPhysicalBound();

    // Animation.
    void ResetAnimation();
    /// Only in development mode.
    void ResetAnimator();
    void ReplayCustom();
    void PlayParticleSystem();
    void SetCombinedEffectSpeed(float speed);

    // The 2D variant overrides these two.
    virtual void UseSortingGroup(bool /*bUse*/) {}
    virtual void SetCollider(const ColliderShapeParamsBase* /*params*/) {}
    // Owners call these, but they have no effect on an object.
    void SetAllXRayColor(runtime::Vec4 /*vec*/) {}
    void ChangeToRTShader() {}
    void _RealUpdateAnimaiton() {}

    static void Describe(runtime::TypeInfo<SceneNodeOption>& type);

    // The cached tree.
    OptionRecord _op;                                       // the root record
    runtime::OrderedMap<std::string, OptionRecord> _child;  // the record of the first node of each name
    int32_t _childCount = 0;                                // how many of those this component created
    /// None when the root node has a renderer, else empty or the name of the child whose renderer the root record took.
    std::optional<std::string> _rootName = "";
    bool _bPureNode = true;  // The root record has no renderer.
    bool _bHasAnyAnimation = true;
    int32_t _MeshNums = 0;
    runtime::Ref<CustomAnimationController> _ctrl;
    std::vector<runtime::Ref<SceneNodeOption>> _next;     // of the UI children that the object system attached
    std::vector<runtime::Ref<SceneNodeOption>> _nextOri;  // of the objects that the template hung into this one

    // The nodes without a renderer, an animation or a 2D collider. Merged equipment meshes bind to them.
    bool m_bCacheTransform = false;
    std::vector<std::string> m_lisBoneName;
    std::vector<runtime::Ref<runtime::Transform>> m_lisBone;

    // Settings that this component applies.
    bool _bVisible = true;
    bool _bCreateShadow = false;
    bool _bAccpteShadow = false;
    bool _bNeedCollider = false;
    bool _bNeedReCreateAnimator = false;  // Animations restart when the object becomes visible.
    float _fUpdateScale = 1;

    // Settings that it stores for its owner.
    uint32_t _iEngineObjectHandle = 0;
    eWorldType _eWorldType{};
    bool _bDistortion = false;
    bool _bGray = false;
    bool _bOutline = false;
    bool _bChildOrderImportant = false;
    bool _bImportRenderObject = false;
    bool _bImportAnimator = false;
    bool _bNeedCull = true;
    bool _bKeepDepth = false;
    std::shared_ptr<std::unordered_map<std::string, int32_t>> _mapNeedBone;  // shared with copies
    runtime::Value extra, extra1, extra2;

protected:
    void OnNodeDestroyed() override;

private:
    struct NodeComponents;

    void CacheBone(runtime::Node& node);
    void AdoptRecords(SceneNodeOption& nested);
    void FillRecord(SCENENODEOPTIONS& record, const NodeComponents& found, bool bRoot);
    /// Moves the member from the first child record that has it. False when none has.
    template <class T>
    bool MoveToRoot(runtime::Ref<T> SCENENODEOPTIONS::*member);
    void RemoveEmptyChildren();

    runtime::Renderer* RootRenderer() const;
    bool IsRootName(NodeName name) const { return !name || name == _rootName; }
    SCENENODEOPTIONS* Addressed(NodeName name) const;
    /// The same, but null unless the root record has a renderer.
    SCENENODEOPTIONS* AddressedIfRendered(NodeName name) const;
    /// Visits the root record and the child records, for operations that reach the siblings themselves.
    template <class Visit>
    void ForEachName(Visit visit) const;
    /// Visits the root record, the child records and their siblings.
    template <class Visit>
    void ForEachRecord(Visit visit) const;
    /// Visits those of them that have a renderer, provided that the root record has one.
    template <class Visit>
    void ForEachRendered(Visit visit) const;

    void _OnVisibleChange(runtime::Renderer* renderer) const;
    void MoveOpaqueQueueTo(int32_t queue);
    int32_t ChildVertexCount() const;

    std::vector<runtime::Ref<runtime::Renderer>> m_effectRenderers;
    bool _bRoot = true;
    bool _bAnimtionChange = false;
    bool _bPostChange = false;
    bool _bExtraChange = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::SceneNodeOption>();
