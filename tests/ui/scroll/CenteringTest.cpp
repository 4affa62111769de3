#include "tests/ui/scroll/ScrollFixture.h"
#include "ui/controls/grid/UITable.h"
#include "ui/controls/scroll/UICenterOnChild.h"
#include "ui/controls/scroll/UICenterOnClick.h"
#include "ui/controls/scroll/UIWrapContent.h"
#include "ui/facade/scroll/UICenterOnSelect.h"

using namespace LightQz;
using namespace runtime;

class CenteringTest : public ScrollFixture {
protected:
    UICenterOnChild* MakeCarousel() {
        MakeList(10, eMovement::eHorizontal);
        auto* centering = content->Add<UICenterOnChild>();
        Settle();
        return centering;
    }
};

TEST_F(CenteringTest, TheNearestChildIsCentredAndAFlingGoesFurther) {
    UICenterOnChild* centering = MakeCarousel();
    EXPECT_EQ(centering->centeredObject(), content->ChildAt(1));
    Grab({-1, 0});
    DragBy({-70, 0});
    Frames(20, 0.1);
    Release();
    Settle();
    EXPECT_NEAR(Scrolled(), 100, 0.01);

    Grab({-1, 0});
    DragBy({-40, 0});
    Release();
    Settle();
    const int index = centering->centeredObject()->SiblingIndex();
    EXPECT_GT(index, 2);
    EXPECT_NEAR(Scrolled(), 100 * (index - 1), 0.01);
}

TEST_F(CenteringTest, ASwipeTurnsOnePageAndOnlyAWrappingListGoesRound) {
    UICenterOnChild* centering = MakeCarousel();
    centering->nextPageThreshold = 45;
    const auto swipe = [&](float direction) {
        Grab({direction, 0});
        Release();
        Settle();
        return centering->centeredObject()->SiblingIndex();
    };
    EXPECT_EQ(swipe(-1), 2);
    EXPECT_EQ(swipe(1), 1);
    EXPECT_EQ(swipe(1), 0);
    EXPECT_EQ(swipe(1), 0);
    // The view leaves a page that is hidden, and passes over others.
    content->ChildAt(0)->SetActive(false);
    content->ChildAt(3)->SetActive(false);
    Settle();
    EXPECT_EQ(centering->centeredObject(), content->ChildAt(1));
    EXPECT_EQ(swipe(-1), 2);
    EXPECT_EQ(swipe(-1), 4);
    EXPECT_EQ(swipe(1), 2);
    EXPECT_EQ(swipe(1), 1);
    EXPECT_EQ(swipe(1), 1);
    content->ChildAt(0)->SetActive(true);
    content->ChildAt(3)->SetActive(true);
    centering->CenterOnTranform(&content->ChildAt(0)->Transform());
    Settle();
    content->Add<UIWrapContent>()->SetEnabled(false);
    EXPECT_EQ(swipe(1), 9);
}

TEST_F(CenteringTest, TheWheelDoesNotLeaveAPagerBetweenTwoPages) {
    UICenterOnChild* centering = MakeCarousel();
    centering->nextPageThreshold = 45;
    for (const int frames : {3, 60}) {  // on the way to the next page, and at rest
        Grab({-1, 0});
        Release();
        Frames(frames);
        view->Scroll(1);
        Settle();
        EXPECT_NEAR(std::remainder(Scrolled(), 100), 0, 0.01) << "after " << frames << " frames";
    }
}

TEST_F(CenteringTest, ATableTurnsItsPagesInTheOrderInWhichItShowsThem) {
    UICenterOnChild* centering = MakeCarousel();
    centering->nextPageThreshold = 45;
    content->Add<UITable>()->sorting = UIEnum::eSorting::eHorizontal;
    Node* third = content->ChildAt(2);
    third->SetSiblingIndex(9);
    Grab({-1, 0});
    Release();
    EXPECT_EQ(centering->centeredObject(), third);
}

TEST_F(CenteringTest, AListThatIsFilledLaterAlsoLeavesAHiddenPage) {
    MakeList(3, eMovement::eHorizontal);
    WgtTools::SetActiveChildren(content.Get(), false);
    const auto* centering = content->Add<UICenterOnChild>();
    Settle();
    WgtTools::SetActiveChildren(content.Get(), true);
    Settle();
    EXPECT_NEAR(Scrolled(), 0, 0.01);
    Node* first = centering->centeredObject();
    ASSERT_NE(first, nullptr);
    first->SetActive(false);
    Settle();
    EXPECT_NE(centering->centeredObject(), first);
    EXPECT_NE(centering->centeredObject(), nullptr);

    MakeList(7, eMovement::eHorizontal);
    WgtTools::SetActiveChildren(content.Get(), false);
    content->Add<UICenterOnChild>();
    Settle();
    content->ChildAt(6)->SetActive(true);
    Settle();
    EXPECT_NEAR(Scrolled(), 500, 0.01) << "The only page is out of view.";
}

