/*
 * Checks colliders that cache their world shape and read the node again only at certain moments,
 * such as Initialization or a query after a change flag was set. Tests therefore move a node
 * first, show that the old shape still answers, then raise m_rotChg or m_sclChg by hand. Place
 * binds a collider to its node, which must happen before Initialization. The ray tests share one
 * hit object, so what a miss leaves in it matters too.
 */
#include "components/collision/PolygonCollider2DQuick.h"
#include "components/collision/colliders/BoxCollider2DEx.h"
#include "components/collision/colliders/BoxColliderEx.h"
#include "components/collision/colliders/Collider2DQuickEx.h"
#include "components/collision/colliders/SphereColliderEx.h"
#include "tests/support/Allocations.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;

class CachedCollidersTest : public SceneFixture {
protected:
    template <class T>
    static T& Place(Vec3 position = {}, Vec3 scale = {1, 1, 1}) {
        Node* node = Node::Create();
        node->Transform().SetLocalPosition(position);
        node->Transform().SetLocalScale(scale);
        T& collider = *node->Add<T>();
        // The two families bind differently: ColliderEx types through SetSceneNode, the 2D ones
        // through m_transform. Initialization throws while a collider is unbound.
        if constexpr (std::is_base_of_v<ColliderEx, T>) {
            collider.SetSceneNode(node, 0, "", {});
        } else {
            collider.m_transform = &node->Transform();
        }
        return collider;
    }
    // Results land in the shared hit, which is created on demand and carries over to the next cast
    // in the same test.
    bool CastAlongX(ColliderEx& collider, Vec3 origin, float maxDistance = 100) {
        return collider.Raycast(RayEx(origin, {1, 0, 0}), hit, maxDistance);
    }

    std::unique_ptr<RaycastHitEx> hit;
};

TEST_F(CachedCollidersTest, ABoxIsHitFromOutsideAtAnyDistance) {
    auto& box = Place<BoxColliderEx>();
    box.Initialization({}, {2, 2, 2});
    EXPECT_FALSE(CastAlongX(box, {}));
    // A miss still creates the hit object, but with a null transform, so testing hit for null does
    // not tell a hit from a miss.
    EXPECT_FALSE(CastAlongX(box, {-5, 1.0001f, 0}));
    ASSERT_NE(hit, nullptr);
    EXPECT_EQ(hit->transform(), nullptr);

    // The face is 4 away and the limit 1, yet the box is hit: it does not apply maxDistance.
    ASSERT_TRUE(CastAlongX(box, {-5, 1, 0}, 1));
    EXPECT_EQ(hit->point(), (Vec3{-1, 1, 0}));
    EXPECT_EQ(hit->transform(), &box.Transform());
    {
        const Allocations allocations;
        // _RaycastNonAlloc takes no ray; it uses the one buffered last. This one starts inside the
        // box and misses, so hit keeps its distance of 4.
        RayEx({}, {1, 0, 0}).CallBuffer();
        EXPECT_FALSE(box._RaycastNonAlloc(*hit, 100));
        EXPECT_EQ(allocations.Count(), 0);
    }
    EXPECT_EQ(hit->distance(), 4);
    // A stored hit stops naming a collider once that collider is destroyed.
    Destroy(&box);
    EXPECT_EQ(hit->transform(), nullptr);
}

TEST_F(CachedCollidersTest, ABoxFollowsItsNodeOnlyAfterAChangeFlag) {
    auto& box = Place<BoxColliderEx>({}, {1, 1, 3});
    box.Initialization({}, {2, 2, 2});
    box.Transform().SetLocalEuler({0, 0, 45});
    box.Transform().SetLocalPosition({10, 0, 0});
    // Without a flag the bounds keep the old place and angle, while worldPosition reads the node
    // directly.
    EXPECT_TRUE(BoundsEx::Equals(*box.bounds(), BoundsEx({}, {2, 2, 6})));
    EXPECT_EQ(box.worldPosition(), (Vec3{10, 0, 0}));

    box.m_rotChg = true;
    // Turned by 45 degrees, the 2 by 2 square reaches sqrt(2) from its centre in x and y.
    EXPECT_LT(Length(box.bounds()->extents() - Vec3{std::sqrt(2.0f), std::sqrt(2.0f), 3}), 1e-5f);
    box.Setcenter({});
    ASSERT_TRUE(CastAlongX(box, {0, 0.5f, 0}));
    // The ray meets the turned box itself, not its bounds: the corner is at 10 - sqrt(2), and 0.5
    // above it the edge lies 0.5 further in.
    EXPECT_NEAR(hit->distance(), 10.5f - std::sqrt(2.0f), 1e-5f);
    EXPECT_EQ(box.bounds()->center(), Vec3{}) << "The ray test has cleared the flag.";
}

