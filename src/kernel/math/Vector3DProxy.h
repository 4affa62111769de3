#pragma once

#include "kernel/math/VectorProxy.h"

namespace LightQz {

/// Arithmetic on 3D vectors, much of it in place: element tracks, flight paths, widget geometry.
struct Vector3DProxy : VectorProxy<runtime::Vec3> {
    using Vec3 = runtime::Vec3;

    /// Per component.
    static constexpr Vec3 Scale(const Vec3& a, const Vec3& b) { return runtime::Scale(a, b); }
    static constexpr Vec3 CrossProduct(const Vec3& a, const Vec3& b) { return runtime::Cross(a, b); }
    static bool NearEquals(const Vec3& a, const Vec3& b, float c) {
        return WithinTolerance(a.x - b.x, c) && WithinTolerance(a.y - b.y, c) && WithinTolerance(a.z - b.z, c);
    }
    static constexpr Vec3 BuildFromVector2(runtime::Vec2 p) { return {p.x, p.y, 0}; }
    /// Only vectors with a w have something to divide by.
    static constexpr void Project(Vec3& /*v*/) {}
};

}  // namespace LightQz
