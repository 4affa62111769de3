#include "runtime/math/Rotation.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/quaternion.hpp>

#include "runtime/core/Numbers.h"
#include "runtime/core/Types.h"

namespace runtime {

template const Type& TypeOf<Quat>();
static const Described<Quat> describedQuat;

namespace {

Quat Scaled(Quat q, float by) {
    return {q.x * by, q.y * by, q.z * by, q.w * by};
}

/// Wraps an angle into [0, 360). An angle just below 360 becomes 0.
float Turned(double radians) {
    double degrees = std::fmod(radians * (180.0 / 3.14159265358979323846), 360.0);
    degrees = degrees < 0 ? degrees + 360.0 : degrees;
    const float rounded = static_cast<float>(degrees);
    return rounded >= 359.99997f || rounded < 0.00001f ? 0 : rounded;
}

/// The rotation whose matrix has these columns, which are at right angles and of unit length.
Quat FromAxes(Vec3 right, Vec3 up, Vec3 forward) {
    const glm::quat q =
        glm::quat_cast(glm::mat3(right.x, right.y, right.z, up.x, up.y, up.z, forward.x, forward.y, forward.z));
    return {q.x, q.y, q.z, q.w};
}

/// The part of `v` at right angles to the unit vector `axis`, at unit length; zero when there is none.
Vec3 Across(Vec3 v, Vec3 axis) {
    const auto part = [axis](Vec3 from) { return from - axis * Dot(from, axis); };
    const Vec3 rest = part(Normalize(v));
    // Project twice, because the first result is imprecise when `v` is almost parallel to the axis.
    return Length(rest) > 0.0001f ? Normalize(part(Normalize(rest))) : Vec3{};
}

}  // namespace

Quat Normalize(Quat q) {
    const float length = std::sqrt(Dot(q, q));
    return length > kNoLength ? Scaled(q, 1 / length) : kNoRotation;
}

Quat FromEuler(Vec3 degrees) {
    const Vec3 half = degrees * (kDegToRad * 0.5f);
    const Quat x{std::sin(half.x), 0, 0, std::cos(half.x)};
    const Quat y{0, std::sin(half.y), 0, std::cos(half.y)};
    const Quat z{0, 0, std::sin(half.z), std::cos(half.z)};
    return y * x * z;
}

Vec3 ToEuler(Quat rotation) {
    const Quat q = Normalize(rotation);
    const double x = q.x, y = q.y, z = q.z, w = q.w;
    // R = Ry * Rx * Rz holds -sin(x) in row 1, column 2.
    const double sinX = std::clamp(2 * (w * x - y * z), -1.0, 1.0);
    if (std::abs(sinX) > 0.9999995) {  // gimbal lock: y and z rotate about the same axis, so use only y
        const double turn = std::atan2(2 * (x * y - w * z) * (sinX > 0 ? 1 : -1), 1 - 2 * (y * y + z * z));
        return {sinX > 0 ? 90.0f : 270.0f, Turned(turn), 0};
    }
    return {Turned(std::asin(sinX)), Turned(std::atan2(2 * (x * z + w * y), 1 - 2 * (x * x + y * y))),
            Turned(std::atan2(2 * (x * y + w * z), 1 - 2 * (x * x + z * z)))};
}

Quat AngleAxis(float degrees, Vec3 axis) {
    const Vec3 unit = Normalize(axis);
    if (unit == Vec3{}) {
        return kNoRotation;
    }
    const float half = degrees * kDegToRad * 0.5f;
    const Vec3 v = unit * std::sin(half);
    return {v.x, v.y, v.z, std::cos(half)};
}

Quat LookRotation(Vec3 forward, Vec3 up, Vec3 fallbackRight) {
    const Vec3 z = Normalize(forward);
    if (z == Vec3{}) {
        return kNoRotation;
    }
    const Vec3 side = Cross(up, z);
    const float length = Length(side);
    if (length > 0.1f * Length(up) && length > kNoLength) {  // far enough from parallel to be exact
        const Vec3 x = side / length;
        return FromAxes(x, Cross(z, x), z);
    }
    Vec3 y = Across(up, z);
    if (y == Vec3{}) {
        Vec3 x = Across(fallbackRight, z);
        if (x == Vec3{}) {
            x = Across(std::abs(z.x) < 0.5f ? Vec3{1, 0, 0} : Vec3{0, 1, 0}, z);
        }
        y = Cross(z, x);
    }
    return FromAxes(Cross(y, z), y, z);
}

Quat FromTo(Vec3 from, Vec3 to) {
    const Vec3 a = Normalize(from), b = Normalize(to);
    if (a == Vec3{} || b == Vec3{}) {
        return kNoRotation;
    }
    const float cosine = Dot(a, b);
    if (cosine < -0.999999f) {  // opposite directions: rotate about any perpendicular axis
        return AngleAxis(180, Across(std::abs(a.x) < 0.5f ? Vec3{1, 0, 0} : Vec3{0, 1, 0}, a));
    }
    const Vec3 axis = Cross(a, b);
    return Normalize(Quat{axis.x, axis.y, axis.z, 1 + cosine});
}

float Angle(Quat a, Quat b) {
    const Quat turn = Normalize(a) * Inverse(Normalize(b));
    // The arc tangent stays exact for small turns, where the arc cosine does not.
    return 2 * kRadToDeg * std::atan2(Length(Vec3{turn.x, turn.y, turn.z}), std::abs(turn.w));
}

Quat Lerp(Quat a, Quat b, float t) {
    t = std::clamp(t, 0.0f, 1.0f);
    const float other = Dot(a, b) < 0 ? -t : t;
    const Quat from = Scaled(a, 1 - t), to = Scaled(b, other);
    return Normalize(Quat{from.x + to.x, from.y + to.y, from.z + to.z, from.w + to.w});
}

Quat Slerp(Quat a, Quat b, float t) {
    t = std::clamp(t, 0.0f, 1.0f);
    a = Normalize(a);
    b = Normalize(b);
    float cosine = Dot(a, b);
    if (cosine < 0) {
        b = Scaled(b, -1);
        cosine = -cosine;
    }
    if (cosine > 0.9995f) {
        return Lerp(a, b, t);
    }
    const float angle = std::acos(cosine);
    const Quat from = Scaled(a, std::sin((1 - t) * angle)), to = Scaled(b, std::sin(t * angle));
    return Normalize(Quat{from.x + to.x, from.y + to.y, from.z + to.z, from.w + to.w});
}

std::string ToText(const Quat& q) {
    return ToText(Vec4{q.x, q.y, q.z, q.w});
}

void Describe(TypeInfo<Quat>& type) {
    type.Name("NativeEngine.Quat").Field("x", &Quat::x).Field("y", &Quat::y).Field("z", &Quat::z).Field("w", &Quat::w);
}

}  // namespace runtime
