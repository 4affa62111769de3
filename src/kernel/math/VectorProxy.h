#pragma once

#include <algorithm>
#include <cmath>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// Operations shared by the helpers for 2D, 3D and 4D vectors.
template <class V>
struct VectorProxy {
    static constexpr V Add(const V& a, const V& b) { return a + b; }
    static constexpr V Subtract(const V& a, const V& b) { return a - b; }
    static constexpr V Mul(const V& v, float d) { return v * d; }
    static constexpr V Dev(const V& v, float d) { return v / d; }

    /// Returns radians; a zero-length vector gives a right angle.
    static float AngleBetween(const V& a, const V& b) {
        return std::acos(std::clamp(runtime::Dot(runtime::Normalize(a), runtime::Normalize(b)), -1.0f, 1.0f));
    }

    // These change the first vector.
    static constexpr void Negate(V& v) { v = v * -1.0f; }
    static constexpr void CopyFrom(V& a, const V& b) { a = b; }
    static constexpr void IncrementBy(V& a, const V& b) { a = a + b; }
    static constexpr void DecrementBy(V& a, const V& b) { a = a - b; }
    static constexpr void ScaleBy(V& a, float d) { a = a * d; }

protected:
    /// Whether a difference is smaller than the tolerance, whose sign does not matter.
    static bool WithinTolerance(float difference, float c) { return std::abs(difference) < std::abs(c); }
};

}  // namespace LightQz
