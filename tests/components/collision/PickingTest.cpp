/*
 * Checks picking through UPhysics, from one collider's own overlap and ray tests up to queries
 * over a whole scene. Place puts a collider on a fresh node, and enabling it is enough for the
 * queries to find it. They write into an array owned by the caller and return how many entries
 * they filled. Later tests fix the order of results, the limit set by the array, the layer filter
 * and the absence of allocations.
 */
#include <gmock/gmock.h>

#include "components/collision/PolygonCollider2DQuick.h"
#include "components/collision/UPhysics.h"
#include "runtime/physics/Physics.h"
#include "tests/support/Allocations.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;
using testing::ElementsAre;

class PickingTest : public SceneFixture {
protected:
    template <class T = BoxCollider2DQuick>
    static T* Place(Vec3 position = {}, Vec3 scale = {1, 1, 1}) {
        Node* node = Node::Create();
        node->Transform().SetLocalPosition(position);
        node->Transform().SetLocalScale(scale);
        return node->Add<T>();
    }
    // Cuts the array down to the returned count, so a test can compare both the hits and their
    // order.
    static std::vector<Collider2DQuick*> At(Vec2 point) {
        std::vector<Collider2DQuick*> found(50);
        found.resize(UPhysics::OverlapPointNonAlloc(point, found, 0));
        return found;
    }
    static void ExpectInside(Collider2DQuick& collider, std::vector<Vec2> inside, std::vector<Vec2> outside) {
        for (const Vec2 point : inside) {
            EXPECT_TRUE(collider.OverlapPoint(point)) << ToText(point);
        }
        for (const Vec2 point : outside) {
            EXPECT_FALSE(collider.OverlapPoint(point)) << ToText(point);
        }
    }
};

TEST_F(PickingTest, ABoxScalesAndMovesButDoesNotRotate) {
    // The offset is scaled with the node: the centre is 10 + 1 * 2 = 12 and the half width 2, so
    // the box spans 10 to 14 in x and -1 to 1 in y, despite the quarter turn below.
    auto* box = Place({10, 0, 0}, {2, 1, 1});
    box->offset = {1, 0};
    box->size = {2, 2};
    box->Transform().SetLocalEuler({0, 0, 90});
    ExpectInside(*box, {{10, -1}, {14, 1}}, {{9.9f, 0}, {12, 1.1f}});

    // colliderRadius receives the squared distance from the circle's centre to the box: 0 inside,
    // -1 on a miss. For (17, 5) the gaps are 3 and 4, which gives 25. A circle that merely touches
    // the box misses, even at (14, 0), which OverlapPoint would accept.
    struct {
        Vec2 point;
        float radius, expected;
    } const cases[] = {{{12, 0}, 0.5f, 0}, {{13.9f, 0}, 0.5f, 0}, {{14, 0}, 0, -1},
                       {{15, 0}, 1, -1},   {{15, 0}, 1.5f, 1},    {{17, 5}, 6, 25}};
    for (const auto& [point, radius, expected] : cases) {
        EXPECT_EQ(box->OverlapCycleSqrDistance(point, radius), expected >= 0) << ToText(point);
        EXPECT_EQ(box->colliderRadius, expected) << ToText(point);
    }
    // The centre is now 10 - 2 = 8, yet a mirrored box does not contain even that point.
    box->Transform().SetLocalScale({-2, 1, 1});
    EXPECT_FALSE(box->OverlapPoint({8, 0}));
}

TEST_F(PickingTest, ARayIsCutWithThePlaneOfTheNode) {
    auto* box = Place({0, 0, -4});
    RayCastInfo info;
    // The node's plane is z = -4, which a direction of length 2 reaches at -2, so planes behind
    // the origin count.
    ASSERT_TRUE(box->RayCastNonAlloc({{0.25f, 0, 0}, {0, 0, 2}}, info));
    // A ray parallel to the plane fails and leaves info as the previous hit filled it.
    EXPECT_FALSE(box->RayCastNonAlloc({{0, 0, -4}, {1, 0, 0}}, info));
    EXPECT_EQ(info.distance(), -2);
    EXPECT_EQ(info.point(), (Vec3{0.25f, 0, -4}));

    // A miss through RayCast still names the node and sets the distance to 0, so callers must go
    // by the return value.
    EXPECT_FALSE(box->RayCast({{5, 0, 0}, {0, 0, 1}}, info));
    EXPECT_EQ(info.scenenode(), &box->GetNode());
    EXPECT_EQ(info.distance(), 0);
}

TEST_F(PickingTest, APolygonDecidesByItsVerticesWithinTheirBand) {
    auto* polygon = Place<PolygonCollider2DQuick>();
    ExpectInside(*polygon, {{0, 0}, {0, 0.6f}, {0, 0.68f}, {0, -0.7f}}, {{0, 1.2f}, {1, 1}, {0, 0.7f}, {0.1f, 0.95f}});

    polygon->m_points = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    EXPECT_FALSE(polygon->OverlapPoint({1, 0})) << "The points apply only after Pack.";
    polygon->Pack();
    // The square reaches y = 1, but (0, 0.7) is already outside: a point must also lie in a band
    // narrower than the outline. The right edge counts as inside, the left one does not.
    ExpectInside(*polygon, {{0, 0}, {0.5f, 0.5f}, {0, 0.68f}, {1, 0}}, {{0, 0.7f}, {0, -0.7f}, {-1, 0}});
    // The circle covers the whole polygon and still misses, because its centre lies outside.
    EXPECT_FALSE(polygon->OverlapCycleSqrDistance({2, 0}, 100));
    EXPECT_EQ(polygon->colliderRadius, -1);
}

