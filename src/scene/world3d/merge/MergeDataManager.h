#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "runtime/math/Shapes.h"
#include "scene/world3d/lighting/LightMapInfoCollection.h"

namespace LightQz {

class RuvoStream;

/// The kinds of merged object, as `MergeObjectData::m_mergedGroup` names them.
enum class eMergeKind : int32_t { eStaticMesh, eGroup, eFlashGroup };

/// A source mesh, which merged objects place once or many times.
struct StaticMeshData {
    std::vector<runtime::Vec3> m_vertices, m_normals;
    std::vector<runtime::Vec2> m_uv, m_uv2;
    std::vector<uint32_t> m_triangles;
    runtime::Bounds m_bounds;
};

/// The instances of one source mesh within a group.
struct MergeDynamicMesh {
    struct Instance {
        runtime::Mat4 m_worldMtx;
        // The scale and offset of the light map and of the texture. Flash groups do not have them.
        runtime::Vec4 m_lightmapScaleOffset, m_materialData;
    };

    int32_t m_meshIndex = 0;
    std::vector<Instance> m_instances;
};

/// What all kinds of merged object are drawn with, as indexes into the tables of the merge data.
struct MergeSurface {
    int32_t m_textureIndex = 0, m_shaderIndex = 0;
};

/// Base of the two kinds of group, whose instances become one mesh in world space.
struct MergeGroupBase : MergeSurface {
    int32_t m_groupIndex = 0;
    // The sizes of the finished mesh. A file may not agree with its instances.
    int32_t m_verticesCount = 0, m_trianglesCount = 0, m_normalsCount = 0, m_uvCount = 0;
    runtime::Bounds m_bounds;
    std::vector<MergeDynamicMesh> m_meshes;
    LightInfo m_lightInfo;  // Only stored.
    int32_t m_size = 0;     // What the finished mesh counts for in the budget of `MergePool`.
};

/// A group that is lit by a light map.
struct MergeGroup : MergeGroupBase {
    static constexpr int32_t kNoLightMap = 65535;
    int32_t m_lightmapIndex = kNoLightMap;
};

/// A group whose shader lights each instance from these arrays. The second uv of a vertex is its instance's number.
struct FlashMergeGroup : MergeGroupBase {
    std::vector<runtime::Vec4> m_lightColor, m_shadowColor, m_rotX;
    std::vector<float> m_shadowColorIntensity, m_ambientColorIntensity;
};

/// One source mesh, placed once.
struct MergeStaticMesh : MergeSurface {
    int32_t m_meshIndex = 0;
    runtime::Vec3 m_position, m_scale;
    runtime::Quat m_rotation;
};

/// The merge data of a map. Its indexes are not checked while it is read; one outside its table counts as none.
class MergeDataManager {
public:
    /// Throws OutOfRanceError for a count that the stream cannot hold.
    void Load_2(RuvoStream& stream);
    /// Null for an unknown kind or index.
    const MergeSurface* FindSurface(eMergeKind kind, int32_t index) const;

    std::vector<int32_t> m_textureID;
    std::vector<std::string> m_textureName;
    std::vector<int32_t> m_shaderIndecies;  // shader ids
    std::vector<StaticMeshData> m_meshes;
    std::vector<MergeGroup> m_group;
    std::vector<FlashMergeGroup> m_flashGroup;
    std::vector<MergeStaticMesh> m_static;
};

}  // namespace LightQz
