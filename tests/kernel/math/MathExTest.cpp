/*
 * Tests the math helpers of `MathEx` and its twin `MathSafe`, whose results are not always those
 * of the standard functions or of each other. Tables pair inputs with results at the borders, such
 * as halves, zero, NaN and overflow, so that a change of rounding shows. The geometry tests use
 * figures whose answers can be worked out by hand. Some helpers take degrees and others radians,
 * as the calls show.
 */
#include "kernel/math/MathEx.h"

#include <gtest/gtest.h>

#include <array>
#include <limits>

#include "kernel/math/MathSafe.h"
#include "runtime/core/Errors.h"
#include "tests/kernel/math/Near.h"

namespace LightQz {
namespace {

using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

using runtime::kPi;
constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();

TEST(MathExTest, NumbersFollowTheirOwnRules) {
    EXPECT_TRUE(MathConsts::NumberEqual(1, 1));
    EXPECT_TRUE(MathConsts::IsZero(0.000005f));
    EXPECT_FALSE(MathConsts::IsZero(0.00001f));
    EXPECT_FALSE(MathConsts::IsZero(-0.00002f));

    struct Case {
        float value;
        int32_t floor, round, ceil;
    };
    // Floor cuts toward 0, so -2.7 gives -2. Round takes halves away from 0. Ceil gives 2 for
    // 2.000001, as if it were whole, but 0 for -1.5. A number too large for `int32_t` stops at its
    // maximum, and NaN gives 0.
    for (const Case& c : {Case{0, 0, 0, 0},
                          {2.3f, 2, 2, 3},
                          {2.5f, 2, 3, 3},
                          {2.000001f, 2, 2, 2},
                          {-0.5f, 0, -1, 0},
                          {-1.5f, -1, -2, 0},
                          {-2.5f, -2, -3, -1},
                          {-2.7f, -2, -3, -1},
                          {3, 3, 3, 3},
                          {1e20f, INT32_MAX, INT32_MAX, INT32_MAX},
                          {kNaN, 0, 0, 0}}) {
        EXPECT_EQ(MathEx::FloorToInt(c.value), c.floor) << c.value;
        EXPECT_EQ(MathEx::RoundToInt(c.value), c.round) << c.value;
        EXPECT_EQ(MathEx::CeilToInt(c.value), c.ceil) << c.value;
    }

    // The bounds are reversed, and the upper one wins.
    EXPECT_EQ(MathEx::ClampInt(5, 10, 0), 0);
    EXPECT_EQ(MathEx::ClampNumber(-1, 0, 10), 0);
    EXPECT_EQ(MathEx::Abs(-0.0000005f), -0.0000005f);
    EXPECT_EQ(MathEx::Abs(-2), 2);
    EXPECT_EQ(MathEx::Sign(0), 1);
    // Wraps into the range from 10 up to but not including 20.
    EXPECT_EQ(MathEx::Modf(25, 10, 20), 15);
    EXPECT_EQ(MathEx::Modf(5, 10, 20), 15);
    EXPECT_EQ(MathEx::Modf(20, 10, 20), 10);
    EXPECT_EQ(MathEx::SmoothStep(0, 2, 0.5f), 0.15625f);
    EXPECT_EQ(MathEx::iWrap(-1, 5), 4);
    EXPECT_EQ(MathEx::iWrap(-5, 5), 0);
    EXPECT_EQ(MathEx::iWrap(7, 5), 2);
    EXPECT_THROW(MathEx::iWrap(7, 0), runtime::ArgumentError);
}

TEST(MathExTest, PowersOfTwo) {
    struct Case {
        int32_t n, below, above, log;
    };
    // `below` is strictly smaller than n except at 1, `above` may equal n, and both give -1 for 0
    // and past 32768. `log` rounds up, so 5 gives 3, and is at least 1.
    for (const Case& c : {Case{0, -1, -1, 1},
                          {1, 1, 2, 1},
                          {2, 1, 2, 1},
                          {3, 2, 4, 2},
                          {4, 2, 4, 2},
                          {5, 4, 8, 3},
                          {8, 4, 8, 3},
                          {32768, 16384, 32768, 15},
                          {32769, -1, -1, 16},
                          {1 << 30, -1, -1, 30}}) {
        EXPECT_EQ(MathEx::GetNear2PowNumber(c.n), c.below) << c.n;
        EXPECT_EQ(MathEx::GetMore2PowNumber(c.n), c.above) << c.n;
        EXPECT_EQ(MathEx::GetFloorLog2Num(c.n), c.log) << c.n;
    }
    for (const int32_t side : {1, 64, 4096}) {
        EXPECT_TRUE(MathEx::IsDimensionValid(side)) << side;
    }
    // `INT32_MIN` has a single bit set, so a test for one bit is not enough to refuse it. 8192 is
    // a power of two, but past the limit.
    for (const int32_t side : {-4, 0, 3, 8192, INT32_MIN}) {
        EXPECT_FALSE(MathEx::IsDimensionValid(side)) << side;
    }
}

TEST(MathExTest, OnlyTheThreadSafeTwinGoesPastTheEnds) {
    // `MathEx` limits the fraction to 0..1; `LerpUnclampedNumber` and `MathSafe` do not.
    EXPECT_EQ(MathEx::LerpNumber(0, 10, 1.5f), 10);
    EXPECT_EQ(MathEx::LerpUnclampedNumber(0, 10, 1.5f), 15);
    EXPECT_EQ(MathSafe::LerpNumber(0, 10, 1.5f), 15);
    EXPECT_EQ(MathEx::LerpInt(-10, 10, 0.25f), -5);
    // The difference of the ends does not fit `int32_t`, so it must not be taken in that type.
    EXPECT_EQ(MathSafe::LerpInt(INT32_MIN, INT32_MAX, 0.5f), 0);
    EXPECT_EQ(MathEx::LerpUInt(10, 5, 0.5f), 7.5f);
    EXPECT_EQ(MathSafe::LerpUInt(10, 5, 2), 0);
    EXPECT_EQ(MathEx::LerpVector3D({}, {1, 2, 3}, -1), Vec3{});
    EXPECT_EQ(MathSafe::LerpVector3D({}, {1, 2, 3}, -1), (Vec3{-1, -2, -3}));

    Vec3 out{9, 9, 9};
    MathEx::LerpVector3DOut({1, 1, 1}, {2, 2, 2}, kNaN, out);
    EXPECT_EQ(out, (Vec3{1, 1, 1}));

    // Returns the target angle shifted by full turns so that the way from the first is the
    // shortest: from 350 to 10 it is 370, a turn of 20. `MathSafe` returns 10 in that case.
    EXPECT_EQ(MathEx::GetMinRotateAngleNumber(10, 350), -10);
    EXPECT_EQ(MathEx::GetMinRotateAngleNumber(350, 10), 370);
    EXPECT_EQ(MathEx::GetMinRotateAngleInt(350, 10), 370);
    EXPECT_EQ(MathSafe::GetMinRotateAngleNumber(10, 350), -10);
    EXPECT_EQ(MathSafe::GetMinRotateAngleNumber(350, 10), 10);
}

TEST(MathExTest, SlerpTurnsAndStretches) {
    // Halfway between lengths 1 and 2 the length is 1.5, and at 45 degrees both parts are 1.5 *
    // sqrt(0.5).
    const float diagonal = 1.5f * std::sqrt(0.5f);
    EXPECT_NEAR_TO(MathEx::SlerpVector3D({1, 0, 0}, {0, 2, 0}, 0.5f), (Vec3{diagonal, diagonal, 0}));
    // There is no unique shortest arc between these vectors.
    EXPECT_NEAR_TO(MathEx::SlerpVector3D({1, 0, 0}, {3, 0, 0}, 0.5f), (Vec3{2, 0, 0}));
    EXPECT_NEAR_TO(MathEx::SlerpVector3D({1, 0, 0}, {-3, 0, 0}, 0.5f), (Vec3{-1, 0, 0}));
    EXPECT_NEAR_TO(MathEx::SlerpVector3D({}, {0, 4, 0}, 0.5f), (Vec3{0, 2, 0}));
}

TEST(MathExTest, Headings) {
    struct Case {
        Vec3 direction;
        float aboutY, aboutZ;
    };
    // A direction without a part in the plane still gets a fixed angle: pi / 2 about y, -pi / 2
    // about z.
    for (const Case& c : {Case{{1, 0, 0}, kPi / 2, -kPi / 2},
                          {{-1, 0, 0}, -kPi / 2, kPi / 2},
                          {{0, 0, 1}, 0, -kPi / 2},
                          {{0, 0, -1}, kPi, -kPi / 2},
                          {{0, 1, 0}, kPi / 2, 0},
                          {{0, -1, 0}, kPi / 2, -kPi},
                          {{}, kPi / 2, -kPi / 2},
                          {{3, 3, 3}, kPi / 4, -kPi / 4}}) {
        EXPECT_FLOAT_EQ(MathEx::CalYRotateByVectorXZ(c.direction), c.aboutY) << runtime::ToText(c.direction);
        EXPECT_FLOAT_EQ(MathEx::CalZRotateByVectorXY(c.direction), c.aboutZ) << runtime::ToText(c.direction);
    }
    EXPECT_FLOAT_EQ(MathEx::CalYRotateDirectionByVector3DXZ({5, 7, 2}, {4, 0, 2}), kPi / 2);
    // The sign depends on the position of the points, not on the direction between them.
    EXPECT_FLOAT_EQ(MathEx::CalYRotateDirectionXZ(1, 2, 1, 1), kPi / 2);
    EXPECT_FLOAT_EQ(MathEx::CalYRotateDirectionXZ(-1, 2, -1, 1), -kPi / 2);
    EXPECT_FLOAT_EQ(MathEx::CalYRotateDirectionXY(1, 2, 1, 1), -kPi / 2);
    EXPECT_FLOAT_EQ(MathEx::CalYRotateDirectionXY(1, 1, 1, 2), kPi / 2);
    // This takes degrees, unlike the headings above, which are in radians.
    EXPECT_NEAR_TO(MathEx::CalVector3DXYZByYRotate(90), (Vec3{0, 0, -1}));
    EXPECT_NEAR_TO(MathEx::CalVectorDirectionXY(3, 5, 3, 1, {8, 3, 8}), (Vec3{0, 0.6f, 0.8f}));

    Vec3 point{0, 0, 1};
    MathEx::RotatePointWithAxis(90, {0, 1, 0}, point);
    EXPECT_NEAR_TO(point, (Vec3{1, 0, 0}));
}

TEST(MathExTest, PointsOfTrianglesAndCircles) {
    // In x and y the points are (3, 4) apart, a distance of 5, so 10 along that line adds (6, 8).
    // The z of 99 has no part in it.
    EXPECT_NEAR_TO(MathEx::GetTriPoint({1, 1, 1}, {4, 5, 99}, kPi / 2, 10), (Vec3{7, 9, 11}));
    EXPECT_NEAR_TO(MathEx::GetTriPointByAbBc90({0, 0, 0}, {2, 0, 0}, 45), (Vec3{2, 0, 2}));
    EXPECT_NEAR_TO(MathEx::ComputeBallPosAngle({1, 1}, 4, 90), (Vec2{1, 3}));
    EXPECT_NEAR_TO(MathEx::ComputeBallPos(4, 0, 0, 0, kPi), (Vec2{0, 0}));
    // The half axes are 5 and 10: 10 * sqrt(1 - 9 / 25) = 8.
    EXPECT_FLOAT_EQ(MathEx::CalOvalY(3, 5, 10), 8);
    EXPECT_NEAR_TO(MathEx::CalNormal({1, 0, 0}, {0, 0, 0}, {0, 5, 0}), (Vec3{0, 0, 1}));

    Vec3 corners[4];
    // At distance 10, half of 90 degrees gives a half height of 10, and the aspect 2 a half width
    // of 20.
    MathEx::GetCurCamera25DRect({0, 0, -10}, {0, 0, 0}, 90, 2, corners[0], corners[1], corners[2], corners[3]);
    EXPECT_NEAR_TO(corners[0], (Vec3{-20, 10, 0}));
    EXPECT_NEAR_TO(corners[3], (Vec3{20, -10, 0}));
}

TEST(MathExTest, HeightsBetweenTheSamplesOfAGrid) {
    constexpr std::array<float, 9> heights{0,  10, 20,  //
                                           30, 70, 50,  //
                                           1,  2,  3};
    const auto at = [&heights](float x, float z) { return MathEx::GetSmoothHeight(x, z, 3, 3, heights); };
    EXPECT_EQ(at(0, 0), 0);
    EXPECT_EQ(at(1, 1), 70);
    // 0 + 0.25 * 10 + 0.5 * 30. The upper triangle starts from 70: 70 - 0.25 * 40 - 0.5 * 60 = 30.
    EXPECT_EQ(at(0.25f, 0.5f), 17.5f);  // the triangle of the lower corner
    EXPECT_EQ(at(0.75f, 0.5f), 30);     // that of the upper one
    // 2 is the last sample, but a cell needs the next one as well, so that edge already counts as
    // outside.
    for (const Vec2 outside : {Vec2{2, 0}, {0, 2}, {-0.1f, 0}, {kNaN, 0}, {0, kNaN}, {1e30f, 0}}) {
        EXPECT_EQ(at(outside.x, outside.y), 0);
    }
    EXPECT_THROW(MathEx::GetSmoothHeight(1, 1, 3, 4, std::span(heights).first(4)), runtime::IndexError);
}

TEST(MathExTest, RaysMeetPlanesAndTriangles) {
    const runtime::Plane floor({0, 1, 0}, -2);  // y = 2
    // The distance is in lengths of the direction: 8 down at 2 per step gives 4. Negative means
    // behind the origin, and -1 is also the answer for a parallel ray.
    EXPECT_FLOAT_EQ(MathEx::IntersectPlane(floor, {0, 10, 0}, {0, -2, 0}), 4);
    EXPECT_FLOAT_EQ(MathEx::IntersectPlane(floor, {0, 10, 0}, {0, 2, 0}), -4);
    EXPECT_EQ(MathEx::IntersectPlane(floor, {0, 10, 0}, {1, 0, 0}), -1);
    Vec3 out{7, 7, 7};
    EXPECT_FALSE(MathEx::GetRayCastPoint(floor, {{0, 10, 0}, {0, 1, 0}}, out));
    EXPECT_EQ(out, (Vec3{7, 7, 7}));
    EXPECT_TRUE(MathEx::GetRayCastPoint(floor, {{1, 10, 0}, {0, -1, 0}}, out));
    EXPECT_NEAR_TO(out, (Vec3{1, 2, 0}));

    const Vec3 a{0, 0, 5}, b{4, 0, 5}, c{0, 4, 5}, origin{1, 1, 0};
    EXPECT_TRUE(MathEx::IntersectTriangle({0, 0, 1}, origin, a, b, c, out));
    EXPECT_NEAR_TO(out, (Vec3{0, 0, 5}));
    EXPECT_TRUE(MathEx::IntersectTriangle({0, 0, 1}, origin, a, c, b, out));
    EXPECT_NEAR_TO(out, (Vec3{0, 0, 5}));
    // One variable serves as direction and result, so the direction must be read in full before
    // anything is written. The triangle lies behind this ray and still counts as hit.
    Vec3 direction{0, 0, -2};
    EXPECT_TRUE(MathEx::IntersectTriangle(direction, origin, a, b, c, direction));
    EXPECT_NEAR_TO(direction, (Vec3{0, 0, 5}));
    EXPECT_FALSE(MathEx::IntersectTriangle({1, 0, 0}, origin, a, b, c, out));
    // A miss sets the result to zero, whereas `GetRayCastPoint` leaves it alone.
    EXPECT_EQ(out, Vec3{});
    EXPECT_FALSE(MathEx::IntersectTriangle({0, 0, 1}, {3, 3, 0}, a, b, c, out));
}

TEST(MathExTest, PointsInTrianglesAndCrossingSegments) {
    const Vec3 a{0, 0, 0}, b{4, 0, 0}, c{0, 0, 4};
    // Corners and edges are inside, and y is ignored.
    for (const Vec3& inside : {a, b, c, Vec3{2, 0, 2}, Vec3{1, 0, 1}, Vec3{1, 9, 1}}) {
        EXPECT_TRUE(MathEx::PointInTriangle(a, b, c, inside)) << runtime::ToText(inside);
    }
    EXPECT_FALSE(MathEx::PointInTriangle(a, b, c, {2.1f, 0, 2.1f}));
    EXPECT_FALSE(MathEx::PointInTriangle(a, b, c, {-0.1f, 0, 1}));
    // A triangle without area contains nothing, not even its own corner.
    EXPECT_FALSE(MathEx::PointInTriangle(a, b, b, a));

    EXPECT_TRUE(MathEx::SegmentsIntr({0, 0, 0}, {2, 9, 2}, {0, 5, 2}, {2, 0, 0}));
    EXPECT_TRUE(MathEx::SegmentsIntr({0, 0, 0}, {2, 0, 2}, {2, 0, 2}, {3, 0, 0}));   // touch at an end
    EXPECT_FALSE(MathEx::SegmentsIntr({0, 0, 0}, {2, 0, 2}, {1, 0, 1}, {3, 0, 3}));  // overlap
    EXPECT_FALSE(MathEx::SegmentsIntr({0, 0, 0}, {1, 0, 1}, {0, 0, 4}, {4, 0, 0}));
    for (int i = 1; i < 100; ++i) {  // a segment parallel to the z axis, at different positions
        // Both ends have the same x, so rounding of the computed crossing could put it outside a
        // range without width.
        const float x = 0.1f * static_cast<float>(i);
        EXPECT_TRUE(MathEx::SegmentsIntr({x, 0, 0}, {x, 0, 1}, {0, 0, 0.3f}, {10, 0, 0.7f})) << x;
    }

    Vec3 bound;
    // The third point is the center, so the far edge is at x = 4 and the ray meets it there.
    EXPECT_TRUE(MathEx::GetParallelogramBoundPointByCenterRay({0, 0, 0}, {4, 0, 0}, {2, 0, 1}, {1, 0, 0}, bound));
    EXPECT_NEAR_TO(bound, (Vec3{4, 0, 1}));
}

TEST(MathExTest, ShadowsFallAwayFromTheLight) {
    const runtime::Plane floor({0, 1, 0}, -1);  // y = 1
    // With w = 1 the light is a point: from (0, 5, 0) through (1, 3, 0) the line reaches y = 1 at
    // x = 2. With w = 0 it is a direction toward the light.
    EXPECT_NEAR_TO(MathEx::GetShadowMatrix(floor, {0, 5, 0, 1}).Point({1, 3, 0}), (Vec3{2, 1, 0}));
    EXPECT_NEAR_TO(MathEx::GetShadowMatrix(floor, {1, 1, 0, 0}).Point({4, 3, 7}), (Vec3{2, 1, 7}));
}

TEST(MathExTest, ChanceStaysInTheSquare) {
    float farthest = 0;
    for (int i = 0; i < 1000; ++i) {
        const Vec3 p = MathEx::GetSphereRandomPoint(2, {10, 5, 20});
        ASSERT_EQ(p.y, 5);
        ASSERT_LE(std::max(std::abs(p.x - 10), std::abs(p.z - 20)), 2.0001f);
        farthest = std::max(farthest, runtime::Length(p - Vec3{10, 5, 20}));
    }
    // A circle of radius 2 could not reach this, while the corners are 2.83 away.
    EXPECT_GT(farthest, 2.1f);  // includes the corners
}

}  // namespace
}  // namespace LightQz
