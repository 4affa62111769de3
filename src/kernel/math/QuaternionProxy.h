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
    /// Scales to this length. There is no answer for the quaternion of zeros: it becomes not a number.
    static void Normalize(Quat& a, float val = 1);
    /// a = b * c: `c` turns first.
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
    /// Turns about x first, then y, then z: not the order of the runtime.
    static void FromEulerAngles(Quat& a, float ax, float ay, float az);
    /// The same by degrees.
    static void FromEulerVector3D(Quat& a, const Vec3& b);
    /// What `FromEulerAngles` was given.
    static void ToEulerAngles(const Quat& a, Vec3& target);
    /// Heading about y, attitude about z, bank about x. Straight up or down the heading takes all.
    static void ToEulerAnglesExt(const Quat& a, Vec3& target);

    static void ToMatrix3D(const Quat& a, runtime::Mat4& target);
    /// The same matrix row by row, of which the fourth is only written if it is not excluded. Throws IndexError when
    /// the target is too short.
    static void ToRawData(const Quat& a, std::span<double> target, bool exclude4thRow);
    /// Looks along column 1 with column 2 up, so the identity does not come back as one.
    static void FromMatrix(Quat& a, const runtime::Mat4& matrix);

    /// The shortest turn of +x to this direction; half a turn goes about the fallback axis.
    static Quat GetRotationTo(const Vec3& dest, const Vec3& fallbackAxis);

    /// "{x : 0 y : 0 z : 0 w : 1}"
    static std::string ToString(const Quat& a);
};

}  // namespace LightQz
