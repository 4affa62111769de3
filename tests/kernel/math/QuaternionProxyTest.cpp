/*
 * Pins down the conventions of the quaternion, plane and 3x3 matrix helpers with small
 * hand-computed cases. Conversions are checked by a round trip, by comparison with Matrix3DUtils,
 * or by turning a known point. Angles are in radians here except where the runtime's AngleAxis is
 * called. Matrix3x3 treats points as rows, with the translation in its last row, unlike the Mat4
 * used in the quaternion tests.
 */
#include "kernel/math/QuaternionProxy.h"

#include <gtest/gtest.h>

#include "kernel/math/Matrix3DUtils.h"
#include "kernel/math/Matrix3x3.h"
#include "kernel/math/PlaneProxy.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Types.h"
#include "tests/kernel/math/Near.h"

namespace LightQz {
namespace {

using runtime::kPi;
using runtime::Mat4;
using runtime::Quat;
using runtime::Vec3;

// Sine and cosine of 45 degrees, the half angle of a quarter turn.
const float kHalf = std::sqrt(0.5f);

TEST(QuaternionProxyTest, AxisAndEulerAngles) {
    Quat q;
    QuaternionProxy::FromAxisAngle(q, {0, 0, 1}, kPi / 2);
    EXPECT_NEAR_TO(q, (Quat{0, 0, kHalf, kHalf}));
    // The axis isn't normalized beforehand, but the result is: {0, 0, 1.414, 0.707} has length
    // 1.581, so w becomes 0.447. A longer axis therefore changes the angle as well.
    QuaternionProxy::FromAxisAngle(q, {0, 0, 2}, kPi / 2);
    EXPECT_NEAR_TO(q, (Quat{0, 0, 0.8944272f, 0.4472136f}));

    // The y angles stay within a quarter turn either way, where the angles that come back are the
    // ones put in.
    for (const Vec3& angles : {Vec3{0, 0, kPi / 2}, Vec3{0.3f, -0.7f, 2}, Vec3{-3, 1.2f, -1}}) {
        Vec3 back;
        QuaternionProxy::FromEulerAngles(q, angles.x, angles.y, angles.z);
        QuaternionProxy::ToEulerAngles(q, back);
        EXPECT_NEAR_TO(back, angles);
    }
    Vec3 angles;
    // The sine of the y angle comes out just below -1 here, for which asin alone would give NaN.
    QuaternionProxy::ToEulerAngles({0, -0.70710683f, 0, 0.70710683f}, angles);  // slightly longer than 1
    EXPECT_FLOAT_EQ(angles.y, -kPi / 2);

    QuaternionProxy::ToEulerAnglesExt({0.5f, 0.5f, 0.5f, 0.5f}, angles);
    EXPECT_NEAR_TO(angles, (Vec3{0, kPi / 2, kPi / 2}));
    // The ordinary formula would give asin(0.9998), about 1.551, for z, so the exact kPi / 2 shows
    // that the branch for the pole was taken.
    QuaternionProxy::ToEulerAnglesExt({0.4999f, 1, 0, 0}, angles);  // as a float, just past the limit
    EXPECT_NEAR_TO(angles, (Vec3{0, kPi, kPi / 2}));
    QuaternionProxy::ToEulerAnglesExt({0, 0.6f, 0, 0.8f}, angles);
    EXPECT_NEAR_TO(angles, (Vec3{0, 2 * std::asin(0.6f), 0}));
}

TEST(QuaternionProxyTest, TurnsPoints) {
    EXPECT_NEAR_TO(QuaternionProxy::RotatePoint({0, 0, kHalf, kHalf}, {1, 0, 0}), (Vec3{0, 1, 0}));
    // The quaternion isn't normalized: a length of 2 scales the point by its square, 4.
    EXPECT_NEAR_TO(QuaternionProxy::RotatePoint({0, 0, 0, 2}, {1, 0, 0}), (Vec3{4, 0, 0}));

    Quat q{0, 0, 0, 1};
    // The second argument is the length to reach, not a tolerance.
    QuaternionProxy::Normalize(q, 2);
    EXPECT_EQ(q, (Quat{0, 0, 0, 2}));
    EXPECT_EQ(QuaternionProxy::ToString(q), "{x : 0 y : 0 z : 0 w : 2}");
}

TEST(QuaternionProxyTest, TheShortestTurnOfTheXAxis) {
    const Vec3 up{0, 1, 0};
    EXPECT_EQ(QuaternionProxy::GetRotationTo({1, 0, 0}, up), runtime::kNoRotation);
    EXPECT_NEAR_TO(QuaternionProxy::GetRotationTo({0, 5, 0}, up), (Quat{0, 0, kHalf, kHalf}));
    // Opposite directions leave the axis of the turn open, so it is half a turn about the given up
    // vector.
    EXPECT_NEAR_TO(QuaternionProxy::GetRotationTo({-1, 0, 0}, up), (Quat{0, 1, 0, 0}));
}

TEST(QuaternionProxyTest, Matrices) {
    const Quat q = runtime::AngleAxis(70, {1, -2, 3});
    Mat4 matrix;
    QuaternionProxy::ToMatrix3D(q, matrix);
    EXPECT_NEAR_TO(matrix, Matrix3DUtils::Quaternion2matrix(q));

    std::array<double, 16> rows;
    rows.fill(9);
    // In row order the first 12 numbers are three whole rows, which is enough; the 9 behind them
    // must survive. In the other order 12 places are too few.
    QuaternionProxy::ToRawData(q, std::span(rows).first(12), true);
    EXPECT_EQ(rows[1], matrix.At(0, 1));
    EXPECT_EQ(rows[12], 9);
    EXPECT_THROW(QuaternionProxy::ToRawData(q, std::span(rows).first(12), false), runtime::IndexError);

    Quat looking;
    // The identity matrix doesn't give the identity quaternion: y and z change places, which as a
    // rotation also reverses x.
    QuaternionProxy::FromMatrix(looking, runtime::kIdentity);
    EXPECT_NEAR_TO((looking * Vec3{0, 0, 1}), (Vec3{0, 1, 0}));
    EXPECT_NEAR_TO((looking * Vec3{0, 1, 0}), (Vec3{0, 0, 1}));
}

TEST(PlaneProxyTest, ShowsItsNormalAndIsHit) {
    const runtime::Plane plane({0, 1, 0}, 5);
    EXPECT_EQ(PlaneProxy::ToString(plane), "Plane [a : 0, b : 1, c : 0].");
    Vec3 out{7, 7, 7};
    // A ray parallel to the plane misses it, and the output keeps its old value.
    EXPECT_FALSE(PlaneProxy::GetRayCastPoint(plane, {{}, {1, 0, 0}}, out));
    EXPECT_EQ(out, (Vec3{7, 7, 7}));
    EXPECT_TRUE(PlaneProxy::GetRayCastPoint(plane, {{}, {0, -1, 0}}, out));
    EXPECT_EQ(out, (Vec3{0, -5, 0}));
}

TEST(Matrix3x3Test, VectorsStandOnTheLeft) {
    Matrix3x3 m = Matrix3x3::identity();
    // Indexes run along the rows, so index 1 is m01. With the point as a row on the left, x then
    // feeds into y.
    m.SetIndex(1, 1);
    EXPECT_EQ(m.m01, 1);
    EXPECT_EQ(m.MultiplyPoint({1, 0, 0}), (Vec3{1, 1, 0}));

    const Matrix3x3 moved = Matrix3x3::TRS({3, 4}, {0, 0, 0, 1}, {2, 2});
    EXPECT_EQ(moved, (Matrix3x3{2, 0, 0, 0, 2, 0, 3, 4, 1}));
    // The third component weighs the translation: 2 * 1 + 3 * 1 = 5 and 2 * 1 + 4 * 1 = 6.
    EXPECT_EQ(moved * Vec3({1, 1, 1}), (Vec3{5, 6, 1}));
    // The product applies the right factor first.
    EXPECT_NEAR_TO((moved * m).MultiplyPoint({1, 2, 3}), m.MultiplyPoint(moved.MultiplyPoint({1, 2, 3})));

    const Matrix3x3 turn = Matrix3x3::TRS({}, runtime::AngleAxis(30, {0, 0, 1}), {1, 1});
    EXPECT_EQ(turn.inverse(), turn.transpose());
    EXPECT_EQ(Matrix3x3::Scale({2, 2, 2}).inverse(), Matrix3x3::Scale({4, 4, 4}));
    EXPECT_EQ(Matrix3x3::Scale({2, 3, 4}).determinant(), 24);
}

TEST(Matrix3x3Test, IndexesOutsideAreHarmless) {
    Matrix3x3 m{1, 2, 3, 4, 5, 6, 7, 8, 9};
    EXPECT_EQ(m.GetIndex(3), 4);
    // The nearest indexes on either side of 0 to 8. Reads give 0 and writes do nothing, which the
    // unchanged text at the end confirms.
    for (const int32_t outside : {-1, 9}) {
        EXPECT_EQ(m.GetIndex(outside), 0);
        EXPECT_EQ(m.GetIndex(outside, 0), 0);
        m.SetIndex(outside, 5);
        m.SetIndex(0, outside, 5);
        m.SetRow(outside, {5, 5, 5});
    }
    EXPECT_EQ(m.GetIndex(0, 3), 0);
    EXPECT_EQ(m.GetColumn(1), (Vec3{2, 5, 8}));
    EXPECT_EQ(m.ToString(), "1,2,3,4,5,6,7,8,9");
}

TEST(Matrix3x3Test, EqualsWithinTheTolerance) {
    Matrix3x3 nearly = Matrix3x3::identity();
    nearly.m00 += 0.000005f;
    EXPECT_TRUE(nearly.isIdentity());
    EXPECT_TRUE(nearly.Equals(runtime::Value::Pack(Matrix3x3::identity())));
    // A 4x4 identity is another type and thus never equal, however alike the values are.
    EXPECT_FALSE(nearly.Equals(runtime::Value::Pack(runtime::kIdentity)));
    EXPECT_FALSE(nearly.Equals(nullptr));
    nearly.m12 = 0.001f;
    EXPECT_FALSE(nearly.isIdentity());
}

}  // namespace
}  // namespace LightQz
