#pragma once

#include <cstdint>
#include <vector>

#include "runtime/core/Object.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Material;
class Mesh;
class Node;
}  // namespace runtime

namespace LightQz {

struct PlantData;

/// Builds the grass of the current 3D map as static meshes of quads in world space, and passes the focus to their
/// materials each frame. The grass shaders sway the quads and fade them out with distance.
class GrassManager {
public:
    static constexpr int32_t s_iMaxVeterxNum = 10000;  // in one mesh
    /// The most quads of all layers together. The counts in a file are not bounded otherwise.
    static constexpr int32_t kMaxQuads = 1'000'000;

    static GrassManager& TryGetReference();

    /// Replaces the grass. The sizes are those of the map in world units. A layer whose texture is missing stays empty.
    void ApplySceneGrass(PlantData& plants, int32_t mapWidth, int32_t mapHeight);
    void ClearSceneGrass();
    void Update(runtime::Vec3 focus);
    /// The setting also applies to the grass of later maps.
    void SetGrassVisible(bool visible);

    /// Creates the meshes of one layer, which the caller must destroy.
    static std::vector<runtime::Mesh*> FillMesh(PlantData& plants, int32_t mapWidth, int32_t mapHeight, int32_t layer,
                                                int32_t maxQuads = kMaxQuads);

private:
    runtime::Material* CreateMaterial(PlantData& plants, int32_t layer);
    void AddLayer(int32_t layer, const std::vector<runtime::Mesh*>& meshes, runtime::Material* material);

    bool m_bIsVisible = true;
    runtime::Ref<runtime::Node> m_grassModel;  // The root of all grass, which outlives the maps.
    std::vector<runtime::Ref<runtime::Node>> m_vPlantObjects;
    std::vector<runtime::Ref<runtime::Mesh>> m_vPlantMesh;
    std::vector<runtime::Ref<runtime::Material>> m_materials;
    runtime::Vec4 m_vPosition;  // The focus in x and y, and the squared draw distance in z.
};

}  // namespace LightQz
