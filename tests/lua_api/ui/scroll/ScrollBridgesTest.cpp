#include <gmock/gmock.h>

#include "tests/support/WidgetBridgeFixture.h"
#include "ui/controls/grid/UIGrid.h"
#include "ui/controls/scroll/SpringPanel.h"
#include "ui/controls/scroll/UIWrapContent.h"
#include "ui/facade/drag/CommonDragDropItem.h"
#include "ui/widgets/list/MyUIGrid.h"
#include "ui/widgets/scroll/MyUIScrollBar.h"
#include "ui/widgets/scroll/MyUIScrollView.h"

using namespace LightQz;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// A vertical list of five quads in a view of 300 by 200. The view has index 1, and the node of the items index 2.
class ScrollBridgesTest : public WidgetBridgeFixture {
protected:
    ScrollBridgesTest() {
        Bind(1, *view);
        Bind(2, *content);
        for (int i = 0; i < 5; ++i) {
            AddQuad(content, {0, 50 - 100 * static_cast<float>(i), 0});
        }
        lua.Run("V, M = UI.UIScrollViewBridge, UI.MyUIScrollViewBridge; V.SetMovement(h, 1, 1)");
        Frames();
    }

    UIPanel* clip = Add<UIPanel>(instance);
    MyUIScrollView* view = clip->GetNode().Add<MyUIScrollView>();
    runtime::Node* content = WgtTools::AddChildStepLayer(&clip->GetNode());
};

TEST_F(ScrollBridgesTest, DragEventsReportTheLastIdUntilTheyAreRemoved) {
    const auto raise = [this] {
        view->CallonDragStarted();
        view->CallonDragingMoving({1, 2}, {3, 4});
        view->CallonDragFinished();
        return lua.Flush();
    };
    lua.Run(R"(
        V.RegistonDragStarted(h, 1, 7); V.RegistonDragStarted(h, 1, 9)
        V.RegistonDragFinished(h, 1, 4); V.RegistonDragingMoving(h, 1, 5))");
    EXPECT_THAT(raise(), testing::UnorderedElementsAre(HasSubstr("CallOnDragStartNotificationDic(1) int0=9"),
                                                       HasSubstr("CallOnDragFinishedNotificationDic(1) int0=4"),
                                                       HasSubstr("CallOnDragingNotification")));
    lua.Run("V.RemoveonDragStarted(h, 1, 0); V.RemoveonDragFinished(h, 1, 0); V.RemoveonDragingMoving(h, 1, 0)");
    EXPECT_THAT(raise(), IsEmpty());

    lua.Run("V.RemoveonDragStarted(-5, 1, 0); V.CallonDragFinished(-5, 1, 4)");
    EXPECT_THAT(lua.TakeCalls(), ElementsAre(HasSubstr("CallOnDragFinishedNotification(4)")));
    EXPECT_NE(lua.ErrorOf("V.RemoveonDragFinished(-5, 1, 0)"), "");
}

TEST_F(ScrollBridgesTest, AScriptScrollsAndStopsTheView) {
    lua.Run("V.SetDragAmount(h, 1, 0, 1, false)");
    EXPECT_NEAR(clip->clipOffset().y, -300, 0.01);
    lua.Run("M.RemoveSpringPanel(h, 1); V.MoveRelative(h, 1, 0, 50, 0)");
    EXPECT_TRUE(lua.Eval<bool>("V.RestrictWithinBounds(h, 1, false, true, true)"));
    lua.Run("UI.UICenterOnSelectBridger.StopSpring(h, 9); UI.UICenterOnSelectBridger.StopSpring(h, 1)");
    Frames(3);
    EXPECT_NEAR(clip->clipOffset().y, -350, 0.01);
    lua.Run("M.RemoveSpringPanel(h, 1)");
    EXPECT_EQ(view->GetNode().Get<SpringPanel>(), nullptr);

    instance->SetActive(false);
    lua.Run("M.DoScroll(h, 1, 1); V.LateUpdate(h, 1)");
    EXPECT_NEAR(clip->clipOffset().y, -350, 0.01);
    lua.Run("M.DoScrollNoActivite(h, 1, 1)");
    EXPECT_GT(clip->clipOffset().y, -349);

    instance->SetActive(true);
    EXPECT_THAT(lua.ErrorOf("V.Press(h, 1, true); V.Drag(h, 1)"), HasSubstr("pointer event"));
    lua.Run("V.SetMovement(h, 1, 5)");
    EXPECT_FALSE(lua.Eval<bool>("V.canMoveHorizontally(h, 1) or V.canMoveVertically(h, 1)"));
}

