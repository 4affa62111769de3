/*
 * Checks two kinds of 2D physics entry points and one collider. Physics2DEx answers unsupported
 * calls with an empty or -1 result and a log line, while UPhysics2D runs real queries and keeps
 * ray hits in a static buffer. The polygon test fixes when an array handed out earlier still
 * follows the collider.
 */
#include <gmock/gmock.h>

#include "components/collision/physics2d/Physics2DEx.h"
#include "components/collision/physics2d/UPhysics2D.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using runtime::Vec2;

using Physics2DTest = SceneFixture;

TEST_F(Physics2DTest, UnsupportedMembersLogTheirNames) {
    EXPECT_EQ(Physics2DEx::gravity(), Vec2{});
    Physics2DEx::SettimeToSleep(1);
    Physics2DEx::SetvelocityIterations(1);
    EXPECT_EQ(Physics2DEx::Raycast(Vec2{}, Vec2{1, 0}, 1.0f, Physics2DEx::AllLayers, 0.0f, 1.0f), nullptr);
    EXPECT_FALSE(Physics2DEx::OverlapBoxAll(Vec2{}, Vec2{1, 1}, 0.0f, -1, 0.0f, 1.0f));
    std::vector<RaycastHit2DEx*> results(4);
    // The result is -1 rather than 0, so a caller must not use it as a count unchecked.
    EXPECT_EQ(Physics2DEx::LinecastNonAlloc(Vec2{}, Vec2{1, 1}, results, -1, 0.0f, 1.0f), -1);
    Physics2DEx::SetLayerCollisionMask(1, 2);

    std::vector<std::string> lines;
    for (const runtime::LogLine& line : log.Lines()) {
        lines.push_back(line.text);
    }
    // Texts are compared exactly and in call order, including the double space before the
    // velocityIterations message.
    EXPECT_THAT(lines,
                testing::ElementsAre(
                    "Physics2D - 使用了未实现的getter[gravity]", "Physics2D - 使用了未实现的setter[timeToSleep]",
                    "Physics2D -  使用了未实现的setter[velocityIterations]", "Physics2D - 使用了未实现的功能[Raycast]",
                    "Physics2D - 使用了未实现的功能[OverlapBoxAll]", "Physics2D - 使用了未实现的功能[LinecastNonAlloc]",
                    "Physics2D - 使用了未实现的功能[SetLayerCollisionMask]"));
}

TEST_F(Physics2DTest, ARayStoresAtMost50Hits) {
    // Circles are created from the farthest to the nearest, so a distance of 1.5 (x = 2 less the
    // radius 0.5) shows that Raycast goes by distance, not by creation.
    for (int i = 60; i > 0; --i) {
        runtime::Node::Create()->Add<runtime::CircleCollider2D>()->offset = {2.0f * i, 0};
    }
    EXPECT_EQ(UPhysics2D::RaycastNonAlloc({}, {1, 0}), 50);
    EXPECT_TRUE(UPhysics2D::s_rayCastHitBuffer.back().collider);
    EXPECT_EQ(UPhysics2D::Raycast({}, {1, 0}).distance, 1.5f);
    EXPECT_EQ(UPhysics2D::OverlapCircleAll({3, 0}, 1).size(), 2u);
    // The buffer is static and would carry hits on this scene's colliders into later tests.
    UPhysics2D::s_rayCastHitBuffer = {};
}

TEST_F(Physics2DTest, APolygonReusesAnArrayOfTheSameLength) {
    PolygonCollider2DEx polygon;
    polygon.Setpoints(std::vector<Vec2>(4));
    const Array<Vec2> held = polygon.points();
    // Equal length writes into the array already held, so held sees (1, 1). Six points need a new
    // array, and held keeps its old content.
    polygon.Setpoints(std::vector<Vec2>(4, {1, 1}));
    polygon.Setpoints(std::vector<Vec2>(6, {2, 2}));
    EXPECT_EQ(held[3], (Vec2{1, 1}));
    EXPECT_EQ(polygon.points()[5], (Vec2{2, 2}));
}

}  // namespace
