/*
 * Switches the parts of the bar by whether there is anything to scroll. `ForceUpdate` reads that
 * from `mSize`, then replaces the size with the fixed one before the base class uses it.
 */
#include "ui/widgets/scroll/MyUIScrollBar.h"

#include "ui/controls/button/UIButton.h"
#include "ui/core/UIWidget.h"
#include "ui/input/UIEventListener.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyUIScrollBar>();

namespace LightQz {

static const runtime::Described<MyUIScrollBar> describedMyUIScrollBar;

void MyUIScrollBar::Describe(runtime::TypeInfo<MyUIScrollBar>& type) {
    type.Name("WgtExtend.List.MyUIScrollBar")
        .Base<UIScrollBar>()
        .Field("minusBtn", &MyUIScrollBar::minusBtn)
        .Field("addBtn", &MyUIScrollBar::addBtn)
        .Field("btnStep", &MyUIScrollBar::btnStep);
}

void MyUIScrollBar::OnStart() {
    UIScrollBar::OnStart();
    for (const UIButton* button : {minusBtn.Get(), addBtn.Get()}) {
        if (button != nullptr) {
            UIEventListener::Get(&button->GetNode());
        }
    }
    // Hidden until the first `ForceUpdate` knows whether the content fits.
    if (mFG) {
        mFG->GetNode().SetActive(false);
    }
}

void MyUIScrollBar::ForceUpdate() {
    if (mFG) {
        // Cleared here because the early return below skips the base class.
        mIsDirty = false;
        // The margin lets a size that rounding has left just under 1 count as full.
        const bool canScroll = mSize < 0.99999f;
        mFG->GetNode().SetActive(canScroll);
        if (thumb) {
            thumb->GetNode().SetActive(canScroll);
        }
        for (UIButton* button : {minusBtn.Get(), addBtn.Get()}) {
            if (button != nullptr) {
                button->SetIsEnabled(canScroll);
            }
        }
        if (!canScroll) {
            return;
        }
        // This is still below the limit above, so another update without a new size finds that the
        // bar can scroll.
        mSize = 0.1f;
    }
    UIScrollBar::ForceUpdate();
}

}  // namespace LightQz
