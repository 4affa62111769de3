#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// Colours packed into 32 bits as ARGB, with alpha in the most significant byte.
namespace ColorEx {

constexpr uint32_t WHITE = 0xFFFFFFFF, SILVER = 0xFFC0C0C0, GRAY = 0xFF808080, BLACK = 0xFF000000;
constexpr uint32_t RED = 0xFFFF0000, MAROON = 0xFF800000, YELLOW = 0xFFFFFF00, OLIVE = 0xFF808000;
constexpr uint32_t LIME = 0xFF00FF00, GREEN = 0xFF008000, AQUA = 0xFF00FFFF, TEAL = 0xFF008080;
constexpr uint32_t BLUE = 0xFF0000FF, NAVY = 0xFF000080, FUCHSIA = 0xFFFF00FF, PURPLE = 0xFF800080;

constexpr uint32_t a(uint32_t color) {
    return color >> 24;
}
constexpr uint32_t r(uint32_t color) {
    return color >> 16 & 0xFF;
}
constexpr uint32_t g(uint32_t color) {
    return color >> 8 & 0xFF;
}
constexpr uint32_t b(uint32_t color) {
    return color & 0xFF;
}

// A channel value above 255 overflows into the next channel.
constexpr uint32_t argb(uint32_t alpha, uint32_t red, uint32_t green, uint32_t blue) {
    return alpha << 24 | red << 16 | green << 8 | blue;
}
constexpr uint32_t rgb(uint32_t red, uint32_t green, uint32_t blue) {
    return argb(0, red, green, blue);
}
/// Packs channels in the range 0 to 1.
uint32_t argbFromFloat(float alpha, float red, float green, float blue);

// These OR the value into a channel; bits that are already set stay set.
constexpr uint32_t SetA(uint32_t color, uint32_t value) {
    return color | value << 24;
}
constexpr uint32_t SetR(uint32_t color, uint32_t value) {
    return color | value << 16;
}
constexpr uint32_t SetG(uint32_t color, uint32_t value) {
    return color | value << 8;
}
constexpr uint32_t SetB(uint32_t color, uint32_t value) {
    return color | value;
}

/// Multiplies every channel by the factor and clamps it to 255.
uint32_t Multiply(uint32_t color, float factor);
/// Interpolates each channel from `start` at ratio 0 to `end` at ratio 1.
uint32_t Interpolate(uint32_t start, uint32_t end, float ratio);

// Conversions to and from RGBA floats in the range 0 to 1. An array of fewer than four elements throws.
constexpr runtime::Vec4 ToVector4D(uint32_t color) {
    constexpr float kScale = 1.0f / 255;
    return {static_cast<float>(r(color)) * kScale, static_cast<float>(g(color)) * kScale,
            static_cast<float>(b(color)) * kScale, static_cast<float>(a(color)) * kScale};
}
std::span<float> ToVector(uint32_t color, std::span<float> to);
std::array<float, 4> ColorToVector(const runtime::Color& color);
runtime::Color VectorToColor(std::span<const float> from);
constexpr runtime::Vec4 ColorToVector4D(const runtime::Color& color) {
    return color;
}
constexpr runtime::Color Vector4DToColor(const runtime::Vec4& v) {
    return {v.x, v.y, v.z, v.w};
}

/// Converts a packed colour to RGBA floats in the range 0 to 1, for the constants below.
constexpr std::array<float, 4> ToNumbers(uint32_t color) {
    return {static_cast<float>(r(color)) / 255, static_cast<float>(g(color)) / 255, static_cast<float>(b(color)) / 255,
            static_cast<float>(a(color)) / 255};
}
constexpr auto NUMBER_WHITE = ToNumbers(WHITE), NUMBER_SILVER = ToNumbers(SILVER), NUMBER_GRAY = ToNumbers(GRAY);
constexpr auto NUMBER_BLACK = ToNumbers(BLACK), NUMBER_RED = ToNumbers(RED), NUMBER_MAROON = ToNumbers(MAROON);
constexpr auto NUMBER_YELLOW = ToNumbers(YELLOW), NUMBER_OLIVE = ToNumbers(OLIVE), NUMBER_LIME = ToNumbers(LIME);
constexpr auto NUMBER_GREEN = ToNumbers(GREEN), NUMBER_AQUA = ToNumbers(AQUA), NUMBER_TEAL = ToNumbers(TEAL);
constexpr auto NUMBER_BLUE = ToNumbers(BLUE);

}  // namespace ColorEx
}  // namespace LightQz
