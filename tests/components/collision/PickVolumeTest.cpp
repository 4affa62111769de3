/*
 * Checks ray tests on single shapes against edges worked out by hand: boxes and a sphere bound to
 * a Transform, a static box with its own position and scale, and bare triangles. Many rays come in
 * pairs just inside and just outside an edge, so a wrong scale or offset flips a result. The last
 * test ties a hit to the ray stored by CallBuffer.
 */
#include "components/collision/ECCollider.h"
#include "components/collision/RayCastProxy.h"
#include "components/collision/RayEx.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;

using PickVolumeTest = SceneFixture;
constexpr Vec3 kAhead{0, 0, 1};

TEST_F(PickVolumeTest, ABoxIsHitFromOutsideAndFollowsItsAncestors) {
    Node* parent = Node::Create();
    Transform& transform = Node::Create("", parent)->Transform();
    transform.SetLocalScale({2, 1, 1});
    ECBoxCollider box(&transform);
    // The centre is x = 10 and the half width 1, doubled by the node's scale, so the box spans 8
    // to 12.
    box.ResetMinMax({9, -1, -1}, {11, 1, 1});
    EXPECT_TRUE(box.IsRayCast({12, 1, -5}, kAhead)) << "The offset is not scaled, and edges count.";
    EXPECT_FALSE(box.IsRayCast({12.1f, 0, -5}, kAhead));
    EXPECT_FALSE(box.IsRayCast({10, 0, 0}, kAhead)) << "from inside";
    EXPECT_FALSE(box.IsRayCast({10, 0, 5}, kAhead)) << "from behind";
    EXPECT_FALSE(transform.Changed());

    // The turn moves the centre to (0, 10, 0) and lays the long side along y, from 8 to 12.
    parent->Transform().SetLocalEuler({0, 0, 90});
    EXPECT_TRUE(box.IsRayCast({0, 11.9f, -5}, kAhead));
    EXPECT_FALSE(box.IsRayCast({1.1f, 10, -5}, kAhead));
    box.SetunitExtends({1, 2, 1});
    EXPECT_TRUE(box.IsRayCast({1.1f, 10, -5}, kAhead));
}

TEST_F(PickVolumeTest, ASphereIsHitByTheWholeLine) {
    Transform& transform = Node::Create()->Transform();
    ECSphereCollider sphere(&transform);
    // The largest half size 2 times the largest scale 3 gives radius 6 around (0, 2, 0).
    sphere.ResetMinMax({-1, 0, -1}, {1, 4, 1});
    transform.SetLocalScale({1, 1, 3});
    EXPECT_TRUE(sphere.IsRayCast({5.9f, 2, 50}, kAhead));
    EXPECT_FALSE(sphere.IsRayCast({6.1f, 2, -50}, kAhead));
}

TEST_F(PickVolumeTest, AStaticBoxDividesItsCentreByTheScale) {
    StaticECBoxCollider box({10, 0, 0}, {4, 2, 0}, kNoRotation);
    EXPECT_TRUE(box.IsRayCast({12, 1, -5}, kAhead));
    EXPECT_FALSE(box.IsRayCast({12.1f, 0, -5}, kAhead));
    // ResetBox counts at once: the centre is 10 + 8 / 4 = 12 and the half width 0.5 * 4 = 2, so x
    // = 14 is the edge. ResetTRS waits for Frush, which moves the span to 100 to 104.
    box.ResetBox({8, 0, 0}, {0.5f, 0.5f, 0.5f});
    box.ResetTRS({100, 0, 0}, {4, 2, 1}, kNoRotation);
    EXPECT_TRUE(box.IsRayCast({14, 0, -5}, kAhead));
    box.Frush();
    EXPECT_TRUE(box.IsRayCast({104, 0, -5}, kAhead));
    EXPECT_FALSE(box.IsRayCast({99.9f, 0, -5}, kAhead));
}

TEST(RayCastProxyTest, TrianglesAreHitFromBothSidesAndOnTheirEdges) {
    const Vec3 a{0, 3, 0}, b{4, 3, 0}, c{0, 3, 4};
    // Distances count in lengths of the direction, so 4 units at direction length 2 give 2. A hit
    // behind the origin is negative too (-7), so the sign alone does not mark a miss.
    const std::pair<Ray, float> cases[] = {
        {{{1, 128, 1}, {0, -1, 0}}, 125}, {{{1, -1, 1}, {0, 2, 0}}, 2},  {{{2, 4, 2}, {0, -1, 0}}, 1},
        {{{1, 10, 1}, {0, 1, 0}}, -7},    {{{3, 4, 3}, {0, -1, 0}}, -1}, {{{-1, 4, 1}, {0, -1, 0}}, -1},
        {{{1, 4, -1}, {0, -1, 0}}, -1},   {{{-1, 3, 1}, {1, 0, 0}}, -1},
    };
    for (const auto& [ray, distance] : cases) {
        EXPECT_EQ(RayCastProxy::IntersectTriangle(ray, a, b, c), distance) << ToText(ray.origin);
    }
    EXPECT_EQ(RayCastProxy::IntersectPlane({{}, {0, 2, 0}}, a, b, c), -2);
    EXPECT_EQ(GoundRayCastProxy::Raycast(2, {{0, 10, 0}, {1, -2, 0}}), (Vec3{4, 2, 0}));
}

TEST(RayExTest, AHitLiesOnTheRayThatWasBufferedLast) {
    RayEx({}, {0, 0, 2}).CallBuffer();
    RayEx({1, 0, 0}, {0, 5, 0}).CallBuffer();
    RaycastHitEx hit;
    // The third value is dropped; the weights read back sum to 1, with 1 - 0.25 - 0.5 = 0.25
    // filled in.
    hit.SetbarycentricCoordinate({0.25f, 0.5f, 9});
    hit.Initialization(3, nullptr);
    EXPECT_EQ(hit.point(), (Vec3{1, 3, 0}));
    EXPECT_EQ(hit.barycentricCoordinate(), (Vec3{0.25f, 0.25f, 0.5f}));
    RayEx::Empty().CallBuffer();
}

}  // namespace
