/*
 * Turns a row number into a distance in row heights and scrolls the node's panel that far from its
 * present local position. Without a panel it does nothing.
 */
#include "ui/widgets/scroll/MyScrollViewControl.h"

#include "runtime/scene/Node.h"
#include "ui/core/panel/UIPanel.h"

namespace LightQz {

static const runtime::Described<MyScrollViewControl> describedMyScrollViewControl;

void MyScrollViewControl::Describe(runtime::TypeInfo<MyScrollViewControl>& type) {
    type.Name("WgtExtend.List.MyScrollViewControl").Base<Behaviour>();
}

void MyScrollViewControl::F_SetRowTop(int32_t maxRow, int32_t stopRow, float rowHeight, int32_t maxShow) {
    auto* panel = GetNode().Get<UIPanel>();
    if (panel == nullptr) {
        return;
    }
    // Subtracted in 64 bits, so that extreme counts cannot overflow.
    const int64_t lastTopRow = int64_t{maxRow} - maxShow;
    // With 20 rows and 6 in view the last top row is 14: row 17 gives 14, row 10 gives 10 and row
    // 4 gives 0.
    const int64_t rows = lastTopRow > 0 && lastTopRow < stopRow ? lastTopRow : maxShow < stopRow ? stopRow : 0;
    const float distance = static_cast<float>(rows) * rowHeight;
    panel->ScrollTo(Transform().LocalPosition() + runtime::Vec3{0, distance, 0});
}

}  // namespace LightQz
