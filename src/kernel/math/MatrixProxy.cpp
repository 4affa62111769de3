/*
 * Builds, edits, splits and reassembles 4x4 matrices whose axes and translation are in the
 * columns. Raw and column copies work directly on the 16 stored floats, with index checks made
 * before the access. Decomposing reads the rotation and scale from the columns, and recomposing
 * feeds the same three parts, in the order translation, rotation, scale, to `Trs`. The style
 * string decides how the rotation part is read or written.
 */
#include "kernel/math/MatrixProxy.h"

#include "kernel/math/ElementAt.h"
#include "runtime/core/Required.h"
#include "runtime/core/Types.h"

namespace LightQz {

using runtime::Mat4;
using runtime::Quat;
using runtime::Vec3;
using runtime::Vec4;

namespace {

int32_t Column(int32_t index) {
    if (index < 0 || index > 3) {
        throw runtime::IndexError();
    }
    return index;
}

Vec3 Xyz(const Vec4& v) {
    return {v.x, v.y, v.z};
}

}  // namespace

Mat4 MatrixProxy::_FromTranslation(float x, float y, float z, float w) {
    // The last four values are column 3, so `w` lands in the bottom right corner, which is 1 for
    // an ordinary translation.
    return {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, y, z, w}};
}

Mat4 MatrixProxy::_FromScale(float x, float y, float z) {
    return {{x, 0, 0, 0, 0, y, 0, 0, 0, 0, z, 0, 0, 0, 0, 1}};
}

Mat4 MatrixProxy::_FromRotation(float degree, const Vec3& axis) {
    return runtime::Trs({}, runtime::AngleAxis(degree, axis), {1, 1, 1});
}

Quat MatrixProxy::_GetRotation(const Mat4& matrix) {
    // Uses column 2 as the forward and column 1 as the up direction; column 0 is not read.
    return runtime::LookRotation(Xyz(matrix.Column(2)), Xyz(matrix.Column(1)));
}

Vec3 MatrixProxy::_GetScale(const Mat4& matrix) {
    using runtime::Length;
    // Lengths carry no sign, so a mirrored matrix gets no negative scale here, unlike in
    // `MathProxy::Decompose`.
    return {Length(matrix.Column(0)), Length(matrix.Column(1)), Length(matrix.Column(2))};
}

void MatrixProxy::AppendRotation(Mat4& M, float degree, const Vec3& axis, const Vec3& pivot) {
    // The rotation must stay between the two opposite translations, so that it turns about the
    // pivot instead of the origin. `PrependRotation` needs the signs in the reverse order.
    AppendTranslation(M, pivot.x, pivot.y, pivot.z);
    AppendRotationSimple(M, degree, axis);
    AppendTranslation(M, -pivot.x, -pivot.y, -pivot.z);
}

void MatrixProxy::PrependRotation(Mat4& M, float degree, const Vec3& axis, const Vec3& pivot) {
    PrependTranslation(M, -pivot.x, -pivot.y, -pivot.z);
    PrependRotationSimple(M, degree, axis);
    PrependTranslation(M, pivot.x, pivot.y, pivot.z);
}

void MatrixProxy::CopyRawDataFrom(Mat4& M, std::span<const float> v, int32_t index, bool transpose) {
    // `index` applies to both sides: 12 replaces only column 3, from `v[12]` to `v[15]`, and keeps
    // the rest. From 16 on nothing is copied.
    for (int32_t i = index; i < 16; ++i) {
        M.m[i] = ElementAt(v, i);  // throws on a negative index before `M` is changed
    }
    // Transposes the whole matrix, including elements that the copy left alone.
    if (transpose) {
        Transpose(M);
    }
}

void MatrixProxy::CopyRawDataTo(const Mat4& matrix, std::span<float> v, int32_t index, bool transpose) {
    const Mat4 source = transpose ? runtime::Transpose(matrix) : matrix;
    for (int32_t i = index; i < 16; ++i) {
        ElementAt(v, i) = source.m[i];
    }
}

