#pragma once

#include "runtime/math/Vectors.h"

namespace LightQz {

/// Colour arithmetic on all four channels, without clamping. Text rendering uses it for tinting.
struct ColorProxy {
    using Color = runtime::Color;

    static constexpr Color Add(const Color& a, const Color& b) { return a + b; }
    static constexpr Color Subtract(const Color& a, const Color& b) { return a - b; }
    static constexpr Color Mul(const Color& v, float d) { return v * d; }
    static constexpr Color Dev(const Color& v, float d) { return {v.r / d, v.g / d, v.b / d, v.a / d}; }
    /// Multiplies component by component.
    static constexpr Color Cross(const Color& a, const Color& b) { return a * b; }
};

}  // namespace LightQz
