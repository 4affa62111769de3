#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "scene/world3d/merge/MergeDataManager.h"

namespace runtime {
class Mesh;
}

namespace LightQz {

/// The vertex arrays of a merged group. Filling them touches no runtime object, so it may run on a worker.
///
/// The group's counts are the most that the arrays take. Filling ends before the first instance that would not fit, and
/// instances of a source mesh that does not exist are passed over.
struct GroupGeometry {
    void Fill(const MergeGroup& group, std::span<const StaticMeshData> sources);
    void Fill(const FlashMergeGroup& group, std::span<const StaticMeshData> sources);
    /// Leaves the arrays empty.
    void MoveInto(runtime::Mesh& mesh);

    std::vector<runtime::Vec3> m_vertices, m_normals;
    std::vector<runtime::Vec4> m_uv, m_uv2;
    std::vector<uint32_t> m_triangles;

private:
    void FillInstances(const MergeGroupBase& group, std::span<const StaticMeshData> sources, bool flash);
    bool HasRoomFor(const MergeGroupBase& group, const StaticMeshData& source, bool flash) const;
};

}  // namespace LightQz
