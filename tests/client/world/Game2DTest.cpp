// The sample's 2D game through the whole client.

#include <gmock/gmock.h>

#include "tests/client/world/WorldFixture.h"
#include "tests/support/ElementFixture.h"
#include "tests/support/Loopback.h"

namespace {

class Game2DTest : public ElementContent<ObjectContent<WorldFixture>> {
protected:
    static runtime::Vec3 HeroPosition() {
        return Eval<runtime::Vec3>("luaBridge.manager.DisplayBridgeManager.GetPosValue(Grove.hero, 0, 0, 0)");
    }
    /// Taps the point, or orders the walk if the point is out of view.
    void WalkTo(float x, float y, bool byTap) {
        // A tap can only reach a point that is on the screen, as it is sent in whole pixels. The
        // Lua order takes map coordinates and needs no view.
        if (byTap) {
            const runtime::Vec2 point = WorldPoint({x, y, 0});
            Click(static_cast<int32_t>(point.x), static_cast<int32_t>(point.y));
        } else {
            RunLua("Grove.WalkTo(" + std::to_string(x) + ", " + std::to_string(y) + ")");
        }
        RunUntilLua("not luaBridge.manager.DisplayBridgeManager.IsInPathing(Grove.hero)");
        RunFrames(3);
        // The hero's own z stands on both sides and cancels out, so only the distance in x and y
        // counts.
        EXPECT_LT(runtime::Length(HeroPosition() - runtime::Vec3{x, y, HeroPosition().z}), 0.36f);
    }
    /// Plays the jerk of a hit figure on the hero.
    void ShakeHero() {
        using namespace LightQz;
        RunLua(
            "attacker = luaBridge.manager.DisplayBridgeManager.CreateDisplayObject("
            "100, 3, 9.5, 0, 1, true, true, LuaCallBackMgr.Register(function() ready = true end), 0, 0, 1, 0, true)");
        // The callback sets the global `ready`, and the attacker's handle goes into the request
        // only after that.
        RunUntilLua("ready");
        AddTrack<ATTACKED_SHAKE_ELEMENTDATA>(100, eElementType::eAttackedShake)._bPosBindSource = false;
        auto request = Take<ElementCombineLocation>();
        request->_uElementCombineID = 100;
        request->_uHandleSrc = Eval<uint32_t>("attacker");
        request->_uHandleDest = Eval<uint32_t>("Grove.hero");
        Elements()._CreateElementCombine(std::move(request), true);
    }
    // A radius of 6 covers 13 x 13 = 169 pixels around a point 0.7 above his position.
    int TunicPixels() { return CountPixels(WorldPoint(HeroPosition() + runtime::Vec3{0, 0.7f, 0}), 6, &IsCoatBlue); }
};

TEST_F(Game2DTest, TheHeroWalksInFrontOfATrunkAndBehindItsCrownAndStaysWhereHeIsHit) {
    options.openGl = true;
    options.width = 640;
    options.height = 360;
    const Loopback ears([] {});
    Bake("include 'world2d/content.lua'");
    PlayToLoginScreen();
    ASSERT_TRUE(Eval<bool>("Grove.entered"));
    RunUntil([] { return runtime::Voice::AudibleCount() == 2; });  // The music and the birds.

    WalkTo(16.05f, 10.9f, true);  // The cherry tree stands at (16, 11.4).
    EXPECT_GT(TunicPixels(), 10);
    // Now he is 2 units beyond the trunk in y, and the crown must cover the tunic completely.
    WalkTo(16.05f, 13.4f, true);
    EXPECT_EQ(TunicPixels(), 0);
    // From about (16.05, 13.4) this is 15.05 in x and 3.9 in y, about 15.5 units in all.
    WalkTo(1, 9.5f, false);  // Beyond 15 units, the road network is asked.
    EXPECT_GT(TunicPixels(), 10);

    const runtime::Vec3 place = HeroPosition();
    ShakeHero();
    // The jerk must first move him by more than 0.2 in x. Otherwise the exact comparison below
    // would also pass for a shake that never began.
    RunUntil([&] { return HeroPosition().x < place.x - 0.2f; });
    EXPECT_NEAR(HeroPosition().y, place.y, 0.1f);
    RunFrames(60);
    EXPECT_EQ(HeroPosition(), place);
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

}  // namespace
