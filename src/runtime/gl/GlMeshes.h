#pragma once

#include <GLES3/gl3.h>

#include <span>
#include <vector>

#include "runtime/gl/GlTable.h"
#include "runtime/graphics/Graphics.h"

namespace runtime {

/// The OpenGL device's copies of meshes. Each channel has its own buffer, which is uploaded when the mesh is first
/// drawn and again only after that channel has changed.
class GlMeshes {
public:
    explicit GlMeshes(FrameStats& stats);
    ~GlMeshes();

    /// `color` is the vertex colour if the mesh has no colours. `instances` is 0 for a program that is not instanced.
    void Draw(Mesh& mesh, Color color, GLsizei instances = 0);
    void Drop(uint32_t handle);

private:
    struct Item {
        GLuint array = 0;                        // The vertex array object.
        GLuint buffers[kMeshChannelCount] = {};  // 0 for channels that the mesh has never had.
        GLsizei indexCount = 0;
    };

    static void DrawQuads(GLsizei indexCount);
    void Upload(Item& item, const Mesh& mesh, MeshChannel channel);
    void Fill(GLenum target, GLuint& buffer, std::span<const std::byte> bytes);
    void Bind(GLuint array);
    static void Free(Item& item);

    FrameStats& stats_;
    GlTable<Item> items_;
    std::vector<std::byte> padded_;
    GLuint bound_ = 0;
    Color color_ = kWhite;  // The constant value that the colour attribute has now.
};

}  // namespace runtime
