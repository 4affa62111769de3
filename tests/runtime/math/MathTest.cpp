#include <gtest/gtest.h>

#include "runtime/core/Random.h"
#include "runtime/math/Shapes.h"

namespace runtime {
namespace {

void ExpectNear(Vec3 a, Vec3 b, float tolerance = 1e-5f) {
    EXPECT_LT(Length(a - b), tolerance) << ToText(a) << " is not " << ToText(b);
}

Quat AnyRotation() {
    return FromEuler({Random::Range(0.0f, 360.0f), Random::Range(0.0f, 360.0f), Random::Range(0.0f, 360.0f)});
}

TEST(VectorTest, NormalizingAnAxisVectorIsExact) {
    for (float length = 1; length <= 200; ++length) {  // 41 * (1 / 41.0f) is not 1
        EXPECT_EQ(Normalize(Vec2{-length, 0}), (Vec2{-1, 0})) << length;
        EXPECT_EQ(Normalize(Vec3{0, 0, length}), (Vec3{0, 0, 1})) << length;
        EXPECT_EQ(Normalize(Vec4{0, 0, 0, length}), (Vec4{0, 0, 0, 1})) << length;
    }
    EXPECT_EQ(Normalize(Vec3{0, 0, kNoLength / 2}), Vec3{});
}

TEST(RotationTest, TurnsTheRightWay) {
    const Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    ExpectNear(AngleAxis(90, y) * z, x);
    ExpectNear(AngleAxis(90, z) * x, y);
    ExpectNear(FromEuler({0, 90, 0}) * z, x);
    // z first, then x, then y.
    ExpectNear(FromEuler({90, 90, 90}) * x, AngleAxis(90, y) * (AngleAxis(90, x) * (AngleAxis(90, z) * x)));
    EXPECT_EQ(Normalize(Quat{}), kNoRotation);
    EXPECT_EQ(AngleAxis(90, {}), kNoRotation);
}

TEST(RotationTest, EulerAnglesReadBack) {
    Random::Seed(1);
    for (int i = 0; i < 5000; ++i) {
        const Quat q = AnyRotation();
        const Vec3 angles = ToEuler(q);
        EXPECT_LT(Angle(q, FromEuler(angles)), 0.1f);
        for (const float angle : {angles.x, angles.y, angles.z}) {
            EXPECT_TRUE(angle >= 0 && angle < 360);
        }
    }
    ExpectNear(ToEuler(FromEuler({30, 40, 50})), {30, 40, 50}, 1e-4f);
    ExpectNear(ToEuler(FromEuler({90, 40, 0})), {90, 40, 0}, 1e-3f);
    ExpectNear(ToEuler(FromEuler({-90, 40, 10})), {270, 50, 0}, 1e-3f);
    EXPECT_EQ(ToEuler(kNoRotation), Vec3());
}

TEST(RotationTest, LooksAndTurnsBetweenDirections) {
    Random::Seed(2);
    for (int i = 0; i < 500; ++i) {
        const Vec3 to = AnyRotation() * Vec3{0, 0, 2}, from = AnyRotation() * Vec3{0, 3, 0};
        const Quat look = LookRotation(to);
        ExpectNear(look * Vec3{0, 0, 1}, Normalize(to));
        EXPECT_NEAR((look * Vec3{1, 0, 0}).y, 0, 1e-4f);
        EXPECT_GT((look * Vec3{0, 1, 0}).y, -1e-4f);
        ExpectNear(FromTo(from, to) * Normalize(from), Normalize(to), 1e-3f);
    }
    ExpectNear(FromTo({0, 0, 1}, {0, 0, -1}) * Vec3{0, 0, 1}, {0, 0, -1});
    ExpectNear(LookRotation({0, 5, 0}, {0, 1, 0}, {0, 0, 1}) * Vec3{1, 0, 0}, {0, 0, 1});
    EXPECT_EQ(LookRotation({}), kNoRotation);
    const Quat a = AngleAxis(10, {0, 1, 0}), b = AngleAxis(350, {0, 1, 0});
    for (const Quat half : {Lerp(a, b, 0.5f), Slerp(a, b, 0.5f)}) {  // the short way, through 0
        EXPECT_NEAR(Angle(half, kNoRotation), 0, 0.01f);
    }
    EXPECT_NEAR(Angle(Slerp(kNoRotation, AngleAxis(120, {1, 0, 0}), 0.25f), kNoRotation), 30, 0.01f);
    EXPECT_NEAR(Angle(Slerp(a, b, 7), b), 0, 0.01f);
}

TEST(MatrixTest, ComposesInvertsAndComesApart) {
    Random::Seed(3);
    for (int i = 0; i < 200; ++i) {
        const Quat rotation = AnyRotation();
        const Vec3 position{1, -2, 3}, scale{i % 2 == 0 ? 2.0f : -2.0f, 0.5f, 3};
        const Mat4 matrix = Trs(position, rotation, scale);
        ExpectNear(matrix.Point({1, 1, 1}), position + rotation * scale, 1e-4f);
        ExpectNear((Inverse(matrix) * matrix).Point({4, 5, 6}), {4, 5, 6}, 1e-3f);
        ExpectNear(ScaleOf(matrix), scale, 1e-4f);
        EXPECT_LT(Angle(RotationOf(matrix), rotation), 0.05f);
        EXPECT_NEAR(Determinant(matrix), scale.x * scale.y * scale.z, 1e-3f);
    }
    // The zero quaternion is taken as it is.
    EXPECT_EQ(Trs({1, 2, 3}, {}, {2, 2, 2}), Trs({1, 2, 3}, kNoRotation, {2, 2, 2}));
    Mat4 result = kIdentity;
    EXPECT_FALSE(Invert(Trs({}, kNoRotation, {1, 0, 1}), result));
    EXPECT_EQ(result, Mat4());
    EXPECT_EQ(Transpose(Trs({1, 2, 3}, kNoRotation, {1, 1, 1})).Row(3), (Vec4{1, 2, 3, 1}));
}

TEST(MatrixTest, ProjectionsLookAlongMinusZ) {
    const Mat4 perspective = Perspective(90, 2, 1, 10);
    ExpectNear(perspective.Point({2, 1, -1}), {1, 1, -1});
    ExpectNear(perspective.Point({0, 0, -10}), {0, 0, 1});
    ExpectNear(Orthographic(0, 4, 0, 2, 0, 10).Point({4, 0, -10}), {1, -1, 1});
}

TEST(ShapesTest, BoundsAndRays) {
    Bounds bounds;
    bounds.Include(Vec3{2, -4, 6});
    EXPECT_EQ(bounds, (Bounds{{1, -2, 3}, {1, 2, 3}}));  // the first point 0 stays inside
    const Bounds turned = Transformed(Trs({10, 0, 0}, AngleAxis(90, {0, 1, 0}), {1, 1, 1}), {{}, {1, 2, 3}});
    ExpectNear(turned.center, {10, 0, 0});
    ExpectNear(turned.extents, {3, 2, 1});

    const Bounds box{{0, 0, 5}, {1, 1, 1}};
    float distance = -1;
    EXPECT_TRUE(Hit(Ray{{}, {0, 0, 1}}, box, distance));
    EXPECT_EQ(distance, 4);
    EXPECT_TRUE(Hit(Ray{{0, 0, 5}, {0, 0, 1}}, box, distance));
    EXPECT_EQ(distance, 0);
    EXPECT_FALSE(Hit(Ray{{}, {0, 0, -1}}, box, distance));
    EXPECT_FALSE(Hit(Ray{{2, 0, 0}, {0, 0, 1}}, box, distance));
    EXPECT_TRUE(Hit(Ray{{1, 0, 0}, {0, 0, 1}}, box, distance));

    const Plane plane = Plane::Through({0, 5, 0}, {7, 3, 7});
    EXPECT_EQ(plane.DistanceTo({0, 5, 0}), 2);
    EXPECT_TRUE(Hit(Ray{{}, {0, 1, 0}}, plane, distance));
    EXPECT_EQ(distance, 3);
    EXPECT_FALSE(Hit(Ray{{}, {0, -1, 0}}, plane, distance));
    EXPECT_FALSE(Hit(Ray{{}, {1, 0, 0}}, plane, distance));
}

}  // namespace
}  // namespace runtime
