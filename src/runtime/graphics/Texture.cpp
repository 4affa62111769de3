/*
 * Holds textures whose pixels stay in main memory and tracks which parts of them the device still
 * has to receive. The writing methods change `pixels_` and record the change in `changed_`, either
 * as a short list of areas or as the whole texture, and `OnUploaded` clears that record. `pixels_`
 * begins with the full-size level, followed by smaller ones only while `storedLevels_` is above 1.
 * The first change to a part of the pixels drops those smaller levels.
 */
#include "runtime/graphics/Texture.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "runtime/core/Errors.h"
#include "runtime/graphics/Graphics.h"

namespace runtime {

template const Type& TypeOf<Texture>();
template const Type& TypeOf<Texture2D>();
static const Described<Texture> describedTexture;
static const Described<Texture2D> describedTexture2D;

namespace {

Ref<Texture2D>& InstalledErrorTexture() {
    static Ref<Texture2D>& texture = *new Ref<Texture2D>;
    return texture;
}

/// The size of the full-size level. Throws for an unknown format, whose size cannot be computed.
std::size_t KnownLevelBytes(PixelFormat format, int32_t width, int32_t height) {
    // A block side of 0 marks a format that the table of blocks does not know.
    if (BlockOf(format).side == 0) {
        throw ArgumentError("There is no pixel format " + std::to_string(static_cast<int32_t>(format)) + "!");
    }
    return MipLevelBytes(format, width, height);
}

}  // namespace

// Texture -------------------------------------------------------------------------------------------------------

Texture::Texture(int32_t width, int32_t height, PixelFormat format) : width_(width), height_(height), format_(format) {
    // The base class is constructed first, so a negative or huge size is refused before
    // `Texture2D` computes and allocates its pixels.
    CheckSize(width, height);
}

void Texture::CheckSize(int32_t width, int32_t height) {
    if (width < 1 || height < 1 || width > kMaxImageSize || height > kMaxImageSize) {
        throw ArgumentError("A texture cannot be " + std::to_string(width) + " by " + std::to_string(height) +
                            " pixels!");
    }
}

// Releases the texture on the device. As 0 means that there is no handle, a second call does
// nothing.
void Texture::DropHandle() {
    if (handle != 0) {
        GraphicsDevice::Current().DropTexture(handle);
        handle = 0;
    }
}

void Texture::Describe(TypeInfo<Texture>& type) {
    type.Name("NativeEngine.Texture").Property("name", &Texture::Name, &Texture::SetName);
}

// Texture2D -----------------------------------------------------------------------------------------------------

Texture2D::Texture2D(int32_t width, int32_t height, PixelFormat format)
    : Texture(width, height, format), pixels_(KnownLevelBytes(format, width, height)) {}

Texture2D* Texture2D::From(Image image) {
    return FromRaw(image.width, image.height, PixelFormat::Rgba32, false, std::move(image.pixels));
}

// Takes over pixel data in any format. If `mipMaps` is set and there is more data than the
// full-size level needs, the whole chain must be present: a 4 by 4 Rgba32 texture takes 64 + 16 +
// 4 = 84 bytes for 3 levels, so 64 bytes give one level, 70 throw, and what goes beyond 84 is cut
// off. For an unknown format the size is 0 and the data is kept unchecked.
Texture2D* Texture2D::FromRaw(int32_t width, int32_t height, PixelFormat format, bool mipMaps,
                              std::vector<uint8_t> data) {
    CheckSize(width, height);
    int32_t levels = 1;
    if (std::size_t needed = MipLevelBytes(format, width, height); needed != 0) {
        if (mipMaps && data.size() > needed) {
            for (; levels < MipLevelCount(width, height); ++levels) {
                needed += MipLevelBytes(format, width, height, levels);
            }
        }
        if (data.size() < needed) {
            throw ArgumentError("A texture of " + std::to_string(width) + " by " + std::to_string(height) +
                                " pixels in format " + std::to_string(static_cast<int32_t>(format)) + " takes " +
                                std::to_string(needed) + " bytes, not " + std::to_string(data.size()) + "!");
        }
        data.resize(needed);
    }
    // Made with one pixel and then overwritten. This avoids allocating a buffer only to replace
    // it, and the constructor would throw for an unknown format, which is accepted here.
    Texture2D* texture = Make<Texture2D>(1, 1);
    texture->width_ = width;
    texture->height_ = height;
    texture->format_ = format;
    texture->pixels_ = std::move(data);
    texture->mipMaps_ = mipMaps;
    texture->storedLevels_ = levels;
    return texture;
}

Texture2D* Texture2D::ErrorTexture() {
    return InstalledErrorTexture().Get();
}

void Texture2D::SetErrorTexture(Texture2D* texture) {
    InstalledErrorTexture() = texture;
}

Texture2D* Texture2D::White() {
    static Ref<Texture2D>& white = *new Ref<Texture2D>;
    if (!white) {
        white = Make<Texture2D>(1, 1);
        white->SetName("White");
        white->SetPixel(0, 0, kWhite);
    }
    return white.Get();
}

// Decoding comes first, so if it throws, the texture keeps its old contents. The size and format
// may change, which makes the areas recorded so far meaningless; hence the whole texture is
// marked.
void Texture2D::Load(std::span<const uint8_t> file) {
    Image image = DecodeImage(file);
    width_ = image.width;
    height_ = image.height;
    format_ = PixelFormat::Rgba32;
    pixels_ = std::move(image.pixels);
    storedLevels_ = 1;
    changed_.all = true;
}

// Expects exactly the full-size level. `pixels_` may be longer while smaller levels are stored,
// and `MarkChanged` then cuts them off.
void Texture2D::SetRaw(std::span<const uint8_t> pixels) {
    const std::size_t needed = KnownLevelBytes(format_, width_, height_);
    if (pixels.size() != needed) {
        throw ArgumentError("The texture \"" + Name() + "\" takes " + std::to_string(needed) + " bytes, not " +
                            std::to_string(pixels.size()) + "!");
    }
    std::ranges::copy(pixels, pixels_.begin());
    MarkChanged({0, 0, width_, height_});
}

void Texture2D::Resize(int32_t width, int32_t height) {
    CheckSize(width, height);
    // The old pixels are not kept: the new buffer is all zeros. It is allocated before any member
    // changes, so a failure leaves the texture as it was.
    std::vector<uint8_t>(KnownLevelBytes(format_, width, height)).swap(pixels_);
    storedLevels_ = 1;
    width_ = width;
    height_ = height;
    changed_.all = true;
}

// Compressed formats have blocks with a side above 1 and unknown ones a side of 0, so both are
// refused. Every access to single pixels passes through here.
std::size_t Texture2D::BytesPerPixel() const {
    const PixelBlock block = BlockOf(format_);
    if (block.side != 1) {
        throw NotSupportedError("The pixels of the compressed texture \"" + Name() + "\" cannot be read or written!");
    }
    return block.bytes;
}

std::size_t Texture2D::OffsetOf(int32_t x, int32_t y) const {
    // Rows follow each other without padding. In an Rgba32 texture 8 wide, the pixel (3, 2) starts
    // at (2 * 8 + 3) * 4 = 76. The cast comes first so that the product is not computed in 32
    // bits.
    return (static_cast<std::size_t>(y) * width_ + x) * BytesPerPixel();
}

Color Texture2D::Pixel(int32_t x, int32_t y) const {
    const auto inside = [this](int32_t at, int32_t size) {
        // `%` keeps the sign of its left side, so the size is added and the remainder taken again:
        // with a size of 8, -1 becomes -1, then 7, and stays 7. Without repeating, coordinates
        // outside give the nearest edge pixel.
        return repeat_ ? ((at % size) + size) % size : std::clamp(at, 0, size - 1);
    };
    return ReadPixel(&pixels_[OffsetOf(inside(x, width_), inside(y, height_))], format_);
}

// Unlike `Pixel`, it neither wraps nor clamps coordinates outside the texture, but throws.
void Texture2D::SetPixel(int32_t x, int32_t y, Color color) {
    if (x < 0 || y < 0 || x >= width_ || y >= height_) {
        throw ArgumentError("The pixel lies outside the texture!");
    }
    WritePixel(&pixels_[OffsetOf(x, y)], format_, color);
    MarkChanged({x, y, x + 1, y + 1});
}

void Texture2D::SetPixels(int32_t x, int32_t y, const Image& part) {
    // Subtracting from the texture's size cannot overflow once x and y are known not to be
    // negative, whereas `x + part.width` could.
    if (x < 0 || y < 0 || part.width > width_ - x || part.height > height_ - y) {
        throw ArgumentError("The image does not fit into the texture!");
    }
    if (part.width < 1 || part.height < 1) {
        return;
    }
    const std::size_t step = BytesPerPixel();
    for (int32_t row = 0; row < part.height; ++row) {
        uint8_t* to = &pixels_[OffsetOf(x, y + row)];
        const uint8_t* from = part.At(0, row);
        // An image has four bytes per pixel in the same order, so whole rows can be copied. Alpha8
        // takes just the fourth byte of each pixel, and other formats are converted one pixel at a
        // time.
        if (format_ == PixelFormat::Rgba32) {
            std::memcpy(to, from, static_cast<std::size_t>(part.width) * 4);
            continue;
        }
        if (format_ == PixelFormat::Alpha8) {
            for (int32_t i = 0; i < part.width; ++i) {
                to[i] = from[i * 4 + 3];
            }
            continue;
        }
        for (int32_t i = 0; i < part.width; ++i, to += step, from += 4) {
            WritePixel(to, format_, ReadPixel(from, PixelFormat::Rgba32));
        }
    }
    MarkChanged({x, y, x + part.width, y + part.height});
}

Image Texture2D::ToImage() const {
    const std::size_t step = BytesPerPixel();
    Image image(width_, height_);
    image.hasAlpha = format_ != PixelFormat::Rgb24 && format_ != PixelFormat::Rgb565 && format_ != PixelFormat::Depth;
    if (format_ == PixelFormat::Rgba32) {
        // The count comes from the image, so smaller levels stored behind the first one are not
        // copied.
        std::copy_n(pixels_.begin(), image.pixels.size(), image.pixels.begin());
        return image;
    }
    for (std::size_t i = 0, count = image.pixels.size() / 4; i < count; ++i) {
        WritePixel(&image.pixels[i * 4], PixelFormat::Rgba32, ReadPixel(&pixels_[i * step], format_));
    }
    return image;
}

// Has to be called after each write to a part of the pixels. `right` and `top` lie one past the
// last changed pixel. Once the whole texture is marked, single areas are no longer recorded.
void Texture2D::MarkChanged(Area area) {
    if (storedLevels_ > 1) {  // The smaller levels no longer match the first one.
        storedLevels_ = 1;
        pixels_.resize(MipLevelBytes(format_, width_, height_));
        changed_.all = true;
    }
    if (changed_.all) {
        return;
    }
    // Areas are joined if that adds fewer pixels than a further upload is worth.
    constexpr int64_t kPixelsPerUpload = 4096;
    constexpr std::size_t kMaxAreas = 16;
    Area* nearest = nullptr;
    Area joined;
    // With fewer than 16 areas, joining must add fewer than 4096 unchanged pixels. At 16 the limit
    // is lifted, so the cheapest partner is taken whatever it costs and the list stops growing.
    int64_t added = changed_.areas.size() < kMaxAreas ? kPixelsPerUpload : std::numeric_limits<int64_t>::max();
    for (Area& other : changed_.areas) {
        const Area both{std::min(area.left, other.left), std::min(area.bottom, other.bottom),
                        std::max(area.right, other.right), std::max(area.top, other.top)};
        // Two areas of 10 by 10 with a gap of 10 between them join to 30 by 10, which adds 300 -
        // 100 - 100 = 100 pixels. For overlapping areas the result can be negative, which makes
        // them the preferred partners.
        const int64_t unchanged = both.Pixels() - area.Pixels() - other.Pixels();
        if (unchanged < added) {
            nearest = &other;
            joined = both;
            added = unchanged;
        }
    }
    if (nearest != nullptr) {
        *nearest = joined;
    } else {
        changed_.areas.push_back(area);
    }
}

// To be called only once the device has the pixels, since the record of what changed is lost here.
void Texture2D::OnUploaded() const {
    changed_.all = false;
    changed_.areas.clear();
}

// Unlike `DropHandle`, it does not tell the device to release anything. With no handle left, the
// next upload has to contain the whole texture.
void Texture2D::ForgetHandle() {
    handle = 0;
    changed_.all = true;
}

void Texture2D::Describe(TypeInfo<Texture2D>& type) {
    type.Name("NativeEngine.Texture2D").Base<Texture>();
}

}  // namespace runtime
