/*
 * Tests a grid that shows a long list with a small pool of items, which it moves to other entries
 * as the view scrolls. The grid tells Lua when it makes, places or takes back an item, and the
 * script keeps its own copy of the pool from these reports. Most tests fill the list, scroll or
 * change it, and then compare the reports, the active items and the scroll position. `Shown` also
 * checks each active item against the script's copy.
 */
#include <gmock/gmock.h>

#include <random>

#include "tests/support/Allocations.h"
#include "tests/support/ListFixture.h"
#include "ui/widgets/list/MyReusableGrid.h"
#include "ui/widgets/list/MyUIGridItem.h"

namespace {

using namespace LightQz;
using luaBridge::UIResFacade;
using runtime::Vec2;
using runtime::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;

/// A grid of two columns with cells of 100 by 100, in a window of 200 by 250. Lua mirrors the pool as a script would.
class ReusableGridTest : public ListFixture {
protected:
    ReusableGridTest() {
        Open();
        grid = Bind<MyReusableGrid>(AddScrollView(200, 250));
        grid->cellWidth = grid->cellHeight = 100;
        grid->maxPerLine = 2;
        // Ids 1, 2 and 3 stand for items made, placed and taken back, and `Change` hands them to
        // the grid. A placing report names only the index, so the script must take items from the
        // front of its pool and return them at the back, in the same order as the grid. `Change`
        // returns the shown items itself, in index order, because the grid sends no report for
        // them when its data changes. `onReport` is cleared before it runs, so that reports caused
        // by the action do not start it again.
        lua.Run(R"(
            Grid, pool, shown, events = UI.MyReusableGridBridge, {}, {}, {}
            function LuaCallBackMgr.CallListLoadComplete(id, list, index)
                if id == 1 then
                    for i = 0, list.Count - 1 do pool[#pool + 1] = list[i] end
                    events[#events + 1] = 'made' .. list.Count
                elseif id == 2 then
                    shown[index] = table.remove(pool, 1)
                    events[#events + 1] = '+' .. index
                elseif id == 3 then
                    pool[#pool + 1], shown[index] = shown[index], nil
                    events[#events + 1] = '-' .. index
                end
                local action = onReport
                onReport = nil
                if action then action() end
            end
            function Change(operation, count)
                local indexes = {}
                for index in pairs(shown) do indexes[#indexes + 1] = index end
                table.sort(indexes)
                for _, index in ipairs(indexes) do pool[#pool + 1], shown[index] = shown[index], nil end
                Grid[operation](h, 1, count, 1, 2, 3)
            end)");
    }

    // Without the template the grid makes no items, so a test that counts them must wait here
    // first.
    void Load() {
        lua.Run("Grid.SetItemLoadPath(h, 1, 'item')");
        FramesUntil([] { return UIResFacade::IsResLoaded("item"); });
    }
    /// Runs the code and returns the reports since the last call.
    std::string Events(const std::string& code = "") {
        lua.Run(code + " text = table.concat(events, ' '); events = {}");
        return lua.Eval<std::string>("text");
    }
    /// The indexes of the active items, each of which must be the item that the script expects.
    std::vector<int> Shown() {
        std::vector<int> indexes;
        for (const MyUIGridItem* item : grid->GetNode().GetAllBelow<MyUIGridItem>()) {
            indexes.push_back(item->sortIndex);
            // An index that the script does not hold reads as 0 and fails the comparison.
            EXPECT_EQ(lua.Eval<int>("shown[" + std::to_string(item->sortIndex) + "] or 0"), item->findId);
        }
        // Items are reused, so their order among the children says nothing about their indexes.
        std::ranges::sort(indexes);
        return indexes;
    }
    // The index must be one that is shown, since the item is looked up in the script's copy.
    Vec3 PositionOf(int index) {
        const int32_t findId = lua.Eval<int>("shown[" + std::to_string(index) + "]");
        return UIResFacade::GetObjByFindId(findId)->Transform().LocalPosition();
    }

    MyReusableGrid* grid;
};

TEST_F(ReusableGridTest, ShowsTheCellsInsideTheWindowAsItScrolls) {
    Load();
    // The window of 250 touches three rows of two, so six of the twelve items are placed.
    EXPECT_EQ(Events("Change('SetData', 100)"), "made12 +0 +1 +2 +3 +4 +5");
    // Entry 5 is in the second column of the third row.
    EXPECT_EQ(PositionOf(5), (Vec3{100, -200, 0}));
    // A hundred entries in two columns make 50 rows of 100.
    EXPECT_NEAR(grid->totalSize.y, 5000, 0.1);
    EXPECT_NEAR(view->bounds().Size().y, 5000, 0.1);
    // The window now spans 20 to 270 and still touches the same three rows. A further 100 takes it
    // to 120 to 370, so the first row leaves and the fourth enters.
    ScrollBy(20);
    EXPECT_EQ(Events(), "");
    ScrollBy(100);
    EXPECT_EQ(Events(), "-0 -1 +6 +7");

    // The five entries left are first placed for the window at 120, where row 0 is out of view.
    // Their three rows are 300 high, so the view then goes back to 300 - 250 = 50.
    EXPECT_EQ(Events("Change('DeleteSomeData', 5)"), "+2 +3 +4");
    EXPECT_NEAR(clip->clipOffset().y, -50, 0.1) << "The view scrolls back to the last entries.";
    // From 50 the window reaches 300, where it just touches the fourth row, so entries 6 and 7 are
    // placed too.
    EXPECT_EQ(Events("Change('AddSomeData', 200)"), "+0 +1 +2 +3 +4 +5 +6 +7");
    EXPECT_NEAR(grid->totalSize.y, 10000, 0.1);
    EXPECT_EQ(Events("Change('SetData', 0)"), "");
    EXPECT_THAT(Shown(), IsEmpty());
    EXPECT_EQ(Events("Change('SetData', 3)"), "+0 +1 +2");
    EXPECT_EQ(clip->Transform().LocalPosition(), Vec3{});
    EXPECT_THAT(Shown(), ElementsAre(0, 1, 2));
}

TEST_F(ReusableGridTest, TheEntryThatTheListScrollsToIsTheFirstInView) {
    Load();
    // Each row holds the count, the target index and the expected position. Three entries are
    // lower than the window and cannot scroll; index 10 of 100 is in row 5, at 500. An index equal
    // to the count is allowed.
    for (const auto& [count, index, position] :
         {std::tuple{0, 0, 0}, {3, 0, 0}, {3, 2, 0}, {3, 3, 0}, {100, 10, 500}, {100, 0, 0}}) {
        lua.Run("Change('SetData', " + std::to_string(count) + "); Grid.ScrollTo(h, 1, " + std::to_string(index) + ")");
        EXPECT_NEAR(clip->Transform().LocalPosition().y, position, 0.1) << index << " of " << count;
    }
}

TEST_F(ReusableGridTest, JumpsAnywhereInALongList) {
    Load();
    lua.Run("Change('SetData', 100000); Grid.ScrollTo(h, 1, 60000)");
    Frames();
    // Entry 60002 lies one row below the target, clear of the window's top edge.
    EXPECT_THAT(Shown(), testing::Contains(60002));
    // Both the last index and the count itself must lead to the end of the list. Going to 0 first
    // makes each a jump over the whole list.
    for (const char* last : {"99999", "100000"}) {
        lua.Run(std::string("Grid.ScrollTo(h, 1, 0); Grid.ScrollTo(h, 1, ") + last + ")");
        Frames();
        EXPECT_THAT(Shown(), testing::Contains(99999));
    }
    // This leaves the window beyond the last row, where nothing is shown.
    ScrollBy(5000);
    EXPECT_THAT(Shown(), IsEmpty());
    ScrollBy(-50000);
    EXPECT_GE(Shown().size(), 6u) << "The items come back after the window has been outside the list.";

    lua.Run("Grid.ScrollTo(h, 1, 100001)");
    EXPECT_TRUE(log.Contains("MyGrid的ScrollTo方法参数小于0或者大于最大索引"));
}

TEST_F(ReusableGridTest, KeepsItsWindowWhenItIsRefilledWhileScrolled) {
    Load();
    lua.Run("Change('SetData', 100)");
    ScrollBy(1020);
    lua.Run("Grid.OnClear(h, 1); Change('SetData', 100)");
    ScrollBy(1);
    // At about 1020 the window covers rows 10 to 12, which hold entries 20 to 25.
    EXPECT_THAT(Shown(), ElementsAre(20, 21, 22, 23, 24, 25));
}

TEST_F(ReusableGridTest, StartsFromTheTopWhenTheEntriesInViewAreDeleted) {
    Load();
    lua.Run("Change('SetData', 100)");
    ScrollBy(1020);
    // All entries go and one comes back, while the view still stands at 1020; it has to return to
    // 0 for entry 0 to be seen.
    lua.Run("Change('DeleteSomeData', 0); Change('AddSomeData', 1)");
    EXPECT_THAT(Shown(), ElementsAre(0));
    EXPECT_EQ(clip->clipOffset(), Vec2{});
    lua.Run("Change('AddSomeData', 100)");
    ScrollBy(1020);
    lua.Run("Change('DeleteSomeData', 5)");
    EXPECT_THAT(Shown(), ElementsAre(0, 1, 2, 3, 4));
}

TEST_F(ReusableGridTest, WhatIsLeftOfACentredListComesIntoView) {
    // With a centred pivot the rows spread from the middle, so going from 100 to 10 entries moves
    // the remaining rows as well. The grid stands at the centre of the window.
    grid->pivot = UIEnum::ePivot::eCenter;
    grid->Transform().SetLocalPosition({100, -125, 0});
    Load();
    lua.Run("Change('SetData', 100); Change('DeleteSomeData', 10)");
    Frames();
    EXPECT_THAT(Shown(), testing::Contains(9));
}

TEST_F(ReusableGridTest, FillsAWindowThatGrows) {
    Load();
    lua.Run("Change('SetData', 100)");
    ScrollBy(1020);
    // The centre at -395 keeps the top edge at 0 while the height grows to 790. The window then
    // covers 1020 to 1810, which is rows 10 to 18: 18 items, more than the first twelve.
    clip->SetbaseClipRegion({100, -395, 200, 790});
    Frames();
    EXPECT_EQ(Shown().size(), 18u);
    EXPECT_EQ(Shown().back(), 37);
}

TEST_F(ReusableGridTest, NeitherASpringNorAFlingOfTheOldListScrollsTheNewOne) {
    Load();
    lua.Run("Change('SetData', 100); Grid.ScrollTo(h, 1, 100)");
    ScrollBy(150);
    // The view was pulled 150 past the end, so this starts a spring back. The new data must stop
    // it, or it would go on moving the short list.
    EXPECT_TRUE(view->RestrictWithinBounds(false, false, true));
    Frames();
    lua.Run("Change('SetData', 3)");
    Frames(50);
    EXPECT_EQ(clip->Transform().LocalPosition(), Vec3{});
    EXPECT_THAT(Shown(), ElementsAre(0, 1, 2));

    lua.Run("Change('SetData', 100)");
    // A fling is given two frames to get going before the data is replaced.
    view->Scroll(-5);
    Frames(2);
    lua.Run("Change('SetData', 100)");
    Frames(50);
    EXPECT_EQ(clip->Transform().LocalPosition(), Vec3{});
}

TEST_F(ReusableGridTest, WaitsForItsTemplateAndWorksWithoutAPanel) {
    clip->Setclipping(UIEnum::eClipping::eNone);
    grid->arrangement = UIEnum::eArrangement::eVertical;
    grid->pivot = UIEnum::ePivot::eCenter;
    grid->maxPerLine = 0;
    // The second path replaces the first before either has loaded, and the data waits without any
    // report.
    EXPECT_EQ(Events("Grid.SetItemLoadPath(h, 1, 'other'); Grid.SetItemLoadPath(h, 1, 'item'); Change('SetData', 3)"),
              "");
    FramesUntil([] { return UIResFacade::IsResLoaded("item"); });
    EXPECT_EQ(Events(), "made3 +0 +1 +2");
    // Three cells in one line are 300 wide, so centring puts the first at -150.
    EXPECT_EQ(PositionOf(0), (Vec3{-150, 0, 0}));
    // In Lua 12 / 0 is infinity, which is no valid count.
    EXPECT_THAT(lua.ErrorOf("Change('AddSomeData', 12 / 0)"), testing::HasSubstr("cannot have"));

    // Both templates must be released, including the one whose path was replaced.
    runtime::Destroy(instance.Get());
    Frames(45, 1);
    EXPECT_FALSE(UIResFacade::IsResLoaded("item"));
    EXPECT_FALSE(UIResFacade::IsResLoaded("other"));
}

TEST_F(ReusableGridTest, StaysInStepWithAScriptThatChangesItDuringReports) {
    Load();
    // Each entry contains %d, even where it has no effect, so that one replacement serves all.
    // `ScrollTo` always gets 0, which is valid for any count. Destroying the grid also empties the
    // script's copy, since its items are gone.
    const char* const actions[] = {"Change('SetData', %d)", "Change('AddSomeData', 30 + %d)",
                                   "Change('DeleteSomeData', math.min(%d, 1))", "Grid.ScrollTo(h, 1, 0 * %d)",
                                   "Grid.DoOnDestroy(h, 1); pool, shown = {}, {}; Grid.SetItemLoadPath(h, 1, 'item'); "
                                   "Change('SetData', %d)"};
    // The fixed seed repeats the same sequence in each run, so a failing step can be reproduced.
    std::mt19937 random(5);
    const auto nextAction = [&] {
        const std::string count = std::to_string(random() % 30);
        return runtime::text::Replace(actions[random() % std::size(actions)], "%d", count);
    };
    lua.Run("Change('SetData', 1)");
    for (int step = 0; step < 200 && !HasFailure(); ++step) {
        const std::string inner = nextAction(), outer = nextAction();
        SCOPED_TRACE(outer + " / " + inner);
        // The inner action waits for the next report. On even steps the outer action may cause one
        // at once; on odd steps it is left to the scrolling.
        lua.Run("onReport = function() " + inner + " end; " + (step % 2 == 0 ? outer : ""));
        ScrollBy(static_cast<float>(random() % 400) - 150);
        const std::vector<int> shown = Shown();
        // The indexes are sorted, so an entry shown twice would appear as two equal neighbours.
        EXPECT_EQ(std::ranges::adjacent_find(shown), shown.end());
    }
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST_F(ReusableGridTest, ScrollingAllocatesNothingOnceWarm) {
    Load();
    // Lua's report function is replaced by an empty one, so that the script's tables do not add to
    // the count.
    lua.Run("Change('SetData', 100000); function LuaCallBackMgr.CallListLoadComplete() end");
    const runtime::Ref material = runtime::Make<runtime::Material>(runtime::Shader::Find("Unlit/Transparent Colored"));
    // True includes inactive items, so spare ones also have their widget before the measurement.
    for (const MyUIGridItem* item : grid->GetNode().GetAllBelow<MyUIGridItem>(true)) {
        WgtTools::AddChild_Wgt<QuadWidget>(&item->GetNode())->SetMaterial(material.Get());
    }
    const auto scroll = [this] {
        for (int i = 0; i < 100; ++i) {
            ScrollBy(37);
        }
    };
    // The first pass lets buffers and caches grow; only the second one is counted.
    scroll();
    const Allocations allocations;
    scroll();
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
