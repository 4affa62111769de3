#pragma once

#include <array>
#include <span>

#include "runtime/math/Shapes.h"

namespace LightQz {

/// Transforms points, directions and axes by a matrix, and builds matrices. Collision shapes call it for many points,
/// so nothing allocates; the ...Ex forms also write the result to an output parameter. No operation divides by w or
/// reads the bottom row.
class Matrix3DUtils {
public:
    using Mat4 = runtime::Mat4;
    using Vec2 = runtime::Vec2;
    using Vec3 = runtime::Vec3;
    using Vec4 = runtime::Vec4;

    /// The array that `MathProxy::Decompose` fills and returns.
    static inline std::array<Vec4, 3> CALCULATION_DECOMPOSE4;

    // The normalised columns.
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
    /// Transforms the point (x, y, 0); column 2 is not read.
    static constexpr Vec3 TransformVector2D(const Mat4& matrix, Vec2 v) {
        const float* m = matrix.m;
        return {m[0] * v.x + m[4] * v.y + m[12], m[1] * v.x + m[5] * v.y + m[13], m[2] * v.x + m[6] * v.y + m[14]};
    }
    static constexpr void TransformVector2DEx(const Mat4& matrix, Vec2 v, Vec3& result) {
        result = TransformVector2D(matrix, v);
    }
    /// Ignores the translation.
    static constexpr Vec3 TransformDirection(const Mat4& matrix, const Vec3& v) { return matrix.Direction(v); }
    static constexpr Vec3 deltaTransformVector(const Mat4& matrix, const Vec3& v) { return matrix.Direction(v); }
    /// Transforms directions packed as x, y, z into the same indexes of `vout1`, which may be `vin`. Throws IndexError
    /// at the first direction that is incomplete or does not fit; the earlier ones are already written.
    static void deltaTransformVectors(const Mat4& matrix, std::span<const float> vin, std::span<float> vout1);

    /// The quaternion must have unit length.
    static Mat4 Quaternion2matrix(runtime::Quat q) { return runtime::Trs({}, q, {1, 1, 1}); }
    static Mat4 TRS(const Vec3& pos, runtime::Quat rot, const Vec3& scale) { return runtime::Trs(pos, rot, scale); }
    static void SetTRS(Mat4& matrix, const Vec3& pos, runtime::Quat rot, const Vec3& scale) {
        matrix = runtime::Trs(pos, rot, scale);
    }
    /// Builds the view matrix for looking from `pos` along `dir`, which becomes -z.
    static void LookAt(Mat4& matrix, const Vec3& pos, const Vec3& dir, const Vec3& up);
    /// Returns the matrix that reflects points in the plane.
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
