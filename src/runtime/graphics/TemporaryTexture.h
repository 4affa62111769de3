#pragma once

#include <utility>

#include "runtime/graphics/Texture.h"

namespace runtime {

/// Borrows a render texture without a depth buffer from the pool until the end of the scope. For image steps.
class TemporaryTexture {
public:
    TemporaryTexture() = default;
    TemporaryTexture(int32_t width, int32_t height, PixelFormat format)
        : texture_(RenderTexture::GetTemporary(width, height, false, format)) {}
    /// It has the format of `like`, and its size divided by `divisor`.
    explicit TemporaryTexture(const Texture& like, int32_t divisor = 1)
        : TemporaryTexture(like.Width() / divisor, like.Height() / divisor, like.Format()) {}
    ~TemporaryTexture() { RenderTexture::ReleaseTemporary(texture_.Get()); }
    TemporaryTexture(const TemporaryTexture&) = delete;
    TemporaryTexture& operator=(TemporaryTexture&& other) noexcept {
        std::swap(texture_, other.texture_);
        return *this;
    }

    RenderTexture* Get() const { return texture_.Get(); }

private:
    Ref<RenderTexture> texture_;
};

}  // namespace runtime
