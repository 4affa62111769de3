/*
 * Describes how pixel formats are laid out in memory and converts single pixels to and from
 * `Color`. `BlockOf` is the table that the size calculation rests on, and `ReadPixel` takes from
 * it how much it may load. `ReadPixel` and `WritePixel` mirror each other: a change to the byte or
 * bit order in one needs the same change in the other. Small integer components go through
 * `Quantize` and `Unpack`, half floats through `ToHalf` and `FromHalf`.
 */
#include "runtime/graphics/PixelFormat.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>

namespace runtime {
namespace {

/// Converts a colour component to an integer of this many bits; NaN gives 0. `Unpack` is the reverse.
uint32_t Quantize(float value, int bits) {
    const auto max = static_cast<float>((1 << bits) - 1);
    // NaN and negative values fail the comparison, so the cast never sees a value it cannot
    // represent. Adding 0.5 rounds to the nearest step: 0.5 with 8 bits is 127.5 + 0.5 = 128.
    return value > 0 ? static_cast<uint32_t>(std::min(value, 1.0f) * max + 0.5f) : 0;
}
uint8_t ToByte(float value) {
    return static_cast<uint8_t>(Quantize(value, 8));
}
float Unpack(uint32_t pixel, int shift, int bits) {
    const uint32_t max = (1U << bits) - 1;
    // Dividing by the largest value instead of the number of steps makes a component with all bits
    // set exactly 1.
    return static_cast<float>((pixel >> shift) & max) / static_cast<float>(max);
}

// Converts to a 16-bit float, rounding to nearest and ties to even. The sign of a NaN is lost.
uint16_t ToHalf(float value) {
    const auto bits = std::bit_cast<uint32_t>(value);
    const uint32_t sign = (bits >> 16) & 0x8000;
    const float size = std::fabs(value);
    if (std::isnan(value)) {
        return 0x7E00;
    }
    // 65504 is the largest finite half. From 65520, the middle between it and 65536, rounding
    // leads to infinity.
    if (size >= 65520) {
        return static_cast<uint16_t>(sign | 0x7C00);
    }
    if (size < 6.103515625e-5f) {  // The result is a subnormal number.
        // Subnormal halves count in steps of 2^-24. If rounding reaches 1024, the bits are those
        // of the smallest normal number, so this needs no special case.
        return static_cast<uint16_t>(sign | static_cast<uint32_t>(std::lrint(size * 16777216.0f)));
    }
    // Thirteen mantissa bits are dropped. Adding 0xFFF plus the lowest kept bit carries a tie
    // upwards only if that bit is odd, and a carry out of the mantissa correctly raises the
    // exponent. Subtracting 112 changes the exponent's bias from 127 to 15: 1.0 is 0x3F800000 and
    // becomes 0x3C00.
    const uint32_t rounded = (bits & 0x7FFFFFFF) + 0xFFF + ((bits >> 13) & 1);
    return static_cast<uint16_t>(sign | ((rounded - (112U << 23)) >> 13));
}

float FromHalf(uint16_t half) {
    const int exponent = (half >> 10) & 31;
    const auto mantissa = static_cast<float>(half & 1023);
    // Exponent 0 means zero or a subnormal number, and 31 means infinity or NaN. Otherwise the
    // leading 1 is implied: 0xC000 has exponent 16 and mantissa 0, which gives -2.
    const float size = exponent == 0    ? mantissa / 16777216.0f
                       : exponent == 31 ? (half & 1023 ? NAN : INFINITY)
                                        : std::ldexp(1 + mantissa / 1024, exponent - 15);
    return half & 0x8000 ? -size : size;
}

}  // namespace

PixelBlock BlockOf(PixelFormat format) {
    using enum PixelFormat;
    switch (format) {
        case Alpha8: return {1, 1};
        case Argb4444:
        case Rgba4444:
        case Rgb565: return {1, 2};
        case Rgb24: return {1, 3};
        case Rgba32:
        case Argb32:
        case Bgra32:
        case Depth: return {1, 4};
        case HalfRgba: return {1, 8};
        case Dxt1:
        case Etc1Rgb:
        case Etc2Rgb:
        case Etc2Rgba1: return {4, 8};
        case Dxt5:
        case Etc2Rgba8:
        case AstcRgb4x4:
        case AstcRgba4x4: return {4, 16};
        case AstcRgb5x5:
        case AstcRgba5x5: return {5, 16};
        case AstcRgb6x6:
        case AstcRgba6x6: return {6, 16};
        case AstcRgb8x8:
        case AstcRgba8x8: return {8, 16};
        case AstcRgb10x10:
        case AstcRgba10x10: return {10, 16};
        case AstcRgb12x12:
        case AstcRgba12x12: return {12, 16};
    }
    // Reached by a format code that is not in the enum. The side of 0 tells callers that the
    // format is unknown.
    return {};
}

std::size_t MipLevelBytes(PixelFormat format, int32_t width, int32_t height, int32_t level) {
    const PixelBlock block = BlockOf(format);
    // Also keeps the division below from dividing by zero.
    if (block.side == 0) {
        return 0;
    }
    // Rounds up to whole blocks, and a level is at least one pixel wide. Dxt1 at 10 x 10, level 1,
    // is 5 x 5 pixels, so 2 x 2 blocks of 8 bytes, 32 in all.
    const auto blocks = [&](int32_t size) { return std::size_t((std::max(size >> level, 1) - 1) / block.side + 1); };
    return blocks(width) * blocks(height) * block.bytes;
}

int32_t MipLevelCount(int32_t width, int32_t height) {
    // Each level halves the longer side: 100 has 7 bits, for the levels 100, 50, 25, 12, 6, 3 and
    // 1.
    return static_cast<int32_t>(std::bit_width(static_cast<uint32_t>(std::max(width, height))));
}

Color ReadPixel(const uint8_t* at, PixelFormat format) {
    uint16_t word = 0;
    // The length is 0 for a format of one byte, so reading the last pixel does not run past the
    // buffer. Copying also allows an address that is not aligned.
    std::memcpy(&word, at, sizeof(word) * (BlockOf(format).bytes >= 2));
    switch (format) {
        case PixelFormat::Rgba32: return Color{float(at[0]), float(at[1]), float(at[2]), float(at[3])} * (1 / 255.0f);
        case PixelFormat::Argb32: return Color{float(at[1]), float(at[2]), float(at[3]), float(at[0])} * (1 / 255.0f);
        case PixelFormat::Bgra32: return Color{float(at[2]), float(at[1]), float(at[0]), float(at[3])} * (1 / 255.0f);
        case PixelFormat::Rgb24: return Color{float(at[0]), float(at[1]), float(at[2]), 255} * (1 / 255.0f);
        case PixelFormat::Alpha8: return {1, 1, 1, float(at[0]) / 255.0f};
        case PixelFormat::Rgb565: return {Unpack(word, 11, 5), Unpack(word, 5, 6), Unpack(word, 0, 5), 1};
        case PixelFormat::Rgba4444:
            return {Unpack(word, 12, 4), Unpack(word, 8, 4), Unpack(word, 4, 4), Unpack(word, 0, 4)};
        case PixelFormat::Argb4444:
            return {Unpack(word, 8, 4), Unpack(word, 4, 4), Unpack(word, 0, 4), Unpack(word, 12, 4)};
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
        // A compressed format has no separate pixel to read.
        default: return {};
    }
}

void WritePixel(uint8_t* at, PixelFormat format, Color color) {
    // Copies as many bytes as the value's type has, so that type must match the pixel size. The
    // packed formats are therefore cast to 16 bits first.
    const auto write = [at](const auto& value) { std::memcpy(at, &value, sizeof(value)); };
    switch (format) {
        case PixelFormat::Rgba32:
            write(std::array{ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a)});
            break;
        // This and the two reordered formats below move components into the places where the Rgba
        // variant stores the wanted bytes or bits.
        case PixelFormat::Argb32: WritePixel(at, PixelFormat::Rgba32, {color.a, color.r, color.g, color.b}); break;
        case PixelFormat::Bgra32: WritePixel(at, PixelFormat::Rgba32, {color.b, color.g, color.r, color.a}); break;
        case PixelFormat::Argb4444: WritePixel(at, PixelFormat::Rgba4444, {color.a, color.r, color.g, color.b}); break;
        case PixelFormat::Rgb24: write(std::array{ToByte(color.r), ToByte(color.g), ToByte(color.b)}); break;
        case PixelFormat::Alpha8: write(ToByte(color.a)); break;
        case PixelFormat::Rgb565:
            write(static_cast<uint16_t>(Quantize(color.r, 5) << 11 | Quantize(color.g, 6) << 5 | Quantize(color.b, 5)));
            break;
        case PixelFormat::Rgba4444:
            write(static_cast<uint16_t>(Quantize(color.r, 4) << 12 | Quantize(color.g, 4) << 8 |
                                        Quantize(color.b, 4) << 4 | Quantize(color.a, 4)));
            break;
        case PixelFormat::HalfRgba:
            // Halves and depth are not clamped to 0 to 1, unlike the integer formats.
            write(std::array{ToHalf(color.r), ToHalf(color.g), ToHalf(color.b), ToHalf(color.a)});
            break;
        case PixelFormat::Depth: write(color.r); break;
        default: break;
    }
}

}  // namespace runtime
