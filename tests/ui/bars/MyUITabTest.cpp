/*
 * Checks a tab bar that pairs buttons with contents, keeps one tab selected and reports selections
 * to a handler. The fixture builds three tabs with buttons 120 pixels apart and records the
 * reported indices. The tests tap or call the bar, then compare that record, the button positions
 * and the condensed text from States.
 */
#include "ui/widgets/button/MyUITab.h"

#include <gmock/gmock.h>

#include "tests/support/UIInputFixture.h"
#include "ui/controls/button/UIButton.h"

namespace {

using testing::ElementsAre;
using ZUroz::MyUITab;

class MyUITabTest : public UIInputFixture {
protected:
    MyUITabTest() {
        for (int i = 0; i < 3; ++i) {
            tab->buttons.emplace_back(AddTarget({i * 120.0f, 0, 0})->Add<LightQz::UIButton>());
            tab->contents.emplace_back(AddQuad());
        }
        tab->selectHandler = [this](int32_t, int32_t index) { selected.push_back(index); };
    }
    /// One character for each tab: 'C' if its content is active, 'B' if its button is disabled, and '#' for both.
    std::string States() const {
        std::string states;
        for (std::size_t i = 0; i < tab->buttons.size(); ++i) {
            // Active content adds 1 and a disabled button 2, so the sum picks one of the four
            // characters; '.' means neither.
            states += ".CB#"[tab->contents[i]->GetNode().Active() + 2 * !tab->buttons[i]->GetIsEnabled()];
        }
        return states;
    }
    runtime::Vec3 PositionOf(int index) const { return tab->buttons[index]->Transform().LocalPosition(); }

    MyUITab* tab = Add<MyUITab>();
    std::vector<int32_t> selected;
};

TEST_F(MyUITabTest, ClicksAndCallsSelectOneTab) {
    tab->Layout(false);
    tab->Layout(false);
    Tap({120, 0});
    EXPECT_EQ(States(), ".#.");
    tab->SetIndex(1, false);
    tab->SetIndex(1, true);
    tab->SetIndex(9, false);
    EXPECT_EQ(States(), "#..");
    tab->ResetNoClick();
    tab->ResetClickOne();
    tab->EnableSelect = false;
    Tap({240, 0});
    EXPECT_TRUE(log.Contains("EnableSelect = False"));
    // Seven taps and calls leave four entries. Index 9 is outside the bar and lands on tab 0, and
    // the tap while EnableSelect is false just logs.
    EXPECT_THAT(selected, ElementsAre(1, 1, 0, 0));
}

TEST_F(MyUITabTest, ALaidOutBarWaitsForTheSelectionToBeConfirmed) {
    tab->Preview();
    EXPECT_EQ(PositionOf(2), (runtime::Vec3{198, 0, 0}));
    tab->SetselectIndex(2);
    // The choice of 2 does not show on contents and buttons at once, but after the calls of
    // SetCurIndexBtnEnable; the choice of 1 between them is ignored.
    EXPECT_EQ(States(), "CCC");
    tab->SetCurIndexBtnEnable(true);
    tab->SetselectIndex(1);
    tab->SetCurIndexBtnEnable(false);
    EXPECT_EQ(tab->selectIndex(), 2);
    EXPECT_EQ(States(), "..#");
}

TEST_F(MyUITabTest, HidingTheSelectedTabClosesTheGapAndSelectsTheFirst) {
    tab->direction = MyUITab::eVertical;
    tab->isDelaySetBtnState = false;
    tab->Preview();
    tab->SetselectIndex(0);
    tab->InActiveTab(0);
    tab->InActiveTab(3);
    // Hiding the selected tab 0 moves the selection to tab 1, and index 3, which does not exist,
    // changes nothing. Tab 2 then moves up by one place of 99 pixels.
    EXPECT_THAT(selected, ElementsAre(0, 1));
    EXPECT_EQ(PositionOf(2), (runtime::Vec3{0, -99, 0}));
    tab->ActiveTab(0);
    EXPECT_EQ(States(), ".#.");
    EXPECT_EQ(PositionOf(2), (runtime::Vec3{0, -198, 0}));
}

TEST_F(MyUITabTest, TheHandlerMayEmptyTheBar) {
    // The handler runs in the middle of a selection, so the bar cannot count on its lists still
    // being filled when it returns.
    tab->selectHandler = [this](int32_t, int32_t) { tab->Destory(); };
    tab->isSetPos = true;
    tab->Layout(true);
    Tap({120, 0});
    EXPECT_EQ(tab->selectIndex(), 0);
}

}  // namespace
