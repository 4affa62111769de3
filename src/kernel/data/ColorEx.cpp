/*
 * Does the arithmetic on packed colours one channel at a time: a colour is split into four
 * numbers, each is computed as a float, and the results are packed again.
 */
#include "kernel/data/ColorEx.h"

#include <algorithm>

#include "kernel/math/ElementAt.h"
#include "runtime/core/Numbers.h"

namespace LightQz::ColorEx {

uint32_t argbFromFloat(float alpha, float red, float green, float blue) {
    return argb(runtime::ToUInt(alpha * 255), runtime::ToUInt(red * 255), runtime::ToUInt(green * 255),
                runtime::ToUInt(blue * 255));
}

// Alpha is scaled along with the colour channels. With factor 1.5, a channel of 200 becomes 300
// and is cut to 255, since argb does not mask its arguments and the excess would spill into the
// next channel.
uint32_t Multiply(uint32_t color, float factor) {
    const auto channel = [=](uint32_t value) {
        return std::min(runtime::ToUInt(static_cast<float>(value) * factor), 255u);
    };
    return argb(channel(a(color)), channel(r(color)), channel(g(color)), channel(b(color)));
}

// From 100 to 200 at ratio 0.25, a channel becomes 125. The result is not clamped here.
uint32_t Interpolate(uint32_t start, uint32_t end, float ratio) {
    const auto channel = [=](uint32_t from, uint32_t to) {
        const float first = static_cast<float>(from);
        return runtime::ToUInt(first + (static_cast<float>(to) - first) * ratio);
    };
    return argb(channel(a(start), a(end)), channel(r(start), r(end)), channel(g(start), g(end)),
                channel(b(start), b(end)));
}

std::span<float> ToVector(uint32_t color, std::span<float> to) {
    const runtime::Vec4 v = ToVector4D(color);
    ElementAt(to, 3) = v.w;  // first, so that an array that is too short is left unchanged
    to[0] = v.x;
    to[1] = v.y;
    to[2] = v.z;
    return to;
}

std::array<float, 4> ColorToVector(const runtime::Color& color) {
    return {color.r, color.g, color.b, color.a};
}

runtime::Color VectorToColor(std::span<const float> from) {
    // Reading the last element first makes a short array throw before the unchecked reads below.
    const float alpha = ElementAt(from, 3);
    return {from[0], from[1], from[2], alpha};
}

}  // namespace LightQz::ColorEx
