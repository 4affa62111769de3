// The hovered node, the selected node and the tooltip.

#include "runtime/graphics/Camera.h"
#include "ui/controls/field/UIInput.h"
#include "ui/controls/navigation/UIKeyNavigation.h"
#include "ui/input/UICameraState.h"

namespace LightQz {
namespace {

/// Receivers expect a current pointer. For a change outside a processing pass, this makes it the controller until the
/// end of the scope.
class BorrowedController {
public:
    // `mBorrowed` was initialized before this body runs, so it still tells whether there was a
    // pointer before. A nested instance finds one, borrows nothing and leaves the end of the loan
    // to the outer scope.
    BorrowedController() {
        if (mBorrowed) {
            UICamera::currentTouch = UICamera::controller();
            UICamera::currentTouchID = UICamera::kNoPointer;
        }
    }
    // The earlier pointer was null, or nothing would have been borrowed, so null is the right
    // value to put back. Only the camera had to be remembered.
    ~BorrowedController() {
        if (mBorrowed) {
            MakeCurrent(mPreviousCamera.Get());
            UICamera::currentTouch = nullptr;
            UICamera::currentTouchID = UICamera::kNoPointer;
        }
    }
    BorrowedController(const BorrowedController&) = delete;
    BorrowedController& operator=(const BorrowedController&) = delete;

    /// If the controller was borrowed, the camera that draws the node becomes the current one.
    void UseCameraOf(const runtime::Node* node) const {
        if (UICamera* camera = mBorrowed && node != nullptr ? UICamera::FindCameraForLayer(node->Layer()) : nullptr) {
            MakeCurrent(camera);
        }
    }

private:
    // Keeps `current` and `currentCamera` in step, so that receivers do not see the camera of one
    // with the other.
    static void MakeCurrent(UICamera* camera) {
        UICamera::current = camera;
        UICamera::currentCamera = camera != nullptr ? camera->cachedCamera() : nullptr;
    }

