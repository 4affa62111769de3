/*
 * Adds mesh, skinned and sprite renderers to nodes and enters them in the option component's data.
 * `LoadRelativeResource` looks up a material that is known only by its id, `Instantiate` adds the
 * components, and `FillOption` fetches them from the node again, so it needs a node that already
 * has them. A mesh renderer with a material id stays empty in `Instantiate` and gets its content
 * through `SetDataToInstantiate`.
 */
#include "resources/loaders/templates/RendererConstructors.h"

#include <utility>

#include "components/option/SceneNodeOption.h"
#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "kernel/core/LDebug.h"
#include "resources/core/Resource.h"
#include "resources/loaders/RelatedResources.h"
#include "resources/loaders/templates/InstantiatedObjects.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {
namespace {

// Only mesh and skinned renderers pass through here, so sprites do not count towards `_MeshNums`.
void StoreMeshRenderer(const OptionTarget& target, runtime::Renderer& renderer, runtime::Mesh* mesh) {
    target.StoreRenderer(renderer);
    target.record._sharemesh = mesh;
    ++target.option._MeshNums;
}

template <class T>
T& AddRendererWithoutShadows(runtime::Node& node) {
    T& renderer = *node.Add<T>();
    renderer.castsShadows = false;
    renderer.receivesShadows = false;
    return renderer;
}

}  // namespace

bool IRendererConstructor::LoadRelativeResource(const RelatedResources& resources) {
    if (!mesh) {
        LDebug::Error("resource has unsolved mesh error");
        return false;
    }
    // A material that is already set needs no lookup, so `matId` is not consulted and a repeated
    // call ends here too.
    if (mat) {
        return true;
    }
    const std::shared_ptr<Resource> resource = resources.Find(matId);
    if (resource == nullptr) {
        LDebug::Error(matId == -1
                          ? "resource has unsolved material error"
                          : "perfab has " + std::to_string(matId) + " resource but missing in resourcerelationship");
        return false;
    }
    mat = dynamic_cast<runtime::Material*>(SharedContentOf(*resource));
    return true;
}

void IRendererConstructor::Destroy() {
    mesh = nullptr;
    mat = nullptr;
}

// Mesh renderers.

runtime::Object* MeshRendererConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                      const InstantiatedObjects& /*master*/) {
    auto* filter = node.Add<runtime::MeshFilter>();
    auto& renderer = AddRendererWithoutShadows<runtime::MeshRenderer>(node);
    if (!DelaySetResource()) {
        filter->SetSharedMesh(mesh.Get());
        renderer.SetSharedMaterial(mat.Get());
    }
    return &renderer;
}

void MeshRendererConstructor::SetDataToInstantiate(const InstantiatedObjects& instance) {
    // `Find` translates the stored id into the renderer of this very instance. Nothing happens if
    // the material was not delayed, or if the id leads to no mesh renderer.
    if (auto* renderer = DelaySetResource() ? instance.Find<runtime::MeshRenderer>(nObjectId) : nullptr) {
        renderer->SetSharedMaterial(mat.Get());
        renderer->GetNode().GetOrAdd<runtime::MeshFilter>()->SetSharedMesh(mesh.Get());
    }
}

void MeshRendererConstructor::FillOption(const OptionTarget& target) const {
    // Both components are dereferenced unchecked, so the node must carry the filter as well as the
    // renderer.
    StoreMeshRenderer(target, *target.node.Get<runtime::MeshRenderer>(),
                      target.node.Get<runtime::MeshFilter>()->SharedMesh());
}

// Skinned renderers.

runtime::Object* SkinMeshRendererConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                          const InstantiatedObjects& master) {
    auto& renderer = AddRendererWithoutShadows<runtime::SkinnedRenderer>(node);
    renderer.SetSharedMesh(mesh.Get());
    renderer.SetSharedMaterial(mat.Get());
    renderer.localBounds = LocalBound;

    using Bones = std::vector<runtime::Ref<runtime::Transform>>;
    const auto boneAt = [](const Bones& bones, int32_t index) {
        // `std::cmp_less` compares the signed index with the unsigned size by value. An index
        // outside the list gives null.
        return index >= 0 && std::cmp_less(index, bones.size()) ? bones[index] : nullptr;
    };
    if (const Bones& skeleton = master.bJointInst.vBone; !skeleton.empty()) {
        for (const int32_t index : vBoneIndex) {
            // A failed lookup still appends a null entry, which keeps the later bones at the
            // positions that the mesh expects. With `vBoneIndex` {7, 3}, the renderer's bone 0 is
            // skeleton bone 7 and its bone 1 is skeleton bone 3.
            if (!renderer.bones.emplace_back(boneAt(skeleton, index))) {
                LDebug::Error("Fail in bone searching ->(" + renderer.Name() + ")");
            }
        }
    }
    // Looks in the renderer's own list, not in the skeleton: for {7, 3} an index of 1 means
    // skeleton bone 3. It must therefore follow the loop. Without a skeleton the list is empty and
    // the root bone null.
    renderer.rootBone = boneAt(renderer.bones, iRootBoneIndex);
    return &renderer;
}

void SkinMeshRendererConstructor::FillOption(const OptionTarget& target) const {
    auto& renderer = *target.node.Get<runtime::SkinnedRenderer>();
    StoreMeshRenderer(target, renderer, renderer.SharedMesh());
}

// Sprite renderers.

runtime::Object* SpriteRendererConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                        const InstantiatedObjects& /*master*/) {
    if (mat) {
        m_ownMaterial = runtime::Make<runtime::Material>(mat->Shader());
    } else if (!s_matDefault) {
        // Built once, for the first sprite without a material, and then shared by all such
        // sprites. `ShaderManager::Inst` must exist by then.
        s_matDefault =
            runtime::Make<runtime::Material>(ShaderManager::Inst->GetShader(ShaderIds::SHADER_SPRITE_NORMAL));
    }
    auto* renderer = node.Add<runtime::SpriteRenderer>();
    renderer->SetSharedMaterial(mat ? m_ownMaterial.Get() : s_matDefault.Get());
    return renderer;
}

void SpriteRendererConstructor::FillOption(const OptionTarget& target) const {
    target.StoreRenderer(*target.node.Get<runtime::SpriteRenderer>());
}

void SpriteRendererConstructor::Destroy() {
    // This constructor made the material itself, so it destroys it explicitly, whereas the base
    // class merely drops its references. The shared default stays, since other sprites may use it.
    runtime::Destroy(m_ownMaterial.Get());
    IRendererConstructor::Destroy();
}

}  // namespace LightQz
