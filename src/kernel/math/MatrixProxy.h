#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "runtime/math/Matrix.h"

namespace runtime {
class Value;
}

namespace LightQz {

/// In-place operations on matrices that have their translation in the last column. `Append` applies the other matrix to
/// points after M, and `Prepend` before M. For a translation, scale or rotation the two words are swapped. Angles are
/// in degrees.
class MatrixProxy {
public:
    using Mat4 = runtime::Mat4;
    using Vec3 = runtime::Vec3;
    using Vec4 = runtime::Vec4;

    static constexpr Vec3 X_AXIS{1, 0, 0}, Y_AXIS{0, 1, 0}, Z_AXIS{0, 0, 1};

    // Construction and accessors.
    static Mat4 _FromTranslation(float x, float y, float z, float w = 1);
    static Mat4 _FromScale(float x, float y, float z);
    static Mat4 _FromRotation(float degree, const Vec3& axis);
    static Vec3 _GetTranslation(const Mat4& matrix) { return Position(matrix); }
    static Vec3 Position(const Mat4& matrix) { return {matrix.m[12], matrix.m[13], matrix.m[14]}; }
    static runtime::Quat _GetRotation(const Mat4& matrix);
    /// Returns the lengths of the columns, so the scale is never negative.
    static Vec3 _GetScale(const Mat4& matrix);
    static std::array<float, 16> RawData(const Mat4& matrix) { return std::to_array(matrix.m); }
    static void Identity(Mat4& M) { M = runtime::kIdentity; }
    /// A matrix without an inverse becomes all zeros and gives false.
    static bool Invert(Mat4& M) { return runtime::Invert(M, M); }
    static void Transpose(Mat4& M) { M = runtime::Transpose(M); }
    static void CopyFrom(Mat4& M, const Mat4& matSrc) { M = matSrc; }

    // Composing.
    static void Append(Mat4& M, const Mat4& lhs) { M = lhs * M; }
    static void Prepend(Mat4& M, const Mat4& rhs) { M = M * rhs; }
    static void AppendTranslation(Mat4& M, float x, float y, float z) { M = M * _FromTranslation(x, y, z); }
    static void AppendScale(Mat4& M, float x, float y, float z) { M = M * _FromScale(x, y, z); }
    static void AppendRotationSimple(Mat4& M, float degree, const Vec3& axis) { M = M * _FromRotation(degree, axis); }
    /// Rotates around the pivot point.
    static void AppendRotation(Mat4& M, float degree, const Vec3& axis, const Vec3& pivot);
    static void PrependTranslation(Mat4& M, float x, float y, float z) { M = _FromTranslation(x, y, z) * M; }
    static void PrependScale(Mat4& M, float x, float y, float z) { M = _FromScale(x, y, z) * M; }
    static void PrependRotationSimple(Mat4& M, float degree, const Vec3& axis) { M = _FromRotation(degree, axis) * M; }
    static void PrependRotation(Mat4& M, float degree, const Vec3& axis, const Vec3& pivot);

    // Copying in column-major order. The first `index` elements of the target keep their values. These throw IndexError
    // if an array is too short or the column does not exist.
    static void CopyRawDataFrom(Mat4& M, std::span<const float> v, int32_t index, bool transpose);
    static void CopyRawDataTo(const Mat4& matrix, std::span<float> v, int32_t index, bool transpose);
    static void CopyColumnFrom(Mat4& M, int32_t index, const Vec4& v);
    static void CopyColumnTo4(const Mat4& matrix, int32_t index, Vec4& v);
    static void CopyColumnTo(const Mat4& matrix, int32_t index, Vec3& v);

    // Decomposition into translation, rotation and scale, and its inverse. Depending on the style, the rotation is a
    // quaternion, an axis with the angle in w, or (for any other style) Euler angles.
    static constexpr std::string_view OrientationStyleEuler = "eulerAngles", OrientationStyleAngle = "axisAngle",
                                      OrientationStyleQuat = "quaternion";
    static std::array<Vec4, 3> Decompose(const Mat4& matrix, std::string_view orientationStyle);
    /// `vcp` must hold a vector of Vec3 for Euler angles and of Vec4 otherwise, or NullReferenceError is thrown.
    static bool Recompose(Mat4& M, const runtime::Value& vcp, std::string_view orientationStyle);
    static bool RecomposeToEuler(Mat4& M, std::span<const Vec3> vcp, std::string_view orientationStyle);
    /// A style other than axis-angle or quaternion uses the all-zero quaternion, which does not rotate.
    static bool RecomposeAxisOrQua(Mat4& M, std::span<const Vec4> vcp, std::string_view orientationStyle);

    /// `vout` must be at least as long as `vin`; IndexError is thrown at the first element that does not fit.
    static void TransformVectors(const Mat4& matrix, std::span<const Vec3> vin, std::span<Vec3> vout);
};

}  // namespace LightQz
