#pragma once

#include <cstdint>
#include <vector>

#include "runtime/graphics/Graphics.h"

namespace runtime {

/// Merges consecutive draw calls of small meshes into one, if they differ only in mesh, colour and matrix. The vertices
/// are transformed to world space and streamed through one mesh, in the order of the calls, so the image stays the
/// same. A camera passes its sorted draw list through it.
class DrawBatcher {
public:
    /// Larger meshes cost more to transform and upload than a draw call of their own does.
    static constexpr std::size_t kMaxMeshVertices = 64;
    static constexpr std::size_t kMaxMeshIndexes = 192;
    /// Fewer meshes than this are drawn one by one, because streaming a batch costs about as much as their draw calls.
    static constexpr std::size_t kMinMeshes = 4;

    /// Draws the call on the current device, now or at the latest in `Flush`. What the call points to must not change
    /// until then, except for its lights, which are copied. The pass must be the only one that draws this mesh.
    void Add(const DrawCall& call);
    /// Draws the pending calls.
    void Flush();

private:
    struct Pending {
        Mesh* mesh;
        Renderer* renderer;
        Mat4 world;
        Color color;
    };

    bool SharesState(const DrawCall& call) const;
    void FillStream();

    std::vector<Pending> pending_;
    DrawCall state_;  // The first pending call.
    LightSet lights_;
    uint32_t channels_ = 0;  // The vertex channels that every pending mesh has.
    bool anyColor_ = false;  // Whether any pending call has a colour other than white.
    std::size_t vertexCount_ = 0;
    std::size_t indexCount_ = 0;

    Ref<Mesh> stream_;
    std::vector<Vec3> positions_;
    std::vector<Vec3> normals_;
    std::vector<Color> colors_;
    std::vector<Vec4> uvs_[Mesh::kUvSets];
    std::vector<uint32_t> triangles_;
};

}  // namespace runtime
