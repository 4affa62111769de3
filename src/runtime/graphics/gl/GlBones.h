#pragma once

#include <GLES3/gl3.h>

#include <span>
#include <vector>

#include "runtime/math/Matrix.h"

namespace runtime {

/// The texture from which skin.glsl reads bone matrices. Unlike an array of uniforms, it holds any number of them.
class GlBones {
public:
    GlBones() = default;
    ~GlBones() { glDeleteTextures(1, &name_); }
    GlBones(const GlBones&) = delete;
    GlBones& operator=(const GlBones&) = delete;

    /// Returns the texture. The passes of one mesh upload its matrices only once.
    GLuint Upload(std::span<const Mat4> bones);

private:
    GLuint name_ = 0;
    GLsizei height_ = 0;
    std::vector<Mat4> uploaded_;
    std::vector<Vec4> texels_;
};

}  // namespace runtime
