// How the scroll view drives its scroll bars and follows them.

#include "kernel/math/MathEx.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Scope.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/panel/UIPanel.h"

namespace LightQz {

using namespace runtime;
using UIEnum::eShowCondition;

bool UIScrollView::HasScrollbars() const {
    return false;
}

void UIScrollView::CheckScrollbars() {}

void UIScrollView::FadeScrollbars(float deltaTime) {
    static_cast<void>(deltaTime);
}

void UIScrollView::UpdateScrollbars(bool recalculateBounds) {
    if (!mPanel) {
        return;
    }
    if (recalculateBounds) {
        InvalidateBounds();
    }
}

float UIScrollView::BarValue(float before, float after, bool inverted) {
    const float value = before + after > 0.001f ? before / (before + after) : 1;
    return inverted ? 1 - value : value;
}

void UIScrollView::UpdateScrollbarsInfo(UIProgressBar*, float, float, float, float, bool) {}

void UIScrollView::UpdatePosition() {}

void UIScrollView::OnScrollBar(int32_t /*userID*/) {}

}  // namespace LightQz
