#include "ui/controls/scroll/UIWrapContent.h"

#include "tests/support/Allocations.h"
#include "tests/ui/scroll/ScrollFixture.h"

using namespace LightQz;
using namespace runtime;

class UIWrapContentTest : public ScrollFixture {
protected:
    UIWrapContent* MakeWrappingList(eMovement movement) {
        MakeList(6, movement);
        auto* wrap = content->Add<UIWrapContent>();
        wrap->onInitializeItem = [this](Node*, int32_t index, int32_t real) { filled.emplace_back(index, real); };
        return wrap;
    }

    std::vector<std::pair<int, int>> filled;
};

TEST_F(UIWrapContentTest, ItemsMoveToTheOtherEndAndAreCulled) {
    MakeWrappingList(eMovement::eHorizontal);
    Frames();
    EXPECT_THAT(filled, testing::Contains(std::pair(5, -1)));
    filled.clear();
    for (int step = 0; step < 3; ++step) {
        view->MoveRelative({-90, 0, 0});
    }
    EXPECT_THAT(filled, testing::ElementsAre(std::pair(5, 5), std::pair(0, 6)));
    EXPECT_FALSE(view->restrictWithinPanel);
    EXPECT_FALSE(content->ChildAt(1)->Active());
    EXPECT_TRUE(content->ChildAt(4)->Active());
}

TEST_F(UIWrapContentTest, AnItemThatIsHeldByItsButtonStaysActive) {
    MakeWrappingList(eMovement::eVertical);
    for (Node* item : content->Children()) {
        AddTarget({}, 5, item)->Add<UIDragScrollView>();
    }
    Grab();
    for (int step = 0; step < 8; ++step) {
        DragBy({0, 50});
    }
    EXPECT_NEAR(Scrolled(), 400, 0.01);
    Release();
    EXPECT_FALSE(view->isDragging());
}

TEST_F(UIWrapContentTest, ScrollingAllocatesNothingWhileTheSameItemsAreInView) {
    MakeWrappingList(eMovement::eVertical);
    Frames();
    view->MoveRelative({0, 10, 0});
    const Allocations allocations;
    view->MoveRelative({0, 5, 0});
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(UIWrapContentTest, ALimitedListSpringsBackAtBothEnds) {
    MakeWrappingList(eMovement::eVertical)->minIndex = -19;
    for (const auto& [wheel, end] : {std::pair{-0.2f, 1700}, {0.2f, 0}}) {
        for (int frame = 0; frame < 150; ++frame) {
            view->Scroll(wheel);
            Frames();
        }
        Settle();
        EXPECT_NEAR(Scrolled(), end, 0.01);
    }
    EXPECT_THAT(filled, testing::Each(testing::Pair(testing::_, testing::AllOf(testing::Le(0), testing::Ge(-19)))));
}

TEST_F(UIWrapContentTest, AListThatIsSortedAgainStaysInViewOrReturnsToTheStart) {
    for (const int minIndex : {0, -99}) {
        UIWrapContent* wrap = MakeWrappingList(eMovement::eVertical);
        wrap->minIndex = minIndex;
        Frames();
        view->MoveRelative({0, 5050, 0});
        filled.clear();
        wrap->SortAlphabetically();
        Frames();
        for (int row = 50; row < 54; ++row) {
            EXPECT_THAT(filled, testing::Contains(testing::Pair(row % 6, -row)));
            EXPECT_TRUE(content->ChildAt(row % 6)->ActiveInTree());
        }

        wrap->SortAlphabetically();
        view->ResetPosition();
        Frames();
        EXPECT_NEAR(Scrolled(), 0, 0.01);
        view->MoveRelative({0, 250, 0});
        view->ResetPosition();
        EXPECT_NEAR(clip->clipOffset().y, -Scrolled(), 0.01) << "The window stays where it is on the screen.";
    }
}

TEST_F(UIWrapContentTest, AListThatIsSortedWhileItsWindowIsHiddenByItsScaleIsSeenLater) {
    UIWrapContent* wrap = MakeWrappingList(eMovement::eVertical);
    Frames();
    clip->Transform().SetLocalScale({});
    wrap->SortAlphabetically();
    Frames();
    clip->Transform().SetLocalScale({1, 1, 1});
    Frames();
    EXPECT_TRUE(content->ChildAt(0)->Active());
}

TEST_F(UIWrapContentTest, TheHandlerMayReplaceTheItemsOrCloseTheList) {
    UIWrapContent* wrap = MakeWrappingList(eMovement::eVertical);
    Frames();
    wrap->onInitializeItem = [&](Node*, int32_t, int32_t) {
        wrap->onInitializeItem = nullptr;
        Fill(2);
        wrap->SortAlphabetically();
    };
    view->MoveRelative({0, 450, 0});
    EXPECT_EQ(content->ChildCount(), 2);
    wrap->onInitializeItem = [&](Node*, int32_t, int32_t) { Destroy(&clip->GetNode()); };
    view->MoveRelative({0, 450, 0});
    EXPECT_FALSE(view);
    Frames();
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}
