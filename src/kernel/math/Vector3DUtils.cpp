#include "kernel/math/Vector3DUtils.h"

#include <algorithm>

#include "kernel/math/MathConsts.h"
#include "kernel/math/MatrixProxy.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

using runtime::Mat4;
using runtime::Vec3;

float Vector3DUtils::GetAngle(const Vec3& p, const Vec3& q) {
    // Clamped, because rounding errors can make the cosine of parallel vectors greater than 1. A zero vector gives NaN.
    return std::acos(std::clamp(runtime::Dot(p, q) / (runtime::Length(p) * runtime::Length(q)), -1.0f, 1.0f));
}

Vec3 Vector3DUtils::Matrix2Euler(const Mat4& m1) {
    const float aboutX = std::atan2(m1.At(2, 1), m1.At(2, 2));
    Mat4 rest = m1;  // without the rotation about x
    MatrixProxy::AppendRotationSimple(rest, aboutX * -180 / MathPI, MatrixProxy::X_AXIS);
    Vec3 angles{-aboutX, std::atan2(-rest.At(2, 0), std::hypot(rest.At(0, 0), rest.At(1, 0))),
                std::atan2(-rest.At(0, 1), rest.At(1, 1))};

    // (x, y, z) and (x ± 180°, 180° - y, z ± 180°) are the same rotation. If x or z is about 180°, the second form is
    // used, because that angle is then about 0.
    const auto shift = [](float& angle) { angle += angle > 0 ? -MathPI : MathPI; };
    const auto trade = [&](float& half, float& other) {
        const int32_t turns = runtime::RoundToInt(half / MathPI);
        if (turns != 1 && turns != -1) {
            return false;
        }
        half -= static_cast<float>(turns) * MathPI;
        angles.y = (angles.y > 0 ? MathPI : -MathPI) - angles.y;
        shift(other);
        return true;
    };
    if (!trade(angles.z, angles.x)) {
        trade(angles.x, angles.z);
    }
    return angles;
}

Vec3 Vector3DUtils::Quaternion2euler(runtime::Quat q) {
    const float test = q.x * q.y + q.z * q.w;
    if (std::abs(test) > 0.499f) {  // pitched by 90 degrees up or down
        const float side = test > 0 ? 1 : -1;
        return {side * 2 * std::atan2(q.x, q.w), side * MathPI / 2, 0};
    }
    return {std::atan2(2 * q.y * q.w - 2 * q.x * q.z, 1 - 2 * q.y * q.y - 2 * q.z * q.z), std::asin(2 * test),
            std::atan2(2 * q.x * q.w - 2 * q.y * q.z, 1 - 2 * q.x * q.x - 2 * q.z * q.z)};
}

Vec3 Vector3DUtils::Matrix2scale(const Mat4& m) {
    const auto length = [&m](int column) {
        return runtime::Length(Vec3{m.At(0, column), m.At(1, column), m.At(2, column)});
    };
    return {length(0), length(1), length(2)};
}

Vec3 Vector3DUtils::RotatePoint(const Vec3& aPoint, const Vec3& rotation) {
    if (rotation == Vec3{}) {
        return aPoint;
    }
    const Vec3 angle = rotation * MathConsts::DEGREES_TO_RADIANS;
    const auto turn = [](float& from, float& to, float by) {
        const float cosine = std::cos(by), sine = std::sin(by), before = from;
        from = cosine * from - sine * to;
        to = sine * before + cosine * to;
    };
    Vec3 p = aPoint;
    turn(p.y, p.z, angle.x);
    turn(p.z, p.x, angle.y);
    turn(p.x, p.y, angle.z);
    return p;
}

std::vector<Vec3> Vector3DUtils::Subdivide(const Vec3& startVal, const Vec3& endVal, int32_t numSegments) {
    std::vector<Vec3> points;
    for (int32_t i = 1; i < numSegments; ++i) {
        points.push_back(startVal + (endVal - startVal) / static_cast<float>(numSegments) * static_cast<float>(i));
    }
    points.push_back(endVal);
    return points;
}

}  // namespace LightQz
