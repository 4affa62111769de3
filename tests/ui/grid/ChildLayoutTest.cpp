#include <gmock/gmock.h>

#include "tests/support/UIFixture.h"
#include "ui/controls/grid/EnvelopContent.h"
#include "ui/controls/grid/UIGrid.h"
#include "ui/controls/grid/UITable.h"
#include "ui/controls/tween/SpringPosition.h"
#include "ui/controls/tween/TweenWidth.h"

namespace {

using namespace LightQz;
using namespace LightQz::UIEnum;
using runtime::Node;
using runtime::Vec2;
using runtime::Vec3;

class ChildLayoutTest : public UIFixture {
protected:
    /// Adds a layout with one centred quad for each size.
    template <class Layout>
    Layout* Make(const std::vector<Vec2>& sizes) {
        Layout* layout = Add<Layout>();
        for (const Vec2 size : sizes) {
            AddQuad(&layout->GetNode())->SetDimensions(static_cast<int>(size.x), static_cast<int>(size.y));
        }
        return layout;
    }
    UIGrid* MakeGrid(int count) { return Make<UIGrid>(std::vector<Vec2>(count, {100, 100})); }
    static Node& Child(const UIChildLayout* layout, int index) { return *layout->GetNode().ChildAt(index); }
    static std::string Positions(const UIChildLayout* layout) {
        std::string text;
        for (const Node* child : layout->GetNode().Children()) {
            const Vec3 position = child->Transform().LocalPosition();
            text += "(" + std::to_string(std::lround(position.x)) + "," + std::to_string(std::lround(position.y)) + ")";
        }
        return text;
    }
};

TEST_F(ChildLayoutTest, AGridFillsLinesAroundItsPivot) {
    const struct {
        eArrangement arrangement;
        int maxPerLine;
        ePivot pivot;
        const char* positions;
    } cases[] = {
        {eArrangement::eHorizontal, 0, ePivot::eTopLeft, "(0,0)(200,0)(400,0)(600,0)"},
        {eArrangement::eHorizontal, 3, ePivot::eTopLeft, "(0,0)(200,0)(400,0)(0,-50)"},
        {eArrangement::eVertical, 3, ePivot::eTopLeft, "(0,0)(0,-50)(0,-100)(200,0)"},
        {eArrangement::eHorizontal, 3, ePivot::eCenter, "(-200,25)(0,25)(200,25)(-200,-25)"},
        {eArrangement::eVertical, 3, ePivot::eBottomRight, "(-200,100)(-200,50)(-200,0)(0,100)"},
    };
    UIGrid* grid = MakeGrid(4);
    grid->cellHeight = 50;
    for (const auto& c : cases) {
        grid->arrangement = c.arrangement;
        grid->maxPerLine = c.maxPerLine;
        grid->pivot = c.pivot;
        grid->Reposition();
        EXPECT_EQ(Positions(grid), c.positions);
    }
}

TEST_F(ChildLayoutTest, SnappingRoundsHalvesToEvenCells) {
    UIGrid* grid = MakeGrid(2);
    grid->arrangement = eArrangement::eCellSnap;
    Child(grid, 0).Transform().SetLocalPosition({149, 99, 0});
    Child(grid, 1).Transform().SetLocalPosition({300, 100, 0});
    grid->Reposition();
    EXPECT_EQ(Positions(grid), "(200,0)(400,0)");
}

TEST_F(ChildLayoutTest, AGridSortsFiltersAndEditsItsChildList) {
    UIGrid* grid = MakeGrid(3);
    for (int i = 0; i < 3; ++i) {
        Child(grid, i).SetName(std::string(1, "cBa"[i]));
    }
    grid->sorted = true;
    grid->Reposition();
    EXPECT_EQ(Positions(grid), "(400,0)(200,0)(0,0)");
    grid->sorting = eSorting::eCustom;
    EXPECT_EQ(grid->GetChild(0), &Child(grid, 0).Transform()) << "Without a comparison the order is the node's.";
    EXPECT_EQ(grid->GetChild(3), nullptr);

    grid->hideInactive = true;
    Child(grid, 0).SetActive(false);
    grid->GetNode().SetActive(false);
    EXPECT_EQ(grid->GetIndex(&Child(grid, 2).Transform()), 1);
    EXPECT_FALSE(grid->RemoveChild(&Child(grid, 0).Transform()));
    EXPECT_TRUE(grid->RemoveChild(&Child(grid, 1).Transform()));
    grid->AddChild(&AddQuad()->Transform());
    EXPECT_EQ(Positions(grid), "(400,0)(0,0)(200,0)(400,0)");
}

TEST_F(ChildLayoutTest, AGridLaysOutOnceForEachRequestAndAnimatesAllButTheFirst) {
    UIGrid* grid = MakeGrid(2);
    grid->animateSmoothly = true;
    grid->pivot = ePivot::eTop;
    std::vector<int> ids;
    StreamDataBehaviour::s_DicReposition[grid->GetNode().Id()] = luaBridge::CallbackId(7);
    grid->onReposition = [&ids](int32_t id) { ids.push_back(id); };
    Frames(3);
    EXPECT_EQ(Positions(grid), "(-100,0)(100,0)");

    grid->cellWidth = 400;
    grid->SetrepositionNow(true);
    Frames();
    EXPECT_NE(Positions(grid), "(-200,0)(200,0)");
    Frames(30, 0.1);
    EXPECT_EQ(Positions(grid), "(-200,0)(200,0)");
    EXPECT_THAT(ids, testing::ElementsAre(7, 7));

    grid->animateSmoothly = false;
    grid->Reposition();
    EXPECT_EQ(Positions(grid), "(-200,0)(200,0)") << "A spring that has arrived must not swallow the pivot's shift.";
}

TEST_F(ChildLayoutTest, TheLastOfTwoAnimatedLayoutsInOneFrameWins) {
    UIGrid* grid = MakeGrid(3);
    grid->animateSmoothly = grid->hideInactive = true;
    Frames(2);
    for (const bool isShown : {false, true}) {
        Child(grid, 0).SetActive(isShown);
        grid->Reposition();
    }
    Frames(10, 0.1);
    EXPECT_EQ(Positions(grid), "(0,0)(200,0)(400,0)");
}

TEST_F(ChildLayoutTest, ATableSizesRowsAndColumnsByTheirLargestChild) {
    const struct {
        int columns;
        eUITableDirection direction;
        ePivot alignment, pivot;
        const char* positions;
    } cases[] = {
        {0, eUITableDirection::eDown, ePivot::eTopLeft, ePivot::eTopLeft, "(55,-22)(135,-32)(195,-12)"},
        {2, eUITableDirection::eDown, ePivot::eTopLeft, ePivot::eTopLeft, "(55,-22)(135,-32)(35,-76)"},
        {2, eUITableDirection::eDown, ePivot::eBottomRight, ePivot::eTopLeft, "(55,-42)(135,-32)(75,-76)"},
        {2, eUITableDirection::eUp, ePivot::eTopLeft, ePivot::eTopLeft, "(55,42)(135,32)(35,76)"},
        {2, eUITableDirection::eDown, ePivot::eTopLeft, ePivot::eBottomRight, "(-95,62)(-15,52)(-115,8)"},
    };
    UITable* table = Make<UITable>({{100, 40}, {40, 60}, {30, 10}});
    Child(table, 2).Transform().SetLocalScale({2, 2, 1});
    table->padding = {5, 2};
    for (const auto& c : cases) {
        table->columns = c.columns;
        table->direction = c.direction;
        table->cellAlignment = c.alignment;
        table->pivot = c.pivot;
        table->Reposition();
        EXPECT_EQ(Positions(table), c.positions);
    }
}

TEST_F(ChildLayoutTest, ASizeTweenKeepsItsTableLaidOut) {
    UITable* table = Make<UITable>({{100, 100}, {100, 100}});
    Frames();
    TweenWidth::Begin(*Child(table, 0).Get<UIWidget>(), 0.1f, 200)->updateTable = true;
    TweenWidth* outside = TweenWidth::Begin(*AddQuad(), 0.1f, 200);
    outside->updateTable = true;
    Frames(10);
    EXPECT_EQ(Positions(table), "(100,-50)(250,-50)");
    EXPECT_FALSE(outside->updateTable);
    EXPECT_FALSE(table->Enabled());
}

TEST_F(ChildLayoutTest, AnEnvelopeEnclosesASiblingButNotItselfOrAParent) {
    UIGrid* grid = MakeGrid(2);
    QuadWidget* background = AddQuad();
    auto* envelope = background->GetNode().Add<EnvelopContent>();
    envelope->targetRoot = &grid->Transform();
    envelope->padLeft = -10;
    envelope->padTop = 20;
    Frames();
    EXPECT_EQ(background->width(), 310);
    EXPECT_EQ(background->height(), 120);

    envelope->targetRoot = &background->Transform();
    envelope->Execute();
    EXPECT_TRUE(log.Contains("cannot be the same"));
    envelope->targetRoot = &root->Transform();
    envelope->Execute();
    EXPECT_TRUE(log.Contains("should not be a parent"));
    EXPECT_EQ(background->width(), 310);
}

TEST_F(ChildLayoutTest, AGridSortsByPlaceAndStaysInItsPanel) {
    panel->Setclipping(eClipping::eConstrainButDontClip);
    panel->SetbaseClipRegion({0, 0, 400, 400});
    UIGrid* grid = MakeGrid(2);
    grid->keepWithinPanel = true;
    for (const auto& [sorting, positions] :
         {std::pair{eSorting::eHorizontal, "(200,0)(0,0)"}, {eSorting::eVertical, "(0,0)(200,0)"}}) {
        grid->sorting = sorting;
        grid->Transform().SetLocalPosition({300, 0, 0});
        Child(grid, 0).Transform().SetLocalPosition({300, 50, 0});
        Child(grid, 1).Transform().SetLocalPosition({100, 0, 0});
        grid->Reposition();
        EXPECT_EQ(Positions(grid), positions);
        EXPECT_EQ(grid->Transform().LocalPosition(), (Vec3{-50, 0, 0}));
    }
}

}  // namespace
