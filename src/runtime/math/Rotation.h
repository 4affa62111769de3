#pragma once

#include "runtime/math/Vectors.h"

namespace runtime {

/// A rotation quaternion. The default is all zeros, which is not a valid rotation; the identity is `kNoRotation`.
struct Quat {
    float x = 0, y = 0, z = 0, w = 0;
    constexpr bool operator==(const Quat&) const = default;
};
constexpr Quat kNoRotation{0, 0, 0, 1};

constexpr float Dot(Quat a, Quat b) {
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}
/// The rotation that applies `b` first, then `a`.
constexpr Quat operator*(Quat a, Quat b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
constexpr Vec3 operator*(Quat q, Vec3 v) {
    const Vec3 u{q.x, q.y, q.z};
    const Vec3 t = 2.0f * Cross(u, v);
    return v + q.w * t + Cross(u, t);
}
constexpr Quat Inverse(Quat q) {
    return {-q.x, -q.y, -q.z, q.w};
}
/// The zero quaternion becomes the identity.
Quat Normalize(Quat q);

/// Angles in degrees, applied z, then x, then y.
Quat FromEuler(Vec3 degrees);
/// Returns angles in degrees, each in [0, 360).
Vec3 ToEuler(Quat q);
/// +90 degrees about y turns +z to +x.
Quat AngleAxis(float degrees, Vec3 axis);
/// The rotation that maps +z to `forward` and +y as close to `up` as possible. A zero `forward` gives the identity. If
/// `forward` is parallel to `up`, +x is mapped to `fallbackRight`.
Quat LookRotation(Vec3 forward, Vec3 up = {0, 1, 0}, Vec3 fallbackRight = {1, 0, 0});
/// The shortest rotation from one direction to the other.
Quat FromTo(Vec3 from, Vec3 to);
/// The angle between two rotations in degrees, from 0 to 180.
float Angle(Quat a, Quat b);
/// Both interpolate along the shorter arc, clamp `t` to 0..1, and return a unit quaternion.
Quat Lerp(Quat a, Quat b, float t);
Quat Slerp(Quat a, Quat b, float t);

std::string ToText(const Quat& q);
void Describe(TypeInfo<Quat>& type);
extern template const Type& TypeOf<Quat>();

}  // namespace runtime
