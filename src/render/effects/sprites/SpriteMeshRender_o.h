#pragma once

#include <span>
#include <vector>

#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace LightQz {

// The entries of the point tables. Data names their members x, y, z; u, v; and r, g, b, a.
using VertexPoint_o = runtime::Vec3;
struct UvPoint_o {
    bool operator==(const UvPoint_o&) const = default;
    static void Describe(runtime::TypeInfo<UvPoint_o>& type);

    float u = 0, v = 0;
};
using ColorPoint_o = runtime::Color;

/// One merged mesh: for each element of its three channels, the index into the point table.
struct SpriteMeshData_o {
    bool operator==(const SpriteMeshData_o&) const = default;
    static void Describe(runtime::TypeInfo<SpriteMeshData_o>& type);

    std::vector<int32_t> v_vVertex, v_vUv, v_vColor;
};

/// Holds the mesh data of many `SpriteMesh_o` components, with equal points and equal meshes stored once. Tools fill it
/// when they prepare a template, and the sprites read it.
class SpriteMeshRender_o final : public runtime::Behaviour {
public:
    /// Returns null if there is no such record, or if it names a point that the tables do not have.
    const SpriteMeshData_o* F_GetMeshData(int32_t index) const;
    /// Returns the index of the record for this mesh, adding the record if necessary. Values that differ by at most
    /// 0.001 in every component count as equal. Indexes that were returned earlier stay valid.
    int32_t F_AddMeshData(std::span<const runtime::Vec3> vertices, std::span<const runtime::Vec2> uvs,
                          std::span<const runtime::Vec4> colors);

    static void Describe(runtime::TypeInfo<SpriteMeshRender_o>& type);

    std::vector<VertexPoint_o> v_VertexPoint;
    std::vector<UvPoint_o> v_UvPoint;
    std::vector<ColorPoint_o> v_ColorPoint;
    std::vector<SpriteMeshData_o> v_MeshDataList;
};

}  // namespace LightQz
