#pragma once

#include <cstdint>
#include <vector>

#include "runtime/math/Matrix.h"

namespace LightQz {

/// Angles and rotations of the older display API, each with a convention of its own. For nodes use the runtime's.
class Vector3DUtils {
public:
    using Vec3 = runtime::Vec3;

    static constexpr float MathPI = 3.1415927f;

    /// In radians; not a number for a vector without length.
    static float GetAngle(const Vec3& p, const Vec3& q);
    /// For Rz * Ry * Rx, in radians, with the angle about x negated.
    static Vec3 Matrix2Euler(const runtime::Mat4& m1);
    /// In radians: heading, attitude and bank, about y, z and x.
    static Vec3 Quaternion2euler(runtime::Quat q);
    static Vec3 Matrix2scale(const runtime::Mat4& m);
    /// Turns about x first, then y, then z, by degrees.
    static Vec3 RotatePoint(const Vec3& aPoint, const Vec3& rotation);
    /// The ends of equal steps, the last one `endVal` itself, which is also the answer to less than two segments.
    static std::vector<Vec3> Subdivide(const Vec3& startVal, const Vec3& endVal, int32_t numSegments);
};

}  // namespace LightQz
