/*
 * Implements the 4x4 matrix operations: products, inverses, building from and splitting into
 * position, rotation and scale, and projections. Products and normals are computed directly, while
 * inverses, determinants and projections are left to glm, with ToGlm and FromGlm copying the
 * floats across unchanged. RotationOf and ScaleOf share one rule for mirrored matrices and must
 * change together.
 */
#include "runtime/math/Matrix.h"

#include <cmath>
#include <cstring>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>

#include "runtime/core/Numbers.h"
#include "runtime/core/Types.h"

namespace runtime {

template const Type& TypeOf<Mat4>();
static const Described<Mat4> describedMat4;

namespace {

// Both matrix types are column-major.
glm::mat4 ToGlm(const Mat4& a) {
    glm::mat4 result;
    std::memcpy(&result, a.m, sizeof(a.m));
    return result;
}

Mat4 FromGlm(const glm::mat4& a) {
    Mat4 result;
    std::memcpy(result.m, &a, sizeof(result.m));
    return result;
}

Vec3 Axis(const Mat4& a, int column) {
    return {a.At(0, column), a.At(1, column), a.At(2, column)};
}

}  // namespace

Vec3 Mat4::Point(Vec3 p) const {
    const Vec4 point = *this * Vec4{p.x, p.y, p.z, 1};
    // Perspective puts the distance into w: with a last row of 0, 0, -1, 0, a point at z = -2 gets
    // w = 2. If w is 0, the result is not finite.
    return Vec3{point.x, point.y, point.z} / point.w;
}

Mat4 operator*(const Mat4& a, const Mat4& b) {
    using Four [[gnu::vector_size(16)]] = float;
    Four left[4];
    std::memcpy(left, &a, sizeof left);
    const auto column = [&](int c) {
        // Column c of the product is the sum of a's columns, weighted by column c of `b`.
        return left[0] * b.At(0, c) + left[1] * b.At(1, c) + left[2] * b.At(2, c) + left[3] * b.At(3, c);
    };
    const Four columns[] = {column(0), column(1), column(2), column(3)};
    return std::bit_cast<Mat4>(columns);
}

Vec4 operator*(const Mat4& a, Vec4 v) {
    return a.Column(0) * v.x + a.Column(1) * v.y + a.Column(2) * v.z + a.Column(3) * v.w;
}

Mat4 Trs(Vec3 position, Quat q, Vec3 scale) {
    const Vec3 x = q * Vec3{1, 0, 0} * scale.x;
    const Vec3 y = q * Vec3{0, 1, 0} * scale.y;
    const Vec3 z = q * Vec3{0, 0, 1} * scale.z;
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

Mat4 NormalMatrix(const Mat4& a) {
    const Vec3 x{a.m[0], a.m[1], a.m[2]}, y{a.m[4], a.m[5], a.m[6]}, z{a.m[8], a.m[9], a.m[10]};
    // The cross products give the inverse transpose times the determinant, without a division.
    // Scale (2, 1, 1) yields (1, 2, 2), which is 2 times (0.5, 1, 1). The sign undoes a negative
    // determinant, which would reverse the normals.
    const float sign = Mirrors(a) ? -1.0f : 1.0f;
    return AffineProduct(kIdentity, Cross(y, z) * sign, Cross(z, x) * sign, Cross(x, y) * sign, {});
}

Mat4 Transpose(const Mat4& a) {
    return FromGlm(glm::transpose(ToGlm(a)));
}

bool Invert(const Mat4& a, Mat4& result) {
    // This copies `a` before `result` is written, so both may be the same matrix.
    const glm::dmat4 wide(ToGlm(a));
    const double determinant = glm::determinant(wide);
    if (determinant == 0 || !std::isfinite(determinant)) {
        result = {};
        return false;
    }
    result = FromGlm(glm::mat4(glm::inverse(wide)));
    return true;
}

Mat4 Inverse(const Mat4& a) {
    Mat4 result;
    // The returned flag is dropped, so a singular matrix gives all zeros.
    Invert(a, result);
    return result;
}

float Determinant(const Mat4& a) {
    return static_cast<float>(glm::determinant(glm::dmat4(ToGlm(a))));
}

Quat RotationOf(const Mat4& a) {
    Vec3 x = Normalize(Axis(a, 0));
    const Vec3 y = Normalize(Axis(a, 1)), z = Normalize(Axis(a, 2));
    if (Dot(Cross(x, y), z) < 0) {  // mirrored, which `ScaleOf` shows as a negative x
        x = -x;
    }
    const glm::quat q = glm::quat_cast(glm::mat3(x.x, x.y, x.z, y.x, y.y, y.z, z.x, z.y, z.z));
    return Normalize(Quat{q.x, q.y, q.z, q.w});
}

Vec3 ScaleOf(const Mat4& a) {
    const Vec3 x = Axis(a, 0), y = Axis(a, 1), z = Axis(a, 2);
    // The columns (1, 0, 0), (0, -2, 0), (0, 0, 3) give (-1, 2, 3), and RotationOf gives a half
    // turn about z; Trs of both restores the matrix.
    return {Dot(Cross(x, y), z) < 0 ? -Length(x) : Length(x), Length(y), Length(z)};
}

Mat4 Perspective(float verticalDegrees, float aspect, float near, float far) {
    return FromGlm(glm::perspectiveRH_NO(verticalDegrees * kDegToRad, aspect, near, far));
}

Mat4 Orthographic(float left, float right, float bottom, float top, float near, float far) {
    return FromGlm(glm::orthoRH_NO(left, right, bottom, top, near, far));
}

std::string ToText(const Mat4& a) {
    return ToText(a.Row(0)) + "\n" + ToText(a.Row(1)) + "\n" + ToText(a.Row(2)) + "\n" + ToText(a.Row(3));
}

void Describe(TypeInfo<Mat4>& type) {
    type.Name("NativeEngine.Mat4");
    // Names put the row first, so m03 is the x of the translation, stored in m[12].
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) {
            type.Property(
                "m" + std::to_string(row) + std::to_string(column),
                [row, column](const Mat4& a) { return a.At(row, column); },
                [row, column](Mat4& a, float value) { a.At(row, column) = value; });
        }
    }
}

}  // namespace runtime
