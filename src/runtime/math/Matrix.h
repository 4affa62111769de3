#pragma once

#include <bit>

#include "runtime/math/Rotation.h"

namespace runtime {

/// A 4x4 matrix for column vectors, with the translation in column 3. All zeros by default.
struct Mat4 {
    float m[16] = {};  // m[row + 4 * column]

    constexpr float& At(int row, int column) { return m[row + 4 * column]; }
    constexpr float At(int row, int column) const { return m[row + 4 * column]; }
    constexpr Vec4 Column(int c) const { return {m[4 * c], m[4 * c + 1], m[4 * c + 2], m[4 * c + 3]}; }
    constexpr Vec4 Row(int r) const { return {m[r], m[r + 4], m[r + 8], m[r + 12]}; }
    constexpr bool operator==(const Mat4&) const = default;

    /// Transforms a point and divides it by w.
    Vec3 Point(Vec3 p) const;
    /// Transforms a point, ignoring the last row. Only correct for affine matrices.
    constexpr Vec3 AffinePoint(Vec3 p) const { return Direction(p) + Vec3{m[12], m[13], m[14]}; }
    constexpr Vec3 Direction(Vec3 v) const {
        return {m[0] * v.x + m[4] * v.y + m[8] * v.z, m[1] * v.x + m[5] * v.y + m[9] * v.z,
                m[2] * v.x + m[6] * v.y + m[10] * v.z};
    }
};
constexpr Mat4 kIdentity{{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};

Mat4 operator*(const Mat4& a, const Mat4& b);
Vec4 operator*(const Mat4& a, Vec4 v);
/// Multiplies `a` by the matrix with the given columns. Several times faster than `*`, but both must be affine.
inline Mat4 AffineProduct(const Mat4& a, Vec3 x, Vec3 y, Vec3 z, Vec3 position) {
    using Four [[gnu::vector_size(16)]] = float;
    const auto column = [&a](int c) { return Four{a.m[4 * c], a.m[4 * c + 1], a.m[4 * c + 2], a.m[4 * c + 3]}; };
    const Four first = column(0), second = column(1), third = column(2);
    const auto direction = [&](Vec3 v) { return first * v.x + second * v.y + third * v.z; };
    const Four columns[] = {direction(x), direction(y), direction(z), direction(position) + column(3)};
    return std::bit_cast<Mat4>(columns);
}

/// Builds a matrix that scales, then rotates, then translates. The quaternion is not normalised, even if it is zero.
Mat4 Trs(Vec3 position, Quat rotation, Vec3 scale);
Mat4 Transpose(const Mat4& a);
/// For a singular matrix, sets `result` to all zeros and returns false.
bool Invert(const Mat4& a, Mat4& result);
Mat4 Inverse(const Mat4& a);
float Determinant(const Mat4& a);
/// Whether the upper 3x3 swaps left and right.
constexpr bool Mirrors(const Mat4& a) {
    return Dot(Cross({a.m[0], a.m[1], a.m[2]}, {a.m[4], a.m[5], a.m[6]}), Vec3{a.m[8], a.m[9], a.m[10]}) < 0;
}
/// A matrix whose `Direction` keeps normals perpendicular to a surface that `a` transforms. It changes their length.
Mat4 NormalMatrix(const Mat4& a);
/// Extract the rotation and the scale from a matrix made of translation, rotation and scale.
Quat RotationOf(const Mat4& a);
Vec3 ScaleOf(const Mat4& a);

// Projections for a view space that looks along -z, depth from -1 to 1.
Mat4 Perspective(float verticalDegrees, float aspect, float near, float far);
Mat4 Orthographic(float left, float right, float bottom, float top, float near, float far);

std::string ToText(const Mat4& a);
void Describe(TypeInfo<Mat4>& type);
extern template const Type& TypeOf<Mat4>();

}  // namespace runtime
