/*
 * Plays the sample's map through the whole client and its game server: walking, steering, other
 * players, lost connections, riding and repeated logins. Each test bakes the sample, starts the
 * client and then alternates between input or server messages and waiting for a state in Lua.
 * Positions come from Lua, while names, the camera and drawn things are checked in screen pixels.
 * Checks inside a wait condition cover the way to a state, not just its end.
 */
#include <gmock/gmock.h>

#include "kernel/config/EngineQualitySet.h"
#include "runtime/core/Scope.h"
#include "tests/client/world/WorldFixture.h"
#include "ui/text/UILabel.h"

namespace {

using runtime::TouchPhase;
using runtime::Vec2;
using runtime::Vec3;
using testing::IsEmpty;

class WorldTest : public WorldFixture {
protected:
    static Vec3 Hero() { return PositionOf("World.hero"); }
    // Gives the number of the animation that is playing, to be compared with `kStand` and `kRun`.
    static int HeroEvent() {
        return Eval<int>("luaBridge.manager.DisplayBridgeManager.GetCurAniEventLeaf(World.hero.handle)");
    }
    static constexpr int kStand = 1, kRun = 7;
};

TEST_F(WorldTest, ATapWalksTheHeroAroundObstaclesAndTheCameraFollows) {
    Bake();
    PlayToTheWorld();
    EXPECT_FALSE(Eval<bool>("LoginView.view"));
    // Taken before the walk: if the camera follows, the hero ends within one pixel of this place
    // on the screen, although he has moved on the map.
    const Vec2 onScreen = WorldPoint(Hero());

    // A stone lantern stands on the straight line.
    const Vec3 lantern{34.7f, 0, 32.6f}, target{35.4f, 0, 33.8f};
    TapGround(target.x, target.z);
    EXPECT_EQ(HeroEvent(), kRun);
    // The distance is checked whenever the condition is evaluated, so a path through the lantern
    // fails even if the hero reaches the target.
    RunUntil([&] {
        EXPECT_GT(Length(Hero() - lantern), 0.35f);
        return !Eval<bool>("World.hero.walking");
    });
    RunFrames(2);
    EXPECT_LT(Length(Hero() - target), 0.1f);
    EXPECT_EQ(HeroEvent(), kStand);
    EXPECT_LT(Length(WorldPoint(Hero()) - onScreen), 1);

    Click(640, 20);
    EXPECT_FALSE(Eval<bool>("World.hero.walking")) << "The sky.";
    ClickPart("HudView.view", "pad");
    EXPECT_FALSE(Eval<bool>("World.hero.walking")) << "A widget.";

    // The tapped point is at z = 37, but he has to stop about 2.5 units short of it.
    TapGround(29, 37);
    RunUntilLua("not World.hero.walking");
    EXPECT_NEAR(Hero().z, 34.5f, 1) << "The hero stops at the water.";
    Quit();
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(WorldTest, TheJoystickSteersTheHeroUntilItIsReleased) {
    Bake();
    PlayToTheWorld();
    const Vec2 pad = ScreenPoint(PartNode("HudView.view", "pad"));
    const Vec3 start = Hero();
    Touch(TouchPhase::Began, pad);
    Touch(TouchPhase::Moved, pad + Vec2{80, 0});
    // The first 25 frames get him up to speed. The next 25 are measured: 4.2 units per second for
    // 25 x 0.02 s make 2.1 units.
    RunFrames(25);
    const Vec3 underWay = Hero();
    RunFrames(25);
    EXPECT_NEAR(Hero().x - underWay.x, 4.2f * 25 * 0.02f, 0.2f);
    EXPECT_NEAR(Hero().z, start.z, 0.01f);
    EXPECT_EQ(HeroEvent(), kRun);

    Touch(TouchPhase::Ended, pad + Vec2{80, 0});
    // `Touch` has already run 6 frames, so this is where he came to rest, and 20 more frames must
    // not move him.
    const Vec3 end = Hero();
    RunFrames(20);
    EXPECT_EQ(Hero(), end);
    EXPECT_EQ(HeroEvent(), kStand);
    Touch(TouchPhase::Began, pad);
    EXPECT_EQ(Hero(), end) << "A touch alone does not steer.";
}

TEST_F(WorldTest, TheServerMovesOtherPlayersAndTheirNamesFollow) {
    Bake();
    PlayToTheWorld();
    // Waits until he walks, so that the name is checked on a moving figure.
    RunUntilLua("World.players[1] and World.players[1].walking");
    RunFrames(20);

    const auto labels = runtime::All<LightQz::UILabel>();
    const auto plate = std::ranges::find_if(labels, [](const auto& label) { return label->text() == "Tarn"; });
    // Ends the test here if there is no such label, since the iterator is dereferenced below.
    ASSERT_NE(plate, labels.end());
    const Vec3 head = PositionOf("World.players[1]") + Vec3{0, Display("World.players[1]").GetHeadNameHeight(), 0};
    EXPECT_LT(Length(ScreenPoint((*plate)->GetNode()) - WorldPoint(head)), 1);

    RunUntilLua("not World.players[1].walking");
    EXPECT_LT(Length(PositionOf("World.players[1]") - Vec3{42, 0, 30}), 0.01f);
}

TEST_F(WorldTest, APlayerWhoLeavesWhileTheConnectionIsLostIsGoneAfterTheNextLogin) {
    Bake();
    PlayToTheWorld();
    RunUntilLua("World.players[3]");
    sample.gameServer.ShowPlayer(9, 2, "Guest", {30, 30});
    RunUntilLua("World.players[9]");
    RunLua("SocketManager.InstF_CloseSocketCon(true)");
    // Player 3 may still be there from before the loss, so only the absence of player 9 shows that
    // the old world has been cleared.
    RunUntilLua("World.players[3] and not World.players[9]");
    EXPECT_EQ(sample.gameServer.Logins().size(), 2u);
}

TEST_F(WorldTest, APlayerStandsWhereTheServerHasSentHimLast) {
    Bake();
    PlayToTheWorld();
    RunUntilLua("World.players[3]");
    sample.gameServer.ShowPlayer(9, 2, "Guest", {30, 30});
    // No frames run between the two messages, so the move can arrive while the figure is still
    // being made.
    sample.gameServer.MovePlayer(9, {34, 26});
    const auto expectHimThere = [this] {
        // Without these frames the wait could end at once, on a state from before the order took
        // effect.
        RunFrames(5);
        RunUntilLua("World.players[9] and World.players[9].ready and not World.players[9].walking");
        EXPECT_LT(Length(PositionOf("World.players[9]") - Vec3{34, 0, 26}), 0.01f);
    };
    expectHimThere();

    // The second walk leads to where he already stands. It must still replace the first, or he
    // would end at (30, 30).
    RunLua(R"(
        local player = World.players[9]
        local place = player:Position()
        player:WalkTo(30, 30)
        player:WalkTo(place.x, place.z))");
    expectHimThere();
}

TEST_F(WorldTest, ALoginThatIsRepeatedWhileTheWorldBeginsToLoadEntersItOnce) {
    Bake();
    PlayToTheAnswer();
    // Raises the login event by hand a second time, while the first one is still being handled.
    RunLua("LuaEventMgr.InstRaiseEvent('LoggedIn', LoginManager.world)");
    RunUntilLua("HudView.view");
    RunFrames(30);
    EXPECT_EQ(runtime::Node::Find("loading"), nullptr);
    RunLua("World.Leave()");
    RunFrames(30);
    // A single `Leave` has to remove everything; objects of a second entry would be left over
    // here.
    EXPECT_EQ(Eval<int>("luaBridge.EngineBridge.EngineBridgeManager.DisplayObjectQzNums()"), 0);
}

TEST_F(WorldTest, ALogoutRightAfterALostConnectionHasReturnedLastsUntilThePlayerLogsIn) {
    Bake();
    PlayToTheWorld();
    sample.gameServer.HangUp();
    // Waiting for the loss first keeps the old value of `LoginManager.world` from passing for the
    // new login.
    RunUntilLua("not LoginManager.world");
    RunUntilLua("LoginManager.world");
    ClickPart("HudView.view", "leave");
    RunFrames(60);
    EXPECT_TRUE(Eval<bool>("LoginView.view and not World.hero and not LoadingView.isOpen"));
}

TEST_F(WorldTest, APlayerWhomTheGameHidesStaysHiddenWhenThereIsRoomForAnother) {
    Bake();
    PlayToTheWorld();
    const auto isShown = [](int player) {
        return Display("World.players[" + std::to_string(player) + "]").IsDisplayReallyShow(false);
    };
    // With no room at all, player 2 is hidden by the limit. Player 1 is later hidden by the game,
    // and only the first kind may end when the limit rises.
    const runtime::ScopedAssign limit(LightQz::EngineQualitySet::s_MaxShowComplexObjectNums, 0);
    RunLua("World.LookAround()");
    RunUntilLua("World.players[3] and World.players[1].ready and World.players[2].ready and World.players[3].ready");
    RunFrames(60);
    EXPECT_FALSE(isShown(2));

    Display("World.players[1]").SetShow(false);
    LightQz::EngineQualitySet::s_MaxShowComplexObjectNums = 50;
    RunUntil([&] { return isShown(2) && isShown(3); });
    // Players 2 and 3 are back by now; the extra frames give player 1 time to reappear by mistake.
    RunFrames(60);
    EXPECT_FALSE(isShown(1));
}

TEST_F(WorldTest, ARiderSitsAtOnceStandsUpAtOnceAndStillRidesAfterTheNextLogin) {
    Bake();
    PlayToTheWorld();
    // Looks the hero up on each call, because a logout removes him and the next login makes
    // another.
    const auto pelvisHeight = [] { return Display("World.hero").GetNode()->Child("bip001")->Transform().Position().y; };
    RunLua("require('Sample.Outfit').mount = 'stag' World.SetMount('stag')");
    RunUntil([&] {
        EXPECT_LT(pelvisHeight(), 1.4f) << "He does not stand on the saddle.";
        return Eval<bool>("World.hero.mount");
    });
    EXPECT_NEAR(pelvisHeight(), 1.35f, 0.05f);
    TapGround(34, 26);
    // The mount does the walking, so its flag is the one to wait for. The pelvis may sway between
    // 1.25 and 1.55.
    RunUntil([&] {
        EXPECT_NEAR(pelvisHeight(), 1.4f, 0.15f);
        return !Eval<bool>("World.hero.mount.walking");
    });

    ClickPart("HudView.view", "leave");
    RunUntilLua("LoginView.view and not World.hero");
    ClickPart("LoginView.view", "enter");
    RunUntilLua("World.entered");
    // Nobody has called `SetMount` since the login, and no frames are granted: he must be seated
    // as soon as the world is entered.
    EXPECT_NEAR(pelvisHeight(), 1.35f, 0.05f);

    RunLua("World.SetMount('foot')");
    // Checks each of the first five frames, as a wait would hide a late change of height.
    for (int i = 0; i < 5; ++i) {
        RunFrames(1);
        EXPECT_NEAR(pelvisHeight(), 0.8f, 0.05f);
    }
}

TEST_F(WorldTest, LoggingOutAndInAgainLeavesNothingBehind) {
    Bake();
    PlayToTheWorld();
    std::vector<std::size_t> activeNodes;
    for (int round = 0; round < 3; ++round) {
        RunUntilLua("World.players[3] and World.players[3].ready");
        // Starts a walk, so that the logout comes while he is under way.
        TapGround(34, 26);
        ClickPart("HudView.view", "leave");
        RunUntilLua("LoginView.view and not World.hero");
        // The count below includes the login screen, so each round first waits for the same state
        // of it.
        RunUntil([] { return PartNode("LoginView.view", "sparks").ActiveInTree(); });
        RunFrames(30);
        EXPECT_EQ(Eval<int>("luaBridge.EngineBridge.EngineBridgeManager.DisplayObjectQzNums()"), 0);
        activeNodes.push_back(runtime::All<runtime::Transform>().size());

        ClickPart("LoginView.view", "enter");
        RunUntilLua("HudView.view");
        RunFrames(6);
        EXPECT_EQ(Hero(), (Vec3{32, 0, 28}));
    }
    // The rounds are compared with each other, so no fixed number of nodes is needed; one left
    // behind per logout would make the counts grow.
    EXPECT_THAT(activeNodes, testing::Each(activeNodes.front()));
    // One login at the start and one in each of the three rounds.
    EXPECT_EQ(sample.gameServer.Logins().size(), 4u);
    Quit();
    EXPECT_THAT(Errors(), IsEmpty());
}

TEST_F(WorldTest, TheMapTheHeroDamageNumbersAndDropsAreDrawn) {
    Bake();
    options.openGl = true;
    options.width = 480, options.height = 270;
    PlayToTheWorld();
    const auto isBright = [](int red, int green, int) { return red > 220 && green > 170; };
    const auto isLamplit = [](int red, int, int) { return red > 110; };

    EXPECT_GT(CountPixels(WorldPoint(Hero() + Vec3{0, 1, 0}), 8, IsCoatBlue), 20);
    // A radius of 3 covers 7 x 7 = 49 pixels, so the whole square must be bright.
    EXPECT_EQ(CountPixels({172, 28}, 3, isBright), 49) << "The moon.";
    EXPECT_EQ(CountPixels({280, 4}, 0, [](int red, int, int blue) { return blue > 90 && red < blue; }), 1)
        << "The sky.";
    EXPECT_GT(CountPixels(WorldPoint({37.6f, 0, 26.4f}), 10, isLamplit), 220) << "Of 441 pixels.";
    // At most about a quarter of the 441 pixels, against half of them beside the lamp.
    EXPECT_LT(CountPixels(WorldPoint({32, 0, 25}), 10, isLamplit), 110) << "Flowers and fireflies are bright too.";

    const Vec2 number = WorldPoint(Hero() + Vec3{0, 2.6f, 0}), drop = WorldPoint({31, 0.3f, 25});
    // Counted before anything is shown, since the background may have bright pixels too; only the
    // increase is checked.
    const int atNumber = CountPixels(number, 25, isBright), atDrop = CountPixels(drop, 8, isBright);
    RunLua(R"(LostHpManager.Show(World.hero, 1890, "damage")
              luaBridge.manager.DPItemBridgeManager.CreateItem(1)
              luaBridge.manager.DPItemBridgeManager.SetPos(1, 31, 0, 25))");
    RunFrames(15);
    EXPECT_GT(CountPixels(number, 25, isBright), atNumber + 100);
    EXPECT_GT(CountPixels(drop, 8, isBright), atDrop + 10);
    EXPECT_THAT(Errors(), IsEmpty());
}

}  // namespace