TEST_F(PickingTest, APolygonCanBeConcaveMirroredClonedOrEmpty) {
    auto* original = Place<PolygonCollider2DQuick>({}, {-1, 1, 1});
    original->m_offset = {100, 0};
    original->m_points = {{0, 0}, {60, 0}, {60, 60}, {30, 20}, {0, 60}};
    // The clone uses the new points although Pack was never called. Local x maps to -(100 + x), so
    // (-130, 40) is local (30, 40), in the notch above the vertex (30, 20).
    auto* polygon = Clone(&original->GetNode())->Get<PolygonCollider2DQuick>();
    ExpectInside(*polygon, {{-130, 10}, {-105, 40}, {-155, 40}}, {{-130, 40}, {130, 10}});

    polygon->Transform().SetLocalScale({0, 0, 0});
    EXPECT_FALSE(polygon->OverlapPoint({0, 0}));
    // With fewer than three points nothing is inside, not even (-100, 0), which maps to local (0,
    // 0) and so lies on the single point and on the segment.
    for (const std::vector<Vec2>& points : {std::vector<Vec2>{}, {{0, 0}}, {{-200, 0}, {200, 0}}}) {
        original->m_points = points;
        original->Pack();
        EXPECT_FALSE(original->OverlapPoint({-100, 0}));
    }
}

TEST_F(PickingTest, ANodeHasOneEntryInTheOrderOfEnabling) {
    auto *first = Place(), *second = Place(), *third = Place();
    first->GetNode().SetActive(false);
    first->GetNode().SetActive(true);
    // The second box takes over its node's entry and keeps its place in the order, while first
    // moved to the end by being enabled again.
    auto* replacement = second->GetNode().Add<BoxCollider2DQuick>();
    EXPECT_THAT(At({}), ElementsAre(replacement, third, first));
    // The entry belongs to the node, so disabling the older box removes it even though it held the
    // replacement.
    second->SetEnabled(false);
    Destroy(&third->GetNode());
    EXPECT_THAT(At({}), ElementsAre(first));
}

TEST_F(PickingTest, QueriesStopAtTheEndOfTheArrayAndWarnOfManyHits) {
    for (int i = 0; i < 60; ++i) {
        Place();
    }
    Collider2DQuick* outsider = Place({9, 9, 0});
    // Filling the array with a collider that is never hit shows that slots past the returned count
    // stay untouched.
    std::vector<Collider2DQuick*> found(100, outsider);
    EXPECT_EQ(UPhysics::OverlapPointNonAlloc({5, 5}, found, 0), 0);
    EXPECT_EQ(found[0], outsider);
    EXPECT_EQ(UPhysics::OverlapCycleSqrDistance({}, 1, found, 0), 60);
    EXPECT_EQ(found[60], outsider);
    EXPECT_TRUE(log.Contains("UI拾取包围盒过多"));

    std::vector<Collider2DQuick*> few(3);
    std::vector<RayCastInfo> fewHits(3);
    EXPECT_EQ(UPhysics::OverlapPointNonAlloc({}, few, 0), 3);
    EXPECT_EQ(UPhysics::OverlapCycleSqrDistance({}, 1, few, 0), 3);
    EXPECT_EQ(UPhysics::RaycastNonAlloc({{}, {0, 0, 1}}, fewHits, 1, 0), 3);
    // Still the single warning from the 60 hits: queries that stop at a full array of three add
    // none.
    EXPECT_EQ(log.Lines().size(), 1u);
}

TEST_F(PickingTest, RuntimeHitsComeFirstAndOnlyTheyAreFiltered) {
    auto* quick = Place({0, 0, 500});
    quick->GetNode().SetLayer(7);
    Place<BoxCollider>({0, 0, 5})->GetNode().SetLayer(7);
    Place<BoxCollider>({0, 0, 200});
    auto* sphere = Place<SphereCollider>({0, 0, 10});

    std::vector<RayCastInfo> hits(50);
    // Mask 1 admits layer 0 only, which drops the box on layer 7, and the limit of 100 drops the
    // one at 200. The quick collider passes both, though it is on layer 7 at a depth of 500.
    ASSERT_EQ(UPhysics::RaycastNonAlloc({{}, {0, 0, 1}}, hits, 100, 1), 2);
    EXPECT_EQ(hits[0].scenenode(), &sphere->GetNode());
    EXPECT_EQ(hits[0].distance(), 9.5f);
    EXPECT_EQ(hits[1].scenenode(), &quick->GetNode());
    EXPECT_EQ(UPhysics::RaycastNonAlloc({{}, {0, 0, 1}}, std::span(hits).first(1), 1000, -1), 1);
}

TEST_F(PickingTest, PickingAmong2000CollidersAllocatesNothing) {
    for (int i = 0; i < 1000; ++i) {
        Place({3.0f * i, 0, 0});
        Place<PolygonCollider2DQuick>({3.0f * i, 0, 0});
    }
    Collider2DQuick* found[50];
    RayCastInfo hits[50];
    // Counting starts here, after the scene is built, so only the three queries are measured.
    // Colliders stand 3 apart, so x = 300 meets just the pair made at i = 100.
    const Allocations allocations;
    EXPECT_EQ(UPhysics::OverlapPointNonAlloc({300, 0}, found, -1), 2);
    EXPECT_EQ(UPhysics::OverlapCycleSqrDistance({300, 0}, 0.1f, found, -1), 2);
    EXPECT_EQ(UPhysics::RaycastNonAlloc({{300, 0, -1}, {0, 0, 1}}, hits, 10, -1), 2);
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