TEST_F(CachedCollidersTest, ASphereIsHitAlongTheWholeLine) {
    auto& sphere = Place<SphereColliderEx>({10, 0, 0}, {1, 2, 1});
    // The centre is 10 + 1 = 11 and the radius 1 times the largest scale 2, so the near side is at
    // x = 9. Unlike the box, a sphere respects maxDistance, and a hit at exactly 9 counts.
    sphere.Initialization({1, 0, 0}, 1);
    EXPECT_TRUE(BoundsEx::Equals(*sphere.bounds(), BoundsEx({11, 0, 0}, {4, 4, 4})));
    EXPECT_FALSE(CastAlongX(sphere, {}, 8.9f));
    EXPECT_FALSE(CastAlongX(sphere, {0, 2.1f, 0}));
    EXPECT_TRUE(CastAlongX(sphere, {}, 9));
    ASSERT_TRUE(CastAlongX(sphere, {20, 0, 0}));
    // From x = 20 the near side lies behind the origin: 9 - 20 = -11.
    EXPECT_EQ(hit->distance(), -11);

    sphere.Setcenter({});
    sphere.Setradius(2);
    EXPECT_EQ(sphere.worldPosition(), (Vec3{10, 0, 0}));
    // The bounds take the new radius, 2 * 2 * 2 = 8 across, but keep the old centre at 11.
    EXPECT_TRUE(BoundsEx::Equals(*sphere.bounds(), BoundsEx({11, 0, 0}, {8, 8, 8})));
    sphere.Setradius(NAN);
    EXPECT_FALSE(CastAlongX(sphere, {}));
}

TEST_F(CachedCollidersTest, ShapesFitVerticesAndDisplayBoxes) {
    auto& box = Place<BoxColliderEx>();
    auto& sphere = Place<SphereColliderEx>();
    auto& rectangle = Place<BoxCollider2DEx>();
    // The 3D shapes read whole triples, (3, 0, 0) and (1, 6, 0), and ignore the last two numbers.
    // The rectangle also steps by three but needs only x and y, so (-2, 2) counts and widens it to
    // -2 to 3.
    const float vertices[] = {3, 0, 0, 1, 6, 0, -2, 2};
    box.AutoCalculate(vertices);
    // An empty list leaves the box as fitted.
    box.AutoCalculateVector3D({});
    sphere.AutoCalculate(vertices);
    rectangle.AutoCalculate(vertices);
    EXPECT_EQ(box.center(), (Vec3{2, 3, 0}));
    EXPECT_EQ(box.size(), (Vec3{2, 6, 0}));
    EXPECT_EQ(sphere.radius(), 3);
    EXPECT_EQ(rectangle.center(), (Vec2{0.5f, 3}));
    EXPECT_EQ(rectangle.size(), (Vec2{5, 6}));

    box.GetDisplayCollider({}, {4, 8, 12});
    sphere.GetDisplayCollider({}, {2, 10, 4});
    EXPECT_EQ(box.size(), (Vec3{2, 4, 6}));
    // The centre is half the given size; the radius comes from the 2, not from the larger sides.
    EXPECT_EQ(sphere.center(), (Vec3{1, 5, 2}));
    EXPECT_EQ(sphere.radius(), 1);
}

TEST_F(CachedCollidersTest, ClonesDestroyedAndUnboundColliders) {
    auto& box = Place<BoxColliderEx>();
    auto& copy = Place<BoxColliderEx>();
    box.Initialization({1, 2, 3}, {2, 2, 2});
    box.SetisTrigger(true);
    box.CloneTo(&copy);
    EXPECT_TRUE(copy.isTrigger());
    EXPECT_EQ(copy.ClosestPointOnBounds({}), (Vec3{0, 1, 2}));
    // CloneTo carries over the trigger setting and the bounds but not the size, so the copy needs
    // its own Initialization to change shape.
    EXPECT_EQ(copy.size(), Vec3{});
    EXPECT_THROW(box.CloneTo(Node::Create()->Add<ColliderBase>()), NullReferenceError);

    box.Destroy();
    // After Destroy a cast fails quietly and creates no hit object, whereas the other calls throw.
    EXPECT_FALSE(CastAlongX(box, {-5, 2, 3}));
    EXPECT_EQ(hit, nullptr);
    EXPECT_THROW(box.ClosestPointOnBounds({}), NullReferenceError);
    EXPECT_THROW(box.Initialization({}, {}), NullReferenceError);
    EXPECT_THROW(Node::Create()->Add<BoxCollider2DEx>()->Initialization({}, {}), NullReferenceError);
}

