#include "ui/widgets/scroll/MyUIScrollView.h"

#include "tests/ui/scroll/ScrollFixture.h"
#include "ui/controls/grid/UIGrid.h"
#include "ui/facade/scroll/UIToolUtil.h"
#include "ui/widgets/list/MyUIGridItem.h"
#include "ui/widgets/scroll/MyScrollViewControl.h"
#include "ui/widgets/scroll/MyUIDragScrollView.h"
#include "ui/widgets/scroll/MyWgtMath.h"

using namespace LightQz;
using namespace runtime;

using MyUIScrollViewTest = ScrollFixture;

TEST_F(MyUIScrollViewTest, TheContentIsAllWidgetsOrOnlyItemsAndMarkers) {
    MyUIScrollView* list = MakeList<MyUIScrollView>(9);
    EXPECT_NEAR(list->GetVerticalBoundPanelRatio(), 3, 1e-4);
    const auto height = [&] {
        list->InvalidateBounds();
        return list->bounds().Size().y;
    };
    list->PixelFix = false;
    EXPECT_EQ(height(), 0);
    content->ChildAt(2)->SetName("_rightTopSign");
    content->ChildAt(4)->SetName("_leftBomSign");
    EXPECT_NEAR(height(), 300, 0.01);
    content->ChildAt(6)->Add<MyUIGridItem>();
    AddQuad(content->ChildAt(6), {0, -900, 0});
    EXPECT_NEAR(height(), 500, 0.01);

    Transform* space = &clip->Transform();
    EXPECT_EQ(MyWgtMath::CalculateRelativeWidgetBoundsWithTimes(space, space, false, 1).Size().y, 0);
    EXPECT_NEAR(MyWgtMath::CalculateRelativeWidgetBoundsWithTimes(space, space, false, 2).Size().y, 900, 0.01);
    EXPECT_EQ(UIToolUtil::GetTransformBounds(*space, false).Size(), (Vec3{100, 100, 0}));
}

TEST_F(MyUIScrollViewTest, ADragPastTheEndAsksForTheNextSection) {
    MyUIScrollView* list = MakeList<MyUIScrollView>(5);
    auto* grid = content->Add<UIGrid>();
    grid->SetEnabled(false);
    grid->cellHeight = 100;
    std::vector<int32_t> asked;
    list->RegiestGetSection(
        grid, [&](int32_t id) { asked.push_back(id); }, luaBridge::CallbackId(7));
    for (const bool measured : {false, true}) {
        list->CalcCellSize = measured;
        asked.clear();
        for (const float offset : {-200.f, -201.f}) {
            clip->SetclipOffset({0, offset});
            list->CallonDragFinished();
        }
        EXPECT_THAT(asked, testing::ElementsAre(7));
    }
    WgtTools::AddChildStepLayer(content.Get());
    list->CallonDragFinished();
    EXPECT_TRUE(log.Contains("Grid下Item没有挂UIWidget组件！"));
    Fill(0);
    list->CallonDragFinished();
    Fill(2);
    list->RemoveGetSection();
    list->CallonDragFinished();
    EXPECT_EQ(asked.size(), 1u);
}

TEST_F(MyUIScrollViewTest, ShortContentSpringsToItsPivotAndOtherContentIntoTheView) {
    MyUIScrollView* list = MakeList<MyUIScrollView>(10);
    list->MoveRelative({0, 400, 0});
    list->SpringResetPosition();
    Settle();
    EXPECT_EQ(Scrolled(), 400);
    Fill(4);
    list->SpringResetPosition();
    Settle();
    EXPECT_NEAR(Scrolled(), 100, 0.01);
    Fill(2);
    list->SpringResetPosition();
    Settle();
    EXPECT_NEAR(Scrolled(), 0, 0.01);
}

TEST_F(MyUIScrollViewTest, AnItemThatIsHiddenInTheHandEndsTheDrag) {
    MakeList<MyUIScrollView>(10);
    Node* item = content->ChildAt(1);
    Destroy(item->Get<UIDragScrollView>());
    item->Add<MyUIDragScrollView>();
    Frames();
    Grab();
    item->SetActive(false);
    EXPECT_EQ(events, "started finished ");
    EXPECT_FALSE(view->isDragging());
}

TEST_F(MyUIScrollViewTest, ARowIsMovedToTheTop) {
    MakeList(1);
    auto* control = clip->GetNode().Add<MyScrollViewControl>();
    for (const auto [rows, row, shown, distance] : {std::array{20, 5, 8, 0}, {10, 5, 8, 80}, {20, 10, 5, 400}}) {
        const float before = Scrolled();
        control->F_SetRowTop(rows, row, 40, shown);
        EXPECT_EQ(Scrolled() - before, distance);
        EXPECT_EQ(clip->clipOffset().y, -Scrolled());
    }
}
