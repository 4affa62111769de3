#pragma once

#include <GLES3/gl3.h>

#include <span>
#include <vector>

#include "runtime/graphics/Graphics.h"

namespace runtime {

/// The textures from which instance_data.glsl reads the data of instanced meshes and the bones of skinned ones. Unlike
/// an array of uniforms, a texture holds any number of them.
class GlInstanceData {
public:
    GlInstanceData() = default;
    ~GlInstanceData();
    GlInstanceData(const GlInstanceData&) = delete;
    GlInstanceData& operator=(const GlInstanceData&) = delete;

    /// Returns a texture with the data of the instances, followed by the bones. If the same data was uploaded before,
    /// such as for another pass or in the last frame of a still scene, it is found again.
    GLuint Upload(std::span<const DrawInstance> instances, std::span<const Mat4> bones);

private:
    struct Item {
        GLuint name = 0;
        GLsizei height = 0;
        std::vector<Vec4> texels;
    };
    static void Fill(Item& item);

    std::vector<Item> items_;
    std::size_t next_ = 0;  // The item that is replaced next, once there are `kMostItems`.
    std::vector<Vec4> texels_;
};

}  // namespace runtime
