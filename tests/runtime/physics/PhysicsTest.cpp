#include "runtime/physics/Physics.h"

#include <gmock/gmock.h>

#include "tests/support/Allocations.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace runtime;

class PhysicsTest : public SceneFixture {
protected:
    template <class T>
    static T* Place(Vec3 position, Vec3 scale = {1, 1, 1}, Vec3 euler = {}) {
        Node* node = Node::Create();
        node->Transform().SetLocalPosition(position);
        node->Transform().SetLocalScale(scale);
        node->Transform().SetLocalEuler(euler);
        return node->Add<T>();
    }
    /// The distance of the only hit, or -1.
    static float Cast(Vec3 origin, Vec3 direction = {0, 0, 1}) {
        const std::vector<RaycastHit> hits = Physics::RaycastAll({origin, direction});
        return hits.size() == 1 ? hits[0].distance : -1;
    }
    static float Cast2D(Vec2 origin, Vec2 direction = {1, 0}) {
        const RaycastHit2D hit = Physics2D::Raycast(origin, direction);
        return hit.collider ? hit.distance : -1;
    }
};

TEST_F(PhysicsTest, ABoxFollowsThePlacementOfItsNode) {
    auto* box = Place<BoxCollider>({0, 0, 10}, {-4, 1, 1}, {0, 90, 0});
    box->center = {0, 3, 0};
    EXPECT_NEAR(Cast({0, 3, 0}), 8, 1e-4);
    EXPECT_NEAR(Cast({0, 3, 0}, {0, 0, 5}), 8, 1e-4);
    EXPECT_EQ(Cast({0.6f, 3, 0}), -1);
    EXPECT_EQ(Cast({0, 0, 0}), -1);
    EXPECT_EQ(Cast({0, 3, 10}), -1) << "from inside";
    EXPECT_EQ(Cast({0, 3, 20}), -1) << "from behind";
    EXPECT_NEAR(Length(box->WorldBounds().Max() - Vec3{0.5f, 3.5f, 12}), 0, 1e-4);
}

TEST_F(PhysicsTest, AFlatBoxIsHit) {
    Place<BoxCollider>({0, 0, 10}, {1, 1, 0})->size = {4, 2, 0};
    EXPECT_EQ(Cast({1.9f, 0.9f, 0}), 10);
    EXPECT_EQ(Cast({2.1f, 0, 0}), -1);
}

TEST_F(PhysicsTest, ASphereGrowsWithTheLargestScale) {
    Place<SphereCollider>({0, 0, 10}, {1, -10, 2});
    EXPECT_NEAR(Cast({3, 0, 0}), 6, 1e-4);
    EXPECT_EQ(Cast({5.1f, 0, 0}), -1);
    EXPECT_EQ(Cast({0, 0, 9}), -1) << "from inside";
    EXPECT_EQ(Cast({0, 0, 20}), -1) << "from behind";
}

TEST_F(PhysicsTest, RaysFindActiveCollidersWithinMaskDistanceAndBuffer) {
    std::vector<BoxCollider*> boxes;
    for (int i = 0; i < 6; ++i) {
        boxes.push_back(Place<BoxCollider>({0, 0, 10.0f * (i + 1)}));
    }
    boxes[0]->SetEnabled(false);
    Destroy(&boxes[1]->GetNode());
    boxes[2]->GetNode().SetLayer(2);
    boxes[3]->isTrigger = true;
    boxes[4]->GetNode().SetLayer(31);

    const Ray ray{{}, {0, 0, 1}};
    RaycastHit hits[8];
    const Allocations allocations;
    EXPECT_EQ(Physics::Raycast(ray, hits), 3);
    EXPECT_EQ(Physics::Raycast(ray, hits, kAnyDistance, -1), 4);
    EXPECT_EQ(Physics::Raycast(ray, std::span(hits, 2)), 2);
    EXPECT_EQ(Physics::Raycast(ray, hits, kAnyDistance, INT32_MIN), 1);
    EXPECT_EQ(Physics::Raycast(ray, hits, 39.5f), 1);
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_EQ(hits[0].collider, boxes[3]);
    EXPECT_EQ(hits[0].point, (Vec3{0, 0, 39.5f}));
}

TEST_F(PhysicsTest, A2DRayGivesTheNearestShapeOrAllOfThem) {
    auto* box = Place<BoxCollider2D>({20, 0, 7}, {2, 2, 1}, {0, 0, 45});
    auto* circle = Place<CircleCollider2D>({6, 0, 0}, {4, 1, 9});
    circle->offset = {1, 0};
    EXPECT_EQ(Cast2D({0, 0}, {3, 0}), 8);
    EXPECT_NEAR(Cast2D({13, 0}), 7 - std::sqrt(2.0f), 1e-4) << "through a corner";
    EXPECT_EQ(Cast2D({11, 0}), 0) << "from inside";
    EXPECT_EQ(Cast2D({20, 0}), 0) << "from inside";
    EXPECT_EQ(Cast2D({30, 0}), -1);
    EXPECT_EQ(Cast2D({0, 2.1f}), -1);

    RaycastHit2D hits[3];
    EXPECT_EQ(Physics2D::Raycast({}, {1, 0}, hits), 2);
    EXPECT_EQ(Physics2D::Raycast({}, {1, 0}, std::span(hits, 1)), 1);
    circle->GetNode().SetActive(false);
    EXPECT_EQ(Physics2D::Raycast({}, {1, 0}).collider, box);
}

TEST_F(PhysicsTest, CirclesOverlapAConcavePolygonOnlyWhereItIs) {
    Place<PolygonCollider2D>({});  // It has no points and is never found.
    auto* cup = Place<PolygonCollider2D>({10, 0, 0});
    cup->points = {{0, 0}, {6, 0}, {6, 6}, {5, 6}, {5, 1}, {1, 1}, {1, 6}, {0, 6}};
    EXPECT_THAT(Physics2D::OverlapCircleAll({10.5f, 1}, 0.1f), testing::ElementsAre(cup));
    EXPECT_EQ(Physics2D::OverlapCircleAll({13, 4}, 1.9f).size(), 0u);
    EXPECT_EQ(Physics2D::OverlapCircleAll({13, 4}, 2).size(), 1u);
    EXPECT_EQ(Physics2D::OverlapCircleAll({13, 3}, 100).size(), 1u);
    EXPECT_EQ(Cast2D({13, 10}, {0, -1}), 9);
}

}  // namespace
