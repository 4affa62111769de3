#include "runtime/graphics/Texture.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>

#include "runtime/core/Errors.h"
#include "runtime/graphics/Graphics.h"

namespace runtime {

template const Type& TypeOf<Texture>();
template const Type& TypeOf<Texture2D>();
template const Type& TypeOf<Sprite>();
static const Described<Texture> describedTexture;
static const Described<Texture2D> describedTexture2D;
static const Described<Sprite> describedSprite;

namespace {

uint8_t ToByte(float part) {
    return static_cast<uint8_t>(std::clamp(part, 0.0f, 1.0f) * 255.0f + 0.5f);
}

/// A colour part in so many bits, and back.
uint32_t Quantize(float part, int bits) {
    const auto most = static_cast<float>((1 << bits) - 1);
    return static_cast<uint32_t>(std::clamp(part, 0.0f, 1.0f) * most + 0.5f);
}
float Part(uint32_t pixel, int shift, int bits) {
    const uint32_t most = (1U << bits) - 1;
    return static_cast<float>((pixel >> shift) & most) / static_cast<float>(most);
}

uint16_t ToHalf(float value) {
    const auto bits = std::bit_cast<uint32_t>(value);
    const uint32_t sign = (bits >> 16) & 0x8000;
    const float size = std::fabs(value);
    if (std::isnan(value)) {
        return 0x7E00;
    }
    if (size >= 65520) {
        return static_cast<uint16_t>(sign | 0x7C00);
    }
    if (size < 6.103515625e-5f) {  // too small for an exponent: counted in the smallest steps
        return static_cast<uint16_t>(sign | static_cast<uint32_t>(std::lrint(size * 16777216.0f)));
    }
    const uint32_t rounded = (bits & 0x7FFFFFFF) + 0xFFF + ((bits >> 13) & 1);
    return static_cast<uint16_t>(sign | ((rounded - (112U << 23)) >> 13));
}

float FromHalf(uint16_t half) {
    const int exponent = (half >> 10) & 31;
    const auto mantissa = static_cast<float>(half & 1023);
    const float size = exponent == 0    ? mantissa / 16777216.0f
                       : exponent == 31 ? (half & 1023 ? NAN : INFINITY)
                                        : std::ldexp(1 + mantissa / 1024, exponent - 15);
    return half & 0x8000 ? -size : size;
}

Color ReadPixel(const uint8_t* at, PixelFormat format) {
    uint16_t word;
    std::memcpy(&word, at, sizeof(word) * (BytesPerPixel(format) >= 2));
    switch (format) {
        case PixelFormat::Rgba32: return Color{float(at[0]), float(at[1]), float(at[2]), float(at[3])} * (1 / 255.0f);
        case PixelFormat::Rgb24: return Color{float(at[0]), float(at[1]), float(at[2]), 255} * (1 / 255.0f);
        case PixelFormat::Alpha8: return {1, 1, 1, float(at[0]) / 255.0f};
        case PixelFormat::Rgb565: return {Part(word, 11, 5), Part(word, 5, 6), Part(word, 0, 5), 1};
        case PixelFormat::Rgba4444: return {Part(word, 12, 4), Part(word, 8, 4), Part(word, 4, 4), Part(word, 0, 4)};
        case PixelFormat::HalfRgba: {
            std::array<uint16_t, 4> parts;
            std::memcpy(parts.data(), at, sizeof(parts));
            return {FromHalf(parts[0]), FromHalf(parts[1]), FromHalf(parts[2]), FromHalf(parts[3])};
        }
        case PixelFormat::Depth: {
            float depth;
            std::memcpy(&depth, at, sizeof(depth));
            return {depth, depth, depth, 1};
        }
    }
    return {};
}

void WritePixel(uint8_t* at, PixelFormat format, Color c) {
    const auto write = [at](const auto& value) { std::memcpy(at, &value, sizeof(value)); };
    switch (format) {
        case PixelFormat::Rgba32: write(std::array{ToByte(c.r), ToByte(c.g), ToByte(c.b), ToByte(c.a)}); break;
        case PixelFormat::Rgb24: write(std::array{ToByte(c.r), ToByte(c.g), ToByte(c.b)}); break;
        case PixelFormat::Alpha8: write(ToByte(c.a)); break;
        case PixelFormat::Rgb565:
            write(static_cast<uint16_t>(Quantize(c.r, 5) << 11 | Quantize(c.g, 6) << 5 | Quantize(c.b, 5)));
            break;
        case PixelFormat::Rgba4444:
            write(static_cast<uint16_t>(Quantize(c.r, 4) << 12 | Quantize(c.g, 4) << 8 | Quantize(c.b, 4) << 4 |
                                        Quantize(c.a, 4)));
            break;
        case PixelFormat::HalfRgba: write(std::array{ToHalf(c.r), ToHalf(c.g), ToHalf(c.b), ToHalf(c.a)}); break;
        case PixelFormat::Depth: write(c.r); break;
    }
}

}  // namespace

std::size_t BytesPerPixel(PixelFormat format) {
    switch (format) {
        case PixelFormat::Rgba32: return 4;
        case PixelFormat::Rgb24: return 3;
        case PixelFormat::Alpha8: return 1;
        case PixelFormat::Rgb565: return 2;
        case PixelFormat::Rgba4444: return 2;
        case PixelFormat::HalfRgba: return 8;
        case PixelFormat::Depth: return 4;
    }
    throw ArgumentError("There is no such pixel format!");
}

// Texture -------------------------------------------------------------------------------------------------------

Texture::Texture(int32_t width, int32_t height, PixelFormat format) : width_(width), height_(height), format_(format) {
    CheckSize(width, height);
}

void Texture::CheckSize(int32_t width, int32_t height) {
    if (width < 1 || height < 1 || width > kMaxImageSize || height > kMaxImageSize) {
        throw ArgumentError("A texture cannot be " + std::to_string(width) + " by " + std::to_string(height) +
                            " pixels!");
    }
}

void Texture::SetSmooth(bool smooth) {
    smooth_ = smooth;
}

void Texture::SetRepeat(bool repeat) {
    repeat_ = repeat;
}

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
    : Texture(width, height, format), pixels_(ByteCount(width, height)) {
    changed_.end = height;
}

std::size_t Texture2D::ByteCount(int32_t width, int32_t height) const {
    return static_cast<std::size_t>(width) * height * BytesPerPixel(format_);
}

Texture2D* Texture2D::From(const Image& picture) {
    Texture2D* texture = Make<Texture2D>(picture.width, picture.height);
    texture->SetRaw(picture.pixels);
    return texture;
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

void Texture2D::Load(std::span<const uint8_t> file) {
    Image picture = DecodeImage(file);
    width_ = picture.width;
    height_ = picture.height;
    format_ = PixelFormat::Rgba32;
    pixels_ = std::move(picture.pixels);
    changed_ = {0, height_, true};
}

void Texture2D::SetRaw(std::span<const uint8_t> pixels) {
    if (pixels.size() != pixels_.size()) {
        throw ArgumentError("The texture \"" + Name() + "\" takes " + std::to_string(pixels_.size()) + " bytes, not " +
                            std::to_string(pixels.size()) + "!");
    }
    std::ranges::copy(pixels, pixels_.begin());
    Touch(0, height_);
}

void Texture2D::Resize(int32_t width, int32_t height) {
    CheckSize(width, height);
    std::vector<uint8_t>(ByteCount(width, height)).swap(pixels_);
    width_ = width;
    height_ = height;
    changed_ = {0, height, true};
}

const uint8_t* Texture2D::At(int32_t x, int32_t y) const {
    return pixels_.data() + (static_cast<std::size_t>(y) * width_ + x) * BytesPerPixel(format_);
}

Color Texture2D::Pixel(int32_t x, int32_t y) const {
    const auto inside = [this](int32_t at, int32_t size) {
        return repeat_ ? ((at % size) + size) % size : std::clamp(at, 0, size - 1);
    };
    return ReadPixel(At(inside(x, width_), inside(y, height_)), format_);
}

void Texture2D::SetPixel(int32_t x, int32_t y, Color color) {
    if (x < 0 || y < 0 || x >= width_ || y >= height_) {
        throw ArgumentError("The pixel lies outside the texture!");
    }
    WritePixel(const_cast<uint8_t*>(At(x, y)), format_, color);
    Touch(y, y + 1);
}

void Texture2D::SetPixels(int32_t x, int32_t y, const Image& part) {
    if (x < 0 || y < 0 || part.width > width_ - x || part.height > height_ - y) {
        throw ArgumentError("The picture does not fit into the texture!");
    }
    if (part.width < 1 || part.height < 1) {
        return;
    }
    const std::size_t step = BytesPerPixel(format_);
    for (int32_t row = 0; row < part.height; ++row) {
        uint8_t* to = const_cast<uint8_t*>(At(x, y + row));
        const uint8_t* from = part.At(0, row);
        if (format_ == PixelFormat::Rgba32) {
            std::memcpy(to, from, static_cast<std::size_t>(part.width) * 4);
            continue;
        }
        for (int32_t i = 0; i < part.width; ++i, to += step, from += 4) {
            WritePixel(to, format_, ReadPixel(from, PixelFormat::Rgba32));
        }
    }
    Touch(y, y + part.height);
}

Image Texture2D::ToImage() const {
    Image picture(width_, height_);
    picture.hasAlpha = format_ != PixelFormat::Rgb24 && format_ != PixelFormat::Rgb565 && format_ != PixelFormat::Depth;
    if (format_ == PixelFormat::Rgba32) {
        picture.pixels = pixels_;
        return picture;
    }
    const std::size_t step = BytesPerPixel(format_);
    for (std::size_t i = 0, count = picture.pixels.size() / 4; i < count; ++i) {
        WritePixel(&picture.pixels[i * 4], PixelFormat::Rgba32, ReadPixel(&pixels_[i * step], format_));
    }
    return picture;
}

void Texture2D::ReadPixels(RenderTexture* source, int32_t x, int32_t y) {
    if (x < 0 || y < 0) {
        throw ArgumentError("The corner lies outside the picture!");
    }
    GraphicsDevice& device = GraphicsDevice::Current();
    const Vec2 size = device.SizeOf(source);
    const int32_t width = std::min(width_, static_cast<int32_t>(size.x) - x);
    const int32_t height = std::min(height_, static_cast<int32_t>(size.y) - y);
    if (width > 0 && height > 0) {
        SetPixels(0, 0, device.Read(source, x, y, width, height));
    }
}

void Texture2D::Touch(int32_t first, int32_t end) {
    if (changed_.first >= changed_.end) {
        changed_.first = first;
        changed_.end = end;
    } else {
        changed_.first = std::min(changed_.first, first);
        changed_.end = std::max(changed_.end, end);
    }
}

Texture2D::Changed Texture2D::TakeChanged() const {
    return std::exchange(changed_, {0, 0, false});
}

void Texture2D::ForgetHandle() {
    handle = 0;
    changed_ = {0, height_, true};
}

void Texture2D::Describe(TypeInfo<Texture2D>& type) {
    type.Name("NativeEngine.Texture2D").Base<Texture>();
}

// Sprite --------------------------------------------------------------------------------------------------------

Sprite::Sprite(Texture2D* texture, Rect rect, Vec2 pivot, float pixelsPerUnit)
    : texture(texture), rect(rect), pivot(pivot), pixelsPerUnit(pixelsPerUnit) {
    if (!(pixelsPerUnit > 0)) {
        throw ArgumentError("A sprite needs some pixels per unit!");
    }
}

void Sprite::Describe(TypeInfo<Sprite>& type) {
    type.Name("NativeEngine.Sprite").Property("name", &Sprite::Name, &Sprite::SetName);
}

}  // namespace runtime
