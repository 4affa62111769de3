#pragma once

#include <array>
#include <span>

#include "runtime/math/Shapes.h"

namespace LightQz {

/// Points, directions and axes through a matrix, and a few ways to make one. The collision shapes ask for many points:
/// nothing here allocates, and the ...Ex forms also store their result with the caller. No operation divides by w or
/// reads the bottom row.
class Matrix3DUtils {
public:
    using Mat4 = runtime::Mat4;
    using Vec2 = runtime::Vec2;
    using Vec3 = runtime::Vec3;
    using Vec4 = runtime::Vec4;

    /// What `MathProxy::Decompose` fills and returns.
    static inline std::array<Vec4, 3> CALCULATION_DECOMPOSE4;

    // The columns at unit length.
    static Vec4 GetForward(const Mat4& matrix) { return runtime::Normalize(matrix.Column(2)); }
    static Vec4 GetUp(const Mat4& matrix) { return runtime::Normalize(matrix.Column(1)); }
    static Vec4 GetRight(const Mat4& matrix) { return runtime::Normalize(matrix.Column(0)); }
    static Vec3 GetForwardEx(const Mat4& matrix, Vec3& OutVec) { return OutVec = Axis(matrix, 2); }
    static Vec3 GetUpEx(const Mat4& matrix, Vec3& OutVec) { return OutVec = Axis(matrix, 1); }
    static Vec3 GetRightEx(const Mat4& matrix, Vec3& OutVec) { return OutVec = Axis(matrix, 0); }
    static constexpr Vec4 getTranslation(const Mat4& matrix) { return matrix.Column(3); }

    static constexpr Vec3 TransformVector(const Mat4& matrix, const Vec3& v) { return matrix.AffinePoint(v); }
    static constexpr Vec3 TransformVectorEx(const Mat4& matrix, const Vec3& v, Vec3& outVec) {
        return outVec = matrix.AffinePoint(v);
    }
    static constexpr Vec3 TransformVector3D(const Mat4& matrix, const Vec3& v) { return matrix.AffinePoint(v); }
    static constexpr Vec3 TransformVector3DEx(const Mat4& matrix, const Vec3& v, Vec3& result) {
        return result = matrix.AffinePoint(v);
    }
    /// At z = 0; column 2 is not read.
    static constexpr Vec3 TransformVector2D(const Mat4& matrix, Vec2 v) {
        const float* m = matrix.m;
        return {m[0] * v.x + m[4] * v.y + m[12], m[1] * v.x + m[5] * v.y + m[13], m[2] * v.x + m[6] * v.y + m[14]};
    }
    static constexpr void TransformVector2DEx(const Mat4& matrix, Vec2 v, Vec3& result) {
        result = TransformVector2D(matrix, v);
    }
    /// Without the translation.
    static constexpr Vec3 TransformDirection(const Mat4& matrix, const Vec3& v) { return matrix.Direction(v); }
    static constexpr Vec3 deltaTransformVector(const Mat4& matrix, const Vec3& v) { return matrix.Direction(v); }
    /// Directions packed as x, y, z, written to the same places; both lists may be the same. Throws IndexError at the
    /// first that is incomplete or finds no room; those before it are done.
    static void deltaTransformVectors(const Mat4& matrix, std::span<const float> vin, std::span<float> vout1);

    /// Of a unit quaternion.
    static Mat4 Quaternion2matrix(runtime::Quat q) { return runtime::Trs({}, q, {1, 1, 1}); }
    static Mat4 TRS(const Vec3& pos, runtime::Quat rot, const Vec3& scale) { return runtime::Trs(pos, rot, scale); }
    static void SetTRS(Mat4& matrix, const Vec3& pos, runtime::Quat rot, const Vec3& scale) {
        matrix = runtime::Trs(pos, rot, scale);
    }
    /// The view from `pos` along `dir`, which becomes -z.
    static void LookAt(Mat4& matrix, const Vec3& pos, const Vec3& dir, const Vec3& up);
    /// Mirrors points at the plane.
    static Mat4 Reflection(const runtime::Plane& plane);
    /// Writes the upper 3x3 only; the rest of the matrix stays as it was.
    static void MatrixFromAxisAngle(Mat4& matrix, const Vec3& axis, float radian);

private:
    static Vec3 Axis(const Mat4& matrix, int column) {
        const Vec4 v = matrix.Column(column);
        return runtime::Normalize(Vec3{v.x, v.y, v.z});
    }
};

}  // namespace LightQz
