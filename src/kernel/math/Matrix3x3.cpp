/*
 * Implements the 3x3 matrix on top of a table of member pointers, which lets indexed access,
 * comparison, hashing and text output walk the named fields in one order. Row and column access is
 * reduced to a flat index, and the flat accessors do the range check. Products are built from
 * `MultiplyPoint`, so the row-vector convention is set in that one place.
 */
#include "kernel/math/Matrix3x3.h"

#include <functional>

#include "kernel/math/MathConsts.h"
#include "kernel/math/Matrix3DUtils.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Types.h"

namespace LightQz {

using runtime::Vec3;

namespace {

/// The elements in row-major order.
constexpr float Matrix3x3::*kElements[] = {&Matrix3x3::m00, &Matrix3x3::m01, &Matrix3x3::m02,
                                           &Matrix3x3::m10, &Matrix3x3::m11, &Matrix3x3::m12,
                                           &Matrix3x3::m20, &Matrix3x3::m21, &Matrix3x3::m22};

/// Returns the row-major index, or -1 if the row or the column is out of range.
int32_t Flat(int32_t row, int32_t column) {
    // Both parts are checked separately, because row 0, column 3 would otherwise give 3, the start
    // of row 1. The accessors treat -1 like any other index out of range.
    const bool inside = row >= 0 && row < 3 && column >= 0 && column < 3;
    return inside ? 3 * row + column : -1;
}

}  // namespace

Matrix3x3 Matrix3x3::TRS(Vec2 pos, runtime::Quat q, Vec2 s) {
    const runtime::Mat4 r = Matrix3DUtils::Quaternion2matrix(q);
    const Matrix3x3 turn{r.At(0, 0), r.At(0, 1), r.At(0, 2), r.At(1, 0), r.At(1, 1),
                         r.At(1, 2), r.At(2, 0), r.At(2, 1), r.At(2, 2)};
    // The leftmost factor acts first, so the offset is not scaled. With no rotation, scale (2,2)
    // and position (5,0), the point (1,0,1) goes to (2,0,1) and then to (7,0,1).
    return Scale({s.x, s.y, 1}) * turn * Matrix3x3{1, 0, 0, 0, 1, 0, pos.x, pos.y, 1};
}

float Matrix3x3::determinant() const {
    return m00 * (m11 * m22 - m12 * m21) - m01 * (m10 * m22 - m12 * m20) + m02 * (m10 * m21 - m11 * m20);
}

Matrix3x3 Matrix3x3::inverse() const {
    // The product with the original matrix is the determinant times the identity. Scale (2,3,1)
    // gives the diagonal 3, 2, 6, and the product has 6 along its diagonal.
    return {m11 * m22 - m12 * m21, m21 * m02 - m22 * m01, m12 * m01 - m11 * m02,
            m12 * m20 - m22 * m10, m22 * m00 - m02 * m20, m10 * m02 - m12 * m00,
            m21 * m10 - m11 * m20, m01 * m20 - m21 * m00, m11 * m00 - m01 * m10};
}

float Matrix3x3::GetIndex(int32_t index) const {
    return index >= 0 && index < 9 ? this->*kElements[index] : 0;
}

float Matrix3x3::GetIndex(int32_t row, int32_t column) const {
    return GetIndex(Flat(row, column));
}

void Matrix3x3::SetIndex(int32_t index, float f) {
    if (index >= 0 && index < 9) {
        this->*kElements[index] = f;
    }
}

void Matrix3x3::SetIndex(int32_t row, int32_t column, float value) {
    SetIndex(Flat(row, column), value);
}

void Matrix3x3::SetRow(int32_t i, const Vec3& v) {
    // A bad `i` turns all three writes into no-ops, so the matrix stays unchanged.
    SetIndex(i, 0, v.x);
    SetIndex(i, 1, v.y);
    SetIndex(i, 2, v.z);
}

void Matrix3x3::SetColumn(int32_t i, const Vec3& v) {
    SetIndex(0, i, v.x);
    SetIndex(1, i, v.y);
    SetIndex(2, i, v.z);
}

Vec3 Matrix3x3::MultiplyPoint(const Vec3& v) const {
    // `v.z` weights the translation in row 2: with z = 1 a point is moved, with z = 0 a direction
    // is not.
    return {m00 * v.x + m10 * v.y + m20 * v.z, m01 * v.x + m11 * v.y + m21 * v.z, m02 * v.x + m12 * v.y + m22 * v.z};
}

bool Matrix3x3::operator==(const Matrix3x3& other) const {
    for (const auto element : kElements) {
        if (!MathConsts::NumberEqual(this->*element, other.*element)) {
            return false;
        }
    }
    return true;
}

bool Matrix3x3::Equals(const runtime::Value& other) const {
    // A value of another type gives null and so compares unequal instead of throwing.
    const Matrix3x3* matrix = other.If<Matrix3x3>();
    return matrix != nullptr && *this == *matrix;
}

std::size_t Matrix3x3::GetHashCode() const {
    std::string text;
    for (const auto element : kElements) {
        // Rounding to six decimals lets tiny differences below that precision share a hash, unless
        // they straddle a rounding step.
        text += runtime::ToFixed(this->*element, 6);
    }
    return std::hash<std::string>()(text);
}

std::string Matrix3x3::ToString() const {
    std::string text;
    for (const auto element : kElements) {
        text += (text.empty() ? "" : ",") + runtime::ToText(this->*element);
    }
    return text;
}

Matrix3x3 operator*(const Matrix3x3& a, const Matrix3x3& b) {
    Matrix3x3 product;
    for (int32_t row = 0; row < 3; ++row) {
        // Each row of `a` is sent through `b`, so v * (a * b) equals (v * a) * b and `a` applies
        // first.
        product.SetRow(row, b.MultiplyPoint(a.GetRow(row)));
    }
    return product;
}

}  // namespace LightQz
