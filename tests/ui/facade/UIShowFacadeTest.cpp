#include <gmock/gmock.h>

#include "components/collision/Collider2DQuick.h"
#include "kernel/app/EventMgr.h"
#include "tests/support/UIFacadeFixture.h"
#include "ui/controls/drag/UIDragDropRoot.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/controls/tween/TweenAlpha.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/controls/tween/UIPlayTween.h"
#include "ui/core/WgtTools.h"
#include "ui/facade/UIPanelTweenExpand.h"
#include "ui/facade/UIUtilsFacade.h"
#include "ui/facade/layout/AutoFullScreen.h"
#include "ui/facade/layout/GuidePanels.h"
#include "ui/facade/layout/UIActiveBinderComponent.h"
#include "ui/input/UIEventListener.h"

namespace {

using LightQz::UIPanel;
using luaBridge::UIResFacade;
using luaBridge::UIShowFacade;
using luaBridge::UIUtilsFacade;
using luaBridge::ViewOptions;
using runtime::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;

class UIShowFacadeTest : public UIFacadeFixture {
protected:
    static constexpr int32_t kDefault = UIShowFacade::DefaultUI;

    UIShowFacadeTest() {
        AddTemplate("view", tree::Node("view", tree::Panel(2) + "," + tree::Binder(R"([1, "guide", "UIPanel"])"),
                                       tree::Node("guide", tree::Panel(5))));
        AddTemplate("bar", tree::Node("ui_comm_currency_bar", tree::Panel()));
        StartUI();
    }

