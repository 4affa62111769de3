#pragma once

#include "kernel/math/VectorProxy.h"

namespace LightQz {

/// Arithmetic on 4D vectors.
struct Vector4DProxy : VectorProxy<runtime::Vec4> {
    using Vec4 = runtime::Vec4;

    static bool NearEquals(const Vec4& a, const Vec4& b, float c) {
        return WithinTolerance(a.x - b.x, c) && WithinTolerance(a.y - b.y, c) && WithinTolerance(a.z - b.z, c) &&
               WithinTolerance(a.w - b.w, c);
    }
    /// Divides x, y and z by w and leaves w unchanged.
    static constexpr void Project(Vec4& v) { v = {v.x / v.w, v.y / v.w, v.z / v.w, v.w}; }
};

}  // namespace LightQz
