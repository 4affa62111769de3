/*
 * Drives toggle, slider, button and tab widgets through their Lua bridges and checks the result
 * from both sides. A test binds a widget under index 1, scripts address it as `(h, 1)`, and the
 * C++ pointer shows what the call did. Callbacks into Lua are recorded as text, which `Events`
 * collects, so each expectation covers the messages since the previous collection.
 */
#include <gmock/gmock.h>

#include "components/collision/Collider2DQuick.h"
#include "tests/support/WidgetBridgeFixture.h"
#include "ui/controls/bar/UISlider.h"
#include "ui/controls/toggle/UIToggle.h"
#include "ui/core/image/UISprite.h"
#include "ui/text/UILabel.h"
#include "ui/widgets/button/MyUIButton.h"
#include "ui/widgets/button/MyUITab.h"

namespace {

using namespace LightQz;
using runtime::Color;
using runtime::Vec3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class ControlBridgesTest : public WidgetBridgeFixture {
protected:
    // With the default empty code this only collects what earlier C++ calls have caused.
    std::vector<std::string> Events(const std::string& code = "") {
        lua.Run(code);
        return lua.Flush();
    }
};

TEST_F(ControlBridgesTest, AToggleKeepsTheFirstIdOfEachBridge) {
    Bind<UIToggle>(1);
    Frames();
    lua.Run("T, E = UI.UIToggleBridge, UI.EventDelegateBridge");
    // The second registration, 7, is ignored while 5 is in place, so the change is reported once
    // with 5.
    EXPECT_THAT(Events("T.AddEventHandler(h, 1, 5); T.AddEventHandler(h, 1, 7); T.SetValue(h, 1, true)"),
                ElementsAre("LuaCallBackMgr.CallEventCallbackDic(1) int0=5"));
    // The value is already true, so setting it again is silent. `Set` with false as its last
    // argument then switches the toggle off without a report, which makes the next `SetIsChecked`
    // a real change.
    EXPECT_THAT(Events("T.SetValue(h, 1, true); T.Set(h, 1, false, false)"), IsEmpty());
    // The two bridges keep separate ids: removing the handler of the toggle bridge leaves 9
    // registered.
    EXPECT_THAT(Events("E.AddEventToChangeHandler(h, 1, 9); T.RemoveEventHandler(h, 1); T.SetIsChecked(h, 1, true)"),
                ElementsAre("LuaCallBackMgr.CallEventCallbackDic(1) int0=9"));
    EXPECT_THAT(Events("E.RemoveEventFromChangeHandler(h, 1); T.SetValue(h, 1, false)"), IsEmpty());
    EXPECT_THAT(lua.ErrorOf("E.AddEventToFinishedHandler(h, 1, 3)"), HasSubstr("UIPlayAnimation"));
}

TEST_F(ControlBridgesTest, ASliderReportsItsLastDragId) {
    auto* slider = Bind<UISlider>(1);
    Frames();
    lua.Run("P, S = UI.UIProgressBarBridge, UI.UISliderBridge");
    // Unlike the change handler of a toggle, a later drag id replaces the earlier one.
    lua.Run("P.RegistonDragFinished(h, 1, 10); P.RegistonDragFinished(h, 1, 11)");
    slider->CallonDragFinished();
    EXPECT_THAT(Events(), ElementsAre("LuaCallBackMgr.CallOnDragFinishedNotificationDic(1) int0=11"));
    // The id is not compared on removal: 99 was never registered, and 11 goes all the same.
    lua.Run("P.RemoveonDragFinished(h, 1, 99)");
    slider->CallonDragFinished();
    EXPECT_THAT(Events(), IsEmpty());
    EXPECT_THAT(Events("P.CallonDragFinished(-5, 1, 12)"),
                ElementsAre(HasSubstr("CallOnDragFinishedNotification(12)")));

    // Five steps put the stops at 0, 0.25, 0.5, 0.75 and 1, so 0.3 snaps to 0.25.
    EXPECT_THAT(Events("P.AddEventHandler(h, 1, 4); P.SetNumberOfSteps(h, 1, 5); S.SetSliderValue(h, 1, 0.3)"),
                ElementsAre("LuaCallBackMgr.CallEventCallbackDic(1) int0=4"));
    EXPECT_EQ(lua.Eval<float>("S.GetSliderValue(h, 1)"), 0.25f);
    // Inversion follows the fill direction: this setter leaves the reading at false, while
    // direction 1 below turns it to true.
    lua.Run("S.SetInverted(h, 1, true)");
    EXPECT_FALSE(lua.Eval<bool>("S.GetInverted(h, 1)"));
    lua.Run("P.SetFillDirection(h, 1, 1)");
    EXPECT_TRUE(lua.Eval<bool>("S.GetInverted(h, 1)"));
}

TEST_F(ControlBridgesTest, TheStyledButtonFollowsItsState) {
    auto* button = Add<BoxCollider2DQuick>(instance)->GetNode().Add<ZUroz::MyUIButton>();
    Bind(1, *button);
    button->text = Add<UILabel>(instance, {10.6f, -4.2f, 3});
    button->text->SeteffectColor({0, 0, 1, 1});
    button->bgSprite = Add<UISprite>(instance);
    button->extraSprite = Add<UISprite>(instance);
    button->isHideBg = true;
    button->bgPressedOffsetY = -3;
    lua.Run(R"(
        B = UI.MyUIButtonBridge
        B.UpdateDefaultTextColor(h, 1, {0, 1, 0, 1})
        B.SetHoverChange(h, 1, true)
        B.SetPressBgChange(h, 1, true)
        B.SetTextHover(h, 1, {1, 0, 0, 1})
        B.SetTextHoverOffsetX(h, 1, 2)
        B.SetTextHoverOffsetY(h, 1, 2)
        B.SetState(h, 1, 1, true))");
    // The label rests at its start position without fractions, (10, -4), and the hover offset of 2
    // is added to both. Z becomes 0.
    EXPECT_EQ(button->text->Transform().LocalPosition(), (Vec3{12, -2, 0}));
    EXPECT_EQ(button->text->color(), (Color{1, 0, 0, 1}));
    EXPECT_FALSE(button->bgSprite->GetNode().Active());

    // The bridge of the base button must still reach the styled behaviour: the label goes back to
    // its resting place and default colour, and the background appears, moved by -3.
    lua.Run("UI.UIButtonColorBridge.SetState(h, 1, 2, true)");
    EXPECT_EQ(button->text->Transform().LocalPosition(), (Vec3{10, -4, 0}));
    EXPECT_EQ(button->text->color(), (Color{0, 1, 0, 1}));
    EXPECT_EQ(button->text->effectColor(), (Color{0, 0, 1, 1}));
    EXPECT_EQ(button->bgSprite->Transform().LocalPosition().y, -3);
    EXPECT_TRUE(button->bgSprite->GetNode().Active());
    EXPECT_FALSE(button->extraSprite->GetNode().Active());

    lua.Run("UI.UIButtonBridge.SetState(h, 1, 3, true)");
    EXPECT_TRUE(button->extraSprite->GetNode().Active());
    button->extraSprite = nullptr;
    EXPECT_NE(lua.ErrorOf("B.SetExtraSprite(h, 1, 'lock')"), "");
}

TEST_F(ControlBridgesTest, AButtonIsResizedWithItsColliderAndClickedOnlyWhileEnabled) {
    auto* button = Bind<UIButton>(1);
    auto* collider = button->GetNode().Add<BoxCollider2DQuick>();
    // Without a tween target the call leaves the collider at 1 by 1. With one, face and collider
    // are resized together.
    lua.Run("UI.UIButtonColorBridge.SetSize(h, 1, 120, 60)");
    EXPECT_EQ(collider->size, (runtime::Vec2{1, 1}));
    QuadWidget* face = AddQuad(instance);
    button->tweenTarget = &face->GetNode();
    lua.Run("UI.UIButtonColorBridge.SetSize(h, 1, 120, 60)");
    EXPECT_EQ(collider->size, (runtime::Vec2{120, 60}));
    EXPECT_EQ(face->height(), 60);

    int clicks = 0;
    EventDelegate::SetCallback(button->onClick, [&clicks](int32_t) { ++clicks; });
    // The second click comes after the button is disabled, so the count stays at 1.
    lua.Run("B = UI.UIButtonBridge; B.OnClick(h, 1); B.SetIsEnabled(h, 1, false); B.OnClick(h, 1)");
    EXPECT_EQ(clicks, 1);
}

TEST_F(ControlBridgesTest, ATabBarReportsThePositionOfTheSelectedButton) {
    auto* tab = Add<ZUroz::MyUITab>();
    tab->buttons = {Add<UIButton>()};
    // The id has to be registered before `ResetNoClick`, which sends the report.
    lua.Run("UI.UIEventListenerBridge.setButtonClickFun(8)");
    tab->ResetNoClick();
    EXPECT_THAT(Events(), ElementsAre(HasSubstr("CallFloat2DelegateDic(1) int0=8")));
}

}  // namespace