TEST_F(CachedCollidersTest, ARectangleTurnsWithItsNode) {
    auto& box = Place<BoxCollider2DEx>({10, 5, 3});
    box.Setsize({2, 4});
    EXPECT_FALSE(box.OverlapPoint({})) << "Its axes have not been read yet.";
    box.Initialization({}, {2, 4});
    // The rectangle spans 9 to 11 in x and 3 to 7 in y, so this is its corner. The depth range
    // further down includes both ends, as the node's z of 3 passes for 3 to 3.
    EXPECT_TRUE(box.OverlapPoint({11, 7}));
    EXPECT_FALSE(box.OverlapPoint({11.01f, 5}));
    EXPECT_TRUE(box._Physic2DOverlapPoint({10, 5}, 3, 3));
    EXPECT_FALSE(box._Physic2DOverlapPoint({10, 5}, 3.5f, 4));

    box.Transform().SetLocalEuler({0, 0, 90});
    EXPECT_FALSE(box.OverlapPoint({11.5f, 5.5f}));
    box.m_rotChg = true;
    // Turned, it spans 8 to 12 in x and 4 to 6 in y, which takes in this point and drops the
    // former corner (11, 7).
    EXPECT_TRUE(box.OverlapPoint({11.5f, 5.5f}));
    EXPECT_FALSE(box.OverlapPoint({11, 7}));

    box.Transform().SetLocalScale({-1, 1, 1});
    box.m_sclChg = true;
    // Mirroring does no harm here, unlike for BoxCollider2DQuick, but a width of 0 excludes even
    // the centre.
    EXPECT_TRUE(box.OverlapPoint({11.5f, 5.5f}));
    box.Setsize({0, 4});
    EXPECT_FALSE(box.OverlapPoint({10, 5}));
}

TEST_F(CachedCollidersTest, AQuickBoxCutsRaysAtTheCurrentDepthOfItsNode) {
    auto& box = Place<BoxCollider2DQuickEx>({5, 5, 0}, {2, 2, 2});
    box.Initialization({}, {2, 2});
    box.Transform().SetLocalPosition({20, 5, 10});
    // The cached rectangle still spans 3 to 7 on both axes, and the depth range is compared with
    // the cached z of 0, not the current 10.
    EXPECT_TRUE(box._Physic2DOverlapPoint({7, 7}, 0, 0));
    EXPECT_FALSE(box._Physic2DOverlapPoint({7, 7}, 0.5f, 1));
    EXPECT_FALSE(box.OverlapPoint({7.1f, 5}));

    std::unique_ptr<RayCastInfo> info;
    ASSERT_TRUE(box.RayCast(RayEx({6, 4, 0}, {0, 0, 1}), info));
    EXPECT_FALSE(box.RayCastNonAlloc(RayEx({5, 5, 10}, {1, 0, 0}), *info));
    // The distance comes from the node's current z of 10, while the point keeps z = 0. The
    // parallel ray in between left both unchanged.
    EXPECT_EQ(info->distance(), 10);
    EXPECT_EQ(info->point(), (Vec3{6, 4, 0}));

    box.Setoffset({1, 0});
    // Setoffset reads the node again: the centre is 20 + 1 * 2 = 22 with half width 2, so 24 is
    // the edge.
    EXPECT_TRUE(box.OverlapPoint({24, 5}));
    EXPECT_FALSE(box.RayCast(RayEx({6, 4, 0}, {0, 0, 1}), info));
    EXPECT_EQ(info->scenenode(), &box.GetNode());
    // The base type has no shape to hit and resets info to null, where a box that is missed still
    // names its node.
    EXPECT_FALSE(Place<Collider2DQuickEx>().RayCast(RayEx({}, {0, 0, 1}), info));
    EXPECT_EQ(info, nullptr);
}

TEST_F(CachedCollidersTest, AQuickPolygonAgreesWithThePickableOne) {
    auto& polygon = Place<PolygonCollider2DQuickEx>({3, 1, 2}, {2, 4, 1});
    EXPECT_TRUE(polygon.OverlapPoint({1000, 1000})) << "Before a refresh, every point maps to the origin.";

    const Array<Vec2> points{{0, 0}, {8, 0}, {8, 8}, {4, 3}, {0, 8}};
    polygon.Initialization({1, -1}, points);
    // Both polygons sit on one node with equal points, so the grid below compares their inside
    // tests under the same scale and position.
    auto& pickable = *polygon.GetNode().Add<PolygonCollider2DQuick>();
    pickable.m_offset = {1, -1};
    pickable.m_points.assign(points.begin(), points.end());
    pickable.Pack();
    int inside = 0;
    for (float x = 0; x < 30; x += 0.75f) {
        for (float y = -10; y < 40; y += 0.75f) {
            ASSERT_EQ(polygon.OverlapPoint({x, y}), pickable.OverlapPoint({x, y})) << x << " " << y;
            inside += pickable.OverlapPoint({x, y});
        }
    }
    // Guards against the comparison passing because both polygons refuse each point.
    EXPECT_GT(inside, 100);

    RayCastInfo info;
    // The ray meets local (4, 6), in the notch above the vertex (4, 3). Raising that vertex to y =
    // 12 covers it, but only once Pack has read the array again.
    const RayEx intoTheNotch({13, 21, 0}, {0, 0, 1});
    points[3] = {4, 12};
    EXPECT_FALSE(polygon.RayCastNonAlloc(intoTheNotch, info));
    polygon.Pack();
    EXPECT_TRUE(polygon.RayCastNonAlloc(intoTheNotch, info));
    EXPECT_EQ(info.distance(), 2);

    polygon.Transform().SetLocalScale({});
    polygon.m_sclChg = true;
    EXPECT_FALSE(polygon.OverlapPoint({3, 1}));
    polygon.Initialization({}, Array<Vec2>(0));
    EXPECT_FALSE(polygon.OverlapPoint({3, 1}));
}

}  // namespace
