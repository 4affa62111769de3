/*
 * Turns the instances of a group into one set of vertex arrays in world space, then hands them to
 * a mesh. Both `Fill` overloads run the same loop, with a flag that decides what becomes of the
 * normals and second uvs. An instance is first checked against the group's counts, then appended
 * as a whole with its triangle indexes shifted. `MoveInto` comes last, because it empties the
 * arrays.
 */
#include "scene/world3d/merge/GroupGeometry.h"

#include <algorithm>
#include <utility>

#include "runtime/graphics/Mesh.h"
#include "scene/core/BlockLists.h"

namespace LightQz {

using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

namespace {

// The new elements land behind those already held: with 4 held and 3 added, writing starts at
// element 4. `resize` has to run first, since `transform` only overwrites.
template <class To, class From, class Convert>
void AppendConverted(std::vector<To>& to, const std::vector<From>& from, Convert convert) {
    to.resize(to.size() + from.size());
    std::transform(from.begin(), from.end(), to.end() - std::ssize(from), convert);
}

// x and y scale, z and w shift. With {0.25, 0.5, 0.5, 0} the uv (0.5, 0.5) becomes (0.625, 0.25).
// The lambda holds a copy because it outlives this call.
auto IntoUvRectangle(Vec4 scaleOffset) {
    return [scaleOffset](Vec2 uv) {
        return Vec4{scaleOffset.z + scaleOffset.x * uv.x, scaleOffset.w + scaleOffset.y * uv.y};
    };
}

}  // namespace

void GroupGeometry::Fill(const MergeGroup& group, std::span<const StaticMeshData> sources) {
    FillInstances(group, sources, false);
}

void GroupGeometry::Fill(const FlashMergeGroup& group, std::span<const StaticMeshData> sources) {
    FillInstances(group, sources, true);
}

// Tests the arrays before one of them grows, so an instance is never added in part. The limit
// itself still fits: 60 held and 4 more pass a count of 64. A flash group's second uvs are
// generated to match the first, so those of the source are not tested.
bool GroupGeometry::HasRoomFor(const MergeGroupBase& group, const StaticMeshData& source, bool flash) const {
    const auto fits = [](const auto& array, const auto& more, int32_t limit) {
        return std::ssize(array) + std::ssize(more) <= limit;
    };
    return fits(m_vertices, source.m_vertices, group.m_verticesCount) &&
           (group.m_normalsCount == 0 || fits(m_normals, source.m_normals, group.m_normalsCount)) &&
           fits(m_uv, source.m_uv, group.m_uvCount) && (flash || fits(m_uv2, source.m_uv2, group.m_uvCount)) &&
           fits(m_triangles, source.m_triangles, group.m_trianglesCount);
}

void GroupGeometry::FillInstances(const MergeGroupBase& group, std::span<const StaticMeshData> sources, bool flash) {
    m_vertices.reserve(group.m_verticesCount);
    m_normals.reserve(group.m_normalsCount);
    m_uv.reserve(group.m_uvCount);
    m_uv2.reserve(group.m_uvCount);
    m_triangles.reserve(group.m_trianglesCount);

    // Starts at -1 so that the first instance gets 0. Instances without a source mesh are counted
    // too: if a missing mesh has 3 of them, the next mesh still begins at 3 and keeps its own
    // light entries.
    float number = -1;
    for (const MergeDynamicMesh& mesh : group.m_meshes) {
        const StaticMeshData* source = ElementOrNull(sources, mesh.m_meshIndex);
        for (const MergeDynamicMesh::Instance& instance : mesh.m_instances) {
            number += 1;
            if (source == nullptr) {
                continue;
            }
            if (!HasRoomFor(group, *source, flash)) {
                return;
            }
            const runtime::Mat4 world = instance.m_worldMtx;
            // Must be taken before this instance's vertices are appended. With 100 vertices held,
            // source index 2 becomes 102.
            const auto base = static_cast<uint32_t>(m_vertices.size());
            AppendConverted(m_triangles, source->m_triangles, [base](uint32_t index) { return index + base; });
            AppendConverted(m_vertices, source->m_vertices, [&world](Vec3 point) { return world.AffinePoint(point); });
            if (group.m_normalsCount > 0 && flash) {
                AppendConverted(m_normals, source->m_normals,
                                [&world](Vec3 normal) { return world.Direction(normal); });
            } else if (group.m_normalsCount > 0) {  // The light map lights the group, so the normals are not turned.
                m_normals.insert(m_normals.end(), source->m_normals.begin(), source->m_normals.end());
            }
            if (flash) {
                AppendConverted(m_uv, source->m_uv, IntoUvRectangle({1, 1, 0, 0}));
                // `resize` gives the number only to the elements it adds, so earlier instances
                // keep theirs. The first uvs must be appended before this, as they set the new
                // length.
                m_uv2.resize(m_uv.size(), Vec4{number, number});
            } else {
                AppendConverted(m_uv, source->m_uv, IntoUvRectangle(instance.m_materialData));
                AppendConverted(m_uv2, source->m_uv2, IntoUvRectangle(instance.m_lightmapScaleOffset));
            }
        }
    }
}

void GroupGeometry::MoveInto(runtime::Mesh& mesh) {
    m_uv2.resize(m_uv.size());  // A source mesh may have no second uv.
    mesh.SetPositions(std::exchange(m_vertices, {}));
    mesh.SetNormals(std::exchange(m_normals, {}));
    mesh.SetUvs(0, std::exchange(m_uv, {}), 2);
    mesh.SetUvs(1, std::exchange(m_uv2, {}), 2);
    mesh.SetTriangles(std::exchange(m_triangles, {}));
}

}  // namespace LightQz
