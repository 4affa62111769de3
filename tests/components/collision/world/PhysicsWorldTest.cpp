#include "components/collision/world/PhysicsWorld.h"

#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using runtime::Vec3;

class PhysicsWorldTest : public SceneFixture {
protected:
    PhysicsWorldTest() { PhysicsWorld::Reset(); }
    ~PhysicsWorldTest() override {
        PhysicsWorld::Reset();
        PostEffectProxy::s_setPostEffect = nullptr;
    }
    PhysicsWorld::Path path;
};

TEST_F(PhysicsWorldTest, AnEmptySlotLeavesTheOutputsAndIsReportedOnce) {
    PhysicsWorld::SetFocus2D(1, 2);
    PhysicsWorld::SetFocus3D(1, 2, 3);
    PhysicsWorld::SetWorldFocusOffset(1, 2, 3);
    PostEffectProxy::SetPostEffect(0, 0, "name", 1);
    EXPECT_TRUE(log.Lines().empty());

    Vec3 point{1, 2, 3};
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(PhysicsWorld::FindPathExtended(0, 0, 1, 1, path, 0.5f));
        EXPECT_FALSE(PhysicsWorld::FindLinePath(0, 0, 1, 1, point));
        PhysicsWorld::GetFocusLimit(0, 0, point);
        EXPECT_EQ(PhysicsWorld::TryGetHeight({}, 0, 0), 0);
        EXPECT_EQ(PhysicsWorld::GetHeightMap(), nullptr);
    }
    EXPECT_EQ(point, (Vec3{1, 2, 3}));
    EXPECT_EQ(log.Lines().size(), 5u);
    EXPECT_TRUE(log.Contains("FindPathExtended"));
}

TEST_F(PhysicsWorldTest, ArgumentsAndResultsPassThrough) {
    PhysicsWorld::s_GetPath = [](float, float, float, float, PhysicsWorld::Path&) { return false; };
    PhysicsWorld::s_GetRoadPath = [this](float, float, float, float, PhysicsWorld::Path& list) {
        return &list == &path;
    };
    EXPECT_FALSE(PhysicsWorld::FindPath(0, 0, 1, 1, path));
    EXPECT_TRUE(PhysicsWorld::FindRoadPath(0, 0, 1, 1, path));

    Vec3 point;
    PhysicsWorld::s_GetLinePath = [](float x0, float y0, float x1, float y1, Vec3& out) {
        out = {x1 - x0, 0, y1 - y0};
        return true;
    };
    EXPECT_TRUE(PhysicsWorld::FindLinePath(1, 2, 4, 8, point));
    EXPECT_EQ(point, (Vec3{3, 0, 6}));

    PostEffectProxy::s_setPostEffect = [&](int32_t world, int32_t effect, const std::string&, float value) {
        point = {float(world), float(effect), value};
    };
    PostEffectProxy::SetPostEffect(1, 2, "name", 3);
    EXPECT_EQ(point, (Vec3{1, 2, 3}));
    EXPECT_TRUE(log.Lines().empty());
}

}  // namespace
