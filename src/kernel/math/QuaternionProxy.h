#pragma once

#include <span>
#include <string>

#include "runtime/math/Matrix.h"

namespace LightQz {

/// Changes quaternions in place. Angles are in radians unless a comment says degrees. Element tracks, collision shapes
/// and widgets rotate many points with `RotatePoint`.
class QuaternionProxy {
public:
    using Quat = runtime::Quat;
    using Vec3 = runtime::Vec3;

    static double GetMagnitude(const Quat& a) { return std::sqrt(double{runtime::Dot(a, a)}); }
    /// Scales the quaternion to length `val`. The all-zero quaternion becomes NaN.
    static void Normalize(Quat& a, float val = 1);
    /// Computes a = b * c, so the rotation `c` is applied first.
    static void Multiply(Quat& a, const Quat& b, const Quat& c) { a = b * c; }
    static Quat MultiplyVector(const Quat& a, const Vec3& d) { return a * Quat{d.x, d.y, d.z, 0}; }
    static void Slerp(Quat& a, const Quat& b, const Quat& c, float d) { a = runtime::Slerp(b, c, d); }
    static Quat Clone(const Quat& a) { return a; }
    static void CopyFrom(Quat& a, const Quat& b) { a = b; }
    static void IDENTITY(Quat& a) { a = runtime::kNoRotation; }
    /// The quaternion must have unit length, or the point is scaled as well.
    static constexpr Vec3 RotatePoint(const Quat& a, const Vec3& b) {
        const Quat turned = a * Quat{b.x, b.y, b.z, 0} * runtime::Inverse(a);
        return {turned.x, turned.y, turned.z};
    }

    /// The axis must have unit length, or the angle comes out different.
    static void FromAxisAngle(Quat& a, const Vec3& axis, float angle);
    /// Rotates about x first, then y, then z, which differs from the runtime's order.
    static void FromEulerAngles(Quat& a, float ax, float ay, float az);
    /// Like `FromEulerAngles`, in degrees.
    static void FromEulerVector3D(Quat& a, const Vec3& b);
    /// The inverse of `FromEulerAngles`.
    static void ToEulerAngles(const Quat& a, Vec3& target);
    /// Computes heading about y, attitude about z and bank about x. At the poles the whole rotation goes into the
    /// heading.
    static void ToEulerAnglesExt(const Quat& a, Vec3& target);

    static void ToMatrix3D(const Quat& a, runtime::Mat4& target);
    /// Writes the rotation matrix row by row, the fourth row only unless it is excluded. Throws IndexError if the
    /// target is too short.
    static void ToRawData(const Quat& a, std::span<double> target, bool exclude4thRow);
    /// Uses column 1 as forward and column 2 as up, so the identity matrix does not give the identity rotation.
    static void FromMatrix(Quat& a, const runtime::Mat4& matrix);

    /// Returns the shortest rotation from +x to `dest`. A rotation of 180 degrees uses the fallback axis.
    static Quat GetRotationTo(const Vec3& dest, const Vec3& fallbackAxis);

    /// Formats as "{x : 0 y : 0 z : 0 w : 1}".
    static std::string ToString(const Quat& a);
};

}  // namespace LightQz
