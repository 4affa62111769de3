/*
 * Packs the first three rows of each bone matrix as texels into one float texture, which grows
 * when needed but is never made smaller, and sends nothing when the matrices equal the previous
 * ones byte for byte.
 */
#include "runtime/graphics/gl/GlBones.h"

#include <algorithm>
#include <cstring>

#include "runtime/graphics/gl/GlTextures.h"

namespace runtime {

GLuint GlBones::Upload(std::span<const Mat4> bones) {
    if (bones.size() == uploaded_.size() && std::memcmp(bones.data(), uploaded_.data(), bones.size_bytes()) == 0) {
        return name_;
    }
    uploaded_.assign(bones.begin(), bones.end());
    texels_.clear();
    for (const Mat4& bone : bones) {
        texels_.insert(texels_.end(), {bone.Row(0), bone.Row(1), bone.Row(2)});
    }

    constexpr GLsizei kWidth = 3 * 256;  // skin.glsl expects 256 bones in each row.
    const auto count = static_cast<GLsizei>(texels_.size());
    if (name_ == 0) {
        glGenTextures(1, &name_);
    }
    GlTextures::BindForChange(name_);
    if (count > height_ * kWidth) {
        // Rounds up to whole rows: 300 bones make 900 texels, which need 2 rows of 768, the second
        // holding only 132.
        height_ = (count + kWidth - 1) / kWidth;
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, kWidth, height_, 0, GL_RGBA, GL_FLOAT, nullptr);
        // The default minifying filter expects mip maps, and without them the texture would be
        // incomplete.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    for (GLsizei first = 0; first < count; first += kWidth) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, first / kWidth, std::min(count - first, kWidth), 1, GL_RGBA, GL_FLOAT,
                        &texels_[first]);
    }
    return name_;
}

}  // namespace runtime