    const bool mBorrowed = UICamera::currentTouch == nullptr;
    const runtime::Ref<UICamera> mPreviousCamera = UICamera::current;
};

/// Clears a reference to an inactive node, and returns what it then holds.
runtime::Node* KeepIfActive(runtime::Ref<runtime::Node>& node) {
    if (node && !node->ActiveInTree()) {
        node = nullptr;
    }
    return node.Get();
}

// After a hover or selection change in the middle of a press, the release sends no `OnClick`.
// `BeginPress` therefore sets the notification anew after its own hover change.
void CancelPendingClick() {
    if (UICamera::currentTouch != nullptr) {
        UICamera::currentTouch->clickNotification = UIEnum::eClickNotification::eNone;
    }
}

// Nodes without `UIKeyNavigation` leave the controller where it was.
void MoveControllerIfNavigable(runtime::Node& node) {
    if (node.Get<UIKeyNavigation>() != nullptr) {
        UICamera::controller()->current = &node;
    }
}

/// Returns the node on which the controller starts, or null.
runtime::Node* FindFirstNavigable(bool onlyIfStartsSelected) {
    // The first match in list order wins. Nodes with an explicit constraint are never chosen as a
    // start.
    for (const UIKeyNavigation* navigation : UIKeyNavigation::list()) {
        if (navigation->constraint != UIEnum::eConstraint::eExplicit &&
            (navigation->startsSelected || !onlyIfStartsSelected)) {
            return &navigation->GetNode();
        }
    }
    return nullptr;
}

void SendHoverOut(runtime::Node* node) {
    UICamera::Notify(node, "OnHover", false);
    UICamera::CallOnHover(node, false);
}

// Tolerates null, so callers can pass the old selection without a check. `SendTooltip` does the
// same.
void SendDeselect(runtime::Node* node) {
    if (node != nullptr) {
        UICamera::Notify(node, "OnSelect", false);
        CallCameraHook(UICamera::onSelect, UICamera::s_DicSelect, node, node, false);
    }
}

void SendTooltip(runtime::Node* node, bool show) {
    if (node != nullptr) {
        CallCameraHook(UICamera::onTooltip, UICamera::s_DicTooltipID, node, node, show);
        UICamera::Notify(node, "OnTooltip", show);
    }
}

}  // namespace

// Hover.

runtime::Node* UICamera::hoveredObject() {
    // During a drag this is the node under the pointer, which may differ from the stored hover;
    // the stored one is left untouched.
    if (currentTouch != nullptr && currentTouch->dragStarted) {
        return currentTouch->current.Get();
    }
    return KeepIfActive(UICameraState::Get().mHover);
}

bool UICamera::IsHighlighted(const runtime::Node* node) {
    // A finger that has been lifted hovers over nothing, so no node is highlighted while its
    // release is handled.
    const bool isLifted =
        currentTouch != nullptr && !currentTouch->pressStarted && currentScheme() == UIEnum::eControlScheme::eTouch;
    return !isLifted && hoveredObject() == node;
}

// Moves the hover in a fixed order: the old node hears that it lost the pointer while `mHover`
// still names it, then the new node is stored and told. Setting the same node again sends nothing.
void UICamera::SethoveredObject(runtime::Node* node) {
    UICameraState& state = UICameraState::Get();
    if (state.mHover == node) {
        return;
    }
    const BorrowedController borrowed;
    HideTooltip();
    // With the controller, hover takes the place of selection, so moving it drops the selected
    // node.
    if (currentScheme() == UIEnum::eControlScheme::eController) {
        SendDeselect(state.mSelected.Get());
        state.mSelected = nullptr;
    }
    // The hit test itself tells a forced-hit widget when the pointer leaves it.
    if (state.mHover && !state.IsInForcedHitLog(state.mHover.Get())) {
        SendHoverOut(state.mHover.Get());
    }

    state.mHover = node;
    CancelPendingClick();
    if (state.mHover) {
        MoveControllerIfNavigable(*node);
        // The camera is switched before the events, so that receivers see the one that draws the
        // node.
        borrowed.UseCameraOf(node);
        CallOnHover(node, true);
        Notify(node, "OnHover", true);
    }
}

void UICamera::CallOnHover(runtime::Node* node, bool isOver) {
    if (!m_onHover.Empty()) {
        m_onHover.Call(node, isOver, SelectCallbackId(s_DicHover, node));
    }
}

runtime::Node* UICamera::controllerNavigationObject() {
    // An inactive node has just been cleared by `KeepIfActive`, so the early return gives null for
    // it. A new start is searched only while the controller is in use and allowed.
    if (KeepIfActive(controller()->current) != nullptr || currentScheme() != UIEnum::eControlScheme::eController ||
        !current || !current->useController || ignoreControllerInput) {
        return controller()->current.Get();
    }
    runtime::Ref<runtime::Node> start = FindFirstNavigable(true);
    // Nodes marked `startsSelected` come first. Any other navigable node will do only if nothing
    // is hovered, so an existing hover is not taken away.
    if (!start && !UICameraState::Get().mHover) {
        start = FindFirstNavigable(false);
    }
    if (start) {
        SethoveredObject(start.Get());
    }
    return (controller()->current = start).Get();
}

// The old node is told and cleared here. The new one reaches the controller through
// `SethoveredObject`, which requires a `UIKeyNavigation` on it.
void UICamera::SetcontrollerNavigationObject(runtime::Node* node) {
    if (controller()->current && controller()->current != node) {
        SendHoverOut(controller()->current.Get());
        controller()->current = nullptr;
    }
    SethoveredObject(node);
}

// Selection.

runtime::Node* UICamera::selectedObject() {
    return KeepIfActive(UICameraState::Get().mSelected);
}

void UICamera::SetselectedObject(runtime::Node* node) {
    UICameraState& state = UICameraState::Get();
    // Selecting the selected node again sends no selection events, but it still brings the hover
    // and the controller back to it.
    if (state.mSelected == node) {
        SethoveredObject(node);
        controller()->current = node;
        return;
    }
    HideTooltip();
    const BorrowedController borrowed;
    state.ReplaceSelection(node);
    CancelPendingClick();
    // This sits between the two halves of the change, so that the receivers of `OnSelect` already
    // find the camera of the new node.
    borrowed.UseCameraOf(state.mSelected.Get());
    state.AnnounceSelection();
}

void UICameraState::ReplaceSelection(runtime::Node* node) {
    // Focus goes first, so that `inputHasFocus` is false while the old node handles its
    // deselection.
    mInputFocus = false;
    SendDeselect(mSelected.Get());
    mSelected = node;
}

void UICameraState::AnnounceSelection() {
    if (runtime::Node* node = mSelected.Get()) {
        MoveControllerIfNavigable(*node);
        // Focus is known before the events go out, so receivers of `OnSelect` can rely on
        // `inputHasFocus`.
        mInputFocus = node->Get<UIInput>() != nullptr;
        CallCameraHook(UICamera::onSelect, UICamera::s_DicSelect, node, node, true);
        UICamera::Notify(node, "OnSelect", true);
    }
}

// The tooltip.

runtime::Node* UICamera::tooltipObject() {
    return UICameraState::Get().mTooltip.Get();
}

// Hides the old tooltip before it stores and shows the new one. Null only hides, because
// `SendTooltip` skips it. The result is false if nothing changed, which includes any call while
// the key after `Mouse0` is current.
bool UICamera::ShowTooltip(runtime::Node* node) {
    UICameraState& state = UICameraState::Get();
    if (state.mTooltip == node || currentKey() == runtime::Key::Mouse0 + 1) {
        return false;
    }
    SendTooltip(state.mTooltip.Get(), false);
    state.mTooltip = node;
    state.mTooltipTime = 0;
    SendTooltip(state.mTooltip.Get(), true);
    return true;
}

// This also stops a pending long press, since `ProcessLongPress` does nothing while the time is 0.
void UICamera::CancelNextTooltip() {
    UICameraState::Get().mTooltipTime = 0;
}

}  // namespace LightQz
