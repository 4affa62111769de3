#pragma once

#include <cstdint>
#include <vector>

#include "runtime/math/Matrix.h"

namespace LightQz {

/// Helpers for angles, rotations and scales. Each has its own convention; for nodes, use the runtime's functions
/// instead.
class Vector3DUtils {
public:
    using Vec3 = runtime::Vec3;

    static constexpr float MathPI = 3.1415927f;

    /// Returns radians, or NaN for a zero-length vector.
    static float GetAngle(const Vec3& p, const Vec3& q);
    /// Returns the angles of Rz * Ry * Rx in radians, with the angle about x negated.
    static Vec3 Matrix2Euler(const runtime::Mat4& m1);
    /// Returns heading, attitude and bank (about y, z and x) in radians.
    static Vec3 Quaternion2euler(runtime::Quat q);
    static Vec3 Matrix2scale(const runtime::Mat4& m);
    /// Rotates about x first, then y, then z. Angles are in degrees.
    static Vec3 RotatePoint(const Vec3& aPoint, const Vec3& rotation);
    /// Returns the end points of equal segments; the last one is `endVal`. Fewer than two segments give only `endVal`.
    static std::vector<Vec3> Subdivide(const Vec3& startVal, const Vec3& endVal, int32_t numSegments);
};

}  // namespace LightQz