void MatrixProxy::CopyColumnFrom(Mat4& M, int32_t index, const Vec4& v) {
    // The index is checked before the pointer is formed, so a bad one throws with `M` unchanged.
    // Index 3 addresses element 12.
    float* column = M.m + 4 * Column(index);
    column[0] = v.x;
    column[1] = v.y;
    column[2] = v.z;
    column[3] = v.w;
}

void MatrixProxy::CopyColumnTo4(const Mat4& matrix, int32_t index, Vec4& v) {
    // The inner `Column` is the range check above, the outer one the matrix's own accessor.
    v = matrix.Column(Column(index));
}

void MatrixProxy::CopyColumnTo(const Mat4& matrix, int32_t index, Vec3& v) {
    v = Xyz(matrix.Column(Column(index)));
}

std::array<Vec4, 3> MatrixProxy::Decompose(const Mat4& matrix, std::string_view orientationStyle) {
    const Quat q = _GetRotation(matrix);
    Vec4 rotation;
    if (orientationStyle == OrientationStyleQuat) {
        rotation = {q.x, q.y, q.z, q.w};
    } else if (orientationStyle == OrientationStyleAngle) {
        const Vec3 v{q.x, q.y, q.z};
        const float sine = runtime::Length(v);
        const Vec3 axis = sine > 0 ? v / sine : X_AXIS;  // without a rotation any axis is correct
        // The vector part has length sin(angle / 2), so atan2 yields half the angle. A quarter
        // turn about z has sine and w both 0.707, which gives 45 and then 90 degrees.
        // `MathProxy::Decompose` returns radians instead.
        rotation = {axis.x, axis.y, axis.z, 2 * runtime::kRadToDeg * std::atan2(sine, q.w)};
    } else {
        const Vec3 euler = runtime::ToEuler(q);
        rotation = {euler.x, euler.y, euler.z, 0};
    }
    const Vec3 position = Position(matrix), scale = _GetScale(matrix);
    return {Vec4{position.x, position.y, position.z, 1}, rotation, Vec4{scale.x, scale.y, scale.z, 0}};
}

bool MatrixProxy::Recompose(Mat4& M, const runtime::Value& vcp, std::string_view orientationStyle) {
    const auto parts = [&vcp]<class V>(std::type_identity<V>) -> const std::vector<V>& {
        return runtime::Required(vcp.If<std::vector<V>>());
    };
    return orientationStyle == OrientationStyleEuler
               ? RecomposeToEuler(M, parts(std::type_identity<Vec3>()), orientationStyle)
               : RecomposeAxisOrQua(M, parts(std::type_identity<Vec4>()), orientationStyle);
}

bool MatrixProxy::RecomposeToEuler(Mat4& M, std::span<const Vec3> vcp, std::string_view /*orientationStyle*/) {
    const Vec3& scale = ElementAt(vcp, 2);
    M = runtime::Trs(vcp[0], runtime::FromEuler(vcp[1]), scale);
    return true;
}

bool MatrixProxy::RecomposeAxisOrQua(Mat4& M, std::span<const Vec4> vcp, std::string_view orientationStyle) {
    const Vec3 scale = Xyz(ElementAt(vcp, 2));
    const Vec4& turn = vcp[1];
    const Quat rotation = orientationStyle == OrientationStyleAngle  ? runtime::AngleAxis(turn.w, Xyz(turn))
                          : orientationStyle == OrientationStyleQuat ? Quat{turn.x, turn.y, turn.z, turn.w}
                                                                     : Quat{};
    M = runtime::Trs(Xyz(vcp[0]), rotation, scale);
    return true;
}

void MatrixProxy::TransformVectors(const Mat4& matrix, std::span<const Vec3> vin, std::span<Vec3> vout) {
    for (std::size_t i = 0; i < vin.size(); ++i) {
        ElementAt(vout, static_cast<std::ptrdiff_t>(i)) = matrix.AffinePoint(vin[i]);
    }
}

}  // namespace LightQz
