/*
 * Splits a matrix with its axes in the rows into translation, rotation and scale, and turns
 * dynamically typed values into bool. The matrix path first takes the scale out of the rows, so
 * that the rotation helpers receive unit axes, and then calls the one helper that fits the style.
 * The conversion to bool shares nothing with that path.
 */
#include "kernel/math/MathProxy.h"

#include <algorithm>
#include <cmath>

#include "kernel/legacy/Orientation3D.h"
#include "kernel/math/Matrix3DUtils.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Text.h"
#include "runtime/core/Value.h"

namespace LightQz {

using runtime::Mat4;
using runtime::Vec3;
using runtime::Vec4;

namespace {

Vec4 Narrow(double x, double y, double z, double w) {
    return {static_cast<float>(x), static_cast<float>(y), static_cast<float>(z), static_cast<float>(w)};
}

// These functions take the rows of a rotation matrix and return the rotation in one style each.

Vec4 EulerAngles(const Vec3& x, const Vec3& y, const Vec3& z) {
    const double aboutX = std::atan2(double{y.z}, double{z.z});
    const double aboutY = std::atan2(double{-x.z}, std::hypot(double{x.x}, double{x.y}));
    const double sine = std::sin(aboutX), cosine = std::cos(aboutX);
    // Takes the turn about x out before measuring z, so z stays defined when y is at 90 degrees.
    // There `y.z` and `z.z` are 0, `aboutX` becomes 0 and z receives the whole remaining turn.
    return Narrow(aboutX, aboutY, std::atan2(sine * z.x - cosine * y.x, cosine * y.y - sine * z.y), 0);
}

Vec4 Quaternion(const Vec3& x, const Vec3& y, const Vec3& z) {
    // Starts with a component that is not near 0, because the others are divided by it.
    if (const float trace = x.x + y.y + z.z; trace > 0) {
        // The trace is 4w² - 1. A quarter turn about z has trace 1, so w = sqrt(2) / 2 = 0.707, s
        // = 2.83 and z = (1 - -1) / 2.83 = 0.707.
        const double w = std::sqrt(trace + 1.0) / 2, s = 4 * w;
        return Narrow((y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, w);
    }
    if (x.x > y.y && x.x > z.z) {
        const double a = std::sqrt(1.0 + x.x - y.y - z.z) / 2, s = 4 * a;
        return Narrow(a, (x.y + y.x) / s, (x.z + z.x) / s, (y.z - z.y) / s);
    }
    if (y.y <= z.z) {
        const double c = std::sqrt(1.0 + z.z - x.x - y.y) / 2, s = 4 * c;
        return Narrow((x.z + z.x) / s, (y.z + z.y) / s, c, (x.y - y.x) / s);
    }
    const double b = std::sqrt(1.0 + y.y - x.x - z.z) / 2, s = 4 * b;
    return Narrow((x.y + y.x) / s, b, (y.z + z.y) / s, (z.x - x.z) / s);
}

Vec4 AxisAngle(const Vec3& x, const Vec3& y, const Vec3& z) {
    // Rounding can push the cosine just past 1, where acos would return NaN.
    const double angle = std::acos(std::clamp((x.x + y.y + z.z - 1.0) * 0.5, -1.0, 1.0));
    // The differences give the axis times 2 * sin(angle), so the length is divided out below.
    const Vec3 v{y.z - z.y, z.x - x.z, x.y - y.x};
    if (const double length = std::sqrt(double{runtime::Dot(v, v)}); length != 0) {
        return Narrow(v.x / length, v.y / length, v.z / length, angle);
    }
    // For a rotation by 180 degrees `v` is 0, and only the quaternion provides the axis. Without a rotation the axis
    // is 0.
    const Vec4 q = Quaternion(x, y, z);
    const Vec3 axis = runtime::Normalize(Vec3{q.x, q.y, q.z});
    return Narrow(axis.x, axis.y, axis.z, angle);
}

}  // namespace

const std::array<Vec4, 3>& MathProxy::Decompose(const Mat4& M, std::string_view orientationStyle) {
    const auto row = [&M](int r) { return Vec3{M.At(r, 0), M.At(r, 1), M.At(r, 2)}; };
    const Vec3 x = row(0), y = row(1), z = row(2);
    // A negative triple product means the rows are left-handed, which no rotation can express. The
    // negative z scale flips the third row back: rows (1,0,0), (0,1,0), (0,0,-1) give scale (1, 1,
    // -1) and no rotation.
    const bool mirrored = runtime::Dot(x, runtime::Cross(y, z)) < 0;
    const Vec3 scale{runtime::Length(x), runtime::Length(y), mirrored ? -runtime::Length(z) : runtime::Length(z)};

    // An unknown style is not an error; it selects the quaternion.
    const auto rotation = orientationStyle == Orientation3D::EULER_ANGLES ? EulerAngles
                          : orientationStyle == Orientation3D::AXIS_ANGLE ? AxisAngle
                                                                          : Quaternion;
    return Matrix3DUtils::CALCULATION_DECOMPOSE4 = {Vec4{M.At(3, 0), M.At(3, 1), M.At(3, 2), 0},
                                                    rotation(x / scale.x, y / scale.y, z / scale.z),
                                                    Vec4{scale.x, scale.y, scale.z, 0}};
}

bool MathProxy::ToBool(const runtime::Value& value) {
    if (const std::string* text = value.If<std::string>()) {
        // Surrounding blanks are ignored, so " True " is accepted, but the text "1" throws
        // although the number 1 is true.
        const std::string_view word = runtime::text::Trim(*text);
        const bool isTrue = runtime::text::EqualNoCase(word, "true");
        if (!isTrue && !runtime::text::EqualNoCase(word, "false")) {
            throw runtime::ParseError("Not a boolean: " + *text);
        }
        return isTrue;
    }
    double number = 0;
    // `ToNumber` serves only as a type test here; `number` is not used afterwards.
    if (!value.IsNone() && value.If<bool>() == nullptr && !value.ToNumber(number)) {
        throw runtime::ArgumentError("Not a boolean: " + value.ToText());
    }
    return value.IsTruthy();
}

}  // namespace LightQz
