#include <algorithm>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/Texture.h"

namespace runtime {

static const Described<RenderTexture> describedRenderTexture;

namespace {

/// Textures that image steps borrow for a moment.
struct Pool {
    struct Entry {
        Ref<RenderTexture> texture;
        int32_t lastUse = 0;  // frame
        bool lent = false;
    };
    std::vector<Entry> entries;

    static Pool& Get() {
        static Pool& pool = *new Pool;
        return pool;
    }
};

constexpr int32_t kFramesKept = 8;

}  // namespace

RenderTexture::RenderTexture(int32_t width, int32_t height, bool withDepth, PixelFormat format)
    : Texture(width, height, format), hasDepth_(withDepth) {}

void RenderTexture::Resize(int32_t width, int32_t height) {
    CheckSize(width, height);
    DropHandle();  // The device creates it again at its next use.
    width_ = width;
    height_ = height;
}

Image RenderTexture::ToImage() {
    return GraphicsDevice::Current().Read(this, 0, 0, width_, height_);
}

RenderTexture* RenderTexture::GetTemporary(int32_t width, int32_t height, bool withDepth, PixelFormat format) {
    width = std::max(width, 1);
    height = std::max(height, 1);
    Pool& pool = Pool::Get();
    for (Pool::Entry& entry : pool.entries) {
        RenderTexture* texture = entry.lent ? nullptr : entry.texture.Get();
        if (texture != nullptr && texture->width_ == width && texture->height_ == height &&
            texture->format_ == format && texture->hasDepth_ == withDepth) {
            entry.lent = true;
            return texture;
        }
    }
    RenderTexture* texture = Make<RenderTexture>(width, height, withDepth, format);
    texture->SetName("Temporary");
    pool.entries.push_back({texture, 0, true});
    return texture;
}

void RenderTexture::ReleaseTemporary(RenderTexture* texture) {
    if (texture == nullptr) {
        return;
    }
    for (Pool::Entry& entry : Pool::Get().entries) {
        if (entry.texture == texture && entry.lent) {
            entry.lent = false;
            entry.lastUse = Time::FrameNumber();
            // The next borrower gets the default settings.
            texture->smooth_ = true;
            texture->repeat_ = false;
            texture->depthFrom_ = nullptr;
            return;
        }
    }
    Log::Error("A render texture was given back that the pool had not lent!");
}

void RenderTexture::TrimPool() {
    std::erase_if(Pool::Get().entries, [now = Time::FrameNumber()](const Pool::Entry& entry) {
        if (!entry.lent && now - entry.lastUse > kFramesKept) {
            Destroy(entry.texture.Get());
        }
        return !entry.texture;
    });
}

void RenderTexture::Describe(TypeInfo<RenderTexture>& type) {
    type.Name("NativeEngine.RenderTexture").Base<Texture>();
}

}  // namespace runtime
