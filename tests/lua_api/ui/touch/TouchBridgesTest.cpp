#include <gmock/gmock.h>

#include "components/collision/Collider2DQuick.h"
#include "kernel/app/IntervalTimer.h"
#include "runtime/core/Scope.h"
#include "tests/support/WidgetBridgeFixture.h"
#include "ui/controls/button/UIButton.h"
#include "ui/core/image/UISprite.h"
#include "ui/core/image/UITexture.h"
#include "ui/text/UILabel.h"
#include "ui/widgets/chat/ChatFaceLabel.h"
#include "ui/widgets/guide/FilterScript.h"
#include "ui/widgets/page/PageComponent.h"

namespace {

using namespace LightQz;
using runtime::TouchPhase;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class TouchBridgesTest : public WidgetBridgeFixture {
protected:
    TouchBridgesTest() {
        trigger.Add<BoxCollider2DQuick>();
        WgtTools::UpdateWidgetCollider(&trigger);
        Frames();
        lua.Run(
            "M = luaBridge.manager; Drag, Role, Round = M.DragBridgeManager, M.RoleRotateBridgeManager, "
            "M.RoundRotateBridgeManager");
    }
    ~TouchBridgesTest() override { lua.Run("Drag.Clear(); Round.Clear(); Role.DoEndDragHandler(); Role.dragDic = {}"); }

    /// Runs a frame with the timers, and returns the calls that reached Lua.
    std::vector<std::string> Step() {
        Frames();
        ZUroz::IntervalTimer::Inst()->SingletonUpdate(0, 0);
        return lua.Flush();
    }
    std::vector<std::string> Touch(TouchPhase phase, float x, float y) {
        runtime::Input::ReportTouch(0, phase, {400 + x, 300 + y});
        return Step();
    }

    runtime::Node& trigger = Bind<QuadWidget>(1)->GetNode();
    runtime::Transform& target = Bind<QuadWidget>(2)->Transform();
    const runtime::ScopedAssign<runtime::Delegate<double()>> clock{ZUroz::IntervalTimer::getDistanceTime,
                                                                   [] { return 20.0; }};
};

TEST_F(TouchBridgesTest, ADragMovesItsTargetWithinBoundsUntilTheScriptEndsIt) {
    lua.Run("id = Drag.RegDrag({h, 1, h, 2, 5, 6}, {-50, 2^31, 50, 2^31})");
    runtime::Input::ReportTouch(1, TouchPhase::Began, {10, 10});  // Another finger rests elsewhere on the screen.
    Step();
    EXPECT_THAT(Touch(TouchPhase::Began, 0, 0), IsEmpty());
    EXPECT_THAT(
        Touch(TouchPhase::Moved, 80, 30),
        testing::UnorderedElementsAre(HasSubstr("CallVoidDelegateList(1) int0=5"),
                                      HasSubstr("CallOnDragingNotification(1) int0=6 float0=50,80 float1=0,0")));
    Touch(TouchPhase::Ended, 80, 30);
    EXPECT_THAT(Step(), IsEmpty());
    EXPECT_EQ(target.LocalPosition(), (runtime::Vec3{50, 0, 0}));
    EXPECT_TRUE(lua.Eval<bool>("Drag.currentDragIdx == id and Drag.DragDic[id].callbackId == 5"));

    lua.Run("Drag.DoEndDragHandler(); Drag.UnregDrag(id); id = Drag.RegDrag({h, 1, h, 2, 5, 6}, {0, 0, 0, 0})");
    Touch(TouchPhase::Began, 0, 0);
    lua.Run("Drag.StartDrag(h, 1)");
    Touch(TouchPhase::Moved, 80, 30);
    EXPECT_EQ(target.LocalPosition(), (runtime::Vec3{130, 30, 0}));
    runtime::Destroy(&target.GetNode());
    EXPECT_THAT(Touch(TouchPhase::Moved, 90, 30), IsEmpty());
    runtime::Destroy(&trigger);
    Step();
    EXPECT_TRUE(lua.Eval<bool>("Drag.loopId == 0 and Drag.currentDragIdx == 0"));
    lua.Run("Drag.UnregDrag(id)");
    EXPECT_TRUE(lua.Eval<bool>("next(Drag.DragDic) == nil"));
}

TEST_F(TouchBridgesTest, BadDragRegistrationsAreRefused) {
    lua.Run("first = Drag.idx");
    EXPECT_EQ(lua.Eval<int>("Drag.RegDrag({999, 1, h, 2, 0, 0}, {0, 0, 0, 0})"), 0);
    for (const char* code :
         {"Drag.RegDrag({h, 1, 999, 2, 0, 0}, {0, 0, 0, 0})", "Drag.RegDrag({h, 1}, {0, 0, 0, 0})",
          "Drag.UpdateDragDic(1, nil)", "Drag.StartDrag(999, 1)", "Role.RegDrag(999, 1, 0)", "Round.UnregDrag(999)"}) {
        EXPECT_NE(lua.ErrorOf(code), "") << code;
    }
    EXPECT_EQ(lua.Eval<int>("Drag.idx - first"), 2);
}

TEST_F(TouchBridgesTest, AModelTurnsByOneDegreeForEachPixel) {
    lua.Run("function RoleRotateMgr.GetDirection() return 100 end; Role.idx = 0; Role.RegDrag(h, 1, 0)");
    Touch(TouchPhase::Began, 0, 0);
    EXPECT_THAT(Touch(TouchPhase::Moved, 30, 5), ElementsAre("RoleRotateMgr.InstRotate(1, 70)"));
    lua.Run("Role.UnregDrag(1)");
    EXPECT_THAT(Step(), IsEmpty());
}

TEST_F(TouchBridgesTest, ADragThatTheScriptLeavesOnFollowsTheNextFingerOnTheTrigger) {
    lua.Run(
        "function RoleRotateMgr.GetDirection() return 100 end; Role.idx = 0; Role.RegDrag(h, 1, 0); "
        "Drag.RegDrag({h, 1, h, 2, 0, 0}, {0, 0, 0, 0})");
    Touch(TouchPhase::Began, 0, 0);
    Touch(TouchPhase::Ended, 30, 0);
    runtime::Input::ReportTouch(1, TouchPhase::Began, {10, 10});  // Another finger rests elsewhere on the screen.
    Step();
    Touch(TouchPhase::Began, 0, 0);
    EXPECT_THAT(Touch(TouchPhase::Moved, 50, 0), ElementsAre("RoleRotateMgr.InstRotate(1, 50)"));
    EXPECT_EQ(target.LocalPosition(), (runtime::Vec3{50, 0, 0}));
}

TEST_F(TouchBridgesTest, ADialReportsTheRotationToAdd) {
    target.SetLocalEuler({0, 0, 10});
    lua.Run("function LuaCallBackMgr.CallFloat2DelegateDic() turn = LuaCallBackMgr.CallOnTouchDic_floatBuffer0[0] end");
    lua.Run(
        "local old = Round.RegDrag(h, 1, h, 2, 1, true, 0, 0, 0); Round.RegDrag(h, 1, h, 2, 100, true, 5, 6, 7); "
        "Round.UnregDrag(old)");
    Touch(TouchPhase::Began, -45, 0);
    EXPECT_THAT(Touch(TouchPhase::Moved, 0, 0), ElementsAre(HasSubstr("int0=6")));
    target.SetLocalEuler({0, 0, 12});
    for (const auto& [offset, angle] :
         {std::pair{50.0f, 30}, {100, 90}, {150, 120}, {200, 180}, {-50, -30}, {-150, -120}}) {
        Touch(TouchPhase::Moved, 0, offset);
        EXPECT_NEAR(lua.Eval<float>("turn"), angle - 2, 0.01);
    }
    lua.Run("Round.Clear()");
    EXPECT_THAT(lua.Flush(), ElementsAre(HasSubstr("int0=7")));
}

TEST_F(TouchBridgesTest, ThePagerClampsWrapsAndGreysItsButtons) {
    auto* pager = Bind<PageComponent>(3);
    pager->pageShowLabel = Add<UILabel>();
    pager->frontButton = Add<UISprite>()->GetNode().Add<UIButton>();
    pager->nextButton = Add<UISprite>()->GetNode().Add<UIButton>();
    lua.Run(
        "P = UI.PageComponentBridge; P.SetIsBorderGray(h, 3, true); P.SetHandler(h, 3, 9); P.SetHandler(999, 1, 8)");
    const struct {
        const char *code, *text;
        bool front, next;
        std::size_t calls;
    } steps[] = {{"P.PageSetting(h, 3, 0, 5, false)", "1/5", false, true, 1},
                 {"P.SetCurrentPage(h, 3, 8)", "5/5", true, false, 1},
                 {"P.SetCurrentPage(h, 3, 5)", "5/5", true, false, 0},
                 {"P.SetTotalPage(h, 3, 3)", "5/5", true, false, 0},
                 {"P.PageSetting(h, 3, 4, 3, true)", "1/3", false, true, 1},
                 {"P.SetCurrentPage(h, 3, 0)", "3/3", true, false, 1},
                 {"P.SetCurrentPage(h, 3, 3)", "3/3", true, false, 1},
                 {"P.RemoveHandler(h, 3, 9); P.PageSetting(h, 3, 2, 0, false)", "1/1", false, false, 0}};
    for (const auto& [code, text, front, next, calls] : steps) {
        SCOPED_TRACE(code);
        lua.Run(code);
        EXPECT_EQ(pager->pageShowLabel->text(), text);
        EXPECT_EQ(pager->frontButton->Enabled(), front);
        EXPECT_EQ(pager->nextButton->GetNode().Get<UISprite>()->grayState(), !next);
        EXPECT_EQ(lua.Flush(), std::vector<std::string>(calls, "LuaCallBackMgr.CallPagehandlerDic(1) int0=9"));
    }
    lua.Run("P.RemoveHandler(0, 0, 8); P.CallonHandler(0, 0, 4)");
    EXPECT_THAT(lua.TakeCalls(), ElementsAre(HasSubstr("CallPagehandler(4)")));
}

TEST_F(TouchBridgesTest, TheGuideOverlayCentresItsTextureOnTheTarget) {
    auto* guide = Bind<FilterScript>(3);
    guide->m_Texutre = Add<UITexture>();
    guide->m_Filter = AddQuad(root, {200, 0, 0});
    guide->m_Filter->Setheight(50);
    lua.Run("UI.FilterScriptBridge.SetScaleVal(h, 3, 2)");
    const auto [x, y, width, height] = guide->m_Texutre->uvRect();
    EXPECT_LT(Length(runtime::Vec4{x, y, width, height} - runtime::Vec4{-2.5f, -2.5f, 4, 6}), 1e-3);
    EXPECT_EQ(guide->m_Texutre->GetAlpha(), 0.7f);
}

TEST_F(TouchBridgesTest, TheChatBridgeToleratesNilTextsAndClearingAnotherWidget) {
    Bind<ChatFaceLabel>(3)->label = Add<UILabel>();
    lua.Run("C = UI.ChatFaceLabelBridge; C.Clear(h, 1); C.Destory(h, 1)");
    EXPECT_EQ(lua.Eval<runtime::Vec2>("C.CalculateTxtSize(h, 3, nil, 100, 14)"), (runtime::Vec2{0, 1}));
    EXPECT_EQ(lua.Eval<std::string>("C.StripSymbols(h, 3, '[b]a')"), "a");
    EXPECT_THAT(lua.ErrorOf("C.SetTxt(h, 1, 'a')"), HasSubstr("has no ChatFaceLabel"));
}

}  // namespace
