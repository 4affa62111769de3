#pragma once

#include <GLES3/gl3.h>

#include <vector>

#include "runtime/graphics/Mesh.h"
#include "runtime/graphics/gl/GlTable.h"

namespace runtime {

/// Meshes on the device, uploaded at their first use and again when they changed.
class GlMeshes {
public:
    GlMeshes();
    ~GlMeshes();

    void Draw(Mesh& mesh);
    void Drop(uint32_t handle);

private:
    struct Item {
        GLuint array = 0;  // the vertex array object
        GLuint vertices = 0;
        GLuint indexes = 0;
        GLsizei indexCount = 0;
        uint32_t version = 0;
    };
    struct Channel;

    void Upload(Item& item, const Mesh& mesh);
    void Bind(GLuint array);
    static void Free(Item& item);

    GlTable<Item> items_;
    std::vector<uint8_t> padded_;
    GLuint bound_ = 0;
};

}  // namespace runtime