TEST_F(ScrollBridgesTest, TheSectionEventNeedsATemplateGrid) {
    AddQuad(&Bind<UIGrid>(3)->GetNode());
    AddQuad(&Bind<MyUIGrid>(4)->GetNode());
    clip->SetclipOffset({0, -500});
    lua.Run("M.RegiestGetSection(h, 1, h, 3, 8)");
    view->CallonDragFinished();
    EXPECT_THAT(lua.Flush(), IsEmpty());
    lua.Run("M.RegiestGetSection(h, 1, h, 4, 8)");
    view->CallonDragFinished();
    EXPECT_THAT(lua.Flush(), ElementsAre(HasSubstr("CallOnDragStartNotificationDic(1) int0=8")));
}

TEST_F(ScrollBridgesTest, TheFixedThumbBarAnswersBothBarModules) {
    Bind<MyUIScrollBar>(3)->SetforegroundWidget(AddQuad());
    lua.Run("B = UI.MyUIScrollBarBridge; B.SetBarSize(h, 3, 0.5); B.DoForceUpdate(h, 3); B.SetValueForce(h, 3, 2)");
    EXPECT_FLOAT_EQ(lua.Eval<float>("UI.UIScrollBarBridge.GetBarSize(h, 3)"), 0.1f);
    EXPECT_EQ(lua.Eval<float>("UI.UIScrollBarBridge.GetScrollValue(h, 3)"), 2);
}

TEST_F(ScrollBridgesTest, AWrappingListReportsItsItemsWhileItIsRegistered) {
    Bind(3, *content->Add<UIWrapContent>());
    lua.Run("W = UI.UIWrapContentBridge; W.RegOnInitializeItem(h, 2, 6); W.SortAlphabetically(h, 3)");
    EXPECT_THAT(lua.Flush(), ElementsAre(testing::AllOf(HasSubstr("(5)"), HasSubstr("-4"))));
    lua.Run("W.UnRegOnInitializeItem(h, 2); W.SortAlphabetically(h, 3)");
    EXPECT_THAT(lua.Flush(), IsEmpty());
    EXPECT_THAT(lua.ErrorOf("W.RegOnInitializeItem(h, 0, 6)"), HasSubstr("has no UIWrapContent"));
}

TEST_F(ScrollBridgesTest, ADropReportsTheTargetOrTheFailure) {
    runtime::Node& target = Bind<QuadWidget>(3)->GetNode();
    lua.Run("D = UI.UIDragDropItemBridge; D.SetRestriction(h, 3, 1); D.SetInteractable(h, 3, 0)");
    EXPECT_TRUE(log.Contains("UIDragDropItemBridge.SetInteractable 找不到拖拽的CommonDragDropItem  fatherId："));
    lua.Run("D.AddComponent(h, 2, h, 9, 12, 30, -1); D.AddComponent(h, 3, h, 0, 13, 40, -1)");
    auto* item = content->Get<CommonDragDropItem>();
    const auto dropOn = [&](runtime::Node* surface) {
        item->OnDragCloneEndCallBack(item, surface);
        return lua.Flush();
    };
    EXPECT_THAT(dropOn(&target), ElementsAre(HasSubstr("CallVoidDelegateList(1) int0=40 int1=12")));
    EXPECT_THAT(dropOn(nullptr), IsEmpty());
    lua.Run("D.AddComponent(h, 2, h, 9, 12, 30, 41); D.SetPressAndHoldDelay(h, 2, 0.5)");
    EXPECT_THAT(dropOn(instance), ElementsAre(HasSubstr("int0=41 int1=12")));
    EXPECT_EQ(item->restriction, UIEnum::eRestriction::ePressAndHold);
}
