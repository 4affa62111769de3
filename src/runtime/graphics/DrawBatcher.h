#pragma once

#include <cstdint>
#include <vector>

#include "runtime/graphics/DrawItem.h"
#include "runtime/graphics/Graphics.h"

namespace runtime {

/// Draws a camera's sorted items. It merges consecutive small meshes into one draw call if they differ only in mesh,
/// colour and matrix. The vertices are transformed to world space and streamed through one mesh, in the order of the
/// items, so the image stays the same.
class DrawBatcher {
public:
    /// Larger meshes cost more to transform and upload than a draw call of their own does.
    static constexpr std::size_t kMaxMeshVertices = 64;
    static constexpr std::size_t kMaxMeshIndexes = 192;
    /// Fewer meshes than this are drawn one by one, because streaming a batch costs about as much as their draw calls.
    static constexpr std::size_t kMinMeshes = 4;

    /// Draws one pass of the item on the current device, now or at the latest in `Flush`. The item and what it points
    /// to must not change until then; the lights are copied. Only the pass of an item that has no other may be merged.
    void Draw(const DrawItem& item, const ShaderPass& pass, const LightSet* lights, bool mayMerge);
    /// Draws the pending items.
    void Flush();

private:
    /// Identifies the content that a mesh adds to the batch, apart from what depends on its matrix and colour.
    struct Source {
        int32_t meshId = 0;
        uint32_t meshVersion = 0;
        bool mirrored = false;
        bool operator==(const Source&) const = default;
    };

    void Append(const DrawItem& item) {
        pending_.push_back(&item);
        anyColor_ = anyColor_ || item.color != kWhite;
        vertexCount_ += item.mesh->Positions().size();
        indexCount_ += item.mesh->TrianglesToDraw().size();
    }
    bool SharesState(const DrawItem& item, const ShaderPass& pass, const LightSet* lights) const;
    void FillStream();
    void FillSources();

    std::vector<const DrawItem*> pending_;
    const ShaderPass* pass_ = nullptr;  // This and the following members describe all pending items.
    LightSet lights_;
    uint32_t channels_ = 0;  // The vertex channels that every mesh has.
    bool anyColor_ = false;  // Whether any item has a colour other than white.
    std::size_t vertexCount_ = 0;
    std::size_t indexCount_ = 0;

    Ref<Mesh> stream_;
    std::vector<Source> sources_;  // What the stream's uvs, triangles and copied colours were built from.
    std::vector<Vec3> positions_;
    std::vector<Vec3> normals_;
    std::vector<Color> colors_;
    std::vector<Vec4> uvs_[Mesh::kUvSets];
    std::vector<uint32_t> triangles_;
};

}  // namespace runtime
