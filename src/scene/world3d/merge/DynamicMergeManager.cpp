/*
 * Builds a node with mesh, material and renderer for each merged piece of the map, from the merge
 * data that `Initialization` hands over. `GetResourceID` tells which texture a piece needs, and
 * the `Get...Object` methods then take that texture and the piece's index. They check the index
 * and shader, and share `CreateObject` for the common parts. Groups are filled through
 * `GroupGeometry`, either directly or, in `GetGroupObjectAsync`, as queued work.
 */
#include "scene/world3d/merge/DynamicMergeManager.h"

#include <utility>

#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/parallel/ThreadPoolSingleton.h"
#include "objects/registry/ObjectBaseInfo.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/graphics/Renderer.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/lighting/LightMapTextures.h"
#include "scene/world3d/merge/GroupGeometry.h"

namespace LightQz {

// Null until the first `Initialization`. A shared pointer is needed because `GetGroupObjectAsync`
// uses `weak_from_this`.
std::shared_ptr<DynamicMergeManager>& DynamicMergeManager::Inst() {
    static std::shared_ptr<DynamicMergeManager> current;
    return current;
}

void DynamicMergeManager::Initialization(std::shared_ptr<const MergeDataManager> data) {
    Inst() = std::make_shared<DynamicMergeManager>();
    // Missing data is replaced by a default object, so the methods can use `m_manager` without a
    // null check.
    Inst()->m_manager = data != nullptr ? std::move(data) : std::make_shared<MergeDataManager>();
}

// Returns 0 if there is no manager, no such surface, or no entry for its texture.
int32_t DynamicMergeManager::GetResourceID(const MergeObjectData& merge) {
    if (Inst() == nullptr) {
        return 0;
    }
    const MergeDataManager& data = *Inst()->m_manager;
    const MergeSurface* surface = data.FindSurface(static_cast<eMergeKind>(merge.m_mergedGroup), merge.m_dataIndex);
    if (surface == nullptr || surface->m_textureIndex >= std::ssize(data.m_textureID)) {
        return 0;
    }
    // In development the id is looked up by name; otherwise the stored id is used. Both lists are
    // read with the same index.
    return GlobalConfig::UseDevelop()
               ? ResourceSingleton::Inst->GetResourceID(data.m_textureName[surface->m_textureIndex])
               : data.m_textureID[surface->m_textureIndex];
}

// Accepts null, so the result of `ElementOrNull` can be passed straight in.
bool DynamicMergeManager::HasShader(const MergeSurface* surface) const {
    return surface != nullptr && surface->m_shaderIndex < std::ssize(m_manager->m_shaderIndecies);
}

// The surface must have passed `HasShader`, since its shader index is used here unchecked. The
// mesh is still empty when it is attached; the callers fill that same mesh afterwards.
std::unique_ptr<MergeRefrences> DynamicMergeManager::CreateObject(const MergeSurface& surface,
                                                                  runtime::Texture* texture) const {
    auto merged = std::make_unique<MergeRefrences>();
    merged->m_mesh = runtime::Make<runtime::Mesh>();
    merged->m_material = runtime::Make<runtime::Material>(
        ShaderManager::Inst->GetShader(m_manager->m_shaderIndecies[surface.m_shaderIndex]));
    merged->m_material->SetMainTexture(texture);
    merged->m_scenenode = runtime::Node::Create();
    merged->m_scenenode->Add<runtime::MeshFilter>()->SetSharedMesh(merged->m_mesh.Get());
    merged->m_renderer = merged->m_scenenode->Add<runtime::MeshRenderer>();
    merged->m_renderer->SetSharedMaterial(merged->m_material.Get());
    return merged;
}

std::unique_ptr<MergeRefrences> DynamicMergeManager::CreateGroupObject(const MergeGroupBase& group,
                                                                       GroupGeometry& geometry,
                                                                       runtime::Texture* texture) const {
    std::unique_ptr<MergeRefrences> merged = CreateObject(group, texture);
    merged->m_size = group.m_size;
    // This moves the geometry out, so each `GroupGeometry` serves for one object only.
    geometry.MoveInto(*merged->m_mesh);
    // The bounds come from the merge data and are not worked out from the vertices.
    merged->m_mesh->SetBounds(group.m_bounds);
    return merged;
}

std::unique_ptr<MergeRefrences> DynamicMergeManager::CreateLitGroupObject(const MergeGroup& group,
                                                                          GroupGeometry& geometry,
                                                                          runtime::Texture* texture) const {
    std::unique_ptr<MergeRefrences> merged = CreateGroupObject(group, geometry, texture);
    // If the light map has not loaded yet, `LightMapTextures` remembers the material and binds it
    // later, so a group may be built before its light map arrives.
    if (group.m_lightmapIndex != MergeGroup::kNoLightMap) {
        LightMapTextures::Bind(*merged->m_material, group.m_lightmapIndex);
    }
    return merged;
}

std::unique_ptr<MergeRefrences> DynamicMergeManager::GetObject(int32_t index, runtime::Texture* texture) const {
    const MergeStaticMesh* placed = ElementOrNull(m_manager->m_static, index);
    // A null or shaderless piece gives a null source, so the single check below covers every
    // failure and `placed` can be used after it.
    const StaticMeshData* source =
        HasShader(placed) ? ElementOrNull(m_manager->m_meshes, placed->m_meshIndex) : nullptr;
    if (source == nullptr) {
        return nullptr;
    }
    std::unique_ptr<MergeRefrences> merged = CreateObject(*placed, texture);
    runtime::Mesh& mesh = *merged->m_mesh;
    mesh.SetPositions(source->m_vertices);
    mesh.SetUvs(0, source->m_uv);
    mesh.SetUvs(1, source->m_uv2);
    mesh.SetTriangles(source->m_triangles);
    mesh.SetBounds(source->m_bounds);
    // The CPU copy is given up last, when positions, both UV sets, triangles and bounds are in
    // place.
    mesh.DropCpuCopy();
    // The source mesh is in its own space and may serve several pieces, so the node carries the
    // placement. Groups get no transform here.
    runtime::Transform& transform = merged->m_scenenode->Transform();
    transform.SetLocalPosition(placed->m_position);
    transform.SetLocalScale(placed->m_scale);
    transform.SetLocalRotation(placed->m_rotation);
    return merged;
}

std::unique_ptr<MergeRefrences> DynamicMergeManager::GetFlashObject(int32_t index, runtime::Texture* texture) const {
    const FlashMergeGroup* group = ElementOrNull(m_manager->m_flashGroup, index);
    if (!HasShader(group)) {
        return nullptr;
    }
    GroupGeometry geometry;
    geometry.Fill(*group, m_manager->m_meshes);
    std::unique_ptr<MergeRefrences> merged = CreateGroupObject(*group, geometry, texture);
    merged->m_mesh->DropCpuCopy();
    // The group has a single material, so the values of its members go in as whole arrays, set on
    // this object's own material.
    runtime::PropertyBlock& values = merged->m_material->Values();
    values.SetVectors(runtime::Shader::Id("_lightingColorArr"), group->m_lightColor);
    values.SetVectors(runtime::Shader::Id("_shadowColorArr"), group->m_shadowColor);
    values.SetVectors(runtime::Shader::Id("_rotXArr"), group->m_rotX);
    values.SetFloats(runtime::Shader::Id("_shadowColorIntensityArr"), group->m_shadowColorIntensity);
    values.SetFloats(runtime::Shader::Id("_ambientColorIntensityArr"), group->m_ambientColorIntensity);
    return merged;
}

std::unique_ptr<MergeRefrences> DynamicMergeManager::GetGroupObject(int32_t index, runtime::Texture* texture) const {
    const MergeGroup* group = ElementOrNull(m_manager->m_group, index);
    if (!HasShader(group)) {
        return nullptr;
    }
    GroupGeometry geometry;
    geometry.Fill(*group, m_manager->m_meshes);
    std::unique_ptr<MergeRefrences> merged = CreateLitGroupObject(*group, geometry, texture);
    // `CreateLitGroupObject` leaves the CPU copy alone, so a mesh from `GetGroupObjectAsync` still
    // has it when the callback receives it.
    merged->m_mesh->DropCpuCopy();
    return merged;
}

bool DynamicMergeManager::GetGroupObjectAsync(int32_t index, runtime::Texture* texture, OnSceneModelMerged callback) {
    const MergeGroup* group = ElementOrNull(m_manager->m_group, index);
    // False tells the caller that no callback will come.
    if (!HasShader(group)) {
        return false;
    }
    // The work shares the merge data, so the map may be left while it runs.
    const auto geometry = std::make_shared<GroupGeometry>();
    // `group` is a plain pointer into the merge data. The captured `data` keeps it valid during
    // the work, and the locked manager does so in `end`.
    const auto work = [geometry, group, data = m_manager](const runtime::Value&) {
        geometry->Fill(*group, data->m_meshes);
    };
    // Only a weak pointer is held, so if the manager has been replaced and released meanwhile, the
    // result is dropped without a call. The texture is held by a `Ref`, since the caller may let
    // go of it before the work is done.
    const auto end = [geometry, group, weak = weak_from_this(), texture = runtime::Ref(texture),
                      callback = std::move(callback)](int32_t) {
        if (const auto manager = weak.lock(); manager != nullptr && callback) {
            callback(manager->CreateLitGroupObject(*group, *geometry, texture.Get()));
        }
    };
    return ThreadPoolSingleton::Inst->QueueWorkItem(work, end, eWorkerThreadType::eWorkerLogic);
}

}  // namespace LightQz
