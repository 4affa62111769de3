/*
 * Moves mesh channels between the mesh's own records and flat number arrays. The getters return
 * fresh copies, so changing a result does not touch the mesh. Each setter sizes its input by the
 * channel's current element count, and the mesh receives the records only once they are complete.
 * The setters therefore cannot grow or shrink a channel, and an empty one stays empty.
 */
#include "kernel/math/MeshQzProxy.h"

#include <cstring>

#include "runtime/core/Errors.h"
#include "runtime/graphics/Mesh.h"

namespace LightQz {

using runtime::Color;
using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

namespace {

/// Converts the start of a flat number array into `count` records.
template <class Record, class Number>
std::vector<Record> Take(std::span<const Number> flat, std::size_t count) {
    static_assert(sizeof(Record) % sizeof(Number) == 0);
    // One record takes several numbers: four Vec3 need 4 * 3 = 12 floats, so 11 throw, while a
    // thirteenth is ignored.
    if (flat.size() < count * (sizeof(Record) / sizeof(Number))) {
        throw runtime::IndexError();
    }
    std::vector<Record> records(count);
    // The data pointer of an empty array may be null, which memcpy does not accept even for zero
    // bytes.
    if (count > 0) {
        std::memcpy(static_cast<void*>(records.data()), flat.data(), count * sizeof(Record));
    }
    return records;
}

template <class Record>
std::vector<float> Flat(const std::vector<Record>& records) {
    std::vector<float> flat(records.size() * (sizeof(Record) / sizeof(float)));
    if (!records.empty()) {
        std::memcpy(flat.data(), records.data(), records.size() * sizeof(Record));
    }
    return flat;
}

}  // namespace

std::vector<float> MeshQzProxy::GetVertices(const runtime::Mesh& mesh) {
    return Flat(mesh.Positions());
}

void MeshQzProxy::SetVertices(runtime::Mesh& mesh, std::span<const float> vec) {
    mesh.SetPositions(Take<Vec3>(vec, mesh.Positions().size()));
}

std::vector<uint32_t> MeshQzProxy::GetTriangles(const runtime::Mesh& mesh) {
    return mesh.Triangles();
}

void MeshQzProxy::SetTriangles(runtime::Mesh& mesh, std::span<const uint32_t> vec) {
    mesh.SetTriangles(Take<uint32_t>(vec, mesh.Triangles().size()));
}

std::vector<float> MeshQzProxy::GetUV(const runtime::Mesh& mesh) {
    // The mesh keeps four components per UV, so `Flat` would also copy z and w.
    std::vector<float> flat;
    flat.reserve(mesh.Uvs().size() * 2);
    for (const Vec4& uv : mesh.Uvs()) {
        flat.insert(flat.end(), {uv.x, uv.y});
    }
    return flat;
}

void MeshQzProxy::SetUV(runtime::Mesh& mesh, std::span<const float> vec) {
    mesh.SetUvs(0, Take<Vec2>(vec, mesh.Uvs().size()));
}

std::vector<float> MeshQzProxy::GetColors(const runtime::Mesh& mesh) {
    return Flat(mesh.Colors());
}

void MeshQzProxy::SetColors(runtime::Mesh& mesh, std::span<const float> vec) {
    mesh.SetColors(Take<Color>(vec, mesh.Colors().size()));
}

}  // namespace LightQz
