#pragma once

#include <cstddef>
#include <cstdint>

#include "runtime/math/Vectors.h"

namespace runtime {

/// How a texture stores its pixels. The values are the format codes of asset files, so a loader casts the stored code
/// to this type. A code that is not listed is a format that no device supports.
enum class PixelFormat : int32_t {
    Depth = -1,  // Asset files do not use it.
    Alpha8 = 1,
    Argb4444 = 2,
    Rgb24 = 3,
    Rgba32 = 4,
    Argb32 = 5,
    Rgb565 = 7,
    Dxt1 = 10,
    Dxt5 = 12,
    Rgba4444 = 13,
    Bgra32 = 14,
    HalfRgba = 17,
    Etc1Rgb = 34,
    Etc2Rgb = 45,
    Etc2Rgba1 = 46,
    Etc2Rgba8 = 47,
    AstcRgb4x4 = 48,
    AstcRgb5x5 = 49,
    AstcRgb6x6 = 50,
    AstcRgb8x8 = 51,
    AstcRgb10x10 = 52,
    AstcRgb12x12 = 53,
    AstcRgba4x4 = 54,
    AstcRgba5x5 = 55,
    AstcRgba6x6 = 56,
    AstcRgba8x8 = 57,
    AstcRgba10x10 = 58,
    AstcRgba12x12 = 59,
};

/// The storage unit of a pixel format: a square block of pixels, which is a single pixel in uncompressed formats.
struct PixelBlock {
    int32_t side = 0;  // Zero for an unknown format.
    int32_t bytes = 0;
};
PixelBlock BlockOf(PixelFormat format);
inline bool IsUncompressed(PixelFormat format) {
    return BlockOf(format).side == 1;
}

/// The number of bytes in one mip level of a texture of this size. It is 0 for an unknown format.
std::size_t MipLevelBytes(PixelFormat format, int32_t width, int32_t height, int32_t level = 0);
/// The number of mip levels from the full size down to 1 x 1.
int32_t MipLevelCount(int32_t width, int32_t height);

// These two convert one pixel of an uncompressed format.
Color ReadPixel(const uint8_t* at, PixelFormat format);
void WritePixel(uint8_t* at, PixelFormat format, Color color);

}  // namespace runtime
