#pragma once

#include "kernel/math/VectorProxy.h"

namespace LightQz {

/// 2D vector arithmetic, mostly in place, for layout, springs, scroll views and collision shapes.
struct Vector2DProxy : VectorProxy<runtime::Vec2> {
    using Vec2 = runtime::Vec2;

    static constexpr Vec2 up() { return {0, 1}; }
    static constexpr float Dot(const Vec2& a, const Vec2& b) { return runtime::Dot(a, b); }
    /// Multiplies component by component.
    static constexpr Vec2 MulV(const Vec2& lhs, const Vec2& rhs) { return runtime::Scale(lhs, rhs); }
    static constexpr Vec2 Max(const Vec2& lhs, const Vec2& rhs) {
        return {std::max(lhs.x, rhs.x), std::max(lhs.y, rhs.y)};
    }
    static constexpr Vec2 Min(const Vec2& lhs, const Vec2& rhs) {
        return {std::min(lhs.x, rhs.x), std::min(lhs.y, rhs.y)};
    }
    static float Magnitude(const Vec2& v) { return runtime::Length(v); }
    static constexpr float SqrMagnitude(const Vec2& v) { return runtime::Dot(v, v); }
    /// Leaves a vector of length 0.0001 or less unchanged.
    static void Normalize(Vec2& lhs) {
        const float length = runtime::Length(lhs);
        if (length > 0.0001) {
            lhs = lhs / length;
        }
    }
    static bool NearEquals(const Vec2& a, const Vec2& b, float c) {
        return WithinTolerance(a.x - b.x, c) && WithinTolerance(a.y - b.y, c);
    }
    /// Does nothing, because a 2D vector has no w to divide by.
    static constexpr void Project(Vec2& /*v*/) {}
};

}  // namespace LightQz
