/*
 * Checks the arithmetic of BoundsEx and BoundProxy without a scene: ray entry, containment,
 * merging, and fitting a box to points. A BoundsEx is built from a centre and full size, while
 * BoundProxy takes half sizes. The last test also relies on a second, base box that each BoundsEx
 * keeps beside its current one.
 */
#include "components/collision/colliders/BoundsEx.h"

#include <gtest/gtest.h>

#include "components/collision/RayEx.h"

namespace {

using namespace LightQz;
using namespace runtime;

TEST(BoundsExTest, RaysHitOnlyTheFacesThroughWhichTheyEnter) {
    const BoundsEx unit({}, {1, 1, 1});
    // A distance of -1 marks a miss. A start on the face enters at 0, but a start inside misses,
    // as do a zero direction and a NaN origin.
    const struct {
        Vec3 origin, direction;
        float distance;
    } cases[] = {{{-5, 0, 0}, {1, 0, 0}, 4.5f},
                 {{0, 3, 0}, {0, -1, 0}, 2.5f},
                 {{0, 0, -2}, {0, 0, 1}, 1.5f},
                 {{-5, 0.5f, 0}, {1, 0, 0}, 4.5f},
                 {{-5, 0, 0}, {1, 5e-7f, 0}, 4.5f},
                 {{-0.5f, 0, 0}, {1, 0, 0}, 0},
                 {{}, {1, 0, 0}, -1},
                 {{5, 0, 0}, {1, 0, 0}, -1},
                 {{-5, 0, 0.6f}, {1, 0, 0}, -1},
                 {{-5, 0, 0}, {}, -1},
                 {{-5, NAN, 0}, {1, 0, 0}, -1}};
    for (const auto& [origin, direction, expected] : cases) {
        SCOPED_TRACE(ToText(origin) + ToText(direction));
        // The 7 shows that a miss writes 0 here, where BoundProxy returns -1. Its limit of 4.5
        // equals the longest hit, so the limit itself is included.
        float distance = 7;
        EXPECT_EQ(unit.IntersectRay(RayEx(origin, direction), distance), expected >= 0);
        EXPECT_EQ(distance, std::max(expected, 0.0f));
        EXPECT_EQ(BoundProxy::IntersectRay({origin, direction}, {}, unit.extents(), 4.5f), expected);
    }
    // The top face is at 2 + 1 = 3, so a ray from y = 10 travels 7.
    const float center[] = {1, 2, 3}, extents[] = {0.5f, 1, 2};
    EXPECT_EQ(BoundProxy::IntersectRayArray({{1, 10, 4.5f}, {0, -1, 0}}, center, extents, 7), 7);
    EXPECT_EQ(BoundProxy::IntersectRayArray({{1, 10, 4.5f}, {0, -1, 0}}, center, extents, 6.9f), -1);
}

TEST(BoundsExTest, FacesCountAsInside) {
    BoundsEx box({}, {2, 4, 6});
    EXPECT_TRUE(box.Contains({1, -2, 3}));
    EXPECT_FALSE(box.Contains({0, 0, 3.1f}));
    EXPECT_TRUE(box.Intersects(BoundsEx({2, 0, 0}, {2, 2, 2})));
    EXPECT_FALSE(box.Intersects(BoundsEx({0, 3.1f, 0}, {2, 2, 2})));
    EXPECT_EQ(box.ClosestPoint({4, -6, 1}), (Vec3{1, -2, 1}));
    // The point is 3 away in x and 4 in y: 9 + 16 = 25.
    EXPECT_EQ(box.SqrDistance({4, -6, 1}), 25);

    box.EncapsulateBounds(BoundsEx({5, 0, 0}, {2, 2, 8}));
    // The merged box spans -1 to 6 in x; growing its size by 2 moves each face out by 1, to -2 and
    // 7.
    box.Expand(2);
    EXPECT_EQ(box.min(), (Vec3{-2, -3, -5}));
    EXPECT_EQ(box.max(), (Vec3{7, 3, 5}));
    // The minimum x of 8 now exceeds the maximum of 7, and such a box contains nothing, not even
    // its centre.
    box.Setmin({8, 0, 0});
    EXPECT_FALSE(box.Contains(box.center()));
}

TEST(BoundsExTest, FitsTransformedPointsAndKeepsItsBaseBox) {
    const Mat4 moved = Trs({10, 0, 0}, kNoRotation, {1, 1, 1});
    BoundsEx box({1, 0, 0}, {2, 4, 6});
    Vec3 unitCenter;
    // Two full triples span 0 to 2 on each axis; the leftover 99 is ignored. unitCenter gets the
    // centre before the matrix is applied.
    const float vertices[] = {2, 2, 2, 0, 0, 0, 99};
    BoundsEx::ReBound(box, moved, vertices, unitCenter);
    // Empty vertices leave both the box and unitCenter as they were.
    BoundsEx::ReBound(box, kIdentity, {}, unitCenter);
    EXPECT_TRUE(BoundsEx::Equals(box, BoundsEx({11, 1, 1}, {2, 2, 2})));
    EXPECT_EQ(unitCenter, (Vec3{1, 1, 1}));

    const auto copy = BoundsEx::Clone(box);
    EXPECT_TRUE(BoundsEx::Equals(box, *copy));
    // This starts from the base box, centre (1, 0, 0) and half sizes (1, 2, 3), not from the
    // fitted one. The turn swaps x and y and the scale doubles z, giving (2, 1, 6).
    BoundsEx::ReBoundApproximate(*copy, Trs({}, AngleAxis(90, {0, 0, 1}), {1, 1, 2}));
    EXPECT_LT(Length(copy->center() - Vec3{0, 1, 0}) + Length(copy->extents() - Vec3{2, 1, 6}), 1e-5f);
    box.CloneTo(copy.get(), true);
    EXPECT_TRUE(BoundsEx::NotEqualsTo(box, *copy));

    // A point with a NaN is skipped whole; if its y and z counted, the centre would be (10, 0, 2).
    const Vec3 points[] = {{0, 1, 0}, {NAN, -1, 4}};
    EXPECT_TRUE(
        BoundsEx::Equals(*BoundsEx::CalculateBounds(kIdentity, std::span(points).first(1)), BoundsEx(points[0])));
    EXPECT_EQ(BoundsEx::CalculateBounds(moved, points)->center(), (Vec3{10, 1, 0}));
    EXPECT_EQ(BoundsEx::CalculateBounds(moved, {}), nullptr);
}

}  // namespace
