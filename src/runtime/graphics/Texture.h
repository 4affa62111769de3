#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "runtime/core/Types.h"
#include "runtime/graphics/Image.h"
#include "runtime/graphics/PixelFormat.h"
#include "runtime/math/Shapes.h"

namespace runtime {

/// Base of what shaders sample: 2D textures and render textures.
class Texture : public Object {
public:
    int32_t Width() const { return width_; }
    int32_t Height() const { return height_; }
    PixelFormat Format() const { return format_; }

    /// True for bilinear filtering, false for point filtering.
    bool Smooth() const { return smooth_; }
    void SetSmooth(bool smooth) { smooth_ = smooth; }
    /// True if coordinates wrap around, false if they are clamped to the edge.
    bool Repeat() const { return repeat_; }
    void SetRepeat(bool repeat) { repeat_ = repeat; }
    /// The level of anisotropic filtering. It applies to smooth textures with mip maps; 1 or less turns it off.
    int32_t Anisotropy() const { return anisotropy_; }
    void SetAnisotropy(int32_t level) { anisotropy_ = level; }

    /// The device's handle for this texture, or 0 before its first use.
    mutable uint32_t handle = 0;
    /// Called when another device is installed, for which the handle is not valid.
    virtual void ForgetHandle() { handle = 0; }

    static void Describe(TypeInfo<Texture>& type);

protected:
    /// Throws ArgumentError if a side is below 1 or above `kMaxImageSize`.
    Texture(int32_t width, int32_t height, PixelFormat format);
    static void CheckSize(int32_t width, int32_t height);
    void DropHandle();
    void OnDestroyed() override { DropHandle(); }

    int32_t width_;
    int32_t height_;
    PixelFormat format_;
    int32_t anisotropy_ = 1;
    bool smooth_ = true;
    bool repeat_ = false;
};

/// A texture whose pixels are kept in memory. The device uploads changes when it next uses the texture.
class Texture2D final : public Texture {
public:
    /// All bytes start as zero. Throws ArgumentError for an unknown format.
    explicit Texture2D(int32_t width = 2, int32_t height = 2, PixelFormat format = PixelFormat::Rgba32);
    static Texture2D* From(Image image);
    /// Makes a texture from the pixel data of an asset file: the full-size level, bottom row first, followed by all
    /// smaller levels if it has mip maps. If the smaller levels are absent, the device generates them for uncompressed
    /// formats. Surplus bytes are ignored, and data of an unknown format is kept unchecked. Throws ArgumentError if the
    /// size is invalid or the data is too short.
    static Texture2D* FromRaw(int32_t width, int32_t height, PixelFormat format, bool mipMaps,
                              std::vector<uint8_t> data);
    /// A shared texture of one white pixel.
    static Texture2D* White();

    /// The texture that is drawn instead of one that the device cannot use because of its format or size. While it is
    /// null, such textures are drawn magenta.
    static Texture2D* ErrorTexture();
    static void SetErrorTexture(Texture2D* texture);

    /// Decodes a PNG or JPEG file and takes its size. Throws ParseError and leaves the texture unchanged for bad data.
    void Load(std::span<const uint8_t> file);
    /// Replaces the full-size level. Throws ArgumentError unless the number of bytes is exactly right.
    void SetRaw(std::span<const uint8_t> pixels);
    /// All stored levels, the largest first.
    std::span<const uint8_t> Raw() const { return pixels_; }
    /// Changes the size and sets all bytes to zero.
    void Resize(int32_t width, int32_t height);

    bool HasMipMaps() const { return mipMaps_; }
    /// The number of levels in `Raw`. Writing pixels drops all but the first, and the device generates the others.
    int32_t StoredLevels() const { return storedLevels_; }

    // Access to pixels throws NotSupportedError unless the format is uncompressed.
    /// Coordinates outside the texture wrap or are clamped, according to `Repeat`.
    Color Pixel(int32_t x, int32_t y) const;
    void SetPixel(int32_t x, int32_t y, Color color);
    /// Throws ArgumentError if the image does not fit.
    void SetPixels(int32_t x, int32_t y, const Image& part);
    Image ToImage() const;

    /// An area in pixels from the bottom left corner.
    struct Area {
        int32_t left = 0, bottom = 0, right = 0, top = 0;
        int64_t Pixels() const { return int64_t{right - left} * (top - bottom); }
    };
    struct Changes {
        std::vector<Area> areas;
        bool all = true;  // The size or format may have changed, so the device must allocate the texture again.
    };
    /// What has changed since the device last called `OnUploaded`.
    const Changes& Changed() const { return changed_; }
    void OnUploaded() const;
    void ForgetHandle() override;

    static void Describe(TypeInfo<Texture2D>& type);

private:
    void MarkChanged(Area area);
    std::size_t BytesPerPixel() const;
    std::size_t OffsetOf(int32_t x, int32_t y) const;

    std::vector<uint8_t> pixels_;
    mutable Changes changed_;
    int32_t storedLevels_ = 1;
    bool mipMaps_ = false;
};

/// A texture that cameras and image steps draw into.
class RenderTexture final : public Texture {
public:
    explicit RenderTexture(int32_t width = 256, int32_t height = 256, bool withDepth = true,
                           PixelFormat format = PixelFormat::Rgba32);

    /// Changes the size and discards the content. Throws ArgumentError for an invalid size.
    void Resize(int32_t width, int32_t height);

    bool HasDepth() const { return hasDepth_; }
    /// Makes drawing into this texture use the other one's depth buffer. Null restores its own.
    void SetDepthFrom(RenderTexture* other) { depthFrom_ = other; }
    RenderTexture* DepthFrom() const { return depthFrom_.Get(); }
    Image ToImage();

    /// Borrows a texture from the pool. Sides below 1 count as 1. Release it once; a second release is logged.
    static RenderTexture* GetTemporary(int32_t width, int32_t height, bool withDepth = false,
                                       PixelFormat format = PixelFormat::Rgba32);
    static void ReleaseTemporary(RenderTexture* texture);
    /// Destroys pooled textures that have not been borrowed for several frames.
    static void TrimPool();

    static void Describe(TypeInfo<RenderTexture>& type);

private:
    bool hasDepth_;
    Ref<RenderTexture> depthFrom_;
};

/// A rectangle of a texture with a pivot, as sprite renderers draw it.
class Sprite final : public Object {
public:
    Sprite();
    /// `rect` is in pixels, and `pivot` is a fraction of its size.
    Sprite(Texture2D* texture, Rect rect, Vec2 pivot, float pixelsPerUnit = 100);
    ~Sprite() override;

    Ref<Texture2D> texture;
    Rect rect;
    Vec2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;
    /// The transparent pixels that were cut off at the left, bottom, right and top. UI layout adds them to `rect`.
    Vec4 trimmed;

    static void Describe(TypeInfo<Sprite>& type);

private:
    friend class SpriteRenderer;

    /// The meshes and the property block that all renderers of this sprite share.
    struct DrawData;
    /// Returns them, rebuilt if a field has changed. The sprite must have a texture.
    DrawData& Prepare();
    void OnDestroyed() override;

    std::unique_ptr<DrawData> drawData_;
};

extern template const Type& TypeOf<Texture>();
extern template const Type& TypeOf<Texture2D>();
extern template const Type& TypeOf<Sprite>();

}  // namespace runtime
