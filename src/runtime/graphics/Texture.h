#pragma once

#include <cstdint>
#include <functional>
#include <span>

#include "runtime/core/Types.h"
#include "runtime/graphics/Image.h"
#include "runtime/math/Shapes.h"

namespace runtime {

enum class PixelFormat { Rgba32, Rgb24, Alpha8, Rgb565, Rgba4444, HalfRgba, Depth };
std::size_t BytesPerPixel(PixelFormat format);

/// Something that shaders sample: a 2D texture or a render texture.
class Texture : public Object {
public:
    int32_t Width() const { return width_; }
    int32_t Height() const { return height_; }
    PixelFormat Format() const { return format_; }

    bool Smooth() const { return smooth_; }  // bilinear, or the nearest pixel
    void SetSmooth(bool smooth);
    bool Repeat() const { return repeat_; }  // repeats, or stretches its edge
    void SetRepeat(bool repeat);

    /// The device's name for it; 0 before its first use.
    mutable uint32_t handle = 0;
    /// Called when another device takes over: the old one's name means nothing to it.
    virtual void ForgetHandle() { handle = 0; }

    static void Describe(TypeInfo<Texture>& type);

protected:
    /// Throws ArgumentError for sides that no texture has: below 1 or above `kMaxImageSize`.
    Texture(int32_t width, int32_t height, PixelFormat format);
    static void CheckSize(int32_t width, int32_t height);
    void DropHandle();
    void OnDestroyed() override { DropHandle(); }

    int32_t width_;
    int32_t height_;
    PixelFormat format_;
    bool smooth_ = true;
    bool repeat_ = false;
};

/// A texture with pixels of its own. Changes reach the device at its next use.
class Texture2D final : public Texture {
public:
    explicit Texture2D(int32_t width = 2, int32_t height = 2, PixelFormat format = PixelFormat::Rgba32);
    static Texture2D* From(const Image& picture);
    static Texture2D* White();  // one white pixel, shared

    /// PNG or JPEG; the texture takes the picture's size. Throws ParseError and then stays as it was.
    void Load(std::span<const uint8_t> file);
    /// Raw pixels, bottom row first. Throws ArgumentError unless there are exactly as many bytes as the size needs.
    void SetRaw(std::span<const uint8_t> pixels);
    std::span<const uint8_t> Raw() const { return pixels_; }
    void Resize(int32_t width, int32_t height);

    Color Pixel(int32_t x, int32_t y) const;  // outside repeats or stretches
    void SetPixel(int32_t x, int32_t y, Color color);
    void SetPixels(int32_t x, int32_t y, const Image& part);  // throws ArgumentError when it does not fit
    Image ToImage() const;
    /// Copies the pixels of a render texture, or of the screen when `source` is null, from this corner on.
    void ReadPixels(class RenderTexture* source, int32_t x, int32_t y);

    /// The rows that changed since the device last asked.
    struct Changed {
        int32_t first = 0;
        int32_t end = 0;
        bool size = true;
    };
    Changed TakeChanged() const;
    void ForgetHandle() override;

    static void Describe(TypeInfo<Texture2D>& type);

private:
    void Touch(int32_t first, int32_t end);
    std::size_t ByteCount(int32_t width, int32_t height) const;
    const uint8_t* At(int32_t x, int32_t y) const;

    std::vector<uint8_t> pixels_;
    mutable Changed changed_;
};

/// A texture that cameras and image steps draw into.
class RenderTexture final : public Texture {
public:
    explicit RenderTexture(int32_t width = 256, int32_t height = 256, bool withDepth = true,
                           PixelFormat format = PixelFormat::Rgba32);

    /// What it showed is gone, as when it was made. Throws ArgumentError for a size that no texture has.
    void Resize(int32_t width, int32_t height);

    bool HasDepth() const { return hasDepth_; }
    /// Draws into this one's colours but tests against the other's depth; null is its own.
    void SetDepthFrom(RenderTexture* other) { depthFrom_ = other; }
    RenderTexture* DepthFrom() const { return depthFrom_.Get(); }
    Image ToImage();

    /// Borrows a texture from the pool; sides are at least 1. Each is given back once; a second time is logged.
    static RenderTexture* GetTemporary(int32_t width, int32_t height, bool withDepth = false,
                                       PixelFormat format = PixelFormat::Rgba32);
    static void ReleaseTemporary(RenderTexture* texture);
    /// Drops pooled textures that nobody borrowed for some frames.
    static void TrimPool();

    static void Describe(TypeInfo<RenderTexture>& type);

private:
    bool hasDepth_;
    Ref<RenderTexture> depthFrom_;
};

/// A rectangle of a texture with a pivot, as sprite renderers draw it.
class Sprite final : public Object {
public:
    Sprite() = default;
    /// `rect` in pixels, `pivot` as a part of it.
    Sprite(Texture2D* texture, Rect rect, Vec2 pivot, float pixelsPerUnit = 100);

    Ref<Texture2D> texture;
    Rect rect;
    Vec2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;

    static void Describe(TypeInfo<Sprite>& type);
};

extern template const Type& TypeOf<Texture>();
extern template const Type& TypeOf<Texture2D>();
extern template const Type& TypeOf<Sprite>();

}  // namespace runtime
