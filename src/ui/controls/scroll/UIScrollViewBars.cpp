// How the scroll view drives its scroll bars and follows them.

#include "kernel/math/MathEx.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Scope.h"
#include "ui/controls/bar/UIScrollBar.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/panel/UIPanel.h"

namespace LightQz {

using namespace runtime;
using UIEnum::eShowCondition;

bool UIScrollView::HasScrollbars() const {
    return horizontalScrollBar || verticalScrollBar;
}

void UIScrollView::CheckScrollbars() {
    const auto bind = [this](UIProgressBar& bar, bool isNeeded) {
        EventDelegate::AddCallShot(bar.onChange, Bind<&UIScrollView::OnScrollBar>(this),
                                   SelectCallbackId(s_DicScroll, &bar.GetNode()), false);
        bar.GetNode().Broadcast("CacheDefaultColor");
        bar.Setalpha(isNeeded ? 1 : 0);
    };
    const bool always = showScrollBars == eShowCondition::eAlways;
    if (horizontalScrollBar) {
        bind(*horizontalScrollBar, always || shouldMoveHorizontally());
    }
    if (verticalScrollBar) {
        bind(*verticalScrollBar, always || shouldMoveVertically());
    }
}

void UIScrollView::FadeScrollbars(float deltaTime) {
    if (showScrollBars == eShowCondition::eAlways) {
        return;
    }
    const bool mayShow = showScrollBars != eShowCondition::eWhenDragging || isDragging() || Length(mMomentum) > 0.01f;
    const auto fade = [deltaTime](UIProgressBar& bar, bool isShown) {
        const float alpha = MathEx::Clamp01(bar.alpha() + (isShown ? 6 : -3) * deltaTime);
        if (alpha != bar.alpha()) {
            bar.Setalpha(alpha);
        }
    };
    if (verticalScrollBar) {
        fade(*verticalScrollBar, mayShow && shouldMoveVertically());
    }
    if (horizontalScrollBar) {
        fade(*horizontalScrollBar, mayShow && shouldMoveHorizontally());
    }
}

void UIScrollView::UpdateScrollbars(bool recalculateBounds) {
    if (!mPanel) {
        return;
    }
    if (recalculateBounds) {
        InvalidateBounds();
    }
    if (!HasScrollbars()) {
        return;
    }
    if (recalculateBounds && !IsHeld()) {
        shouldMove() ? StartCoasting() : Rest();
    }
    const auto update = [this](UIProgressBar* bar, float min, float max, float center, float size, float border,
                               bool inverted) {
        if (bar != nullptr && max > min) {
            const float half = static_cast<float>(RoundToInt(size) & ~1) * 0.5f - border;
            UpdateScrollbarsInfo(bar, center - half - min, max - (center + half), max - min, 2 * half, inverted);
        }
    };
    const Bounds content = bounds();
    const Vec4 clip = mPanel->finalClipRegion();
    const Vec2 border = SoftBorder();
    update(horizontalScrollBar.Get(), content.Min().x, content.Max().x, clip.x, clip.z, border.x, false);
    update(verticalScrollBar.Get(), content.Min().y, content.Max().y, clip.y, clip.w, border.y, true);
}

void UIScrollView::UpdateScrollbarsLater() {
    InvalidateBounds();
    if (mPanel) {
        mPanel->UpdateScrollView();
    }
}

float UIScrollView::BarValue(float before, float after, bool inverted) {
    const float value = before + after > 0.001f ? before / (before + after) : 1;
    return inverted ? 1 - value : value;
}

void UIScrollView::UpdateScrollbarsInfo(UIProgressBar* bar, float contentMin, float contentMax, float contentSize,
                                        float viewSize, bool inverted) {
    if (bar == nullptr) {
        return;
    }
    const ScopedAssign ignoring(mIgnoreCallbacks, true);
    // For content that fits, the bar shows the empty space around it instead.
    const bool fits = viewSize >= contentSize;
    float before = MathEx::Clamp01((fits ? -contentMin : contentMin) / contentSize);
    float after = MathEx::Clamp01((fits ? -contentMax : contentMax) / contentSize);
    bar->Set(BarValue(before, after, inverted), true);
    if (fits && contentSize > 0) {
        before = MathEx::Clamp01(before / contentSize);
        after = MathEx::Clamp01(after / contentSize);
    }
    if (auto* scrollBar = dynamic_cast<UIScrollBar*>(bar)) {
        scrollBar->SetbarSize(1 - (before + after));
    }
}

void UIScrollView::OnClipRegionChanged() {
    if (!HasScrollbars() || HasPages()) {
        BringBackLater();
    }
    UpdatePosition();
}

void UIScrollView::UpdatePosition() {
    if (mIgnoreCallbacks || !HasScrollbars()) {
        return;
    }
    const ScopedAssign ignoring(mIgnoreCallbacks, true);
    InvalidateBounds();
    SetDragAmount(horizontalScrollBar ? horizontalScrollBar->Value() : PivotAmount().x,
                  verticalScrollBar ? verticalScrollBar->Value() : PivotAmount().y, false);
    UpdateScrollbars(true);
}

void UIScrollView::OnScrollBar(int32_t /*userID*/) {
    if (!mIgnoreCallbacks) {
        const ScopedAssign ignoring(mIgnoreCallbacks, true);
        SetDragAmount(horizontalScrollBar ? horizontalScrollBar->Value() : 0,
                      verticalScrollBar ? verticalScrollBar->Value() : 0, false);
    }
}

}  // namespace LightQz