    int32_t Open(const ViewOptions& options, const std::string& path = "view") {
        const int32_t findId = NewInstance(path);
        UIShowFacade::OpenView(100 + findId, findId, options);
        return findId;
    }
    static runtime::Node& NodeOf(int32_t findId) { return *UIResFacade::GetObjByFindId(findId); }
    static runtime::Node& Part(std::string_view path) {
        return *UIShowFacade::inst()->uirootComponent->GetNode().Child(path);
    }
    static int32_t Depth(int32_t findId) { return UIShowFacade::GetObjRootPanelDepth(findId); }
    static int32_t MaskDepth() { return Part("photohidelayer/reduceDWLayer").Get<UIPanel>()->depth(); }
    static float BandX(const std::string& path) { return Part("photohidelayer/" + path).Transform().LocalPosition().x; }
    static void Close(int32_t findId) { UIShowFacade::CloseView(findId, false, false); }
};

TEST_F(UIShowFacadeTest, ViewsAreStackedWithTheMaskBelowTheTopmost) {
    const int32_t plain = Open({.layerType = kDefault});
    EXPECT_EQ(Depth(plain), 3002);
    const int32_t lower = Open({.layerType = kDefault, .isShowMask = true, .maskAlpha = 0.25f});
    EXPECT_EQ(Part("photohidelayer/reduceDWLayer/mask").Get<LightQz::UIWidget>()->GetAlpha(), 0.25f);
    EXPECT_EQ(Depth(lower), 3007);
    EXPECT_EQ(MaskDepth(), 3006);
    EXPECT_TRUE(UIShowFacade::GetMaskChangeState());
    EXPECT_EQ(Part("headlayer").Transform().LocalPosition(), UIShowFacade::HIDE_POS);

    const int32_t upper = NewInstance("view");
    UIShowFacade::OpenView(1, upper, {.layerType = kDefault, .isShowMask = true}, {}, true);
    EXPECT_EQ(Depth(upper), 3062);
    EXPECT_EQ(MaskDepth(), 3061);
    EXPECT_FALSE(UIShowFacade::GetMaskChangeState());
    EXPECT_EQ(UIShowFacade::GetLayerMaxDepth(kDefault), 3066);

    // A view that is hidden and then closed, or closed twice, is counted down once.
    UIShowFacade::HideView(upper);
    Close(upper);
    Close(upper);
    EXPECT_EQ(MaskDepth(), 3006);
    const int32_t bottom = Open({.layerType = kDefault, .isShowMask = true, .noTweenDirIndex = 2});
    EXPECT_EQ(MaskDepth(), -1);
    Close(bottom);
    Close(lower);
    EXPECT_FALSE(Part("photohidelayer/reduceDWLayer/mask").Active());
    EXPECT_EQ(Part("headlayer").Transform().LocalPosition(), Vec3{});
}

TEST_F(UIShowFacadeTest, ClosingAMaskedViewLeavesTheMaskAsTheOthersWantIt) {
    const auto alpha = [] { return Part("photohidelayer/reduceDWLayer/mask").Get<LightQz::UIWidget>()->GetAlpha(); };
    const int32_t lower = Open({.layerType = kDefault, .isShowMask = true, .maskAlpha = 0.25f, .noTweenDirIndex = 2});
    const int32_t upper = Open({.layerType = kDefault, .isShowMask = true, .maskAlpha = 0.75f, .noTweenDirIndex = 3});
    EXPECT_EQ(alpha(), 0.75f);
    Close(upper);
    EXPECT_EQ(alpha(), 0.25f);
    EXPECT_EQ(MaskDepth(), -1);
    Close(lower);
    EXPECT_EQ(MaskDepth(), 0);
}

TEST_F(UIShowFacadeTest, AViewThatIsOpenedAgainNeedsOneClose) {
    ViewOptions options{.layerType = UIShowFacade::MainUI, .isShowMask = true, .isCloseCamera = true};
    const int32_t view = Open(options);
    UIShowFacade::OpenView(1, view, options);
    Close(view);
    EXPECT_FALSE(UIShowFacade::GetCurMaskState());
    EXPECT_THAT(lua.TakeCalls(), ElementsAre("CharacterMgr.RoleReShow()"));

    UIShowFacade::OpenView(1, view, options);
    options.isShowMask = false;
    UIShowFacade::OpenView(1, view, options);
    EXPECT_FALSE(UIShowFacade::GetCurMaskState());
    EXPECT_THAT(lua.TakeCalls(), ElementsAre("CharacterMgr.RoleReShow()"));
    Close(view);
    EXPECT_THAT(lua.TakeCalls(), IsEmpty());
}

TEST_F(UIShowFacadeTest, AViewThatIsShownOrOpenedAgainIsStackedWithTheOthers) {
    const int32_t a = Open({.layerType = kDefault}), b = Open({.layerType = kDefault});
    UIShowFacade::HideView(a);
    const int32_t c = Open({.layerType = kDefault});
    UIShowFacade::ReShowView(a);
    const auto depths = [&] { return std::vector{Depth(a), Depth(b), Depth(c)}; };
    EXPECT_THAT(depths(), ElementsAre(3002, 3006, 3010));
    UIShowFacade::OpenView(1, a, {.layerType = kDefault});
    EXPECT_THAT(depths(), ElementsAre(3010, 3002, 3006));
}

TEST_F(UIShowFacadeTest, AnOpenPopupListDoesNotRaiseTheViewsThatOpenLater) {
    using LightQz::UIPopupList;
    const int32_t lower = Open({.layerType = kDefault});
    auto* list = LightQz::WgtTools::AddChildStepLayer(&NodeOf(lower))->Add<UIPanel>();
    list->Setdepth(UIPopupList::kPanelDepth);
    const int32_t upper = Open({.layerType = kDefault});
    EXPECT_EQ(Depth(upper), 3006);
    UIShowFacade::ChangeDepthValue(lower, 0, 10);
    EXPECT_EQ(list->depth(), UIPopupList::kPanelDepth);
}

TEST_F(UIShowFacadeTest, AGuideDoesNotRaiseTheViewsThatOpenLater) {
    const int32_t guide = Open({.layerType = kDefault}), neighbour = Open({.layerType = kDefault});
    const int32_t alert = Open({.layerType = UIShowFacade::Alert});
    const auto depthOfNext = [this] {
        int32_t depth = 0;
        for (int i = 0; i < 20; ++i) {
            const int32_t next = Open({.layerType = kDefault});
            depth = Depth(next);
            Close(next);
        }
        return depth;
    };
    EXPECT_EQ(depthOfNext(), 3010);
    for (const int32_t target : {alert, neighbour}) {
        luaBridge::GuidePanels::SetGuidePanelParent(NodeOf(guide), *NodeOf(target).Child("guide"), false);
        EXPECT_LT(depthOfNext(), 3080);
        EXPECT_EQ(Depth(guide), NodeOf(target).Child("guide")->Get<UIPanel>()->depth() + 50);
    }
    luaBridge::GuidePanels::SetFunctionGuidePanelParent(NodeOf(guide), true);
    EXPECT_EQ(depthOfNext(), 3010);
    EXPECT_EQ(Depth(guide), 10900);
    UIShowFacade::SetParentToLayer(guide, 0, kDefault);
    EXPECT_EQ(depthOfNext(), 3008);
    EXPECT_EQ(Depth(guide), 3002);
}

TEST_F(UIShowFacadeTest, AGuideThatHasReturnedToItsLayerNoLongerVanishesWithItsTarget) {
    const ViewOptions options{.layerType = kDefault, .isSetActiveClose = false};
    const int32_t guide = Open(options), target = Open(options);
    luaBridge::GuidePanels::SetGuidePanelParent(NodeOf(guide), NodeOf(target), false);
    Frames(2);
    UIShowFacade::OpenView(1, guide, options);
    Frames(2);
    Close(target);
    Frames(2);
    EXPECT_EQ(NodeOf(guide).Get<UIPanel>()->finalAlpha, 1);
}

TEST_F(UIShowFacadeTest, WhatIsPlacedInAHiddenLayerIsThereWhenItIsShown) {
    const int32_t window = Open({.layerType = kDefault}), other = Open({.layerType = kDefault});
    runtime::Node &part = *NodeOf(window).Child("guide"), &tied = *NodeOf(other).Child("guide");
    tied.Transform().SetLocalPosition({40, 50, 0});
    luaBridge::UIActiveBinderComponent::BindAndChangeParent(tied, NodeOf(window), false);
    Frames();
    const auto setVisible = [](bool visible) {
        for (const int32_t layer : {UIShowFacade::PhotoHide, kDefault}) {  // The second lies in the first.
            UIShowFacade::inst()->SetLayerVisible(layer, visible, true, false);
        }
    };
    setVisible(false);
    part.Transform().SetLocalPosition({-123, 77, 0});
    UIShowFacade::SetParentTran(window, 1, kDefault, "Left", false, false, 0);
    const int32_t bubble = Open({.layerType = kDefault, .posX = 0.5f, .posY = 0.25f, .isLocalPos = false});
    NodeOf(bubble).Add<luaBridge::AutoBoxCollider>();
    NodeOf(other).SetActive(false);
    NodeOf(other).SetActive(true);
    const auto* background = NodeOf(bubble).Child("guide")->Add<luaBridge::AutoFullScreenBG>();
    Wait(1);
    setVisible(true);
    Frames();
    EXPECT_EQ(LightQz::WgtTools::Round(part.Transform().LocalPosition()), (Vec3{-123, 77, 0}));
    EXPECT_EQ(LightQz::WgtTools::Round(tied.Transform().LocalPosition()), (Vec3{40, 50, 0}));
    EXPECT_EQ(NodeOf(bubble).Transform().LocalPosition(), (Vec3{180, 90, 0}));
    EXPECT_EQ(background->Transform().LocalPosition(), (Vec3{-180, -90, 0}));
    EXPECT_NEAR(NodeOf(bubble).Get<LightQz::BoxCollider2DQuick>()->offset.x, -180, 0.01f);
}

TEST_F(UIShowFacadeTest, CurrencyBarAndChildDepths) {
    const int32_t bar = Open({.layerType = kDefault}, "bar");
    EXPECT_EQ(UIShowFacade::GetLayerMaxDepth(kDefault), 3000);
    const int32_t view = Open({.layerType = kDefault});
    EXPECT_EQ(Depth(bar), 3002);
    EXPECT_EQ(UIShowFacade::GetLayerMaxDepth(kDefault), 3006);

    const int32_t child = NewInstance("view");
    UIShowFacade::SetChildDepth(view, child);
    EXPECT_EQ(Depth(child), 3006);
    UIShowFacade::ChangeDepthValue(view, 1, 10);
    EXPECT_EQ(NodeOf(view).Child("guide")->Get<UIPanel>()->depth(), 3065);
    EXPECT_EQ(UIShowFacade::GetLayerMaxDepth(kDefault), 3010);
    EXPECT_EQ(UIShowFacade::GetLayerMaxDepth(UIShowFacade::DragDrop), 0);
    EXPECT_THROW(UIShowFacade::OpenView(1, child, {.layerType = UIShowFacade::DragDrop}), runtime::ArgumentError);
}

TEST_F(UIShowFacadeTest, AChildThatIsStackedAgainStaysDirectlyAboveItsView) {
    const int32_t view = Open({.layerType = kDefault}), first = NewInstance("view"), second = NewInstance("view");
    for (int i = 0; i < 100; ++i) {
        for (const int32_t child : {first, second}) {
            NodeOf(child).SetParent(&NodeOf(view), runtime::Keep::Local);
            UIShowFacade::SetChildDepth(view, child);
        }
    }
    EXPECT_THAT((std::vector{Depth(view), Depth(first), Depth(second)}), ElementsAre(3002, 3006, 3010));

    // A child also follows from one view to another, and a view that is open above the other stays there.
    const int32_t upper = Open({.layerType = kDefault}), alert = Open({.layerType = UIShowFacade::Alert});
    for (const int32_t child : {first, alert}) {
        UIShowFacade::SetChildDepth(upper, child);
    }
    EXPECT_THAT((std::vector{Depth(upper), Depth(first), Depth(alert)}), ElementsAre(3014, 3018, 8002));
    UIShowFacade::SetChildDepth(view, first);
    EXPECT_EQ(Depth(first), 3014);

    // A script may give it a depth of its own again.
    NodeOf(first).Get<LightQz::UIPanel>()->Setdepth(1);
    UIShowFacade::SetChildDepth(view, first);
    EXPECT_GT(Depth(first), Depth(view));

    UIShowFacade::inst()->DestoryComp(upper);
    UIShowFacade::OpenView(1, upper, {.layerType = kDefault});
    UIShowFacade::SetChildDepth(upper, second);
    EXPECT_EQ(Depth(second), Depth(upper) + 4);
}

TEST_F(UIShowFacadeTest, AChildThatTwoViewsShareIsAboveTheInnerPanelsOfBoth) {
    const int32_t small = NewInstance("view"), large = NewInstance("view"), child = NewInstance("view");
    NodeOf(large).Child("guide")->Get<UIPanel>()->Setdepth(30);
    for (const int32_t view : {small, large, small, large}) {
        UIShowFacade::OpenView(1, view, {.layerType = kDefault});
        NodeOf(child).SetParent(&NodeOf(view), runtime::Keep::Local);
        for (int i = 0; i < 3; ++i) {
            UIShowFacade::SetChildDepth(view, child);
            EXPECT_EQ(Depth(child), NodeOf(view).Child("guide")->Get<UIPanel>()->depth() + 1);
            NodeOf(child).Child("guide")->Get<UIPanel>()->Setdepth(Depth(child) + 1);  // A script may do so.
        }
        Close(view);
    }
}

TEST_F(UIShowFacadeTest, AViewHasItsOwnDragRootOnlyWhileItIsActive) {
    using LightQz::UIDragDropRoot;
    runtime::Node& view = NodeOf(Open({.layerType = kDefault}));
    view.Add<UIDragDropRoot>();
    EXPECT_EQ(UIDragDropRoot::root, &view.Transform());
    view.SetActive(false);
    EXPECT_EQ(UIDragDropRoot::root, &UIShowFacade::inst()->GetLayer(UIShowFacade::DragDrop)->Transform());
}

TEST_F(UIShowFacadeTest, ViewIsPlacedAndShownInTheNextFrame) {
    const int32_t view = Open({.layerType = UIShowFacade::MainUI, .posX = 30, .posY = 40, .aniDir = "Expbar"});
    EXPECT_EQ(NodeOf(view).Get<UIPanel>()->GetAlpha(), 0);
    Frames();
    EXPECT_EQ(NodeOf(view).Get<UIPanel>()->GetAlpha(), 1);
    EXPECT_EQ(NodeOf(view).Parent()->Name(), "expbarTran");
    EXPECT_EQ(NodeOf(view).Transform().LocalPosition(), (Vec3{30, 40, 0}));

    // Neither pending step shows a view that was hidden or closed meanwhile.
    const int32_t hidden = Open({.layerType = kDefault}), dialog = Open({.layerType = kDefault, .isShowMask = true});
    UIShowFacade::HideView(hidden);
    UIShowFacade::HideView(dialog);
    UIShowFacade::HideView(view);
    UIShowFacade::ReShowView(view);
    Close(view);
    Wait(1);
    EXPECT_FALSE(NodeOf(hidden).Active() || NodeOf(dialog).Active());
    EXPECT_FALSE(NodeOf(view).Active());
}

TEST_F(UIShowFacadeTest, ViewOutOfSightIsDeactivatedAfterThreeMinutes) {
    const ViewOptions options{.layerType = kDefault, .isSetActiveClose = false};
    const int32_t closed = Open(options);
    const int32_t reopened = Open(options);
    const int32_t changed = Open(options);
    Close(closed);
    Close(reopened);
    Close(changed);
    UIShowFacade::OpenView(1, reopened, options);
    UIShowFacade::OpenView(1, changed, {.layerType = kDefault});
    Wait(179);
    EXPECT_EQ(NodeOf(closed).Transform().LocalPosition().x, 10000);
    EXPECT_TRUE(NodeOf(closed).Active());
    Wait(2);
    EXPECT_FALSE(NodeOf(closed).Active());
    EXPECT_TRUE(NodeOf(reopened).Active());
    EXPECT_EQ(NodeOf(reopened).Transform().LocalPosition().x, 0);
    EXPECT_TRUE(NodeOf(changed).Active());
    EXPECT_EQ(NodeOf(changed).Transform().LocalPosition().x, 0);
}

TEST_F(UIShowFacadeTest, RolesAreShownAgainWhenTheLastCoveringViewCloses) {
    const ViewOptions options{.layerType = UIShowFacade::MainUI, .isShowMask = true, .isCloseCamera = true};
    const int32_t first = Open(options);
    const int32_t second = Open(options);
    Close(first);
    EXPECT_THAT(lua.TakeCalls(), IsEmpty());
    Close(second);
    EXPECT_THAT(lua.TakeCalls(), ElementsAre("CharacterMgr.RoleReShow()"));

    UIShowFacade::inst()->DestoryComp(Open(options));
    EXPECT_THAT(lua.TakeCalls(), ElementsAre("CharacterMgr.RoleReShow()"));
    Open(options);
    UIShowFacade::inst()->ClearAllData();
    EXPECT_THAT(lua.TakeCalls(), IsEmpty());
}

TEST_F(UIShowFacadeTest, HandlersOfTheAnimationSeeTheMaskOnAndTheWorldStillAsItWas) {
    std::string seen;
    const runtime::ScopedAssign<decltype(UIShowFacade::onWorldCovered)> covered(
        UIShowFacade::onWorldCovered, [&](bool isCovered) { seen += isCovered ? "covered " : "uncovered "; });
    ZUroz::EventMgr events;
    const runtime::ScopedAssign<ZUroz::EventMgr*> installed(ZUroz::EventMgr::Inst, &events);
    events.AddEventHandler(ZUroz::eGlobalEvent::UITweenStateChanged, [&](const runtime::Value&) {
        seen += Part("photohidelayer/reduceDWLayer/mask").Active() ? "masked " : "bare ";
    });
    const int32_t view =
        Open({.layerType = UIShowFacade::MainUI, .isShowMask = true, .isCloseCamera = true, .isDefaultUITween = true});
    Wait(0.5);
    Close(view);
    EXPECT_EQ(seen, "masked covered masked uncovered ");
}

TEST_F(UIShowFacadeTest, AViewThatIsClosedDuringItsOpeningStaysClosed) {
    ZUroz::EventMgr events;
    const runtime::ScopedAssign<ZUroz::EventMgr*> installed(ZUroz::EventMgr::Inst, &events);
    const int32_t view = NewInstance("view");
    events.AddEventHandler(ZUroz::eGlobalEvent::UITweenStateChanged, [view](const runtime::Value& isOut) {
        if (isOut == runtime::Value(true)) {
            Close(view);
        }
    });
    UIShowFacade::OpenView(1, view, {.layerType = kDefault, .isDefaultUITween = true});
    Wait(0.5);
    EXPECT_FALSE(NodeOf(view).Active());
}

TEST_F(UIShowFacadeTest, BandsSlideOutWhileAViewHoldsThem) {
    luaBridge::UIPanelTweenExpand& bands = UIShowFacade::PanelTween();
    bands.PlaySingleDirectionAnim(2, true);
    bands.SetDirVisible(3, false);
    EXPECT_THAT(bands.GetAllHideUIDirection(), ElementsAre(2));
    const int32_t view = Open({.layerType = kDefault, .isDefaultUITween = true, .noTweenDirIndex = 9});
    EXPECT_TRUE(bands.IsAllDefaultUIHide());
    EXPECT_TRUE(bands.IsPlayingTween());
    Wait(0.5);
    EXPECT_FALSE(bands.IsPlayingTween());
    EXPECT_FALSE(UIShowFacade::inst()->CanOpAnchors());
    EXPECT_EQ(BandX("defaultlayer/leftTran"), 500);
    EXPECT_EQ(BandX("mainlayer/leftTran"), 0);

    Close(view);
    Frames(2);
    bands.PlayAnim(true, -1);  // Reversing them halfway must not leave them playing for ever.
    bands.PlayAnim(false, -1);
    Wait(0.5);
    EXPECT_TRUE(UIShowFacade::inst()->CanOpAnchors());
    EXPECT_EQ(BandX("defaultlayer/leftTran"), 0);
    EXPECT_EQ(BandX("defaultlayer/rightTran"), 500);
    EXPECT_THROW(bands.PlaySingleDirectionAnim(16, true), runtime::IndexError);
}

TEST_F(UIShowFacadeTest, BandsFollowTheViewsThatCloseWhileTheirLayerIsHidden) {
    luaBridge::UIPanelTweenExpand& bands = UIShowFacade::PanelTween();
    for (const bool out : {true, false, true}) {
        UIShowFacade::inst()->SetLayerVisible(UIShowFacade::PhotoHide, false, false, false);
        bands.PlayAnim(out, -1);
        Wait(0.5);
        UIShowFacade::inst()->SetLayerVisible(UIShowFacade::PhotoHide, true, false, false);
        Wait(0.5);
        EXPECT_EQ(BandX("defaultlayer/leftTran"), out ? 500 : 0);
        EXPECT_FALSE(bands.IsPlayingTween());
    }
}

TEST_F(UIShowFacadeTest, EachViewHasItsOwnPendingClose) {
    const ViewOptions options{.layerType = kDefault, .isSelfTween = true, .isDefaultUITween = true};
    const int32_t reopened = Open(options);
    const int32_t closed = Open(options);
    const int32_t hidden = Open(options);
    Wait(0.5);
    Close(reopened);
    Close(closed);
    UIShowFacade::HideView(hidden);
    Frames(3);
    EXPECT_TRUE(NodeOf(closed).Active());
    EXPECT_LT(NodeOf(closed).Transform().LocalPosition().y, 0);
    UIShowFacade::OpenView(0, reopened, options);
    Wait(0.5);
    EXPECT_THAT(lua.TakeCalls(), ElementsAre("UIShowMgr.CallControlDestroyById(" + std::to_string(100 + closed) + ")"));
    EXPECT_FALSE(NodeOf(closed).Active());
    EXPECT_FALSE(NodeOf(hidden).Active());
    EXPECT_TRUE(NodeOf(reopened).Active());
    EXPECT_EQ(NodeOf(reopened).Transform().LocalPosition().y, 0);
}

TEST_F(UIShowFacadeTest, OpeningEndsTheEarlierClosesOfTheSameUid) {
    const ViewOptions fading{.layerType = kDefault, .isSelfTween = true, .isDefaultUITween = true};
    const int32_t reopened = NewInstance("view"), replaced = NewInstance("view"), successor = NewInstance("view");
    UIShowFacade::OpenView(1, reopened, fading);
    UIShowFacade::OpenView(2, replaced, fading);
    Wait(0.5);
    Close(reopened);
    Close(replaced);
    UIShowFacade::OpenView(1, reopened, {.layerType = kDefault});
    UIShowFacade::OpenView(2, successor, {.layerType = kDefault});
    EXPECT_FALSE(NodeOf(replaced).Active());
    Wait(0.5);
    EXPECT_TRUE(NodeOf(reopened).Active() && NodeOf(successor).Active());
    EXPECT_EQ(NodeOf(reopened).Transform().LocalPosition().y, 0);
    EXPECT_EQ(NodeOf(reopened).Get<LightQz::UIPanel>()->GetAlpha(), 1);
    EXPECT_THAT(lua.TakeCalls(), IsEmpty());
}

TEST_F(UIShowFacadeTest, AnOpenViewThatIsOpenedAgainWithoutTheSlideLetsTheBandsReturn) {
    const int32_t view = Open({.layerType = kDefault, .isDefaultUITween = true});
    Wait(0.5);
    UIShowFacade::OpenView(0, view, {.layerType = kDefault});
    Wait(0.5);
    EXPECT_EQ(BandX("defaultlayer/leftTran"), 0);
    EXPECT_TRUE(NodeOf(view).Active());
}

TEST_F(UIShowFacadeTest, AGuideThatWasDestroyedTogetherWithAnotherViewOpensAgain) {
    const int32_t window = Open({.layerType = kDefault}), guide = Open({.layerType = kDefault});
    NodeOf(guide).SetParent(&NodeOf(window), runtime::Keep::World);
    UIResFacade::DestroyObject(window);
    UIShowFacade::OpenView(100 + guide, guide, {.layerType = kDefault});
    Frames(2);
    EXPECT_EQ(NodeOf(guide).Parent(), &Part("photohidelayer/defaultlayer"));
    EXPECT_EQ(NodeOf(guide).Get<UIPanel>()->GetAlpha(), 1);
    Close(guide);
    EXPECT_FALSE(NodeOf(guide).Active());
}

TEST_F(UIShowFacadeTest, AViewThatIsClosedAtOnceWhileItSlidesInStaysOutOfSight) {
    for (const double frameSeconds : {0.02, 0.05}) {  // It still fades in during the first two shorter frames.
        const int32_t view =
            Open({.layerType = kDefault, .isSelfTween = true, .isSetActiveClose = false, .isDefaultUITween = true});
        Frames(2, frameSeconds);
        UIShowFacade::CloseView(view, false, true);
        Wait(0.5);
        EXPECT_EQ(NodeOf(view).Transform().LocalPosition().x, 10000);
        EXPECT_EQ(NodeOf(view).Get<UIPanel>()->GetAlpha(), 0);
    }
}

TEST_F(UIShowFacadeTest, AViewThatIsClosedByMovingItAwayLeavesNothingOnTheScreen) {
    const ViewOptions options{.layerType = kDefault, .isSetActiveClose = false};
    const int32_t view = Open(options);
    auto* anchored = LightQz::WgtTools::AddChild_Wgt<LightQz::UIWidget>(&NodeOf(view));
    anchored->updateAnchors = LightQz::UIEnum::eAnchorUpdate::eOnUpdate;
    anchored->SetAnchorTransform(&NodeOf(view).Transform());
    const auto alphaAfter = [&](const auto& change) {
        change();
        Frames(3);
        return anchored->finalAlpha;
    };
    EXPECT_EQ(alphaAfter([] {}), 1);
    EXPECT_EQ(alphaAfter([&] { Close(view); }), 0);
    EXPECT_EQ(alphaAfter([&] { UIShowFacade::OpenView(1, view, options); }), 1);
    EXPECT_EQ(alphaAfter([&] { UIShowFacade::HideView(view); }), 0);
    UIShowFacade::ReShowView(view);
    Wait(0.5);
    EXPECT_EQ(anchored->finalAlpha, 1);
    Close(view);
    UIShowFacade::inst()->DestoryComp(view);
    Frames(3);
    EXPECT_FALSE(anchored->isVisible()) << "A view that is forgotten while it is closed stays out of sight.";
    EXPECT_EQ(alphaAfter([&] { UIShowFacade::OpenView(1, view, options); }), 1) << "It opens as before.";
}

TEST_F(UIShowFacadeTest, AScriptCanMoveAViewBackThatWasClosedByMovingItAway) {
    const int32_t view = Open({.layerType = kDefault, .isSetActiveClose = false});
    Frames(2);
    Close(view);
    Wait(1);
    NodeOf(view).Transform().SetLocalPosition({5, 6, 0});
    Wait(200);
    EXPECT_TRUE(NodeOf(view).Active());
    EXPECT_EQ(NodeOf(view).Get<UIPanel>()->GetAlpha(), 1);
    Close(view);
    EXPECT_TRUE(UIShowFacade::inst()->RemoveFakeCloseUI(view));
    EXPECT_FALSE(UIShowFacade::inst()->RemoveFakeCloseUI(view));
}

TEST_F(UIShowFacadeTest, TheTweensOfATemplateStayWithItsScript) {
    using LightQz::TweenAlpha, LightQz::TweenPosition, LightQz::UIPlayTween;
    const int32_t view = NewInstance("view");
    runtime::Node& node = NodeOf(view);
    auto* fade = node.Add<TweenAlpha>();
    auto* move = node.Add<TweenPosition>();
    auto* player = node.Add<UIPlayTween>();
    for (LightQz::UITweener* tween : std::initializer_list<LightQz::UITweener*>{fade, move}) {
        tween->duration = 3;
        tween->tweenGroup = 7;
        tween->SetEnabled(false);
    }
    player->tweenGroup = 7;
    for (int i = 0; i < 2; ++i) {
        UIShowFacade::OpenView(1, view, {.layerType = kDefault, .isSelfTween = true, .isDefaultUITween = true});
        Wait(0.5);
        EXPECT_EQ(node.Transform().LocalPosition(), Vec3{});
        Close(view);
        Wait(0.5);
        EXPECT_FALSE(node.Active());
    }
    EXPECT_EQ((std::array{fade->duration, move->duration}), (std::array{3.0f, 3.0f}));
    EXPECT_EQ((std::array{fade->tweenGroup, move->tweenGroup, player->tweenGroup}), (std::array{7, 7, 7}));
    EXPECT_EQ(node.GetAll<LightQz::UITweener>().size(), 4u) << "Each slide uses the same tweens.";
}

TEST_F(UIShowFacadeTest, AClickOnAWindowDoesNotSlideItInAgain) {
    const int32_t view = Open({.layerType = kDefault, .isSelfTween = true, .isDefaultUITween = true});
    Wait(0.5);
    NodeOf(view).Send("OnClick");
    EXPECT_EQ(NodeOf(view).Transform().LocalPosition(), Vec3{});
}

TEST_F(UIShowFacadeTest, AViewWithItsOwnAnimationIsSeenOnlyWhileItFadesOrIsOpen) {
    const ViewOptions options{.layerType = kDefault, .aniDir = "Left", .isSelfTween = true, .isDefaultUITween = true};
    const int32_t view = Open(options);
    const auto highestAlpha = [&](int frames) {
        float highest = 0;
        for (int i = 0; i < frames; ++i) {
            Frames();
            highest = std::max(highest, NodeOf(view).Active() ? NodeOf(view).Get<UIPanel>()->GetAlpha() : 0);
        }
        return highest;
    };
    EXPECT_LT(highestAlpha(3), 0.7f);
    EXPECT_EQ(highestAlpha(20), 1);
    UIShowFacade::HideView(view);
    Wait(0.5);
    Close(view);
    EXPECT_EQ(highestAlpha(20), 0) << "A hidden view does not slide out again.";
    UIShowFacade::OpenView(1, view, options);
    Close(view);
    EXPECT_EQ(highestAlpha(20), 0) << "Nor does one that was never shown.";
}

TEST_F(UIShowFacadeTest, AViewSlidesToItsPositionInTheWorld) {
    const int32_t view = Open({.layerType = kDefault,
                               .posX = 0.5f,
                               .posY = 0.25f,
                               .isLocalPos = false,
                               .isSelfTween = true,
                               .isDefaultUITween = true});
    Wait(0.5);
    EXPECT_EQ(NodeOf(view).Transform().LocalPosition(), (Vec3{180, 90, 0}));
}

TEST_F(UIShowFacadeTest, ABackgroundKeepsWhatAScriptHasChangedWhenItsViewIsShownAgain) {
    for (const bool slides : {false, true}) {
        const ViewOptions options{.layerType = kDefault, .isSelfTween = slides, .isDefaultUITween = slides};
        const int32_t view = NewInstance("view");
        runtime::Node& background = *NodeOf(view).Child("guide");
        background.Add<luaBridge::AutoFullScreenBG>();
        UIShowFacade::OpenView(1, view, options);
        auto* widget = background.Get<LightQz::UIWidget>();
        Wait(1);
        EXPECT_EQ(widget->width(), 1285);
        EXPECT_EQ(background.Transform().LocalPosition(), Vec3{});
        widget->SetDimensions(400, 300);
        UIShowFacade::CloseView(view, false, true);
        UIShowFacade::OpenView(1, view, options);
        Frames(2);
        background.Transform().SetLocalPosition({0, 300, 0});  // It drops in.
        Wait(slides ? 1 : 0.1);
        EXPECT_EQ(widget->width(), 400);
        EXPECT_EQ(background.Transform().LocalPosition().y, slides ? 0 : 300);
        runtime::Screen::SetResolution(1440, 720, false);
        Frames();
        EXPECT_EQ(widget->width(), 1445);
        runtime::Screen::SetResolution(1280, 720, false);
    }
}

TEST_F(UIShowFacadeTest, TheColliderOfAModalViewCoversTheScreenWhileTheViewIsInSight) {
    const ViewOptions sliding{
        .layerType = kDefault, .isSelfTween = true, .isSetActiveClose = false, .isDefaultUITween = true};
    for (const bool isUpdateAdjust : {false, true}) {
        const int32_t view = NewInstance("view");
        NodeOf(view).Add<luaBridge::AutoBoxCollider>()->isUpdateAdjust = isUpdateAdjust;
        const auto* collider = NodeOf(view).Get<LightQz::BoxCollider2DQuick>();
        for (const double frameSeconds : {0.6, 0.1}) {
            UIShowFacade::OpenView(1, view, sliding);
            Frames(10, frameSeconds);
            UIShowFacade::OpenView(1, view, sliding);  // It slides in again.
            Frames(10, frameSeconds);
            EXPECT_NEAR(collider->offset.y, 0, 0.01f) << frameSeconds;
            UIShowFacade::CloseView(view, false, true);
            Wait(1);
            EXPECT_NEAR(collider->offset.x, 0, 0.01f) << "It must be out of sight too.";
        }
    }
}

TEST_F(UIShowFacadeTest, EventLayerReportsOneTap) {
    runtime::Node& layer = Part("photohidelayer/alertlayer/eventLayer");
    EXPECT_FALSE(layer.Active());
    runtime::Screen::SetResolution(2340, 1080, false);
    UIShowFacade::OpenView(1, NewInstance("view"), {.layerType = UIShowFacade::Alert}, luaBridge::CallbackId(12));
    EXPECT_EQ(layer.Child("coliderWidget")->Get<LightQz::UIWidget>()->width(), 2340);
    auto* listener = layer.Get<LightQz::UIEventListener>();
    listener->CallOnPress(&layer, true);
    EXPECT_TRUE(layer.Active());
    listener->CallOnPress(&layer, false);
    listener->CallonClick(&layer);
    EXPECT_FALSE(layer.Active());
    EXPECT_THAT(lua.Flush(), ElementsAre("LuaCallBackMgr.CallEventCallbackDic(1) int0=12"));

    UIShowFacade::OpenView(1, NewInstance("view"), {.layerType = UIShowFacade::Alert}, luaBridge::CallbackId(13));
    UIShowFacade::inst()->ClearAllData();
    EXPECT_FALSE(layer.Active());
}

TEST_F(UIShowFacadeTest, AdaptationNodesAvoidTheNotch) {
    const auto edges = [] {
        UIShowFacade::PixelAdapt();
        UIShowFacade::inst()->MoveAnchors();
        return std::pair(std::round(BandX("leftAdaptNode")), std::round(BandX("rightAdaptNode")));
    };
    runtime::Screen::SetResolution(2340, 1080, false);
    ZUroz::Global::originalScreenSize = {2340, 1080};
    ZUroz::SafeAreaUtils::notchHeight = 90;
    EXPECT_EQ(edges(), std::pair(-720.0f, 780.0f));
    EXPECT_THAT(lua.TakeCalls(), ElementsAre("MainViewMgr.UpdateAnchors()"));
    runtime::Device::Current().orientation = runtime::ScreenOrientation::LandscapeRight;
    EXPECT_EQ(edges(), std::pair(-780.0f, 720.0f));

    for (const auto& [width, height, fitWidth] : {std::tuple(1920, 1080, false), std::tuple(1280, 1024, true)}) {
        runtime::Screen::SetResolution(width, height, false);
        UIShowFacade::PixelAdapt();
        EXPECT_EQ(UIShowFacade::inst()->uirootComponent->fitWidth, fitWidth);
    }
}

TEST_F(UIShowFacadeTest, LayoutKeepsThePanelInsideTheScreen) {
    runtime::Node& node = NodeOf(NewInstance("view"));
    node.Transform().SetLocalPosition({7, 8, 9});
    UIPanel* panel = node.Get<UIPanel>();
    panel->Setclipping(LightQz::UIEnum::eClipping::eSoftClip);
    panel->SetbaseClipRegion({10, 20, 200, 100});
    panel->SetclipOffset({5, 0});
    const Vec3 expected[] = {{10.5f, 2, 0},  {-15, -20, 0}, {-544, 8, 0},    {7, 288, 0},    {514, 8, 0}, {7, -328, 0},
                             {-544, 288, 0}, {514, 288, 0}, {-544, -328, 0}, {514, -328, 0}, {}};
    for (const int scale : {1, 2}) {
        runtime::Screen::SetResolution(1280 * scale, 720 * scale, false);
        UIShowFacade::PixelAdapt();
        for (int32_t type = 0; type < std::ssize(expected); ++type) {
            EXPECT_EQ(UIUtilsFacade::UIPanelLayout(node.Transform(), type, 10.5f, 2, true, false), expected[type])
                << type << " on a screen of scale " << scale;
        }
    }
}

}  // namespace
