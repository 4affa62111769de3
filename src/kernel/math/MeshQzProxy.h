#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace runtime {
class Mesh;
}

namespace LightQz {

/// Reads and writes mesh channels as flat arrays (x, y, z; u, v; r, g, b, a). The setters replace as many elements as
/// the mesh has. If the input is too short they throw IndexError and leave the mesh unchanged.
class MeshQzProxy {
public:
    static std::vector<float> GetVertices(const runtime::Mesh& mesh);
    static void SetVertices(runtime::Mesh& mesh, std::span<const float> vec);
    static std::vector<uint32_t> GetTriangles(const runtime::Mesh& mesh);
    static void SetTriangles(runtime::Mesh& mesh, std::span<const uint32_t> vec);
    /// Uses the first UV set.
    static std::vector<float> GetUV(const runtime::Mesh& mesh);
    static void SetUV(runtime::Mesh& mesh, std::span<const float> vec);
    static std::vector<float> GetColors(const runtime::Mesh& mesh);
    static void SetColors(runtime::Mesh& mesh, std::span<const float> vec);
};

}  // namespace LightQz
