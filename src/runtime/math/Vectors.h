/*
 * Provides the small float vectors and the colour, with their arithmetic, as plain values passed
 * by copy. The operators are constexpr, while Length and Normalize are not, because they take a
 * square root. Length, Normalize and Lerp are templates that work on a type through its operators
 * and its Dot overload, so a type lacking one of these fails to compile only when such a template
 * is used with it.
 */
#pragma once

#include <cmath>
#include <string>

namespace runtime {

// Declared only by name, so that including this header does not pull in the type system.
// References to an incomplete type are enough for the declarations below.
class Type;
template <class T>
class TypeInfo;
template <class T>
const Type& TypeOf();

constexpr float kPi = 3.14159265358979f;
constexpr float kDegToRad = kPi / 180.0f;
constexpr float kRadToDeg = 180.0f / kPi;
/// Vectors up to this length have no direction: normalising them gives zero.
constexpr float kNoLength = 0.00001f;

struct Vec2 {
    float x = 0, y = 0;
    // Compares floats exactly: results that differ by rounding are unequal, and a vector holding
    // NaN does not equal itself.
    constexpr bool operator==(const Vec2&) const = default;
};
struct Vec3 {
    float x = 0, y = 0, z = 0;
    constexpr bool operator==(const Vec3&) const = default;
};
struct Vec4 {
    float x = 0, y = 0, z = 0, w = 0;
    constexpr bool operator==(const Vec4&) const = default;
};
/// Red, green, blue and alpha, 0 to 1 but not clamped.
struct Color {
    float r = 0, g = 0, b = 0, a = 0;
    constexpr bool operator==(const Color&) const = default;
    // Implicit, so a colour can be passed where a Vec4 is expected, as in Dot. The components keep
    // their order, with alpha as w.
    constexpr operator Vec4() const { return {r, g, b, a}; }
};
constexpr Color kWhite{1, 1, 1, 1};
constexpr Color kBlack{0, 0, 0, 1};

constexpr Vec2 operator+(Vec2 a, Vec2 b) {
    return {a.x + b.x, a.y + b.y};
}
constexpr Vec2 operator-(Vec2 a, Vec2 b) {
    return {a.x - b.x, a.y - b.y};
}
constexpr Vec2 operator-(Vec2 a) {
    return {-a.x, -a.y};
}
constexpr Vec2 operator*(Vec2 a, float s) {
    return {a.x * s, a.y * s};
}
constexpr Vec2 operator*(float s, Vec2 a) {
    return a * s;
}
constexpr Vec2 operator/(Vec2 a, float s) {
    return {a.x / s, a.y / s};
}
constexpr Vec2& operator+=(Vec2& a, Vec2 b) {
    return a = a + b;
}
constexpr Vec2& operator-=(Vec2& a, Vec2 b) {
    return a = a - b;
}
constexpr Vec2& operator*=(Vec2& a, float s) {
    return a = a * s;
}

constexpr Vec3 operator+(Vec3 a, Vec3 b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
constexpr Vec3 operator-(Vec3 a, Vec3 b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
constexpr Vec3 operator-(Vec3 a) {
    return {-a.x, -a.y, -a.z};
}
constexpr Vec3 operator*(Vec3 a, float s) {
    return {a.x * s, a.y * s, a.z * s};
}
constexpr Vec3 operator*(float s, Vec3 a) {
    return a * s;
}
// Has no check for zero: dividing by 0 gives infinities or NaN. Normalize compares the length
// first for this reason.
constexpr Vec3 operator/(Vec3 a, float s) {
    return {a.x / s, a.y / s, a.z / s};
}
constexpr Vec3& operator+=(Vec3& a, Vec3 b) {
    return a = a + b;
}
constexpr Vec3& operator-=(Vec3& a, Vec3 b) {
    return a = a - b;
}
constexpr Vec3& operator*=(Vec3& a, float s) {
    return a = a * s;
}

constexpr Vec4 operator+(Vec4 a, Vec4 b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w};
}
constexpr Vec4 operator-(Vec4 a, Vec4 b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
}
constexpr Vec4 operator*(Vec4 a, float s) {
    return {a.x * s, a.y * s, a.z * s, a.w * s};
}
constexpr Vec4 operator/(Vec4 a, float s) {
    return {a.x / s, a.y / s, a.z / s, a.w / s};
}

constexpr Color operator+(Color a, Color b) {
    return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a};
}
constexpr Color operator-(Color a, Color b) {
    return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a};
}
constexpr Color operator*(Color a, float s) {
    return {a.r * s, a.g * s, a.b * s, a.a * s};
}
// Tints one colour by another, alpha included: white leaves the other colour as it is, and black
// clears r, g and b but keeps alpha.
constexpr Color operator*(Color a, Color b) {
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a};
}

constexpr float Dot(Vec2 a, Vec2 b) {
    return a.x * b.x + a.y * b.y;
}
constexpr float Dot(Vec3 a, Vec3 b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr float Dot(Vec4 a, Vec4 b) {
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
}
// The order matters, as swapping the arguments flips the sign: +x with +y gives +z. Parallel
// vectors give zero, so check before using the result as a direction.
constexpr Vec3 Cross(Vec3 a, Vec3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
/// Multiplies component by component.
constexpr Vec2 Scale(Vec2 a, Vec2 b) {
    return {a.x * b.x, a.y * b.y};
}
constexpr Vec3 Scale(Vec3 a, Vec3 b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}
constexpr Vec3 Min(Vec3 a, Vec3 b) {
    // Chosen per component, so the result may be neither argument: (1, 5, 0) and (2, 3, 0) give
    // (1, 3, 0). Bounds relies on this to grow around a point.
    return {a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y, a.z < b.z ? a.z : b.z};
}
constexpr Vec3 Max(Vec3 a, Vec3 b) {
    return {a.x > b.x ? a.x : b.x, a.y > b.y ? a.y : b.y, a.z > b.z ? a.z : b.z};
}

template <class V>
float Length(V v) {
    return std::sqrt(Dot(v, v));
}
/// Divides by the length. Multiplying by its reciprocal would not give exactly 1 for a vector along an axis.
template <class V>
V Normalize(V v) {
    const float length = Length(v);
    // The comparison is also false for a NaN length, so such a vector becomes zero as well.
    return length > kNoLength ? v / length : V{};
}
template <class V>
constexpr V Lerp(V a, V b, float t) {
    // Clamped first, so the result does not run past either end: from 10 to 20, a `t` of 0.25
    // gives 12.5 and 1.5 gives 20.
    t = t < 0 ? 0 : t > 1 ? 1 : t;
    return a + (b - a) * t;
}

std::string ToText(const Vec2& v);
std::string ToText(const Vec3& v);
std::string ToText(const Vec4& v);
std::string ToText(const Color& c);
void Describe(TypeInfo<Vec2>& type);
void Describe(TypeInfo<Vec3>& type);
void Describe(TypeInfo<Vec4>& type);
void Describe(TypeInfo<Color>& type);
extern template const Type& TypeOf<Vec2>();
extern template const Type& TypeOf<Vec3>();
extern template const Type& TypeOf<Vec4>();
extern template const Type& TypeOf<Color>();

}  // namespace runtime
