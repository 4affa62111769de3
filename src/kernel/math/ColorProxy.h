#pragma once

#include "runtime/math/Vectors.h"

namespace LightQz {

/// Arithmetic on colours, alpha included and never clamped. Printed text is tinted with it.
struct ColorProxy {
    using Color = runtime::Color;

    static constexpr Color Add(const Color& a, const Color& b) { return a + b; }
    static constexpr Color Subtract(const Color& a, const Color& b) { return a - b; }
    static constexpr Color Mul(const Color& v, float d) { return v * d; }
    static constexpr Color Dev(const Color& v, float d) { return {v.r / d, v.g / d, v.b / d, v.a / d}; }
    /// Per component: a tint.
    static constexpr Color Cross(const Color& a, const Color& b) { return a * b; }
};

}  // namespace LightQz
