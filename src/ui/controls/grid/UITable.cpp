/*
 * Places children in rows and columns that take their size from the content. Reposition runs
 * LayOut, then scrolls the view and reports. The placing takes two passes: the first measures each
 * child and grows the boxes of its column and row, the second puts each child into its cell. They
 * can't be merged, because a child in a later row may still widen a column.
 */
#include "ui/controls/grid/UITable.h"

#include <algorithm>

#include "runtime/scene/Node.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"

template const runtime::Type& runtime::TypeOf<LightQz::UITable>();

namespace LightQz {

static const runtime::Described<UITable> describedUITable;

void UITable::Describe(runtime::TypeInfo<UITable>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UITable")
        .Base<UIChildLayout>()
        .Field("columns", &UITable::columns)
        .Field("direction", &UITable::direction)
        .Field("cellAlignment", &UITable::cellAlignment)
        .Field("padding", &UITable::padding);
}

void UITable::Start() {
    Init();
    Reposition();
    SetEnabled(false);
}

void UITable::LateUpdate() {
    // LayOut clears the flag, so a direct call to Reposition earlier in the frame also settles the
    // request and the work is not done twice.
    if (mReposition) {
        Reposition();
    }
    SetEnabled(false);
}

bool UITable::RepositionAbove(const runtime::Node& node) {
    auto* table = node.GetAbove<UITable>(true);
    if (table != nullptr) {
        table->SetrepositionNow(true);
    }
    return table != nullptr;
}

UITable::Children UITable::GetChildList() {
    // Below an inactive node no child is active in the tree, so the list is empty. Otherwise the
    // child's own flag, which CollectChildren checks, is enough.
    Children children = hideInactive && !GetNode().ActiveInTree() ? Children() : CollectChildren();
    SortChildren(children);
    return children;
}

void UITable::Reposition() {
    LayOut();
    KeepInView();
    CallOnReposition();
}

void UITable::LayOut() {
    if (!mInitDone && WgtTools::GetActiveBehaviour(this)) {
        Init();
    }
    mReposition = false;
    if (const Children children = GetChildList(); !children.empty()) {
        RepositionVariableSize(children);
    }
    if (keepWithinPanel) {
        ConstrainWithinPanel();
    }
}

runtime::Bounds UITable::MeasureChild(runtime::Transform& child) const {
    return WgtMath::CalculateRelativeWidgetBoundConsider(&child, !hideInactive);
}

runtime::Vec2 UITable::RepositionVariableSize(const Children& children) {
    const std::size_t count = children.size();
    // Without columns the single row is never finished, so it counts as one cell longer than it is.
    const std::size_t perRow = columns > 0 ? static_cast<std::size_t>(columns) : count + 1;

    // The boxes of the columns and rows always contain the origin of their children.
    std::vector<runtime::Bounds> cellBoxes(count), columnBoxes(std::min(perRow, count)), rowBoxes(count / perRow + 1);
    // With 3 columns and 7 children there are 3 row boxes, and the child at index 5 counts towards
    // column 2 and row 1.
    for (std::size_t i = 0; i < count; ++i) {
        const runtime::Bounds box = MeasureChild(*children[i]);
        const runtime::Vec3 scale = children[i]->LocalScale();
        // The measured box leaves out the child's own scale, so it is applied here: a width of 100
        // at scale 0.5 takes up 50.
        cellBoxes[i] = {runtime::Scale(box.center, scale), runtime::Scale(box.extents, scale)};
        columnBoxes[i % perRow].Include(cellBoxes[i]);
        rowBoxes[i / perRow].Include(cellBoxes[i]);
    }

    const runtime::Vec2 alignment = WgtMath::GetPivotOffset(cellAlignment);
    runtime::Vec2 offset;
    for (std::size_t i = 0; i < count; ++i) {
        const runtime::Bounds& box = cellBoxes[i];
        const runtime::Vec2 cell{columnBoxes[i % perRow].Size().x, rowBoxes[i / perRow].Size().y};
        const runtime::Vec2 spare{cell.x - box.Size().x, cell.y - box.Size().y};
        // Subtracting the box's minimum aligns its edge, not the child's origin. In a first cell
        // 100 wide with padding 5, a box from -20 to 40 leaves 40 spare; at alignment 0.5, x is 0
        // + 20 + 20 + 5 = 45, so the box spans 25 to 85 within 5 to 105.
        const float x = offset.x - box.Min().x + spare.x * alignment.x + padding.x;
        // The vertical offset grows in both directions. Downwards it is negated and the top edge
        // is aligned, so the spare space above the child is the share 1 - alignment.y.
        const float y = direction == UIEnum::eUITableDirection::eUp
                            ? offset.y - box.Min().y + spare.y * alignment.y + padding.y
                            : -offset.y - box.Max().y - spare.y * (1 - alignment.y) - padding.y;
        children[i]->SetLocalPosition(AdjustPosition({x, y, children[i]->LocalPosition().z}));

        offset.x += cell.x + 2 * padding.x;
        if ((i + 1) % perRow == 0) {
            offset = {0, offset.y + cell.y + 2 * padding.y};
        }
    }

    if (pivot != UIEnum::ePivot::eTopLeft) {
        // Measured after the placing, since the offset describes just the last row and not the
        // width of the whole block.
        const runtime::Vec3 size = WgtMath::CalculateRelativeWidgetBoundsTransform(&Transform()).Size();
        ShiftToPivot({size.x, size.y});
    }
    return offset;
}

}  // namespace LightQz
