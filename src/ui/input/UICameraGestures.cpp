// The state machine of one pointer: press, drag, long press, release, click and drop. Receivers may destroy nodes, so
// each step reads the pointer's references again.

#include "runtime/core/Scope.h"
#include "runtime/graphics/Camera.h"
#include "ui/input/UICameraState.h"

namespace LightQz {

using UIEnum::eClickNotification;
using UIEnum::eControlScheme;

namespace {

// The check must come before a finger ID is used as a bit index. The -1 of the controller fails
// it, so the controller leaves no per-finger mark.
bool IsTrackedFinger(int32_t fingerID) {
    return fingerID >= 0 && fingerID < UICamera::MaxSupportFingerNum;
}

// The marks outlive the press: they stay set until `ForgetReleasedFingers` drops them. A press on
// `fallThrough` does not count as a press on the UI.
void MarkOverUI(const UICameraMouseOrTouch& touch) {
    if (touch.pressed && touch.pressed != UICamera::fallThrough) {
        UICameraState::Get().mIsOverUI = true;
        if (IsTrackedFinger(touch.fingerID)) {
            UICameraState::Get().mIsOverFingerUI.set(touch.fingerID);
        }
    }
}

// The camera hook is skipped when nothing is pressed, but the nodes that the hit passes through to
// are served either way. `touch.pressed` is read again for the message, since the hook may have
// changed it.
void SendPress(UICameraMouseOrTouch& touch, bool pressed) {
    if (touch.pressed) {
        CallCameraHook(UICamera::onPress, pressed ? UICamera::s_DicPressID : UICamera::s_DicTouchPress, touch.pressed,
                       touch.pressed.Get(), pressed);
    }
    UICamera::Notify(touch.pressed.Get(), "OnPress", pressed);
    UICamera::CallThroughOnPress(pressed);
}

void SendDragStart(UICameraMouseOrTouch& touch) {
    CallCameraHook(UICamera::onDragStart, UICamera::s_DicDragStart, touch.dragged, touch.dragged.Get());
    UICamera::Notify(touch.dragged.Get(), "OnDragStart");
}

void SendDragOver(UICameraMouseOrTouch& touch, const runtime::Ref<runtime::Node>& receiver) {
    CallCameraHook(UICamera::onDragOver, UICamera::s_DicDragOver, touch.last, touch.last.Get(), touch.dragged.Get());
    UICamera::Notify(receiver.Get(), "OnDragOver", touch.dragged);
}

void SendDragOut(UICameraMouseOrTouch& touch, const StreamDataBehaviour::CallbackIds& ids) {
    CallCameraHook(UICamera::onDragOut, ids, touch.last, touch.last.Get(), touch.dragged.Get());
    UICamera::Notify(touch.last.Get(), "OnDragOut", touch.dragged);
}

// Starts a press on the node of the latest hit test. Selection changes through `ReplaceSelection`
// and `AnnounceSelection` instead of `SetselectedObject`, because the latter also cancels the
// pending click, and this press could then never end in one.
void BeginPress(UICameraMouseOrTouch& touch, float tooltipDelay) {
    UICameraState& state = UICameraState::Get();
    UICamera::HideTooltip();
    // A value other than 0 means that a long press is still pending; `ProcessLongPress` checks for
    // that.
    state.mTooltipTime = RealTime::time() + tooltipDelay;
    touch.pressStarted = true;
    SendPress(touch, false);  // The release of an earlier press may have been missed.
    if (UICamera::currentScheme() == eControlScheme::eMouse && UICamera::hoveredObject() == nullptr && touch.current) {
        UICamera::SethoveredObject(touch.current.Get());
    }

    touch.pressed = touch.dragged = touch.current;
    // This has to follow the hover change above, which sets the notification to `eNone`.
    touch.clickNotification = eClickNotification::eBasedOnDelta;
    touch.totalDelta = {};
    touch.dragStarted = false;
    // This comes before the delivery, so that a press that destroys its own view still does not reach the game world.
    MarkOverUI(touch);
    SendPress(touch, true);
    // The node is read after the delivery, so a receiver that changed `pressed` also changes what
    // gets selected. If it is null by now, the old node is only deselected.
    if (state.mSelected != touch.pressed) {
        state.ReplaceSelection(touch.pressed.Get());
        state.AnnounceSelection();
    }
}

/// `click` and `drag` are the squared thresholds.
void ContinuePress(UICameraMouseOrTouch& touch, float click, float drag) {
    // A pointer that neither moved nor changed its node has nothing to report.
    if (!touch.pressed || (touch.delta == runtime::Vec2{} && touch.last == touch.current)) {
        return;
    }
    touch.totalDelta += touch.delta;
    // The squared length is compared with squared thresholds, which saves a square root. With a
    // drag threshold of 10 the limit is 100: a movement of (6, 7) gives 85 and starts nothing, (8,
    // 7) gives 113 and starts the drag.
    const float moved = runtime::Dot(touch.totalDelta, touch.totalDelta);
    const bool leftNode = touch.last != touch.current;
    const bool starts = !touch.dragStarted;
    if (starts) {
        // Leaving the node starts a drag at once, however short the movement.
        if (!leftNode && moved <= drag) {
            return;
        }
        touch.dragStarted = true;
        // The earlier frames returned without sending anything, so the first `OnDrag` carries the
        // whole movement since the press.
        touch.delta = touch.totalDelta;
    }

    const runtime::ScopedAssign dragging(UICamera::isDragging, true);
    UICamera::HideTooltip();
    if (starts) {
        SendDragStart(touch);
        SendDragOver(touch, touch.last);
    }
    // This is read after the start of the drag and before the other events. A click that was
    // cancelled by then stays cancelled, even if a later receiver sets the notification again.
    const bool clickWasCancelled = touch.clickNotification == eClickNotification::eNone;
    // If the pointer goes from A to B in the frame that starts the drag, A gets `OnDragStart`,
    // `OnDragOver` and `OnDragOut`, then B gets `OnDragOver`, and last A gets `OnDrag`.
    if (leftNode) {
        SendDragOut(touch, UICamera::s_DicDragOut);
        SendDragOver(touch, touch.current);
    }
    CallCameraHook(UICamera::onDrag, UICamera::s_DicDragID, touch.dragged, touch.delta, touch.pos);
    UICamera::Notify(touch.dragged.Get(), "OnDrag", UICameraState::Get().PackDelta(touch.delta));
    touch.last = touch.current;
    if (clickWasCancelled || (touch.clickNotification == eClickNotification::eBasedOnDelta && moved > click)) {
        touch.clickNotification = eClickNotification::eNone;
    }
}

void SendClick(UICameraMouseOrTouch& touch, float doubleClickInterval) {
    UICamera::HideTooltip();
    CallCameraHook(UICamera::onClick, UICamera::s_DicTouchPress, touch.pressed, touch.pressed.Get());
    UICamera::Notify(touch.pressed.Get(), "OnClick");
    UICamera::CallThroughClick();
    // A click time of 0 means that there was no earlier click.
    if (touch.clickTime != 0 && RealTime::time() < touch.clickTime + doubleClickInterval) {
        CallCameraHook(UICamera::onDoubleClick, UICamera::s_DicTouchPress, touch.pressed, touch.pressed.Get());
        UICamera::Notify(touch.pressed.Get(), "OnDoubleClick");
    }
    // The time is stored after a double click too, so fast clicks chain. With an interval of 0.3
    // s, clicks at 10.0, 10.2 and 10.4 s send `OnDoubleClick` for both the second and the third.
    touch.clickTime = RealTime::time();
}

}  // namespace

void UICamera::ProcessTouch(bool pressed, bool released) {
    const PointerRecord touch = currentTouch;  // A receiver may remove the touch.
    if (touch == nullptr) {
        throw runtime::NullReferenceError("There is no current touch!");
    }
    if (released) {
        CancelNextTooltip();
    }
    const bool isMouse = currentScheme() == eControlScheme::eMouse;
    const auto squared = [](float length) { return length * length; };
    const float click = squared(isMouse ? mouseClickThreshold : touchClickThreshold);
    const float drag = squared(isMouse ? mouseDragThreshold : touchDragThreshold);

    // This is sampled first, because `ProcessRelease` clears `pressed`. An old press is released
    // before a new one begins; a press that began and ended in the same frame is released at the
    // end.
    const bool wasPressed = static_cast<bool>(touch->pressed);
    if (released && wasPressed) {
        ProcessRelease(*touch, isMouse, click, drag);
    }
    if (pressed) {
        BeginPress(*touch, tooltipDelay);
    } else {
        MarkOverUI(*touch);
        ContinuePress(*touch, click, drag);
    }
    if (wasPressed) {
        ProcessLongPress(*touch);
    } else if (released) {
        ProcessRelease(*touch, isMouse, click, drag);
    }
}

// Fires at most once for each press, because it clears the tooltip time that it requires. Starting
// a drag or leaving the node rules it out.
void UICamera::ProcessLongPress(UICameraMouseOrTouch& touch) const {
    if (touch.deltaTime() > tooltipDelay && touch.pressed == touch.current && !touch.dragStarted &&
        UICameraState::Get().mTooltipTime != 0) {
        CancelNextTooltip();
        if (longPressTooltip) {
            ShowTooltip(touch.pressed.Get());
        }
        Notify(touch.current.Get(), "OnLongPress");
    }
}

void UICamera::ProcessRelease(UICameraMouseOrTouch& touch, bool isMouse, float click, float drag) const {
    UICameraState& state = UICameraState::Get();
    // `IsHighlighted` reads this, so a touch already counts as lifted while the receivers below
    // run.
    touch.pressStarted = false;
    // This runs on both ways out, including the early return. Clearing the references last lets
    // the receivers of the click and the drop still read them.
    const runtime::ScopeExit endPress([&] {
        if (IsTrackedFinger(touch.fingerID)) {
            state.mReleaceFingerID.set(touch.fingerID);
        }
        touch.dragStarted = false;
        touch.pressed = touch.dragged = nullptr;
    });
    if (!touch.pressed) {
        return;
    }

    if (touch.dragStarted) {
        SendDragOut(touch, s_DicTouch);
        CallCameraHook(onDragEnd, s_DicTouchDragged, touch.dragged, touch.dragged.Get());
        Notify(touch.dragged.Get(), "OnDragEnd");
    }
    state.mLastClickPos = touch.pos;
    SendPress(touch, false);
    if (isMouse && HasCollider(touch.pressed.Get())) {
        // `SethoveredObject` ignores a node that is already hovered, so in that case the hover
        // events are sent directly.
        if (state.mHover == touch.current) {
            CallOnHover(touch.current.Get(), true);
            Notify(touch.current.Get(), "OnHover", true);
        } else {
            SethoveredObject(touch.current.Get());
        }
    }

    const float moved = runtime::Dot(touch.totalDelta, touch.totalDelta);
    // This is read after the hover change above, because that change cancels the pending click.
    const bool mayClick = touch.clickNotification != eClickNotification::eNone;
    const bool stayedClose = currentScheme() != eControlScheme::eController && moved < drag && mayClick;
    // With thresholds of 10 for a click and 4 for a drag, the limits are 100 and 16. A movement of
    // 6 gives 36: a drag has started, yet a release on the same node can still click. On another
    // node 36 is not below 16, so it is a drop.
    if (moved < click && (touch.dragged == touch.current || stayedClose)) {
        if (mayClick && touch.pressed && touch.pressed == touch.current && touch.deltaTime() < clickStationaryMaxTime) {
            SendClick(touch, doubleClickInterval);
        }
    } else if (touch.dragStarted) {
        CallCameraHook(onDrop, s_DicTouchDragged, touch.dragged, touch.current.Get(), touch.dragged.Get());
        Notify(touch.current.Get(), "OnDrop", touch.dragged);
    }
}

}  // namespace LightQz
