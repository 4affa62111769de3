/*
 * Tests grids and tables that build their items from a template which is loaded over several
 * frames. A list needs both a path and a count, in either order, and reports to Lua once its items
 * are there. The tests then follow the items: how they are pooled and reused, laid out, slid into
 * place, scrolled and released. Lists are bound in order, so a second list in a test has index 2.
 */
#include <gmock/gmock.h>

#include "tests/support/ListFixture.h"
#include "ui/controls/scroll/UICenterOnChild.h"
#include "ui/widgets/list/MyUIGridEx.h"
#include "ui/widgets/list/MyUIGridItem.h"
#include "ui/widgets/list/MyUITable.h"

namespace {

using namespace LightQz;
using luaBridge::UIResFacade;
using runtime::Vec3;
using testing::ElementsAre;
using testing::HasSubstr;

/// Lua keeps the last report of a grid in `ids` and `last`, counts them in `reports`, and then calls `onReport` once.
class TemplateListTest : public ListFixture {
protected:
    TemplateListTest() {
        Open();
        // The list passed in counts from 0 and `ids` from 1, so `ids[1]` is the first item.
        // `onReport` is cleared before the call, because the action may cause another report.
        lua.Run(R"(
            Grid, Table, reports = UI.MyUIGridExBridge, UI.MyUITableBridge, 0
            function LuaCallBackMgr.CallListLoadComplete(_, list, index)
                ids, last, reports = {}, index, reports + 1
                for i = 1, list.Count do ids[i] = list[i - 1] end
                local action = onReport
                onReport = nil
                if action then action() end
            end)");
    }

