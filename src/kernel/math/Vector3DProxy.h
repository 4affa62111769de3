#pragma once

#include "kernel/math/VectorProxy.h"

namespace LightQz {

/// 3D vector arithmetic, mostly in place, for element tracks, flight paths and widget geometry.
struct Vector3DProxy : VectorProxy<runtime::Vec3> {
    using Vec3 = runtime::Vec3;

    /// Multiplies component by component.
    static constexpr Vec3 Scale(const Vec3& a, const Vec3& b) { return runtime::Scale(a, b); }
    static constexpr Vec3 CrossProduct(const Vec3& a, const Vec3& b) { return runtime::Cross(a, b); }
    static bool NearEquals(const Vec3& a, const Vec3& b, float c) {
        return WithinTolerance(a.x - b.x, c) && WithinTolerance(a.y - b.y, c) && WithinTolerance(a.z - b.z, c);
    }
    static constexpr Vec3 BuildFromVector2(runtime::Vec2 p) { return {p.x, p.y, 0}; }
    /// Does nothing, because a 3D vector has no w to divide by.
    static constexpr void Project(Vec3& /*v*/) {}
};

}  // namespace LightQz