TEST_F(CenteringTest, AnEndlessWheelAlwaysStopsAtARow) {
    MakeCarousel();
    content->Add<UIWrapContent>();
    Frames();
    for (int speed = 2; speed < 60; speed += 3) {
        Grab({-1, 0});
        DragBy({static_cast<float>(-speed), 0});
        Release();
        Settle();
        EXPECT_NEAR(std::remainder(Scrolled(), 100), 0, 0.01) << speed;
    }
    Grab({-1, 0});
    DragBy({-30, 0});
    UICamera::activeTouches().front()->pressed->SetActive(false);
    Settle();
    EXPECT_NEAR(std::remainder(Scrolled(), 100), 0, 0.01) << "The row under the finger was hidden.";
}

TEST_F(CenteringTest, NewContentLeavesTheLastChildCentredAndAShorterListCentresItsNewLastOne) {
    UICenterOnChild* centering = MakeCarousel();
    centering->CenterOnTranform(&content->ChildAt(9)->Transform());
    Settle();
    view->KeepContentInView();
    Settle();
    EXPECT_NEAR(Scrolled(), 800, 0.01);
    while (content->ChildCount() > 5) {
        Destroy(content->ChildAt(5));
    }
    view->KeepContentInView();
    Settle();
    EXPECT_EQ(centering->centeredObject(), content->ChildAt(4));
    EXPECT_NEAR(Scrolled(), 300, 0.01);
}

TEST_F(CenteringTest, AChildStaysCentredWhenThePanelChangesItsSize) {
    UICenterOnChild* centering = MakeCarousel();
    clip->SetbaseClipRegion({30, 0, 360, 300});
    Settle();
    EXPECT_NEAR(Scrolled(), -30, 0.01) << "a list that has not been scrolled";
    centering->CenterOnTranform(&content->ChildAt(4)->Transform());
    Settle();
    clip->SetbaseClipRegion({20, 0, 340, 300});
    Settle();
    EXPECT_EQ(centering->centeredObject(), content->ChildAt(4));
    EXPECT_NEAR(Scrolled(), 280, 0.01);
}

TEST_F(CenteringTest, PagesThatAreReplacedUnderAFingerAreCentredAgain) {
    MakeList(7, eMovement::eHorizontal);
    const auto* centering = content->Add<UICenterOnChild>();
    Settle();
    Grab({-1, 0});
    DragBy({-140, 0});
    Frames(20, 0.1);
    for (const int page : {0, 2, 3, 4, 5, 6, 1}) {  // The finger holds page 1.
        content->ChildAt(page)->SetActive(false);
    }
    WgtTools::SetActiveChildren(content.Get(), true);
    view->KeepContentInView();
    Release();
    Settle();
    EXPECT_EQ(centering->centeredObject(), content->ChildAt(2));
    EXPECT_NEAR(Scrolled(), 100, 0.01);
}

TEST_F(CenteringTest, PagesThatAreFilledAgainWhileTheyMoveArrive) {
    MakeCarousel()->nextPageThreshold = 45;
    Grab({-1, 0});
    Release();
    Frames(3);
    const auto fill = [this](bool isFilled) {
        for (const Node* page : content->Children()) {
            page->Get<UIWidget>()->SetEnabled(isFilled);
        }
    };
    fill(false);
    view->ResetPosition();
    fill(true);
    Settle();
    EXPECT_NEAR(Scrolled(), 100, 0.01);
}

TEST_F(CenteringTest, HidingThePreviousPageLeavesTheNextOneCentred) {
    UICenterOnChild* previous = MakeCarousel();
    auto* next = Add<UICenterOnChild>(&clip->GetNode());
    AddTarget({}, 0, &next->GetNode());
    Frames();
    previous->GetNode().SetActive(false);
    EXPECT_EQ(view->centerOnChild, next);
    next->GetNode().SetActive(false);
    EXPECT_EQ(view->centerOnChild, nullptr);
}

