/*
 * Lays children out in cells of equal size. Start, Update and direct calls reach Reposition, which
 * fetches the list, lets ResetPosition work out a cell for each child, and then constrains,
 * scrolls and reports. MoveChild either sets a position at once or hands it to a spring as a
 * target. AddChild and RemoveChild go straight to ResetPosition, so they neither constrain the
 * node to its panel nor call onReposition.
 */
#include "ui/controls/grid/UIGrid.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Scope.h"
#include "ui/controls/tween/SpringPosition.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtTools.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIGrid>();

namespace LightQz {

namespace {

const runtime::Described<UIGrid> describedUIGrid;

float SnapToCell(float position, float cellSize) {
    // Rounds to the nearest multiple of the cell size: with 200, a position of 290 becomes 200 and
    // 310 becomes 400. A size of 0 or less leaves the position as it is, which also avoids a
    // division by zero.
    return cellSize > 0 ? std::nearbyint(position / cellSize) * cellSize : position;
}

// A spring component can stay on its node after it has stopped, so a disabled one counts as none.
SpringPosition* RunningSpring(const runtime::Node& node) {
    auto* spring = node.Get<SpringPosition>();
    return spring != nullptr && spring->Enabled() ? spring : nullptr;
}

}  // namespace

void UIGrid::Describe(runtime::TypeInfo<UIGrid>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIGrid")
        .Base<UIChildLayout>()
        .Field("arrangement", &UIGrid::arrangement)
        .Field("maxPerLine", &UIGrid::maxPerLine)
        .Field("cellWidth", &UIGrid::cellWidth)
        .Field("cellHeight", &UIGrid::cellHeight)
        .Field("animateSmoothly", &UIGrid::animateSmoothly)
        .Field("sorted", &UIGrid::sorted);
}

void UIGrid::Start() {
    if (!mInitDone) {
        Init();
    }
    // The first layout puts children in their cells without springs. The configured value returns
    // at the end of Start.
    const runtime::ScopedAssign atOnce(animateSmoothly, false);
    Reposition();
    SetEnabled(false);
}

void UIGrid::Update() {
    // Unlike the table, the grid does not look at mReposition here, so enabling it by any means
    // gives one layout.
    Reposition();
    SetEnabled(false);
}

UIGrid::Children UIGrid::GetChildList() {
    Children children = CollectChildren();
    // Snapping starts from the place that each child already has, so the order does not affect it.
    // GetChild and GetIndex then count in the node's order.
    if (arrangement != UIEnum::eArrangement::eCellSnap) {
        SortChildren(children);
    }
    return children;
}

runtime::Transform* UIGrid::GetChild(int32_t index) {
    // The index counts in the sorted list, which is built anew on each call. A loop over all
    // children should fetch GetChildList once instead.
    const Children children = GetChildList();
    return index >= 0 && index < std::ssize(children) ? children[index] : nullptr;
}

int32_t UIGrid::GetIndex(const runtime::Transform* child) {
    const Children children = GetChildList();
    const auto found = std::ranges::find(children, child);
    return found != children.end() ? static_cast<int32_t>(found - children.begin()) : -1;
}

void UIGrid::AddChild(runtime::Transform* child) {
    if (child != nullptr) {
        // The parent has to change before the list is read, or the new child would get no cell.
        UISpace::SetParent(child->GetNode(), &GetNode());
        WgtTools::MarkParentAsChanged(&child->GetNode());
        ResetPosition(GetChildList());
    }
}

bool UIGrid::RemoveChild(runtime::Transform* child) {
    Children children = GetChildList();
    if (std::erase(children, child) == 0) {
        return false;
    }
    ResetPosition(children);
    return true;
}

void UIGrid::Reposition() {
    // A layout can be requested before Start. Init then looks up the panel early, and Start does
    // not repeat it. On an inactive node this waits.
    if (!mInitDone && GetNode().ActiveInTree()) {
        Init();
    }
    // The flag is cleared in any case, but it selects alphabetic sorting only if no other sorting
    // is set.
    if (std::exchange(sorted, false) && sorting == UIEnum::eSorting::eNone) {
        sorting = UIEnum::eSorting::eAlphabetic;
    }
    ResetPosition(GetChildList());
    if (keepWithinPanel) {
        ConstrainWithinPanel();
    }
    KeepInView();
    CallOnReposition();
}

void UIGrid::SetAtRest(bool isAtRest) {
    for (const runtime::Node* child : GetNode().Children()) {
        if (SpringPosition* spring = RunningSpring(*child)) {
            spring->SetAtRest(isAtRest);
        }
    }
}

void UIGrid::ResetPosition(const Children& children) {
    mReposition = false;
    const bool inRows = arrangement == UIEnum::eArrangement::eHorizontal;
    runtime::Vec2 lastCell;  // the highest column and row in use
    for (int32_t i = 0; i < std::ssize(children); ++i) {
        const auto slot = static_cast<float>(maxPerLine > 0 ? i % maxPerLine : i);
        const auto line = static_cast<float>(maxPerLine > 0 ? i / maxPerLine : 0);
        const runtime::Vec2 cell = inRows ? runtime::Vec2{slot, line} : runtime::Vec2{line, slot};
        lastCell = {std::max(lastCell.x, cell.x), std::max(lastCell.y, cell.y)};

        const runtime::Vec3 old = children[i]->LocalPosition();
        MoveChild(*children[i], arrangement == UIEnum::eArrangement::eCellSnap
                                    ? runtime::Vec3{SnapToCell(old.x, cellWidth), SnapToCell(old.y, cellHeight), old.z}
                                    : runtime::Vec3{cellWidth * cell.x, -cellHeight * cell.y, old.z});
    }
    if (pivot != UIEnum::ePivot::eTopLeft) {
        // The size reaches from the first cell's origin to the last one's, not to the outer edges.
        // Three columns of 200 give 400, so a centred pivot puts the middle column at x 0.
        ShiftToPivot({lastCell.x * cellWidth, lastCell.y * cellHeight});
    }
}

void UIGrid::MoveChild(runtime::Transform& child, runtime::Vec3 position) const {
    // The length is compared squared, so the limit of 0.0001 means a distance of 0.01. A child
    // nearer than that, with no running spring, is simply put in place.
    const runtime::Vec3 way = position - child.LocalPosition();
    // A running spring needs the new target even if the child is there now, or it would carry the child to the old one.
    if (animateSmoothly && (runtime::Dot(way, way) >= 0.0001f || RunningSpring(child.GetNode()) != nullptr)) {
        SpringPosition* spring = SpringPosition::Begin(child.GetNode(), position, 15);
        spring->ignoreTimeScale = true;
        spring->updateScrollView = true;
    } else {
        child.SetLocalPosition(position);
    }
}

}  // namespace LightQz
