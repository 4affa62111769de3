// Reading the input devices: fingers, the mouse, keys and the controller.

#include "runtime/core/Scope.h"
#include "runtime/graphics/Camera.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/input/UICameraState.h"

namespace LightQz {

using runtime::Input;
using UIEnum::eControlScheme;
namespace Key = runtime::Key;

namespace {

constexpr int32_t kMouseButtons = 3;
// This is compared with a squared length, so the limit is a movement of about 0.03: a delta of
// (0.03, 0) gives 0.0009 and counts as rest, while (1, 0) gives 1 and counts as a move.
constexpr float kLeastSquaredMouseMove = 0.001f;
constexpr float kRestingRaycastSeconds = 0.02f;
constexpr float kAxisThreshold = 0.75f;
constexpr float kAxisRepeatSeconds = 0.25f;

// The index must come from TouchCount. The two hooks are tested separately, so set both or
// neither, or the count and the touches come from different sources.
UICameraTouch ReadTouch(int32_t index) {
    if (UICamera::GetInputTouch) {
        return UICamera::GetInputTouch(index);
    }
    const runtime::Touch& touch = Input::Touches().at(index);
    return {touch.finger, touch.phase, touch.position, touch.tapCount};
}

int32_t TouchCount() {
    return UICamera::GetInputTouchCount ? UICamera::GetInputTouchCount()
                                        : static_cast<int32_t>(Input::Touches().size());
}

bool HasEnded(const UICameraTouch& touch) {
    return touch.phase == runtime::TouchPhase::Ended || touch.phase == runtime::TouchPhase::Canceled;
}

/// A press stays with the camera on which it began.
void KeepPressedCamera(UICameraMouseOrTouch& touch, bool pressed) {
    // A hit test must have set currentCamera before this runs. On the press that camera is stored.
    // While the press lasts, the stored one replaces whatever camera the newer hit test found, so
    // a drag across another camera's nodes still reports the first.
    if (pressed) {
        touch.pressedCam = UICamera::currentCamera;
    } else if (touch.pressed) {
        UICamera::currentCamera = touch.pressedCam;
    }
}

bool IsMouseMove(runtime::Vec2 delta) {
    return runtime::Dot(delta, delta) > kLeastSquaredMouseMove;
}

/// Makes the mouse button the pointer to which the following events belong.
void SelectMouseButton(int32_t button) {
    UICamera::currentTouch = UICamera::GetMouse(button);
    // Buttons 0, 1 and 2 become the ids -1, -2 and -3, which match kLeftButton, kRightButton and
    // kMiddleButton.
    UICamera::currentTouchID = UICamera::kLeftButton - button;
    UICamera::SetcurrentKey(Key::Mouse0 + button);
}

/// Copies the mouse position into the three records. Returns whether the mouse moved.
bool ReadMousePosition() {
    UICameraState& state = UICameraState::Get();
    UICameraMouseOrTouch& left = *UICamera::mouse0();
    // The left record holds the position of the last read and serves as the reference for all
    // three buttons, so it must be read before the loop below overwrites it.
    runtime::Vec2 delta = Input::MousePosition() - left.pos;
    // While this counter runs down, movement reads as zero but the position is still stored. The
    // first delta after it therefore covers one step and not the whole jump.
    if (left.ignoreDelta != 0) {
        --left.ignoreDelta;
        delta = {};
    }
    state.mLastPos = Input::MousePosition();
    for (const PointerRecord& button : state.mMouse) {
        button->pos = state.mLastPos;
        button->delta = delta;
    }
    return IsMouseMove(delta);
}

/// Returns 1 or -1 while the axis is pushed, but only once per repeat interval, and otherwise 0.
int32_t GetDirection(std::string_view axisName) {
    UICameraState& state = UICameraState::Get();
    // Both navigation axes share mNextEvent. If the vertical axis fires at time 10, the next event
    // is due after 10.25, so the horizontal axis reads 0 in the same pass and a diagonal push
    // moves vertically.
    const float value = state.mNextEvent < RealTime::time() ? UICamera::GetAxis(axisName) : 0;
    if (std::abs(value) <= kAxisThreshold) {
        return 0;
    }
    UICamera::SetcurrentKey(Key::Joystick0);
    state.mNextEvent = RealTime::time() + kAxisRepeatSeconds;
    return value > 0 ? 1 : -1;
}

/// Switches to the controller scheme and returns the node that the controller is on, or null.
runtime::Node* ActivateController() {
    UICamera::HideTooltip();
    UICamera::SetcurrentScheme(eControlScheme::eController);
    return (UICamera::controller()->current = UICamera::controllerNavigationObject()).Get();
}

void Navigate(std::string_view axisName, int32_t positiveKey, int32_t negativeKey) {
    // A push uses up the repeat interval and sets the current key even if there is no node to
    // navigate from.
    const int32_t direction = GetDirection(axisName);
    if (runtime::Node* node = direction != 0 ? ActivateController() : nullptr) {
        const int32_t key = direction > 0 ? positiveKey : negativeKey;
        CallCameraHook(UICamera::onNavigate, UICamera::s_DicTouch, node, node, key);
        UICamera::Notify(node, "OnNavigate", key);
    }
}

void Pan(runtime::Vec2 axes) {
    if (runtime::Node* node = axes != runtime::Vec2{} ? ActivateController() : nullptr) {
        // Panning has no threshold or repeat interval. Scaling by the frame time makes its speed
        // independent of the frame rate: a full push during a frame of 0.02 seconds gives 0.02.
        const runtime::Vec2 pan = axes * RealTime::deltaTime();
        CallCameraHook(UICamera::onPan, UICamera::s_DicTouch, node, node, pan);
        UICamera::Notify(node, "OnPan", UICameraState::Get().PackDelta(pan));
    }
}

}  // namespace

// Fingers.

void UICamera::ProcessTouches() {
    const int32_t count = TouchCount();
    for (int32_t i = 0; i < (allowMultiTouch ? count : std::min(count, 1)); ++i) {
        ProcessFinger(ReadTouch(i));
    }
    // The mouse has to wait for a second pass without touches. With touch counts of 1, 0 and 0 in
    // successive passes, it is processed in the third.
    const bool hadTouches = std::exchange(UICameraState::Get().mUsingTouchEvents, count > 0);
    if (count == 0 && !hadTouches && useMouse) {
        ProcessMouse();
    }
}

void UICamera::EndLostTouches() {
    // Each round removes one touch. A receiver may have removed others, so the search starts again.
    const std::vector<int32_t>& fingers = UICameraState::Get().mTouchIDs;
    const auto isLost = [this](int32_t finger) { return !IsFingerDown(finger); };
    for (auto lost = std::ranges::find_if(fingers, isLost); lost != fingers.end();
         lost = std::ranges::find_if(fingers, isLost)) {
        // The id is passed by value and the iterator is not used again, because ending the touch
        // changes the list it points into.
        EndLostTouch(*lost);
    }
}

void UICamera::EndLostTouch(int32_t finger) {
    const PointerRecord touch = GetTouch(finger, false);
    touch->current = nullptr;  // Nothing is dropped anywhere.
    touch->clickNotification = UIEnum::eClickNotification::eNone;
    CancelNextTooltip();

    currentTouch = touch;
    currentTouchID = finger;
    // The cleanup runs however the function is left. If a receiver's exception could skip it, the
    // finger would stay in the list and be found lost again.
    const runtime::ScopeExit endFinger([finger] {
        RemoveTouch(finger);
        currentTouch = nullptr;
        currentTouchID = kNoPointer;
    });
    ProcessRelease(*touch, false, 0, 0);
}

bool UICamera::IsFingerDown(int32_t id) const {
    for (int32_t i = 0; i < TouchCount(); ++i) {
        const UICameraTouch touch = ReadTouch(i);
        // Without multi-touch any touch stands for finger 1. If multi-touch is switched off while
        // finger 3 is pressing, id 3 no longer matches and its press is ended as lost.
        if ((allowMultiTouch ? touch.fingerId : 1) == id) {
            // Normally a finger in its end phase still counts as down, because ProcessFinger
            // delivers its release and removes the record.
            return !ignoreAllEvents || !HasEnded(touch);  // While events are ignored, its end is not processed.
        }
    }
    return false;
}

void UICamera::ProcessFinger(const UICameraTouch& input) {
    const int32_t id = allowMultiTouch ? input.fingerId : 1;
    const PointerRecord touch = GetTouch(id, true);
    // A set touchBegan also counts as a press, whatever the phase. It is cleared at the end of the
    // pass, so it cannot press a second time.
    const bool pressed = input.phase == runtime::TouchPhase::Began || touch->touchBegan;
    const bool released = HasEnded(input);
    currentTouchID = touch->fingerID = id;
    currentTouch = touch;
    const runtime::ScopeExit endFinger([&] {
        if (released) {
            RemoveTouch(id);
        }
        touch->touchBegan = false;
        touch->last = nullptr;
        currentTouch = nullptr;
    });

    // The delta needs the old position and the hit test needs the new one, so the order matters:
    // going from (100, 50) to (104, 50) gives (4, 0), and Raycast then looks at (104, 50).
    touch->delta = input.position - touch->pos;
    touch->pos = input.position;
    SetcurrentKey(0);
    Raycast(*touch);
    KeepPressedCamera(*touch, pressed);
    // This must follow the hit test, which would otherwise fill in the node again.
    if (input.phase == runtime::TouchPhase::Canceled) {
        touch->current = nullptr;  // Nothing is clicked or dropped.
        touch->clickNotification = UIEnum::eClickNotification::eNone;
    }
    if (pressed) {
        touch->pressTime = RealTime::time();  // The record is an old one if no camera saw the end of its touch.
    }
    if (input.tapCount > 1) {
        touch->clickTime = RealTime::time();
    }
    ProcessTouch(pressed, released);
}

// The mouse.

struct UICamera::MouseInput {
    bool anyHeld = false, anyDown = false, moved = false;
    /// Whether the mouse is over another node than in the last pass.
    bool changedNode = false;
};

void UICamera::ProcessMouse() {
    MouseInput input;
    for (int32_t key = Key::Mouse0; key < Key::Mouse0 + kMouseButtons; ++key) {
        if (Input::Down(key) || Input::Held(key)) {
            // The last match wins, so with the left and right buttons both down the right one is
            // the current key here.
            SetcurrentKey(key);
            input.anyHeld = true;
            input.anyDown |= Input::Down(key);
        }
    }
    // A touch device never reports mouse movement, so it stays in the touch scheme. On a desktop, where the left button
    // counts as a finger, moving the mouse brings hovering and the wheel back.
    if (currentScheme() == eControlScheme::eTouch) {
        if (!IsMouseMove(Input::MousePosition() - mouse0()->pos)) {
            return;
        }
        SetcurrentKey(Key::Mouse0);
    }

    // The local copy is needed because currentTouch is cleared by ProcessMouseMove after its hook
    // and is changed for each button.
    const PointerRecord left = currentTouch = mouse0();
    // This also runs on the early return below, so the next pass compares its node with the one
    // found last.
    const runtime::ScopeExit endMouse([&] {
        currentTouch = nullptr;
        for (const PointerRecord& button : UICameraState::Get().mMouse) {
            button->last = left->current;
        }
    });
    input.moved = ReadMousePosition();
    if (currentScheme() != eControlScheme::eMouse) {
        if (!input.moved) {
            return;
        }
        SetcurrentKey(Key::Mouse0);
    }
    // A resting mouse is tested again after 0.02 seconds, to notice nodes that move or appear
    // under it. At 60 frames per second that is every second frame.
    if (input.anyHeld || input.moved || mNextRaycast < RealTime::time()) {
        mNextRaycast = RealTime::time() + kRestingRaycastSeconds;
        Raycast(*left);
        mouse1()->current = mouse2()->current = left->current;
    }

    input.changedNode = left->last != left->current;
    // The record still holds the state of the previous pass, since the buttons are processed
    // further down. That is how a release shows up here.
    const bool isReleased = left->pressed && !input.anyHeld;
    ProcessMouseMove(input);
    // If the node changes in the pass of a press or release, the old hover ends before the button
    // events. After dragging from A to B and letting go, the hover is cleared, the release is
    // delivered, and then B is hovered.
    if (input.changedNode && (input.anyDown || isReleased)) {
        SethoveredObject(nullptr);
    }
    for (int32_t button = 0; button < kMouseButtons; ++button) {
        ProcessMouseButton(button);
    }
    if (input.changedNode && !input.anyHeld) {
        // The loop above left the middle button selected, but hover events belong to the left one.
        SelectMouseButton(0);
        UICameraState::Get().mTooltipTime = RealTime::time() + tooltipDelay;
        SethoveredObject(left->current.Get());
    }
}

void UICamera::ProcessMouseMove(const MouseInput& input) {
    UICameraMouseOrTouch& left = *mouse0();
    // During a press the hover is left alone, so dragging over other nodes does not hover them.
    if (!left.pressed) {
        SethoveredObject(left.current.Get());
    }
    currentTouchID = kLeftButton;
    if (input.changedNode) {
        SetcurrentKey(Key::Mouse0);
    }
    if (!input.anyHeld && input.moved && (!stickyTooltip || input.changedNode)) {
        double& tooltipTime = UICameraState::Get().mTooltipTime;
        // A time other than zero means that a tooltip is still waiting, so its delay starts again.
        // Zero means none is waiting, so one that is showing is hidden.
        if (tooltipTime != 0) {
            tooltipTime = RealTime::time() + tooltipDelay;
        } else {
            HideTooltip();
        }
    }
    if (input.moved && onMouseMove) {
        onMouseMove(left.delta);
        currentTouch = nullptr;
    }
}

void UICamera::ProcessMouseButton(int32_t button) {
    SelectMouseButton(button);
    const int32_t key = Key::Mouse0 + button;
    UICameraMouseOrTouch& pointer = *currentTouch;
    KeepPressedCamera(pointer, Input::Down(key));
    if (Input::Down(key)) {
        pointer.pressTime = RealTime::time();
        pointer.fingerID = 0;
    }
    // This runs for idle and held buttons too, with both flags false, so that ProcessTouch can
    // advance a hold or a drag.
    ProcessTouch(Input::Down(key), Input::Up(key));
}

void UICamera::ProcessScrollAndTooltip() {
    UICameraState& state = UICameraState::Get();
    if (const float scroll = GetAxis(scrollAxisName); scroll != 0) {
        CallCameraHook(onScroll, s_DicScroll, state.mHover, state.mHover.Get(), scroll);
        Notify(state.mHover.Get(), "OnScroll", scroll);
    }
    // With a delay of 1 second, a node hovered at time 10 gets its tooltip in the first pass after
    // 11, or at once while Shift is held. An open popup list or a drag with the left button holds
    // it back.
    if (currentScheme() == eControlScheme::eMouse && showTooltips && state.mTooltipTime != 0 && !mouse0()->dragged &&
        !UIPopupList::isOpen() &&
        (state.mTooltipTime < RealTime::time() || GetKey(Key::LeftShift) || GetKey(Key::RightShift))) {
        currentTouch = mouse0();
        currentTouchID = kLeftButton;
        ShowTooltip(state.mHover.Get());
    }
}

// Keys and the controller.

void UICamera::ProcessOthers() {
    currentTouchID = kNoPointer;
    currentTouch = controller();
    const runtime::ScopeExit endController([] { currentTouch = nullptr; });
    // Submit keys come before the controller check, so a keyboard key still submits when the
    // controller is turned off.
    ProcessSubmitKeys();
    if (!useController || ignoreControllerInput) {
        return;
    }
    if (!disableController() && currentScheme() == eControlScheme::eController) {
        controller()->current = controllerNavigationObject();
    }
    Navigate(verticalAxisName, Key::Up, Key::Down);
    Navigate(horizontalAxisName, Key::Right, Key::Left);
    Pan({GetAxis(horizontalPanAxisName), GetAxis(verticalPanAxisName)});
}

void UICamera::ProcessSubmitKeys() {
    // Both searches run before anything is delivered. If one key goes down while another goes up,
    // the released one ends as the current key.
    const bool down = FindSubmitKey(&GetKeyDownFunction);
    const bool up = FindSubmitKey(&GetKeyUp);
    if (down) {
        controller()->pressTime = RealTime::time();
    }
    // The scheme is tested after the searches because setting the current key can change it.
    if ((down || up) && currentScheme() == eControlScheme::eController) {
        controller()->current = controllerNavigationObject();
        ProcessTouch(down, up);
        controller()->last = controller()->current;
    }
}

bool UICamera::FindSubmitKey(bool (*isInState)(int32_t key)) const {
    for (const int32_t key : {submitKey0, submitKey1}) {
        if (isInState(key)) {
            SetcurrentKey(key);
            return true;
        }
    }
    // Keypad Enter counts as Return, but is tried after both configured keys.
    if ((submitKey0 == Key::Return || submitKey1 == Key::Return) && isInState(Key::KeypadEnter)) {
        SetcurrentKey(submitKey0);
        return true;
    }
    return false;
}

}  // namespace LightQz