TEST_F(CenteringTest, NoActiveChildAndNoScrollViewAreReported) {
    UICenterOnChild* centering = MakeCarousel();
    Node* reported = content.Get();
    centering->onCenter = [&](Node* centered) { reported = centered; };
    WgtTools::SetActiveChildren(content.Get(), false);
    centering->Recenter();
    EXPECT_EQ(reported, nullptr);

    auto* alone = Add<UICenterOnChild>();
    Frames();
    EXPECT_FALSE(alone->Enabled());
    EXPECT_TRUE(log.Contains("UICenterOnChild requires"));
}

TEST_F(CenteringTest, AClickCentresTheItemWithOrWithoutACentringParent) {
    MakeList(10, eMovement::eHorizontal);
    content->ChildAt(2)->Add<UICenterOnClick>();
    content->ChildAt(3)->Add<UICenterOnClick>();
    Tap({100, 0});
    Settle();
    EXPECT_NEAR(Scrolled(), 100, 0.01);
    const auto* centering = content->Add<UICenterOnChild>();
    Tap({100, 0});
    Settle();
    EXPECT_EQ(centering->centeredObject(), content->ChildAt(3));
    EXPECT_NEAR(Scrolled(), 200, 0.01);
}

TEST_F(CenteringTest, ASelectedItemIsCentredAsFarAsTheContentAllows) {
    for (const eMovement movement : {eMovement::eVertical, eMovement::eHorizontal}) {
        MakeList(10, movement);
        for (const auto& [index, scrolled] : {std::pair{5, 400}, {9, 700}, {0, 0}}) {
            content->ChildAt(index)->Add<UICenterOnSelect>()->OnItemSelect();
            Settle();
            EXPECT_NEAR(Scrolled(), scrolled, 0.01);
            view->SetDragAmountAndUpdate(0.5f, 0.5f);
            content->ChildAt(index)->Add<UICenterOnClick>()->OnClick();
            Settle();
            EXPECT_NEAR(Scrolled(), scrolled, 0.01) << "by a click";
        }
        MakeList(2, movement);
        content->ChildAt(1)->Add<UICenterOnSelect>()->OnItemSelect();
        Settle();
        EXPECT_NEAR(Scrolled(), 0, 0.01) << "content that fits";
    }
}

TEST_F(CenteringTest, NewContentDoesNotStopTheWayToASelectedItem) {
    MakeList(10);
    content->ChildAt(5)->Add<UICenterOnSelect>()->OnItemSelect();
    Frames(2);
    view->KeepContentInView();
    Settle();
    EXPECT_NEAR(Scrolled(), 400, 0.01);

    content->ChildAt(9)->Add<UICenterOnSelect>()->OnItemSelect();
    Frames(2);
    while (content->ChildCount() > 7) {
        Destroy(content->ChildAt(7));
    }
    view->KeepContentInView();
    Settle();
    EXPECT_NEAR(Scrolled(), 400, 0.01);
}

TEST_F(CenteringTest, TheWayToASelectedItemEndsAtTheLastItemIfTheListGetsShorter) {
    MakeList(10);
    view->KeepContentInView();
    content->ChildAt(9)->Add<UICenterOnSelect>()->OnItemSelect();
    Frames(2, 0.005);
    while (content->ChildCount() > 7) {
        Destroy(content->ChildAt(7));
    }
    view->KeepContentInView();
    EXPECT_LT(Scrolled(), 200);
    Settle();
    EXPECT_NEAR(Scrolled(), 400, 0.01);
}

TEST_F(CenteringTest, AnItemThatIsSelectedWhileTheListSpringsBackIsCentred) {
    MakeList(10);
    Grab({0, -1});
    DragBy({0, -150});
    Release();
    Frames(20, 0.005);
    Tap();
    EXPECT_LT(Scrolled(), -10);
    content->ChildAt(5)->Add<UICenterOnSelect>()->OnItemSelect();
    Frames(2, 0.001);
    Settle();
    EXPECT_NEAR(Scrolled(), 400, 0.01);
}

TEST_F(CenteringTest, ASelectionWaitsForItsDelayAndCanBeStopped) {
    MakeList(10);
    auto* select = content->ChildAt(5)->Add<UICenterOnSelect>();
    select->delay = 0.45f;
    select->OnItemSelect();
    Frames(5, 0.1);
    EXPECT_EQ(Scrolled(), 0);
    Frames(2);
    const float stopped = Scrolled();
    EXPECT_GT(stopped, 0);
    UICenterOnSelect::StopSpring(view.Get());
    Settle();
    EXPECT_EQ(Scrolled(), stopped);
}
