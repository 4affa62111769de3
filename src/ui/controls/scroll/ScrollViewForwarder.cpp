/*
 * Relays input to a scroll view while the behaviour is active and enabled. OnPress settles which
 * view is used and records the press in mPressed; drag, wheel and pan events go straight to
 * scrollView. That field can be set from outside, and mScroll, the view adopted last, serves to
 * notice the change.
 */
#include "ui/controls/scroll/ScrollViewForwarder.h"

#include "ui/controls/scroll/UIScrollView.h"

template const runtime::Type& runtime::TypeOf<LightQz::ScrollViewForwarder>();

namespace LightQz {

void ScrollViewForwarder::Describe(runtime::TypeInfo<ScrollViewForwarder>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.ScrollViewForwarder")
        .Base<StreamDataBehaviour>()
        .Field("scrollView", &ScrollViewForwarder::scrollView)
        .Field("draggablePanel", &ScrollViewForwarder::draggablePanel)
        .Message("OnPress", &ScrollViewForwarder::OnPress)
        .Message("OnDrag", &ScrollViewForwarder::OnDrag)
        .Message("OnScroll", &ScrollViewForwarder::OnScroll)
        .Message("OnPan", &ScrollViewForwarder::OnPan);
}

void ScrollViewForwarder::Start() {
    mStarted = true;
    // This has to come first, because FindScrollView replaces an empty scrollView with the nearest
    // view.
    UpgradeSettings();
    FindScrollView();
}

void ScrollViewForwarder::OnDisable() {
    // CanForward fails once the behaviour is disabled, so a later release would not reach the
    // view.
    if (mPressed && mScroll) {
        mPressed = false;
        std::exchange(mScroll, nullptr)->Press(false);
    }
}

void ScrollViewForwarder::UpgradeSettings() {
    if (!scrollView && draggablePanel) {
        scrollView = std::exchange(draggablePanel, nullptr);
    }
}

void ScrollViewForwarder::FindScrollView() {
    auto* nearest = GetNode().GetAbove<UIScrollView>(true);
    if (!scrollView || mAutoFind || scrollView == nearest) {
        scrollView = nearest;
        mAutoFind = true;
    }
    mScroll = scrollView;
}

bool ScrollViewForwarder::CanForward() const {
    return scrollView && ActiveAndEnabled();
}

void ScrollViewForwarder::OnPress(bool pressed) {
    // A second finger would make the content jump between the two, and its release would end the drag of the first.
    if ((scrollView && scrollView->IsHeldByOtherPointer()) || (!pressed && !mPressed)) {
        return;
    }
    mPressed = pressed;
    // A view assigned since the last lookup is adopted, and clearing mAutoFind keeps the lookup
    // after the release from replacing it.
    if (mAutoFind && mScroll.Get() != scrollView.Get()) {
        mScroll = scrollView;
        mAutoFind = false;
    }
    if (CanForward()) {
        scrollView->Press(pressed);
        if (!pressed && mAutoFind && ActiveAndEnabled()) {
            FindScrollView();
        }
    }
}

void ScrollViewForwarder::TakePress(ScrollViewForwarder& other) {
    scrollView = mScroll = other.scrollView;
    // Clearing the other flag makes that node ignore its own release, so the press is ended
    // through this node.
    mPressed = std::exchange(other.mPressed, false);
}

void ScrollViewForwarder::OnDrag() {
    if (CanForward() && !scrollView->IsHeldByOtherPointer()) {
        scrollView->Drag();
    }
}

void ScrollViewForwarder::OnScroll(float delta) {
    if (CanForward()) {
        scrollView->Scroll(delta);
    }
}

void ScrollViewForwarder::OnPan(runtime::Vec2 delta) {
    if (CanForward()) {
        scrollView->OnPan(delta);
    }
}

}  // namespace LightQz
