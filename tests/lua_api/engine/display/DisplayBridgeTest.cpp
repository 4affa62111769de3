/*
 * Exercises the display, engine, touch and camera bridges from Lua against a running engine and
 * the flat ground of the fixture. A script creates displays and gets handles, the engine works on
 * them over frames, and results come back as recorded calls that carry the ids given at creation
 * or with an event. The tests cover this path, handles that name no display, the quota on shown
 * displays, touches and coordinate conversion. Reading the recorded calls also removes them, so
 * each check sees what came since the last one.
 */
#include <gmock/gmock.h>

#include <string>

#include "lua_api/engine/touch/TouchStateBridgeManager.h"
#include "runtime/graphics/Camera.h"
#include "runtime/input/Input.h"
#include "tests/lua_api/engine/display/DisplayBridgeFixture.h"

namespace luaBridge {
namespace {

using LightQz::DisplayObjectQz;
using runtime::Vec3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

class DisplayBridgeTest : public DisplayBridgeFixture {
protected:
    DisplayBridgeTest() { Start(); }

    /// Creates the display `hero` from Lua, and lets the camera follow it.
    DisplayObjectQz& CreateHero() {
        // The handle stays in the Lua global `hero`, which later scripts use, while C++ gets the
        // object itself.
        lua->Run("hero = Create(1, 3, 4); E.SetVIPObject(hero)");
        DisplayObjectQz& hero = *Registry().GetDisplayObject(lua->Eval<uint32_t>("hero"));
        FramesUntil([&hero] { return hero.IsShowing(); });
        return hero;
    }
    runtime::Vec2 ScreenPointOf(Vec3 point) const {
        const Vec3 screen = engine->GetMainCamera()->WorldToScreen(point);
        return {screen.x, screen.y};
    }
};

TEST_F(DisplayBridgeTest, AScriptHearsWhenItsDisplayIsReadyHasArrivedAndHasAttacked) {
    DisplayObjectQz& hero = CreateHero();
    EXPECT_THAT(lua->Flush(), ElementsAre("LuaCallBackMgr.CallOnInitedDisplayObjectDic(1) int0=11 uint0=1"));

    lua->Run("E.GotoPath(hero, {{3, 0, 5}, {4, 0, 5}}, 10, 0.1)");
    EXPECT_EQ(lua->Eval<int>("#E.GetMovePath(hero)"), 3);
    EXPECT_TRUE(lua->Eval<bool>("D.IsInPathing(hero)"));
    Frames(20);
    EXPECT_FALSE(lua->Eval<bool>("D.IsInPathing(hero)"));
    EXPECT_THAT(lua->TakeCalls(), ElementsAre("LuaCallBackMgr.CallOnMoveEndDicWithOutDelay(12, 4, 0, 5)"));
    // Handle 0 names no display, so the fallback 9, 9, 9 fills a vector, which the second call
    // then overwrites in place.
    lua->Run("position = D.GetPosValue(0, 9, 9, 9); D.GetPosValueRef(hero, position)");
    EXPECT_EQ(lua->Eval<Vec3>("position"), (Vec3{4, 0, 5}));
    // The height 7 is dropped, because the ground of the fixture lies at 0.
    EXPECT_EQ(lua->Eval<Vec3>("E.Go(hero, 4, 7, 6, 10, 0.1)[1]"), (Vec3{4, 0, 6}));
    lua->Run("D.StopMove(hero); D.PassEvent(hero, 3, 13, -1, 14, 0)");
    EXPECT_FALSE(lua->Eval<bool>("D.IsInPathing(hero)"));

    FramesUntil([&] { return hero.GetCurAnim() == kAttack; });
    EXPECT_EQ(lua->Eval<int>("D.GetCurAniEventLeaf(hero)"), kAttack);
    // Calls recorded so far are dropped, so the 13 below must come after the attack was seen
    // playing.
    lua->TakeCalls();
    FramesUntil([&] { return hero.GetCurAnim() == kStand; });
    EXPECT_THAT(lua->Flush(), ElementsAre("LuaCallBackMgr.CallOnAEventEndDic(1) int0=13"));
}

TEST_F(DisplayBridgeTest, AnUnknownHandleGivesADefaultOrAnError) {
    // These queries answer with a default or with nothing, even for the highest 32-bit handle,
    // while the calls in the next list raise a Lua error.
    for (const char* holds :
         {"D.isNullObj(7)", "not D.IsShow(7)", "not D.IsInPathing(4294967295)", "D.GetDisplayHandle(7) == 0",
          "D.GetHeadNameHeight(7) == 2", "D.GetAnimationRate(7) == 1", "D.GetDirection(7) == 0",
          "D.GetDirectionXYZ(7).x == 0", "D.GetPosValue(7, 1, 2, 3).z == 3",
          "D.SetCastOutline(7, true, {}, {}, 1) == nil", "E.GotoPath(7, nil, 1, 1) == nil",
          "not E.IsDisplayReallyShow(7, true)", "E.GetEmptyDisplayObject(7) == nil"}) {
        EXPECT_TRUE(lua->Eval<bool>(holds)) << holds;
    }
    // Create(1) in this list succeeds and gets handle 1, so that AddRefObject fails on its second
    // argument. Create(99) then fails on handle 2, which the log names.
    for (const char* fails :
         {"D.IsInited(7)", "D.SetMoveSpeed(7, 1)", "D.GetAnimationProcess(7)", "D.GetAnimLifeTime(7, 1)",
          "D.GetCurAniEventLeaf(7)", "D.PassEvent(7, 1, 0, 0, 0, 0)", "D.PassEventToBone(7, 1, 1, 0, 0)",
          "D.AttachByInfo(7, 6, 'sword', false, 1, true, 0, 0, 0, false)", "D.DetachObject(7, 6, 'sword')",
          "D.AddRefObject(7, 7, 15, false)", "D.AddRefObject(Create(1), 7, 15, false)", "D.RemoveRefObject(7, 7)",
          "D.ChangeEquipment(7, 'suit', 17, false)", "D.SetMaterialProperty(7, 'a', 'b', 0, 0, 0, 0)",
          "D.DisableShadow(7)", "D.SetPhotoShadowHeight(7, 0)", "E.Go(7, 0, 0, 0, 1, 1)", "E.GetMovePath(7)",
          "Create(99)"}) {
        EXPECT_THAT(lua->ErrorOf(fails), HasSubstr("No display has the handle")) << fails;
    }
    EXPECT_TRUE(log.Contains("GetDisplayObject 返回空 handler = 2"));
    // These two write to the log and go on without an error.
    lua->Run("D.SetUseAnimationEventTree(7, true, 1); E.ForceShowDisplay(7)");
    EXPECT_TRUE(log.Contains("DisplayObjectQz 为空,handleID：7"));
    EXPECT_TRUE(log.Contains("EngineBridge.ForceDisplayShow Invalid display handle = 7"));
    // Handle 1 exists since the list above, so the color with three numbers is what fails.
    EXPECT_THAT(lua->ErrorOf("D.SetCastOutline(1, true, {1, 1, 1}, {1, 1, 1, 1}, 1)"), HasSubstr("four numbers"));
}

TEST_F(DisplayBridgeTest, ForcingADisplayToShowOverridesTheQuota) {
    // With room for one, the hero that the camera follows takes the place and the second display
    // is shielded. The old limit comes back at the end of the test.
    const runtime::ScopedAssign limit(LightQz::EngineQualitySet::s_MaxShowComplexObjectNums, 1);
    CreateHero();
    const DisplayObjectQz& extra = *Registry().GetDisplayObject(lua->Eval<uint32_t>("Create(2)"));
    FramesUntil([&] { return extra.bShield(); });
    EXPECT_FALSE(lua->Eval<bool>("E.IsDisplayReallyShow(2, true)"));
    // Forcing wins over the quota and over the hidden state set just before.
    lua->Run("D.SetShow(2, false); E.ForceShowDisplay(2)");
    EXPECT_TRUE(extra.IsShowing());
    EXPECT_TRUE(lua->Eval<bool>("E.IsDisplayReallyShow(2, false) and E.DisplayObjectQzNums() == 2"));
}

TEST_F(DisplayBridgeTest, ATouchFirstReportsWhatIsUnderTheFingerUntilTheHandlersAreCleared) {
    CreateHero();
    Frames();
    const runtime::Vec2 onHero = ScreenPointOf({3, 0, 4});
    lua->Run("function Pick() return D.GetPickResult(" + std::to_string(onHero.x) + ", " + std::to_string(onHero.y) +
             ", 0) end");
    // Repeated picks return the same table, so a script that keeps one sees it change with the
    // next pick.
    EXPECT_TRUE(lua->Eval<bool>("rawequal(Pick(), Pick()) and Pick().type == 5 and Pick().handleId == hero"));
    EXPECT_LT(runtime::Length(engine->RayCastGround(0, {onHero.x, onHero.y, 0}, {}) - Vec3{3, 0, 4}), 0.01f);

    lua->Run("T = luaBridge.manager.TouchStateBridgeManager; touch = T.AutoRegTouchState(21, 1, 'world', -1)");
    const std::string handle = lua->Eval<std::string>("touch");
    const auto touchAt = [&](runtime::Vec2 point) {
        lua->TakeCalls();
        for (const auto phase : {runtime::TouchPhase::Began, runtime::TouchPhase::Ended}) {
            runtime::Input::ReportTouch(0, phase, point);
            Frames(2);
        }
        return lua->TakeCalls();
    };
    const auto reported =
        StartsWith("LuaCallBackMgr.ForceCallOnTouch(21, " + handle + ", " + handle + ", world, 1, -1, 21, 0, ");
    // The pick result is saved before the touch callback runs, so the handler can read it.
    EXPECT_THAT(touchAt(onHero),
                ElementsAre(StartsWith("LuaDisplayBridgeManager.InstSavePickResultData(5, 1, "), reported));
    EXPECT_THAT(touchAt({1, 1}), ElementsAre("LuaDisplayBridgeManager.InstSaveNullResultData()", reported));

    TouchStateBridgeManager::ClearAllCallBackId();
    // After clearing, a touch on the hero leaves no call at all, not even the saved pick.
    EXPECT_EQ(lua->Eval<int>("T.GetCallbackIdByHandleId(touch)"), 0);
    EXPECT_THAT(touchAt(onHero), IsEmpty());
}

TEST_F(DisplayBridgeTest, PositionsConvertThroughTheMainCameraAndAMissingCameraIsAnError) {
    lua->Run(R"(
        C = luaBridge.manager.UICameraBridgeManager
        screen = C.WorldToScreenPoint2(1, 0, 2)
        world = C.ScreenToWorldPoint2(screen.x, screen.y, screen.z)
    )");
    // The way back needs screen.z as well, since a screen point without a depth stands for a whole
    // ray.
    EXPECT_LT(runtime::Length(lua->Eval<Vec3>("world") - Vec3{1, 0, 2}), 0.01f);
    EXPECT_NE(lua->ErrorOf("C.WorldToScreenPoint(0, 0, 0)"), "");
    EXPECT_EQ(lua->Eval<Vec3>("luaBridge.joystick.JoystickBridge.GetMoveDir()"), Vec3{});
}

}  // namespace
}  // namespace luaBridge
