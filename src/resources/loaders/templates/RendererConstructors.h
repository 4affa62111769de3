#pragma once

#include <vector>

#include "resources/loaders/templates/IEngineObjectConstructor.h"
#include "runtime/core/Object.h"
#include "runtime/math/Shapes.h"

namespace runtime {
class Material;
}

namespace LightQz {

/// Base of the renderer constructors, which the template loader fills from a renderer record.
class IRendererConstructor : public IEngineObjectConstructor {
public:
    /// Resolves the material of a UI template. It fails for a renderer without a mesh, since templates cannot refer to
    /// mesh resources.
    bool LoadRelativeResource(const RelatedResources& resources) override;
    void Destroy() override;

    runtime::Ref<runtime::Mesh> mesh;
    runtime::Ref<runtime::Material> mat;
    int32_t matId = -1;  // The resource id of the material. Only UI templates store it.
};

/// Adds a mesh filter and a mesh renderer.
class MeshRendererConstructor final : public IRendererConstructor {
public:
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
    void SetDataToInstantiate(const InstantiatedObjects& instance) override;
    eSNOComponent SnoCompType() const override { return eSNOComponent::eMeshRenderer; }
    void FillOption(const OptionTarget& target) const override;

private:
    /// The master copy of a UI is built before its material is loaded, so each instance gets mesh and material instead.
    bool DelaySetResource() const { return matId != -1; }
};

/// Adds a skinned renderer and binds it to bones of the template's skeleton.
class SkinMeshRendererConstructor final : public IRendererConstructor {
public:
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
    eSNOComponent SnoCompType() const override { return eSNOComponent::eSkinMeshRenderer; }
    void FillOption(const OptionTarget& target) const override;

    std::vector<int32_t> vBoneIndex;  // The skeleton's bone for each bone of the mesh.
    int32_t iRootBoneIndex = 0;       // An index into that list.
    runtime::Bounds LocalBound;
};

/// Adds a sprite renderer without a sprite. Of the stored material it uses only the shader.
class SpriteRendererConstructor final : public IRendererConstructor {
public:
    runtime::Object* Instantiate(runtime::Node& node, eCullLayerDefine layer,
                                 const InstantiatedObjects& master) override;
    void Destroy() override;
    // The option component must know the renderer to hide and to tint the sprite.
    eSNOComponent SnoCompType() const override { return eSNOComponent::eMeshRenderer; }
    void FillOption(const OptionTarget& target) const override;

private:
    runtime::Ref<runtime::Material> m_ownMaterial;  // All instances share it.
    static inline runtime::Ref<runtime::Material> s_matDefault;
};

}  // namespace LightQz
