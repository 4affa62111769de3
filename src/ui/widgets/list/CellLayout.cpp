/*
 * Computes cell positions and the cells near a window from an index alone, by dividing it into a
 * line and a slot within the line. `AlignToPivot` has to run after a change of pivot, sizes or
 * count, because it sets the `origin` on which the other results build. Window queries first
 * narrow the cells to a block of lines and slots, and the caller then tests the cells of that
 * block one by one.
 */
#include "ui/widgets/list/CellLayout.h"

#include <cmath>

#include "runtime/core/Numbers.h"
#include "ui/core/WgtMath.h"

namespace LightQz {

using UIEnum::eArrangement;

void CellLayout::AlignToPivot(int32_t count) {
    // The lower limit of 1 keeps the division below valid for an empty list.
    const int32_t perLine = std::clamp(count, 1, maxPerLine);
    const auto slots = static_cast<float>(perLine - 1), lines = static_cast<float>(count / perLine);
    const runtime::Vec2 steps =
        arrangement == eArrangement::eHorizontal ? runtime::Vec2{slots, lines} : runtime::Vec2{lines, slots};
    const runtime::Vec2 share = WgtMath::GetPivotOffset(pivot);
    origin = {-cellSize.x * steps.x * share.x, cellSize.y * steps.y * (1 - share.y)};
}

runtime::Vec2 CellLayout::Anchor(int32_t index) const {
    const auto line = static_cast<float>(index / maxPerLine), slot = static_cast<float>(index % maxPerLine);
    switch (arrangement) {
        case eArrangement::eHorizontal: return origin + runtime::Vec2{cellSize.x * slot, -cellSize.y * line};
        case eArrangement::eVertical: return origin + runtime::Vec2{cellSize.x * line, -cellSize.y * slot};
        default: return origin;
    }
}

runtime::Vec2 CellLayout::AnchorToCenter() const {
    return runtime::Scale(runtime::Vec2{0.5f, 0.5f} - WgtMath::GetPivotOffset(pivot), itemSize);
}

runtime::Bounds CellLayout::CellBounds(int32_t index) const {
    const runtime::Vec2 center = Anchor(index) + AnchorToCenter();
    return {{center.x, center.y, 0}, {itemSize.x / 2, itemSize.y / 2, 0}};
}

runtime::Bounds CellLayout::ContentBounds(int32_t count) const {
    runtime::Bounds content = CellBounds(0);
    // Three cells are enough to span the box. For 7 cells with 3 per line, cell 2 gives the full
    // line length and cell 6 the last line.
    content.Include(CellBounds(std::min(count, maxPerLine) - 1));
    content.Include(CellBounds(count - 1));
    return content;
}

CellLayout::Area CellLayout::AreaAround(const runtime::Bounds& window, int32_t count) const {
    const int32_t lineCount = count > 0 ? (count - 1) / maxPerLine + 1 : 0;
    // A cell touches the window if its distance from the first cell lies between these two.
    const runtime::Bounds first = CellBounds(0);
    const runtime::Vec3 low = window.Min() - first.Max(), high = window.Max() - first.Min();
    switch (arrangement) {
        case eArrangement::eHorizontal:
            // Cells go down as y falls, so the y distances are negated, which also swaps their
            // ends.
            return {StepsAround(-high.y, -low.y, cellSize.y, lineCount),
                    StepsAround(low.x, high.x, cellSize.x, maxPerLine)};
        case eArrangement::eVertical:
            return {StepsAround(low.x, high.x, cellSize.x, lineCount),
                    StepsAround(-high.y, -low.y, cellSize.y, maxPerLine)};
        default: return {{0, lineCount - 1}, {0, maxPerLine - 1}};
    }
}

CellLayout::Range CellLayout::StepsAround(float low, float high, float step, int32_t count) {
    // With a step of 0 the cells coincide along this axis, so none can be ruled out, and the
    // division must be avoided.
    if (step == 0) {
        return {0, count - 1};
    }
    const float a = low / step, b = high / step;
    // Rounds outwards, then clips to existing cells. A stretch from -50 to 250 with step 100 and
    // count 10 gives -1 to 3, clipped to 0 to 3. A count of 0 gives a last number of -1, an empty
    // range.
    return {std::max(runtime::ToInt(std::floor(std::min(a, b))), 0),
            std::min(runtime::ToInt(std::ceil(std::max(a, b))), count - 1)};
}

}  // namespace LightQz
