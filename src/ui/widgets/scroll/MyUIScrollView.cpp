/*
 * Adds three things to the scroll view: a request for more items when a drag ends beyond the list,
 * a choice of how content is measured, and a spring for short content. The request needs a grid
 * and a callback, set by `RegiestGetSection` and dropped by `RemoveGetSection`. The bar update
 * turns the hidden parts of the content into the bar's size.
 */
#include "ui/widgets/scroll/MyUIScrollView.h"

#include "kernel/math/MathEx.h"
#include "runtime/core/Log.h"
#include "runtime/core/Scope.h"
#include "ui/controls/bar/UIScrollBar.h"
#include "ui/controls/grid/UIGrid.h"
#include "ui/controls/scroll/SpringPanel.h"
#include "ui/core/WgtMath.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/widgets/scroll/MyWgtMath.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyUIScrollView>();

namespace LightQz {

using namespace runtime;

static const Described<MyUIScrollView> describedMyUIScrollView;

void MyUIScrollView::Describe(TypeInfo<MyUIScrollView>& type) {
    type.Name("WgtExtend.List.MyUIScrollView")
        .Base<UIScrollView>()
        .Field("CalcCellSize", &MyUIScrollView::CalcCellSize)
        .Field("springBack", &MyUIScrollView::springBack)
        .Field("PixelFix", &MyUIScrollView::PixelFix)
        .Message("RemoveGetSection", &MyUIScrollView::RemoveGetSection)
        .Message("SpringResetPosition", &MyUIScrollView::SpringResetPosition);
}

void MyUIScrollView::RegiestGetSection(UIGrid* itemGrid, GetSection callback, luaBridge::CallbackId callbackID) {
    grid = itemGrid;
    GetSectionCallback = std::move(callback);
    callbakcID = callbackID;
    RegistonDragFinished(Bind<&MyUIScrollView::OnDragFinished>(this));
}

void MyUIScrollView::RemoveGetSection() {
    // Binds the same method and object as the registration, so that the two match.
    RemoveonDragFinished(Bind<&MyUIScrollView::OnDragFinished>(this));
    grid = nullptr;
    GetSectionCallback = nullptr;
}

void MyUIScrollView::OnDragFinished(int32_t /*userID*/) {
    // The grid may have been destroyed since it was registered.
    if (!grid || !mPanel) {
        return;
    }
    const auto items = grid->GetChildList();
    if (items.empty()) {
        return;
    }
    // Takes each item as a row of its own.
    float length = grid->cellHeight * static_cast<float>(items.size());
    if (CalcCellSize) {
        const auto* first = items.front()->GetNode().Get<UIWidget>();
        const auto* last = items.back()->GetNode().Get<UIWidget>();
        if (first == nullptr || last == nullptr) {
            Log::Error("Grid下Item没有挂UIWidget组件！");
            return;
        }
        // Centre to centre, plus half of each end item. With the first item at 0 and 100 high, and
        // the last at -250 and 140 high, the length is 250 + 50 + 70 = 370.
        length = std::abs(items.back()->LocalPosition().y - items.front()->LocalPosition().y) +
                 static_cast<float>(first->height() / 2 + last->height() / 2);
    }
    // The clip offset falls as the list scrolls on. With a length of 1000 and a view of 400 the
    // limit is -600: an offset of -650 asks for more, exactly -600 does not. A list of 300 gives
    // 100, so a drag that ends at offset 0 asks too.
    if (mPanel->clipOffset().y < mPanel->height() - length && GetSectionCallback) {
        GetSectionCallback(callbakcID);
    }
}

Bounds MyUIScrollView::MeasureContent() {
    return PixelFix ? WgtMath::CalculateRelativeWidgetBounds(&Transform(), &Transform(), false, false)
                    : MyWgtMath::CalculateRelativeWidgetBounds(&Transform(), &Transform(), false);
}

void MyUIScrollView::UpdateScrollbarsInfo(UIProgressBar* bar, float contentMin, float contentMax, float contentSize,
                                          float viewSize, bool inverted) {
    if (bar == nullptr) {
        return;
    }
    // Keeps the view from reacting to the value that it sets itself; the flag returns to its old
    // state on leaving.
    const ScopedAssign ignoring(mIgnoreCallbacks, true);
    float hidden = 0;
    if (viewSize < contentSize) {
        // With 450 hidden before and 150 after, of 1000, the shares are 0.45 and 0.15 and the bar
        // size is 0.4. Dragged 50 past the start, the first share is clamped to 0 and the second
        // is 0.65, so the bar shrinks to 0.35.
        const float before = MathEx::Clamp01(contentMin / contentSize);
        const float after = MathEx::Clamp01(contentMax / contentSize);
        hidden = before + after;
        bar->Set(BarValue(before, after, inverted), true);
    }
    // A plain progress bar has no size to set. Content that fits gives size 1, at which
    // `MyUIScrollBar` hides its thumb.
    if (auto* scrollBar = dynamic_cast<UIScrollBar*>(bar)) {
        scrollBar->SetbarSize(1 - hidden);
    }
}

float MyUIScrollView::GetVerticalBoundPanelRatio() {
    if (FindPanel() == nullptr) {
        throw NullReferenceError();
    }
    // The border counts on both sides: 900 of content, a border of 10 and a panel of 400 give 920
    // / 400 = 2.3.
    return (bounds().Size().y + 2 * SoftBorder().y) / mPanel->height();
}

void MyUIScrollView::ScrollNoActive(float delta) {
    if (Enabled()) {
        AddWheelDelta(delta);
    }
}

void MyUIScrollView::SpringResetPosition() {
    if (!springBack || FindPanel() == nullptr || mPanel->clipping() != UIEnum::eClipping::eSoftClip) {
        return;
    }
    // A spring that is still running would pull against the new move.
    DisableSpring();
    // Measured anew over the active widgets, whatever `PixelFix` says.
    const Bounds content = WgtMath::CalculateRelativeWidgetBoundConsider(&Transform(), false);
    // Without any width or height there is nothing to align.
    if (content.extents.x == 0 || content.extents.y == 0) {
        return;
    }
    if (mPanel->height() < content.Size().y) {
        // The limits must come from the content as it is now, not from stored bounds.
        InvalidateBounds();
        RestrictWithinBounds(false, canMoveHorizontally(), canMoveVertically());
        return;
    }
    SpringPanel::Begin(GetNode(), Transform().LocalPosition() + OffsetToDragAmount(content, PivotAmount()), 100);
}

}  // namespace LightQz
