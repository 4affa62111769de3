#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace runtime {

/// The maximum width and height of an image or texture, in pixels.
constexpr int32_t kMaxImageSize = 16384;

/// An image in memory, as decoders and screenshots produce it. Pixels are 4 bytes in RGBA order; row 0 is the bottom.
struct Image {
    int32_t width = 0;
    int32_t height = 0;
    std::vector<uint8_t> pixels;
    bool hasAlpha = true;

    Image() = default;
    Image(int32_t width, int32_t height)
        : width(width), height(height), pixels(static_cast<std::size_t>(width) * height * 4) {}
    uint8_t* At(int32_t x, int32_t y) { return &pixels[(static_cast<std::size_t>(y) * width + x) * 4]; }
    const uint8_t* At(int32_t x, int32_t y) const { return const_cast<Image*>(this)->At(x, y); }
};

/// Decodes PNG or JPEG, detected by the first bytes. Throws ParseError for other formats, for corrupt data and for
/// images with a side above `maxSize`.
Image DecodeImage(std::span<const uint8_t> bytes, int32_t maxSize = kMaxImageSize);
std::vector<uint8_t> EncodePng(const Image& image);
std::vector<uint8_t> EncodeJpeg(const Image& image, int quality = 75);

}  // namespace runtime
