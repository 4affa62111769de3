/*
 * Keeps meshes as lists of indexes into three shared point tables, so that near-equal vertices,
 * texture coordinates and colours are stored once. `F_AddMeshData` first looks for a record whose
 * points match the given channels, and only then appends a record along with the points that the
 * tables lack. `F_GetMeshData` hands out a record after checking its indexes against the tables.
 * Adding only appends, both to the tables and to the record list, so the indexes handed out before
 * keep their meaning.
 */
#include "render/effects/sprites/SpriteMeshRender_o.h"

#include <algorithm>

namespace LightQz {
namespace {

using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

// These give the points and the values of all three channels one form for comparing.
Vec4 PointComponents(Vec2 v) {
    // Unused components are 0 on both sides of a comparison, so they add nothing to the
    // difference.
    return {v.x, v.y, 0, 0};
}
Vec4 PointComponents(UvPoint_o point) {
    return {point.u, point.v, 0, 0};
}
Vec4 PointComponents(Vec3 v) {
    return {v.x, v.y, v.z, 0};
}
Vec4 PointComponents(Vec4 v) {
    return v;
}

template <class Point, class Value>
bool IsSamePoint(Point point, Value value) {
    const Vec4 d = PointComponents(point) - PointComponents(value);
    // The largest single difference decides, not the distance: points that differ by 0.0009 in
    // both x and y still match, although they are about 0.0013 apart.
    return std::max({std::abs(d.x), std::abs(d.y), std::abs(d.z), std::abs(d.w)}) <= 0.001f;
}

// An empty index list passes, so a record may lack a channel.
template <class Point>
bool AreInTable(const std::vector<int32_t>& indexes, const std::vector<Point>& table) {
    return std::ranges::all_of(indexes, [&table](int32_t index) { return index >= 0 && index < std::ssize(table); });
}

template <class Point, class Value>
bool NameSamePoints(const std::vector<int32_t>& indexes, const std::vector<Point>& table,
                    std::span<const Value> values) {
    // Lists of different lengths are unequal before any element is read. The table access is
    // unchecked, so the indexes must have passed `AreInTable`.
    return std::ranges::equal(indexes, values,
                              [&table](int32_t index, Value value) { return IsSamePoint(table[index], value); });
}

/// Returns the index of each value in the table, to which the missing ones are appended.
template <class Point, class Value, class ToPoint>
std::vector<int32_t> FindOrAddPoints(std::vector<Point>& table, std::span<const Value> values, ToPoint toPoint) {
    std::vector<int32_t> indexes;
    // Points appended earlier in this loop are found too. With an empty table, the values 0,
    // 0.0008 and 0.0016 give the indexes 0, 0 and 1, because each is compared with the stored
    // entries and not with its predecessor.
    for (const Value value : values) {
        const auto found = std::ranges::find_if(table, [value](Point point) { return IsSamePoint(point, value); });
        // This must precede `push_back`, which can invalidate `found`. For a missing value the
        // distance is the old table size, which is the index that the new entry gets.
        indexes.push_back(static_cast<int32_t>(found - table.begin()));
        if (found == table.end()) {
            table.push_back(toPoint(value));
        }
    }
    return indexes;
}

}  // namespace

static const runtime::Described<SpriteMeshRender_o> describedSpriteMeshRender_o;
static const runtime::Described<SpriteMeshData_o> describedSpriteMeshData_o;
static const runtime::Described<UvPoint_o> describedUvPoint_o;

void UvPoint_o::Describe(runtime::TypeInfo<UvPoint_o>& type) {
    type.Name("Talo.EffectMake.UvPoint_o").Field("u", &UvPoint_o::u).Field("v", &UvPoint_o::v);
}

void SpriteMeshData_o::Describe(runtime::TypeInfo<SpriteMeshData_o>& type) {
    type.Name("Talo.EffectMake.SpriteMeshData_o")
        .Field("v_vVertex", &SpriteMeshData_o::v_vVertex)
        .Field("v_vUv", &SpriteMeshData_o::v_vUv)
        .Field("v_vColor", &SpriteMeshData_o::v_vColor);
}

void SpriteMeshRender_o::Describe(runtime::TypeInfo<SpriteMeshRender_o>& type) {
    type.Name("Talo.EffectMake.SpriteMeshRender_o")
        .Base<runtime::Behaviour>()
        .Field("v_VertexPoint", &SpriteMeshRender_o::v_VertexPoint)
        .Field("v_UvPoint", &SpriteMeshRender_o::v_UvPoint)
        .Field("v_ColorPoint", &SpriteMeshRender_o::v_ColorPoint)
        .Field("v_MeshDataList", &SpriteMeshRender_o::v_MeshDataList);
}

// The pointer refers into `v_MeshDataList`, so it can dangle once `F_AddMeshData` appends a
// record. Every call walks all indexes of the record.
const SpriteMeshData_o* SpriteMeshRender_o::F_GetMeshData(int32_t index) const {
    if (index < 0 || index >= std::ssize(v_MeshDataList)) {
        return nullptr;
    }
    const SpriteMeshData_o& data = v_MeshDataList[index];
    const bool valid = AreInTable(data.v_vVertex, v_VertexPoint) && AreInTable(data.v_vUv, v_UvPoint) &&
                       AreInTable(data.v_vColor, v_ColorPoint);
    return valid ? &data : nullptr;
}

int32_t SpriteMeshRender_o::F_AddMeshData(std::span<const Vec3> vertices, std::span<const Vec2> uvs,
                                          std::span<const Vec4> colors) {
    // Taken before anything is appended, so it is also the index of a new record.
    const auto count = static_cast<int32_t>(v_MeshDataList.size());
    for (int32_t index = 0; index < count; ++index) {
        const SpriteMeshData_o* data = F_GetMeshData(index);
        // Records with an index outside the tables come back as null and are not reused.
        if (data != nullptr && NameSamePoints(data->v_vVertex, v_VertexPoint, vertices) &&
            NameSamePoints(data->v_vUv, v_UvPoint, uvs) && NameSamePoints(data->v_vColor, v_ColorPoint, colors)) {
            return index;
        }
    }
    // The reference stays valid below, because only the point tables grow from here on.
    SpriteMeshData_o& added = v_MeshDataList.emplace_back();
    added.v_vVertex = FindOrAddPoints(v_VertexPoint, vertices, std::identity());
    added.v_vUv = FindOrAddPoints(v_UvPoint, uvs, [](Vec2 uv) { return UvPoint_o{uv.x, uv.y}; });
    added.v_vColor = FindOrAddPoints(v_ColorPoint, colors, [](Vec4 c) { return ColorPoint_o{c.x, c.y, c.z, c.w}; });
    return count;
}

}  // namespace LightQz
