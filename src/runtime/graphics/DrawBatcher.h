#pragma once

#include <cstdint>
#include <vector>

#include "runtime/graphics/DrawItem.h"
#include "runtime/graphics/Graphics.h"

namespace runtime {

/// Draws a camera's sorted items and merges consecutive ones that look the same into one draw call, so the image stays
/// the same. There are two ways. Small meshes are transformed to world space and copied into one mesh, which they may
/// do even if they differ in mesh and colour. Items that share any other mesh become its instances.
class DrawBatcher {
public:
    /// Larger meshes cost more to transform and upload than a draw call of their own does.
    static constexpr std::size_t kMaxMeshVertices = 64;
    static constexpr std::size_t kMaxMeshIndexes = 192;
    /// Fewer small meshes than this are drawn one by one, because copying them costs about as much as their draw calls.
    static constexpr std::size_t kMinMeshes = 4;

    /// Starts a render. The batches of two renders in which nothing changed use the same meshes, so that the second one
    /// uploads nothing.
    void Begin() { nextStream_ = 0; }
    /// Draws one pass of the item on the current device, now or at the latest in `Flush`. The item and what it points
    /// to must not change until then; the lights are copied.
    void Draw(const DrawItem& item, const ShaderPass& pass, const LightSet* lights, bool mayMerge);
    /// Draws the pending items.
    void Flush();

    /// Whether the materials and property blocks of the items have the same content, apart from the areas of light
    /// maps.
    static bool LookAlike(const DrawItem& a, const DrawItem& b);
    /// Whether items that look alike can be instances of one mesh.
    static bool ShareMesh(const DrawItem& a, const DrawItem& b);

private:
    /// Identifies the content that a mesh adds to the batch, apart from what depends on its matrix and colour.
    struct Source {
        int32_t meshId = 0;
        uint32_t meshVersion = 0;
        bool mirrored = false;
        bool operator==(const Source&) const = default;
    };
    /// A mesh into which small meshes are copied.
    struct Stream {
        Ref<Mesh> mesh;
        std::vector<Source> sources;  // What the uvs, triangles and copied colours were built from.
    };

    bool Continues(const DrawItem& item, const ShaderPass& pass, const LightSet* lights, uint32_t channels) const;
    void DrawInstances(DrawCall& call);
    void FillStream(Stream& stream);
    void FillSources(Stream& stream, std::size_t vertexCount);

    std::vector<const DrawItem*> pending_;
    const ShaderPass* pass_ = nullptr;  // This and the following members describe all pending items.
    LightSet lights_;
    uint32_t channels_ = 0;  // The vertex channels that every small mesh has, or 0 for instances.

    std::vector<Stream> streams_;
    std::size_t nextStream_ = 0;

    // Storage that is reused.
    std::vector<DrawInstance> instances_;
    std::vector<Mat4> bones_;
    std::vector<Vec3> positions_;
    std::vector<Vec3> normals_;
    std::vector<Color> colors_;
    std::vector<Vec4> uvs_[Mesh::kUvSets];
    std::vector<uint32_t> triangles_;
};

}  // namespace runtime
