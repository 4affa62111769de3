#pragma once

#include <algorithm>

#include "runtime/math/Shapes.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

/// The geometry of a `MyReusableGrid`: where the cell of a data index lies, and which cells overlap a window. Nothing
/// is stored for each cell, so the length of the list costs neither time nor memory.
struct CellLayout {
    /// Sets `origin` so that `pivot` of a list of `count` entries lies at the grid's origin.
    void AlignToPivot(int32_t count);

    /// The local position of the item that shows the index.
    runtime::Vec2 Anchor(int32_t index) const;
    runtime::Bounds CellBounds(int32_t index) const;
    /// The box around the first `count` cells, of which there must be at least one.
    runtime::Bounds ContentBounds(int32_t count) const;

    /// Calls `visit` with each index below `count` whose cell touches the window, in ascending order, until it returns
    /// false.
    template <class Visit>
    void ForEachInside(const runtime::Bounds& window, int32_t count, Visit visit) const {
        const Area area = AreaAround(window, count);
        for (int64_t line = area.lines.first; line <= area.lines.last; ++line) {
            const int64_t last = std::min<int64_t>(line * maxPerLine + area.slots.last, count - 1);
            for (int64_t index = line * maxPerLine + area.slots.first; index <= last; ++index) {
                if (CellBounds(static_cast<int32_t>(index)).Intersects(window) && !visit(static_cast<int32_t>(index))) {
                    return;
                }
            }
        }
    }

    UIEnum::eArrangement arrangement = UIEnum::eArrangement::eHorizontal;
    UIEnum::ePivot pivot = UIEnum::ePivot::eTopLeft;
    /// At least 1.
    int32_t maxPerLine = 1;
    runtime::Vec2 cellSize{};
    runtime::Vec2 itemSize{};
    /// The position of the first item.
    runtime::Vec2 origin{};

private:
    struct Range {
        int32_t first, last;
    };
    /// A block of lines, and of positions within each line.
    struct Area {
        Range lines, slots;
    };

    /// The offset from an item's position to its centre.
    runtime::Vec2 AnchorToCenter() const;
    /// Returns a block that contains all cells which touch the window, and few others.
    Area AreaAround(const runtime::Bounds& window, int32_t count) const;
    /// Returns the numbers below `count` that cover the stretch from `low` to `high` when multiplied by `step`.
    static Range StepsAround(float low, float high, float step, int32_t count);
};

}  // namespace LightQz
