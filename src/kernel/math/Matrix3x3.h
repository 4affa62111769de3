#pragma once

#include <cstdint>
#include <string>

#include "runtime/math/Rotation.h"

namespace runtime {
class Value;
}

namespace LightQz {

/// A 3x3 matrix for 2D transforms. Unlike the runtime's 4x4 matrix it multiplies row vectors from the left, so the
/// translation is in row 2. Indexes are row-major; an index out of range reads 0 and writes nothing.
struct Matrix3x3 {
    using Vec2 = runtime::Vec2;
    using Vec3 = runtime::Vec3;

    float m00 = 0, m01 = 0, m02 = 0;
    float m10 = 0, m11 = 0, m12 = 0;
    float m20 = 0, m21 = 0, m22 = 0;

    static constexpr Matrix3x3 identity() { return {1, 0, 0, 0, 1, 0, 0, 0, 1}; }
    static constexpr Matrix3x3 zero() { return {}; }
    static constexpr Matrix3x3 Scale(const Vec3& v) { return {v.x, 0, 0, 0, v.y, 0, 0, 0, v.z}; }
    /// Scales, rotates and then translates.
    static Matrix3x3 TRS(Vec2 pos, runtime::Quat q, Vec2 s);
    void SetTRS(Vec2 pos, runtime::Quat q, Vec2 s) { *this = TRS(pos, q, s); }

    float determinant() const;
    static float Determinant(const Matrix3x3& m) { return m.determinant(); }
    /// Returns the adjugate. It is not divided by the determinant, so it is the true inverse only for a rotation.
    Matrix3x3 inverse() const;
    static Matrix3x3 Inverse(const Matrix3x3& m) { return m.inverse(); }
    Matrix3x3 transpose() const { return {m00, m10, m20, m01, m11, m21, m02, m12, m22}; }
    static Matrix3x3 Transpose(const Matrix3x3& m) { return m.transpose(); }
    bool isIdentity() const { return *this == identity(); }

    float GetIndex(int32_t index) const;
    float GetIndex(int32_t row, int32_t column) const;
    void SetIndex(int32_t index, float f);
    void SetIndex(int32_t row, int32_t column, float value);
    Vec3 GetRow(int32_t i) const { return {GetIndex(i, 0), GetIndex(i, 1), GetIndex(i, 2)}; }
    Vec3 GetColumn(int32_t i) const { return {GetIndex(0, i), GetIndex(1, i), GetIndex(2, i)}; }
    void SetRow(int32_t i, const Vec3& v);
    void SetColumn(int32_t i, const Vec3& v);

    // All three compute v times the matrix.
    Vec3 MultiplyPoint(const Vec3& v) const;
    Vec3 MultiplyPoint3x4(const Vec3& v) const { return MultiplyPoint(v); }
    Vec3 MultiplyVector(const Vec3& v) const { return MultiplyPoint(v); }

    /// Compares within the engine's tolerance, so equal matrices may have different hashes.
    bool operator==(const Matrix3x3& other) const;
    bool Equals(const runtime::Value& other) const;
    std::size_t GetHashCode() const;
    /// Returns the elements in the form "1,0,0,0,1,0,0,0,1".
    std::string ToString() const;
};

Matrix3x3 operator*(const Matrix3x3& a, const Matrix3x3& b);
inline runtime::Vec3 operator*(const Matrix3x3& m, const runtime::Vec3& v) {
    return m.MultiplyPoint(v);
}

}  // namespace LightQz
