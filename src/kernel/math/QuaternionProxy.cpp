/*
 * Builds quaternions from axes, angles, matrices and directions, and converts them back to angles,
 * matrices and text. The builders overwrite their first argument, except `GetRotationTo`, which
 * returns its result. `ToRawData` goes through `ToMatrix3D`. `ToEulerAnglesExt` follows another
 * angle convention than `FromEulerAngles`, so the two do not form a round trip.
 */
#include "kernel/math/QuaternionProxy.h"

#include <algorithm>

#include "kernel/math/ElementAt.h"
#include "kernel/math/MathConsts.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

using runtime::Mat4;
using runtime::Quat;
using runtime::Vec3;

namespace {

constexpr float kQuarterTurn = runtime::kPi / 2;

}  // namespace

void QuaternionProxy::Normalize(Quat& a, float val) {
    const float by = static_cast<float>(val / GetMagnitude(a));
    a = {a.x * by, a.y * by, a.z * by, a.w * by};
}

void QuaternionProxy::FromAxisAngle(Quat& a, const Vec3& axis, float angle) {
    const double half = angle * 0.5f, sine = std::sin(half);
    a = {static_cast<float>(sine * axis.x), static_cast<float>(sine * axis.y), static_cast<float>(sine * axis.z),
         static_cast<float>(std::cos(half))};
    Normalize(a);
}

// Multiplies out the three half-angle quaternions, z * y * x. Their product already has unit
// length up to rounding, so it is not normalised.
void QuaternionProxy::FromEulerAngles(Quat& a, float ax, float ay, float az) {
    const double cX = std::cos(ax * 0.5), sX = std::sin(ax * 0.5);
    const double cY = std::cos(ay * 0.5), sY = std::sin(ay * 0.5);
    const double cZ = std::cos(az * 0.5), sZ = std::sin(az * 0.5);
    a = {static_cast<float>(sX * cY * cZ - cX * sY * sZ), static_cast<float>(cX * sY * cZ + sX * cY * sZ),
         static_cast<float>(cX * cY * sZ - sX * sY * cZ), static_cast<float>(cX * cY * cZ + sX * sY * sZ)};
}

void QuaternionProxy::FromEulerVector3D(Quat& a, const Vec3& b) {
    const Vec3 radians = b * MathConsts::DEGREES_TO_RADIANS;
    FromEulerAngles(a, radians.x, radians.y, radians.z);
}

void QuaternionProxy::ToEulerAngles(const Quat& a, Vec3& target) {
    // Clamped, because rounding errors can make the sine of 90 degrees greater than 1.
    target = {std::atan2(2 * (a.y * a.z + a.x * a.w), 1 - 2 * (a.x * a.x + a.y * a.y)),
              std::asin(std::clamp(2 * (a.y * a.w - a.x * a.z), -1.0f, 1.0f)),
              std::atan2(2 * (a.x * a.y + a.z * a.w), 1 - 2 * (a.y * a.y + a.z * a.z))};
}

void QuaternionProxy::ToEulerAnglesExt(const Quat& a, Vec3& target) {
    const double x = a.x, y = a.y, z = a.z, w = a.w;
    const double test = x * y + z * w;
    // `test` is half the sine of the attitude, so it nears 0.5 at 90 degrees. There both arguments
    // of the other two arctangents approach 0, and only x and w still give a usable heading. The
    // limit also keeps 2 * test within 0.9998, so the arcsine below needs no clamp.
    if (std::abs(test) > 0.4999) {
        const float side = test > 0 ? 1 : -1;
        target = {0, side * 2 * std::atan2(a.x, a.w), side * kQuarterTurn};
        return;
    }
    target = {static_cast<float>(std::atan2(2 * (x * w - y * z), 1 - 2 * (x * x + z * z))),
              static_cast<float>(std::atan2(2 * (y * w - x * z), 1 - 2 * (y * y + z * z))),
              static_cast<float>(std::asin(2 * test))};
}

// Fills the matrix column by column. Nothing is normalised: a quaternion of length 2 scales the
// rotation part by 4.
void QuaternionProxy::ToMatrix3D(const Quat& a, Mat4& target) {
    const float xx = a.x * a.x, yy = a.y * a.y, zz = a.z * a.z, ww = a.w * a.w;
    const float xy = 2 * a.x * a.y, xz = 2 * a.x * a.z, yz = 2 * a.y * a.z;
    const float xw = 2 * a.x * a.w, yw = 2 * a.y * a.w, zw = 2 * a.z * a.w;
    target = {{xx - yy - zz + ww, xy + zw, xz - yw, 0, xy - zw, yy - xx - zz + ww, yz + xw, 0, xz + yw, yz - xw,
               zz - xx - yy + ww, 0, 0, 0, 0, 1}};
}

void QuaternionProxy::ToRawData(const Quat& a, std::span<double> target, bool exclude4thRow) {
    Mat4 matrix;
    ToMatrix3D(a, matrix);
    // From the end, so that a target that is too short is left unchanged.
    for (int i = exclude4thRow ? 11 : 15; i >= 0; --i) {
        // Index 11 is row 2, column 3, so without the fourth row twelve values are written.
        ElementAt(target, i) = matrix.At(i / 4, i % 4);
    }
}

// Column 0 and the translation are not read.
void QuaternionProxy::FromMatrix(Quat& a, const Mat4& matrix) {
    a = runtime::LookRotation({matrix.At(0, 1), matrix.At(1, 1), matrix.At(2, 1)},
                              {matrix.At(0, 2), matrix.At(1, 2), matrix.At(2, 2)});
}

Quat QuaternionProxy::GetRotationTo(const Vec3& dest, const Vec3& fallbackAxis) {
    const Vec3 x{1, 0, 0}, to = runtime::Normalize(dest);
    const float cosine = runtime::Dot(x, to);
    Quat turn = runtime::kNoRotation;
    // For nearly opposite vectors the cross product and `s` both approach 0 and give no reliable
    // axis.
    if (cosine < -0.999999) {
        FromAxisAngle(turn, fallbackAxis, runtime::kPi);
    } else if (cosine < 1) {
        // `s` is twice the cosine of half the angle, so dividing the cross product by it leaves
        // the axis times the sine of half the angle. For `dest` (0, 1, 0) the cosine is 0, `s` is
        // 1.414 and the result is (0, 0, 0.707, 0.707), a quarter turn about z.
        const float s = static_cast<float>(std::sqrt(double{(cosine + 1) * 2}));
        const Vec3 axis = runtime::Cross(x, to) / s;
        turn = {axis.x, axis.y, axis.z, s * 0.5f};
        Normalize(turn);
    }
    return turn;
}

std::string QuaternionProxy::ToString(const Quat& a) {
    using runtime::ToText;
    return "{x : " + ToText(a.x) + " y : " + ToText(a.y) + " z : " + ToText(a.z) + " w : " + ToText(a.w) + "}";
}

}  // namespace LightQz
