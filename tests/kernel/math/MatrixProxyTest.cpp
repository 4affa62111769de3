/*
 * Checks the matrix and vector helpers against numbers worked out by hand and against the
 * runtime's own Trs, FromEuler and AngleAxis. Two layouts meet here: MatrixProxy composes matrices
 * with the translation in the last column, while MathProxy::Decompose reads it from the bottom
 * row, so rotations are transposed before they go in. Units differ as well, since _FromRotation
 * takes degrees and the angles from MathProxy::Decompose are radians. Comparisons use
 * EXPECT_NEAR_TO where rounding can creep in and exact equality where the result must be bit for
 * bit predictable.
 */
#include "kernel/math/MatrixProxy.h"

#include <gtest/gtest.h>

#include <numeric>

#include "kernel/legacy/Orientation3D.h"
#include "kernel/math/MathProxy.h"
#include "kernel/math/Matrix3DUtils.h"
#include "kernel/math/Vector3DUtils.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Types.h"
#include "tests/kernel/math/Near.h"

namespace LightQz {
namespace {

using runtime::kDegToRad;
using runtime::kIdentity;
using runtime::kPi;
using runtime::Mat4;
using runtime::Vec3;
using runtime::Vec4;

// The rightmost factor acts on a point first, so the turn about x comes first, then y, then z. The
// Euler tests below depend on this order.
Mat4 Turn(float x, float y, float z) {
    return MatrixProxy::_FromRotation(z, {0, 0, 1}) * MatrixProxy::_FromRotation(y, {0, 1, 0}) *
           MatrixProxy::_FromRotation(x, {1, 0, 0});
}

TEST(MatrixProxyTest, TheOrderOfEachComposition) {
    const auto composed = [](auto&&... steps) {
        // Starts from the identity and runs the steps from left to right, each changing the same
        // matrix in place.
        Mat4 m = kIdentity;
        (steps(m), ...);
        return m;
    };
    const auto moved = [](Mat4& m) { MatrixProxy::Append(m, MatrixProxy::_FromTranslation(1, 0, 0)); };
    // Append puts the new step next to the point: 1 is scaled to 2, then moved to 3. Prepend puts
    // it after what is already there: 1 is moved to 2, then scaled to 4.
    EXPECT_NEAR_TO(composed(moved, [](Mat4& m) { MatrixProxy::AppendScale(m, 2, 2, 2); }).Point({1, 0, 0}),
                   (Vec3{3, 0, 0}));
    EXPECT_NEAR_TO(composed(moved, [](Mat4& m) { MatrixProxy::PrependScale(m, 2, 2, 2); }).Point({1, 0, 0}),
                   (Vec3{4, 0, 0}));

    const Vec3 z{0, 0, 1}, pivot{1, 0, 0};
    // With nothing but the identity to combine with, appending and prepending must agree. The
    // pivot stays put, and {2, 0, 0}, one unit to its right, swings to one unit above it, {1, 1,
    // 0}.
    for (const Mat4& turned : {composed([&](Mat4& m) { MatrixProxy::AppendRotation(m, 90, z, pivot); }),
                               composed([&](Mat4& m) { MatrixProxy::PrependRotation(m, 90, z, pivot); })}) {
        EXPECT_NEAR_TO(turned.Point(pivot), pivot);
        EXPECT_NEAR_TO(turned.Point({2, 0, 0}), (Vec3{1, 1, 0}));
    }

    // A scale of 0 along y flattens space and has no inverse, which is reported by the return
    // value and not by an exception.
    Mat4 flat = MatrixProxy::_FromScale(1, 0, 1);
    EXPECT_FALSE(MatrixProxy::Invert(flat));
    Mat4 half = MatrixProxy::_FromScale(2, 2, 2);
    EXPECT_TRUE(MatrixProxy::Invert(half));
    EXPECT_EQ(half.m[0], 0.5f);
}

TEST(MatrixProxyTest, CopiesFromAnIndexOn) {
    std::array<float, 16> numbers;
    std::iota(numbers.begin(), numbers.end(), 100.0f);
    Mat4 m = kIdentity;
    // Each number is 100 plus its index, so a value tells where it came from. Copying from index 4
    // on leaves the first column as it was, and entries 12 to 15 fill the last column.
    MatrixProxy::CopyRawDataFrom(m, numbers, 4, false);
    EXPECT_EQ(m.Column(0), (Vec4{1, 0, 0, 0}));
    EXPECT_EQ(m.Column(3), (Vec4{112, 113, 114, 115}));

    // With the transposed flag the array is in row order, so index 1 is row 0, column 1. Index 0
    // lies before the start and keeps its 100.
    MatrixProxy::CopyRawDataTo(m, numbers, 1, true);
    EXPECT_EQ(numbers[0], 100);
    EXPECT_EQ(numbers[1], m.At(0, 1));
    // The range from the start index on must fit: 15 places are one short for a whole matrix, and
    // a negative start is refused too.
    EXPECT_THROW(MatrixProxy::CopyRawDataTo(m, std::span(numbers).first(15), 0, false), runtime::IndexError);
    EXPECT_THROW(MatrixProxy::CopyRawDataFrom(m, numbers, -1, false), runtime::IndexError);

    Vec3 column;
    MatrixProxy::CopyColumnTo(m, 3, column);
    EXPECT_EQ(column, (Vec3{112, 113, 114}));
    EXPECT_THROW(MatrixProxy::CopyColumnFrom(m, 4, {}), runtime::IndexError);
}

TEST(MatrixProxyTest, ComesBackFromItsParts) {
    const Mat4 matrix = runtime::Trs({1, 2, 3}, runtime::FromEuler({20, 130, 50}), {2, 3, 4});
    // Both of these styles need all four components of the rotation part, so the Vec4 parts go
    // back in unchanged.
    for (const std::string_view style : {MatrixProxy::OrientationStyleAngle, MatrixProxy::OrientationStyleQuat}) {
        const auto parts = MatrixProxy::Decompose(matrix, style);
        Mat4 back;
        EXPECT_TRUE(MatrixProxy::Recompose(back, runtime::Value::Pack(std::vector(parts.begin(), parts.end())), style));
        EXPECT_NEAR_TO(back, matrix);
    }
    const auto parts = MatrixProxy::Decompose(matrix, MatrixProxy::OrientationStyleEuler);
    // For Euler angles Recompose is given a list of Vec3, so w is dropped here. The same list is
    // refused for the quaternion style, which can't do without w.
    std::vector<Vec3> narrow;
    for (const Vec4& part : parts) {
        narrow.push_back({part.x, part.y, part.z});
    }
    Mat4 back;
    EXPECT_TRUE(MatrixProxy::Recompose(back, runtime::Value::Pack(narrow), "eulerAngles"));
    EXPECT_NEAR_TO(back, matrix);
    EXPECT_THROW(MatrixProxy::Recompose(back, runtime::Value::Pack(narrow), "quaternion"), runtime::NullReferenceError);

    // An unknown style doesn't fail: the rotation part is ignored and only translation and scale
    // are put together. Three parts are still required.
    EXPECT_TRUE(MatrixProxy::RecomposeAxisOrQua(back, parts, "other"));
    EXPECT_EQ(back, runtime::Trs({1, 2, 3}, {}, {2, 3, 4}));
    EXPECT_THROW(MatrixProxy::RecomposeAxisOrQua(back, std::span(parts).first(2), "other"), runtime::IndexError);

    using Parts = std::array<Vec4, 3>;
    // The w of the translation is 1 and that of the scale is 0, whereas MathProxy::Decompose gives
    // 0 for both.
    EXPECT_EQ(MatrixProxy::Decompose(kIdentity, "quaternion"), (Parts{{{0, 0, 0, 1}, {0, 0, 0, 1}, {1, 1, 1, 0}}}));
    EXPECT_EQ(MatrixProxy::Decompose(kIdentity, ""), (Parts{{{0, 0, 0, 1}, {0, 0, 0, 0}, {1, 1, 1, 0}}}));
}

TEST(MathProxyTest, DecomposesTheRowLayout) {
    Mat4 quarter = runtime::Transpose(runtime::Trs({1, 2, 3}, runtime::AngleAxis(90, {0, 0, 1}), {2, 3, 4}));
    // The result is a reference to one shared buffer, as the address check below shows. Another
    // call to Decompose overwrites it, so a part that must outlive the next call has to be copied.
    const auto& parts = MathProxy::Decompose(quarter, Orientation3D::EULER_ANGLES);
    EXPECT_NEAR_TO(parts[0], (Vec4{1, 2, 3, 0}));
    EXPECT_NEAR_TO(parts[1], (Vec4{0, 0, kPi / 2, 0}));
    EXPECT_NEAR_TO(parts[2], (Vec4{2, 3, 4, 0}));
    EXPECT_EQ(&parts, &Matrix3DUtils::CALCULATION_DECOMPOSE4);

    // Matrices with the translation in the last column have zeros in the bottom row.
    EXPECT_EQ(MathProxy::Decompose(MatrixProxy::_FromTranslation(1, 2, 3), Orientation3D::EULER_ANGLES)[0], Vec4{});
    // A mirrored matrix always puts its minus sign on z, whichever axis was flipped. Here the
    // rotation has to make up for it: half a turn about y negates x and z, which takes {1, 2, -3}
    // back to {-1, 2, 3}.
    EXPECT_EQ(MathProxy::Decompose(MatrixProxy::_FromScale(-1, 2, 3), Orientation3D::EULER_ANGLES)[2],
              (Vec4{1, 2, -3, 0}));

    // In these rotations each component of the quaternion is the largest one once.
    struct Case {
        float degrees;
        Vec3 axis;
    };
    // At 60 degrees w is largest, cos 30 = 0.87. At 170 degrees the axis component wins with sin
    // 85 = 0.996, and at 180 degrees w is 0, so nothing may be divided by it.
    for (const Case& c : {Case{60, {1, 0, 0}},
                          {170, {1, 0, 0}},
                          {170, {0, 1, 0}},
                          {170, {0, 0, 1}},
                          {180, {1, 0, 0}},
                          {180, {0, 1, 0}},
                          {180, {0, 0, 1}},
                          {180, {0, 0.6f, 0.8f}},
                          {120, {0.6f, 0, -0.8f}}}) {
        const Mat4 rows = runtime::Transpose(MatrixProxy::_FromRotation(c.degrees, c.axis));
        const Vec4 q = MathProxy::Decompose(rows, Orientation3D::QUATERTION)[1];
        // Compares the matrices because q and -q are the same rotation, and either may come back.
        EXPECT_NEAR_TO(runtime::Trs({}, {q.x, q.y, q.z, q.w}, {1, 1, 1}), runtime::Transpose(rows));
        const Vec4 turn = MathProxy::Decompose(rows, Orientation3D::AXIS_ANGLE)[1];
        EXPECT_NEAR(turn.w, c.degrees * kDegToRad, 0.001f);
        // At 180 degrees an axis and its opposite describe the same turn, so the sign of the dot
        // product is left open.
        EXPECT_NEAR(std::abs(runtime::Dot(Vec3{turn.x, turn.y, turn.z}, c.axis)), 1, 0.001f);
    }
    // No turn has no axis, so all four components are 0.
    EXPECT_EQ(MathProxy::Decompose(kIdentity, Orientation3D::AXIS_ANGLE)[1], Vec4{});
}

TEST(MathProxyTest, ToBoolReadsNumbersAndWords) {
    EXPECT_FALSE(MathProxy::ToBool(nullptr));
    EXPECT_TRUE(MathProxy::ToBool(true));
    EXPECT_FALSE(MathProxy::ToBool(0.0f));
    // Any number but 0 counts as true, yet the text "1" is an error: strings must spell out the
    // word, with spaces around it and a capital letter allowed.
    EXPECT_TRUE(MathProxy::ToBool(-1));
    EXPECT_TRUE(MathProxy::ToBool(" True "));
    EXPECT_FALSE(MathProxy::ToBool("false"));
    EXPECT_THROW(MathProxy::ToBool("1"), runtime::ParseError);
    EXPECT_THROW(MathProxy::ToBool(runtime::Value::Pack(Vec3{1, 2, 3})), runtime::ArgumentError);
}

TEST(Matrix3DUtilsTest, TransformsWithoutTheBottomRow) {
    Mat4 m = runtime::Trs({1, 2, 3}, runtime::AngleAxis(90, {0, 0, 1}), {2, 2, 2});
    // The 7s would spoil the results if the bottom row were used, for instance as a divisor.
    m.At(3, 0) = m.At(3, 3) = 7;
    Vec3 out;
    // Traced through: scaled to {2, 0, 10}, turned to {0, 2, 10}, moved to {1, 4, 13}.
    // TransformDirection stops before the move.
    EXPECT_NEAR_TO(Matrix3DUtils::TransformVectorEx(m, {1, 0, 5}, out), (Vec3{1, 4, 13}));
    EXPECT_NEAR_TO(out, (Vec3{1, 4, 13}));
    EXPECT_NEAR_TO(Matrix3DUtils::TransformDirection(m, {1, 0, 5}), (Vec3{0, 2, 10}));
    EXPECT_NEAR_TO(Matrix3DUtils::GetRightEx(m, out), (Vec3{0, 1, 0}));
    // Infinity times a z of 0 would give NaN, so this shows that the 2D version leaves the z
    // column out altogether.
    m.At(0, 2) = std::numeric_limits<float>::infinity();
    EXPECT_NEAR_TO(Matrix3DUtils::TransformVector2D(m, {1, 0}), (Vec3{1, 4, 3}));

    // Two whole vectors and one number left over, with the same array as input and output. The
    // whole vectors are transformed before the error is thrown, so the array is already changed by
    // then.
    std::array<float, 7> packed{1, 0, 0, 0, 1, 0, 9};
    const Mat4 turn = MatrixProxy::_FromScale(1, 2, 3);
    EXPECT_THROW(Matrix3DUtils::deltaTransformVectors(turn, packed, packed), runtime::IndexError);
    EXPECT_EQ(packed, (std::array<float, 7>{1, 0, 0, 0, 2, 0, 9}));
}

TEST(Matrix3DUtilsTest, ViewsMirrorsAndTurns) {
    Mat4 m;
    Matrix3DUtils::LookAt(m, {0, 0, 5}, {0, 0, -1}, {0, 1, 0});
    EXPECT_NEAR_TO(m.Point({0, 0, 5}), Vec3{});
    EXPECT_NEAR_TO(m.Point({1, 2, 0}), (Vec3{1, 2, -5}));
    // The third argument is a direction, not a target. Looking along +x from {3, 0, 0}, the point
    // is 2 ahead, 1 up and 2 to the right; ahead is negative z in the view.
    Matrix3DUtils::LookAt(m, {3, 0, 0}, {1, 0, 0}, {0, 1, 0});
    EXPECT_NEAR_TO(m.Point({5, 1, 2}), (Vec3{2, 1, -2}));

    // The plane is normal * p + distance = 0, thus y = 2 here, and 5 is mirrored to 2 * 2 - 5 =
    // -1.
    EXPECT_NEAR_TO(Matrix3DUtils::Reflection({{0, 1, 0}, -2}).Point({1, 5, 0}), (Vec3{1, -1, 0}));
    const Mat4 mirror = Matrix3DUtils::Reflection({{1, 2, 3}, 4});
    EXPECT_NEAR_TO(mirror * mirror, kIdentity);

    const Vec3 axis{1, -2, 3};
    m = MatrixProxy::_FromTranslation(1, 2, 3, 4);
    // Multiplies the turn onto the right of what m already holds. It takes radians, and the axis
    // needn't have length 1.
    Matrix3DUtils::MatrixFromAxisAngle(m, axis, 70 * kDegToRad);
    EXPECT_NEAR_TO(m, MatrixProxy::_FromTranslation(1, 2, 3, 4) * MatrixProxy::_FromRotation(70, axis));
    EXPECT_NEAR_TO(Matrix3DUtils::Quaternion2matrix(runtime::AngleAxis(70, axis)),
                   MatrixProxy::_FromRotation(70, axis));
}

TEST(Vector3DUtilsTest, EulerAngles) {
    const auto radians = [](float x, float y, float z) { return Vec3{x, y, z} * kDegToRad; };
    EXPECT_NEAR_TO(Vector3DUtils::Matrix2Euler(kIdentity), Vec3{});
    // The x angle comes back with its sign reversed.
    EXPECT_NEAR_TO(Vector3DUtils::Matrix2Euler(Turn(10, 20, 30)), radians(-10, 20, 30));
    // The same rotation also has the angles x + 180, 180 - y and z + 180. For 10, 20, 100 these
    // are 190, 160 and 280; with x negated and full turns removed that is 170, 160, -80.
    EXPECT_NEAR_TO(Vector3DUtils::Matrix2Euler(Turn(10, 20, 100)), radians(170, 160, -80));
    EXPECT_NEAR_TO(Vector3DUtils::Matrix2Euler(Turn(100, -20, 30)), radians(80, -160, -150));

    // Here 2 * (x * y + z * w) is 1, a pole where the ordinary arctangents would get two zeros, so
    // it needs its own branch. The next case has x * y = 0.499, exactly the limit, and still takes
    // the ordinary way.
    EXPECT_NEAR_TO(Vector3DUtils::Quaternion2euler({0.5f, 0.5f, 0.5f, 0.5f}), (Vec3{kPi / 2, kPi / 2, 0}));
    EXPECT_NEAR_TO(Vector3DUtils::Quaternion2euler({0.499f, 1, 0, 0}),
                   (Vec3{kPi, std::asin(0.998f), std::atan2(0.0f, 0.502f)}));
    // A turn about y is reported in the first component.
    EXPECT_NEAR_TO(Vector3DUtils::Quaternion2euler(runtime::AngleAxis(40, {0, 1, 0})), radians(40, 0, 0));
}

TEST(Vector3DUtilsTest, AnglesTurnsAndSteps) {
    EXPECT_FLOAT_EQ(Vector3DUtils::GetAngle({1, 0, 0}, {0, 2, 0}), kPi / 2);
    // A vector of length 0 has no direction, and the division by its length gives NaN.
    EXPECT_TRUE(std::isnan(Vector3DUtils::GetAngle({1, 0, 0}, {})));
    EXPECT_NEAR_TO(Vector3DUtils::RotatePoint({1, 0, 0}, {0, 0, 90}), (Vec3{0, 1, 0}));
    EXPECT_NEAR_TO(Vector3DUtils::RotatePoint({1, 2, 3}, {10, 20, 30}), Turn(10, 20, 30).Point({1, 2, 3}));
    EXPECT_NEAR_TO(Vector3DUtils::Matrix2scale(Turn(10, 20, 30) * MatrixProxy::_FromScale(2, 3, 4)), (Vec3{2, 3, 4}));
    // The start is left out and the end included. Zero steps still give the end point.
    EXPECT_EQ(Vector3DUtils::Subdivide({}, {4, 0, 0}, 4),
              (std::vector<Vec3>{{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}}));
    EXPECT_EQ(Vector3DUtils::Subdivide({}, {4, 0, 0}, 0), (std::vector<Vec3>{{4, 0, 0}}));
}

}  // namespace
}  // namespace LightQz