    /// Runs the code and then frames until the grid has reported. Returns the find ids.
    std::vector<int32_t> Report(const std::string& code) {
        lua.Run("reports = 0; " + code);
        // The report may come frames after the call. Later reports overwrite `ids`, so the result
        // must be read as soon as the first arrives.
        FramesUntil([this] { return lua.Eval<bool>("reports > 0"); });
        return lua.Eval<std::vector<int32_t>>("ids");
    }
    static Vec3 PositionOf(int32_t findId) { return UIResFacade::GetObjByFindId(findId)->Transform().LocalPosition(); }
    static int ActiveChildren(const runtime::Component* list) {
        return static_cast<int>(std::ranges::count_if(list->GetNode().Children(), &runtime::Node::Active));
    }
    /// Lets the facade unload the templates that nothing uses, and expects that none is left.
    void ExpectAllReleased() {
        UIResFacade::DestroyObject(NewInstance("item"));
        Frames(45, 1);
        EXPECT_FALSE(UIResFacade::IsResLoaded("item"));
        EXPECT_FALSE(UIResFacade::IsResLoaded("other"));
    }
};

TEST_F(TemplateListTest, AGridMakesPoolsAndReusesItsItems) {
    MyUIGrid* grid = Bind<MyUIGrid>();
    grid->cellWidth = 10.7f;
    grid->cellHeight = 20;
    EXPECT_TRUE(lua.Eval<bool>("math.floor(Grid.cellWidth(h, 1)) == 10 and Grid.cellHeight(h, 1) == 20"));
    // The count comes before the path. Nothing can be made yet, and the later path alone must
    // bring four items.
    lua.Run("Grid.SetData(h, 1, 9, 4)");
    Frames(3);
    const std::vector<int32_t> four = Report("Grid.SetItemLoadPath(h, 1, 'Item')");
    ASSERT_EQ(four.size(), 4u);
    // The third step of 10.7 gives 32.1, and the fraction is dropped.
    EXPECT_EQ(PositionOf(four[3]), (Vec3{32, 0, 0}));

    // Two counts in a row lead to one report, for the second. `last` is the index of the last
    // item, so it is 1 for two items and -1 for an empty list.
    EXPECT_THAT(Report("Grid.SetData(h, 1, 9, 3); Grid.SetData(h, 1, 9, 2)"), ElementsAre(four[0], four[1]));
    Frames(5);
    EXPECT_TRUE(lua.Eval<bool>("reports == 1 and last == 1"));
    EXPECT_EQ(ActiveChildren(grid), 2);
    // The two spare items return from the pool in their old order.
    EXPECT_EQ(Report("Grid.SetData(h, 1, 9, 4)"), four);
    // The script has switched off the first item, so it counts as spare and is taken again only
    // after the three active ones.
    EXPECT_THAT(Report("UI.SceneNodeBridge.SetActive(ids[1], 0, false); Grid.SetData(h, 1, 9, 4)"),
                ElementsAre(four[1], four[2], four[3], four[0]));
    EXPECT_THAT(Report("Grid.SetData(h, 1, 9, 0)"), ElementsAre());
    EXPECT_EQ(lua.Eval<int>("last"), -1);

    // A negative count is ignored without a report or an error.
    lua.Run("reports = 0; Grid.SetData(h, 1, 9, -1)");
    Frames(5);
    EXPECT_EQ(lua.Eval<int>("reports"), 0);
    // Destroying a list of an unknown instance is accepted, while clearing one is an error.
    lua.Run("Grid.DoOnDestroy(h, 1); Grid.DoOnDestroy(999, 1)");
    EXPECT_THAT(lua.ErrorOf("Grid.DoClear(999, 1)"), HasSubstr("no UI instance"));
    EXPECT_EQ(UIResFacade::GetObjByFindId(four[0]), nullptr);
    ExpectAllReleased();
}

TEST_F(TemplateListTest, ACountThatNoListCanShowIsAnError) {
    Bind<MyUIGrid>();
    Bind<MyUITable>();
    // In Lua 12 / 0 is infinity. After the refusal the grid must still accept a valid count, as
    // the report below shows.
    for (const char* call : {"Grid.SetData(h, 1, 9, 12 / 0)", "Table.SetData(h, 2, 9, 12 / 0)"}) {
        EXPECT_THAT(lua.ErrorOf(call), HasSubstr("cannot have")) << call;
    }
    EXPECT_EQ(Report("Grid.SetItemLoadPath(h, 1, 'item'); Grid.SetData(h, 1, 9, 2)").size(), 2u);
}

TEST_F(TemplateListTest, AGridSurvivesChangesWhileItsTemplateLoads) {
    Bind<MyUIGrid>();
    // The path changes while the first template is loading, and the count of 2 must survive the
    // clear and the refresh. Only items of the last path may appear.
    const std::vector<int32_t> ids = Report(R"(
        Grid.SetData(h, 1, 9, 2)
        Grid.SetItemLoadPath(h, 1, 'item')
        Grid.DoClear(h, 1)
        Grid.DoRefresh(h, 1)
        Grid.SetItemLoadPath(h, 1, 'other'))");
    EXPECT_THAT(UIResFacade::GetObjByFindId(ids.at(1))->Name(), HasSubstr("other"));
    // Clearing returns the items to the pool and the refresh takes the same ones again.
    EXPECT_EQ(Report("Grid.DoClear(h, 1); Grid.DoRefresh(h, 1)"), ids);

    // The instance disappears while a load is pending. The load must then neither report nor log,
    // nor keep its template.
    lua.Run("reports = 0; Grid.SetItemLoadPath(h, 1, 'item')");
    runtime::Destroy(instance.Get());
    ExpectAllReleased();
    EXPECT_EQ(lua.Eval<int>("reports"), 0);
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(TemplateListTest, AScriptMayRefillClearOrDestroyAGridDuringItsReport) {
    Bind<MyUIGrid>()->isMoveTween = true;
    lua.Run("Grid.SetItemLoadPath(h, 1, 'item')");
    // Each action runs inside the grid's report, and the next round uses the same grid. So hiding
    // is followed by showing, destroying the grid is followed by setting its path again, and
    // destroying the whole instance comes last.
    for (const std::string action :
         {"Grid.SetData(h, 1, 9, 1)", "Grid.DoClear(h, 1)", "luaBridge.load.UIResFacade.DestroyObject(ids[2])",
          "UI.SceneNodeBridge.SetActive(h, 0, false)", "UI.SceneNodeBridge.SetActive(h, 0, true)",
          "Grid.DoOnDestroy(h, 1); Grid.SetItemLoadPath(h, 1, 'item')",
          "luaBridge.load.UIResFacade.DestroyObject(h)"}) {
        SCOPED_TRACE(action);
        EXPECT_EQ(Report("onReport = function() " + action + " end; Grid.SetData(h, 1, 9, 3)").size(), 3u);
        // A few frames let work that was left over from the report run, where a stale item would
        // show up.
        Frames(4);
    }
    ExpectAllReleased();
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(TemplateListTest, ItemsSlideInOneAfterTheOther) {
    MyUIGrid* grid = Bind<MyUIGrid>();
    grid->isMoveTween = grid->isJustOneMoveTween = true;
    grid->animateSmoothly = true;  // It is for items that are there already.
    const std::vector<int32_t> ids = Report("Grid.SetItemLoadPath(h, 1, 'item'); Grid.SetData(h, 1, 9, 2)");
    std::vector<long> first, second;
    FramesUntil([&] {
        // A sample is taken only when the first item has moved. The second item is measured from
        // its resting place at 200, which makes both rows of numbers comparable.
        if (first.empty() || first.back() != std::lround(PositionOf(ids[0]).x)) {
            first.push_back(std::lround(PositionOf(ids[0]).x));
            second.push_back(std::lround(PositionOf(ids[1]).x) - 200);
        }
        return PositionOf(ids[1]).x == 200;
    });
    EXPECT_THAT(first, ElementsAre(96, 90, 83, 75, 66, 56, 45, 33, 18, 0));
    // The second item runs through the same positions one step later, so it is still at 18 when
    // the first has arrived.
    EXPECT_THAT(second, ElementsAre(100, 96, 90, 83, 75, 66, 56, 45, 33, 18));
    // With `isJustOneMoveTween` the flag is cleared after one run and has to be set again below.
    EXPECT_FALSE(grid->isMoveTween);

    // An item without a widget to measure does not slide, and the others do.
    Destroy(UIResFacade::GetObjByFindId(ids[0])->Get<UIWidget>());
    grid->isMoveTween = true;
    Report("Grid.DoRefresh(h, 1)");
    // This returns only when the second item arrives, although the first can no longer slide.
    FramesUntil([&] { return PositionOf(ids[1]).x == 200; });
}

TEST_F(TemplateListTest, AListIsMeasuredWhereItsSlidingItemsComeToRest) {
    MyUIGrid* grid = Bind<MyUIGrid>(AddScrollView(200, 100));
    grid->cellWidth = 100;
    grid->isMoveTween = true;
    view->movement = UIEnum::eMovement::eHorizontal;
    lua.Run("Grid.SetItemLoadPath(h, 1, 'item')");
    // Six cells of 100 in a view of 200 leave 400 to scroll, so the far end is at -400.
    for (const float amount : {1.f, 0.f}) {
        Report("Grid.SetData(h, 1, 9, 6)");
        Frames(2);
        // The bounds are measured while the items are still on their way. If their present places
        // were used, the view would stop at the wrong end position.
        view->InvalidateBounds();
        view->SetDragAmountAndUpdate(amount, 0);
        Frames(100);
        EXPECT_NEAR(view->Transform().LocalPosition().x, -400 * amount, 0.01);
    }
}

TEST_F(TemplateListTest, APageThatSlidesIntoItsPlaceIsCentredThere) {
    MyUIGrid* grid = Bind<MyUIGrid>(AddScrollView(100, 100));
    grid->cellWidth = 100;
    grid->isMoveTween = true;
    view->movement = UIEnum::eMovement::eHorizontal;
    auto* centering = grid->GetNode().Add<UICenterOnChild>();
    lua.Run("Grid.SetItemLoadPath(h, 1, 'item')");
    // The pages are not visited in order, so the view has to move both ways.
    for (const int page : {1, 0, 2}) {
        const std::vector<int32_t> ids = Report("Grid.SetData(h, 1, 9, 3)");
        // The page is centred right after the report, before its slide has ended, and the view
        // must aim at the place where it will rest.
        centering->CenterOnTranform(&UIResFacade::GetObjByFindId(ids[page])->Transform());
        Frames(100);
        EXPECT_NEAR(view->panel()->finalClipRegion().x, 100 * page, 0.01);
        // The refresh starts the slides again, and the centred page must not draw the view along.
        Report("Grid.SetData(h, 1, 9, 3)");
        Frames(100);
        EXPECT_NEAR(view->panel()->finalClipRegion().x, 100 * page, 0.01) << "after a refresh";
    }
}

TEST_F(TemplateListTest, ATableThatIsFilledWhileItIsHiddenIsLaidOutWhenItIsShown) {
    MyUITable* table = Bind<MyUITable>();
    table->columns = 1;
    Frames();
    lua.Run("Table.SetItemLoadPath(h, 1, 'item'); Table.SetData(h, 1, 9, 2)");
    // The list is hidden before its items arrive, so both the filling and the layout request
    // happen while it is inactive.
    instance->SetActive(false);
    FramesUntil([table] { return table->GetNode().ChildCount() > 0; });
    lua.Run("Table.Reposition(h, 1)");
    instance->SetActive(true);
    Frames();
    // One column of items 100 high puts the second at -100.
    EXPECT_EQ(table->GetNode().ChildAt(1)->Transform().LocalPosition().y, -100);
}

TEST_F(TemplateListTest, SlidingItemsFollowALayout) {
    MyUITable* table = Bind<MyUITable>();
    table->columns = 1;
    table->isMoveTween = true;
    Frames();
    lua.Run("Table.SetItemLoadPath(h, 1, 'item'); Table.SetData(h, 1, 9, 2)");
    FramesUntil([table] { return table->GetNode().ChildCount() > 0; });
    // Refreshing reuses the items, so this reference stays valid through the test.
    const runtime::Transform& second = table->GetNode().ChildAt(1)->Transform();
    lua.Run("Table.Reposition(h, 1); Table.SetData(h, 1, 9, 2)");
    // The taller first item pushes the second down to -160. The slide starts 100 to the right, and
    // its row must follow the new layout at once.
    table->GetNode().ChildAt(0)->Get<UIWidget>()->Setheight(160);
    lua.Run("Table.Reposition(h, 1)");
    EXPECT_EQ(second.LocalPosition(), (Vec3{100, -160, 0}));
    // Starting the slides again must not take the items' present positions for their places.
    for (const char* restart : {"", "Table.DoPosInteger(h, 1)", "Table.DoRefresh(h, 1)"}) {
        // The empty text is the plain case without a restart. The others restart twice, with five
        // frames between, so that the second restart finds the items in the middle of a slide.
        lua.Run(restart);
        Frames(5);
        lua.Run(restart);
        FramesUntil([&] { return second.LocalPosition().x == 0; });
        EXPECT_EQ(second.LocalPosition().y, -160) << restart;
    }
}

TEST_F(TemplateListTest, ABatchedGridGrowsWhenADragComesNearItsEnd) {
    MyUIGridEx* grid = Bind<MyUIGridEx>(AddScrollView(200, 200));
    grid->m_scrollView = view;
    grid->cellWidth = grid->cellHeight = 100;
    grid->maxPerLine = 2;
    // Imitates the end of a drag. The bounds are measured afresh first, because the distance to
    // the end depends on them.
    const auto drag = [this] {
        view->InvalidateBounds();
        view->CallonDragFinished();
        return lua.Eval<int>("last");
    };
    const std::vector<int32_t> ids =
        Report("Grid.SetOnceInitCount(h, 1, 5); Grid.SetItemLoadPath(h, 1, 'item'); Grid.SetData(h, 1, 9, 25)");
    ASSERT_EQ(ids.size(), 25u);
    // Five rows of two are made at first. The other 15 entries are reported with the id 0 until
    // their items exist.
    EXPECT_EQ(std::ranges::count(ids, 0), 15);
    // The ten items end at 500 and the view at 200. The 300 between them is less than five rows,
    // so ten more are made.
    EXPECT_EQ(drag(), 19);
    EXPECT_EQ(drag(), 19) << "The end is more than five rows away.";
    // Twenty items end at 1000. Scrolled by 400, the view ends at 600, which leaves 400, and the
    // next batch is cut off at the last entry, 24.
    ScrollBy(400);
    EXPECT_EQ(drag(), 24);

    // The 25 items that were already made are kept for the longer list, and 40 - 25 = 15 entries
    // have none.
    EXPECT_EQ(std::ranges::count(Report("Grid.SetData(h, 1, 9, 40)"), 0), 15);
    Frames(50);
    EXPECT_EQ(view->Transform().LocalPosition().y, 400) << "A refresh leaves the user where he is.";
    lua.Run("Grid.DoClear(h, 1)");
    EXPECT_EQ(drag(), 24) << "No item is taken without the template.";
}

TEST_F(TemplateListTest, AHorizontalBatchedGridGrowsAtItsRightEnd) {
    MyUIGridEx* grid = Bind<MyUIGridEx>(AddScrollView(200, 100));
    grid->m_scrollView = view;
    grid->cellWidth = 100;
    view->movement = UIEnum::eMovement::eHorizontal;
    Report("Grid.SetOnceInitCount(h, 1, 4); Grid.SetItemLoadPath(h, 1, 'item'); Grid.SetData(h, 1, 9, 12)");
    // Four items end at 400, so the view's right edge at 200 is too far away, while at 400 it adds
    // four. Those end at 800: a scroll of 300 is again too little, and 600 reaches them.
    for (const auto& [scrolled, last] : {std::pair{0, 3}, {200, 7}, {300, 7}, {600, 11}}) {
        // The clip offset is the opposite of the view's position, so this move brings the view to
        // exactly -scrolled, wherever it was.
        view->MoveRelative({view->panel()->clipOffset().x - static_cast<float>(scrolled), 0, 0});
        view->InvalidateBounds();
        view->CallonDragFinished();
        EXPECT_EQ(lua.Eval<int>("last"), last) << scrolled;
    }
}

TEST_F(TemplateListTest, AListThatHasBecomeShorterStaysInView) {
    auto* grid = Bind<MyUIGrid>(AddScrollView(200, 200));
    grid->cellHeight = 100;
    grid->maxPerLine = 1;
    // `view` is replaced by the next `AddScrollView`, so the grid's own view is kept here.
    const runtime::Ref<MyUIScrollView> gridView = view;
    Bind<MyUITable>(AddScrollView(200, 200))->columns = 1;
    const auto fill = [this](const std::string& count) {
        Report("Grid.SetData(h, 1, 9, " + count + "); Table.SetData(h, 2, 8, " + count + ")");
        Frames(2);
        // A table keeps new items hidden until it is laid out, which the grid does not need.
        lua.Run("Table.Reposition(h, 2)");
        Frames();
    };
    lua.Run("Grid.SetItemLoadPath(h, 1, 'item'); Table.SetItemLoadPath(h, 2, 'item')");
    clip->SetclipSoftness({4, 4});
    fill("4");
    EXPECT_EQ(view->Transform().LocalPosition().y, 0) << "It has not been scrolled yet.";
    // The softness is taken away, so that the end positions below come out as whole rows.
    clip->SetclipSoftness({});
    for (const bool isHidden : {false, true}) {
        fill("10");
        for (MyUIScrollView* scrolled : {gridView.Get(), view.Get()}) {
            // Ten rows of 100 in a view of 200 can be scrolled by 800. With four rows only 400 -
            // 200 = 200 remain, and both views must come back to that.
            scrolled->MoveRelative({0, 800, 0});
        }
        // In the second round the list shrinks while it is hidden, and the correction has to be
        // made once it is shown.
        instance->SetActive(!isHidden);
        fill("4");
        instance->SetActive(true);
        Frames(2);
        EXPECT_NEAR(gridView->Transform().LocalPosition().y, 200, 0.01);
        EXPECT_NEAR(view->Transform().LocalPosition().y, 200, 0.01);
    }
}

TEST_F(TemplateListTest, AListThatHasGrownCanBeScrolledToItsEndAtOnce) {
    auto* grid = Bind<MyUIGrid>(AddScrollView(200, 200));
    grid->cellHeight = 100;
    grid->maxPerLine = 1;
    Report("Grid.SetItemLoadPath(h, 1, 'item'); Grid.SetData(h, 1, 9, 1)");
    // This makes the view remember bounds of a single row, which the growth below must make out of
    // date.
    EXPECT_NEAR(view->bounds().Size().y, 100, 0.01) << "A touch measures the list too.";
    Report("Grid.SetData(h, 1, 9, 10)");
    // No frame passes and the bounds are not reset by hand, yet the end must be at 1000 - 200 =
    // 800.
    view->SetDragAmountAndUpdate(0, 1);
    EXPECT_NEAR(view->Transform().LocalPosition().y, 800, 0.01);
}

TEST_F(TemplateListTest, ATableHidesNewItemsUntilItIsLaidOut) {
    MyUITable* table = Bind<MyUITable>();
    table->columns = 2;
    table->padding = {0.7f, 5};
    Frames();
    lua.Run("Table.SetData(h, 1, 9, 3); Table.SetItemLoadPath(h, 1, 'item')");
    FramesUntil([table] { return table->GetNode().ChildCount() > 0; });
    // Removes the reports of the first filling, so that only the refresh is seen below.
    lua.Flush();
    lua.Run("Table.DoRefresh(h, 1)");
    EXPECT_THAT(lua.Flush(), ElementsAre(HasSubstr("CallLoadCompleteDic(1) int0=9 int1=3")));
    EXPECT_EQ(table->GetNode().ChildCount(), 3) << "The second refresh takes the hidden items again.";
    EXPECT_EQ(ActiveChildren(table), 0);

    table->GetNode().ChildAt(1)->Get<UIWidget>()->Setheight(160);
    lua.Run("Table.Reposition(h, 1)");
    // Each cell is the item with padding on both sides, 100 + 2 * 0.7 = 101.4 wide. The second
    // item starts at 101.4 + 0.7 = 102.1, of which the fraction is dropped.
    EXPECT_EQ(table->GetNode().ChildAt(1)->Transform().LocalPosition(), (Vec3{102, -5, 0}));
    // The first row takes the height of its tallest item, 160 + 2 * 5 = 170, and the third item
    // starts 5 below that.
    EXPECT_NEAR(table->GetNode().ChildAt(2)->Transform().LocalPosition().y, -175, 1);
    EXPECT_NEAR(lua.Eval<float>("Table.GetXOffset(h, 1)"), 101.4f, 0.01f);
    EXPECT_NEAR(lua.Eval<float>("Table.GetYOffset(h, 1)"), 170, 0.01f);
    // The items reach from 0 to 102 + 100, as the width is taken from the placed items and not
    // from the cells.
    EXPECT_NEAR(lua.Eval<float>("Table.GetTableSize(h, 1).x"), 202, 0.01f);

    // With inactive children in the child list, a spare item must still be handed out only once.
    lua.Run("Table.SetHideInactive(h, 1, false); Table.SetData(h, 1, 9, 1); Table.SetData(h, 1, 9, 4)");
    lua.Run("Table.SetData(h, 1, 9, 5); Table.Reposition(h, 1)");
    EXPECT_EQ(ActiveChildren(table), 5);
    // Going from one to four and then to five items must use up the spare ones and add only what
    // is missing.
    EXPECT_EQ(table->GetNode().ChildCount(), 5);

    // A path and a count that arrive after the table is destroyed must bring no items and leave no
    // template loaded.
    lua.Run("Table.DoOnDestroy(h, 1); Table.SetItemLoadPath(h, 1, 'item'); Table.SetData(h, 1, 9, 2)");
    ExpectAllReleased();
    EXPECT_EQ(table->GetNode().ChildCount(), 0);
}

TEST_F(TemplateListTest, ItemMovesShareOneCallbackId) {
    Bind<MyUIGrid>();
    const std::vector<int32_t> ids = Report("Grid.SetItemLoadPath(h, 1, 'item'); Grid.SetData(h, 1, 9, 2)");
    lua.Run(R"(Grid.StartMoveItem(ids[1], 0, 0.1, 30, 40, 5)
               Grid.StartMoveItem(ids[2], -3, 0.1, 0, 0, 6)
               Grid.StartHideItem(ids[1], 0, 0.1))");
    Frames(10);
    // Both moves finish under id 6: the later registration replaces 5 for the move that has
    // already started.
    EXPECT_THAT(lua.Flush(), testing::Contains("LuaCallBackMgr.CallOnFinishedDic(2) int0=6,6"));
    EXPECT_EQ(PositionOf(ids[0]), (Vec3{30, 40, 0}));
    const UIWidget* widget = UIResFacade::GetObjByFindId(ids[0])->Get<UIWidget>();
    EXPECT_EQ(widget->color().a, 0);
    // The fade has taken the alpha to 0, and the reset makes the item visible for its next use.
    lua.Run("Grid.ResetItemTween(ids[1], 0)");
    EXPECT_EQ(widget->color().a, 1);
}

}  // namespace
