// The pointer records, the queries about them, and the control scheme.

#include "runtime/graphics/Camera.h"
#include "runtime/platform/Device.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/input/UICameraState.h"
#include "ui/input/touch/TouchManager.h"

namespace LightQz {

using UIEnum::eControlScheme;

namespace {

// Covers the fingers, the mouse buttons and the controller. The test may return a reference
// instead of a bool; the cast turns it into "is set". The controller adds 0 or 1.
template <class Test>
int32_t CountPointers(Test test) {
    const UICameraState& state = UICameraState::Get();
    const auto passes = [&test](const PointerRecord& pointer) { return static_cast<bool>(test(*pointer)); };
    return static_cast<int32_t>(std::ranges::count_if(state.activeTouches, passes) +
                                std::ranges::count_if(state.mMouse, passes) + passes(state.controller));
}

// `fallThrough` is what the hit test reports when it finds no node, so it does not count as UI.
// Neither does a node without a `UIRoot` above it.
bool IsUINode(const runtime::Ref<runtime::Node>& node) {
    return node && node != UICamera::fallThrough && node->GetAbove<UIRoot>(true) != nullptr;
}

bool PressesUI(const PointerRecord& pointer) {
    return IsUINode(pointer->pressed);
}

/// Whether a finger or the controller presses a UI node, or the mouse is over one.
bool AnyPointerOnUI() {
    const UICameraState& state = UICameraState::Get();
    return std::ranges::any_of(state.activeTouches, PressesUI) || PressesUI(state.controller) ||
           std::ranges::any_of(state.mMouse, [](const PointerRecord& button) { return IsUINode(button->current); });
}

bool IsKeyIgnored(int32_t key) {
    return UICamera::ignoreControllerInput && key >= runtime::Key::Joystick0;
}

}  // namespace

// The records.

PointerRecord UICamera::GetTouch(int32_t id, bool createIfMissing) {
    // Negative IDs stand for mouse buttons: -1 is button 0, -2 is button 1 and so on. An ID beyond
    // the last button throws in `GetMouse` and does not return null.
    if (id < 0) {
        return GetMouse(-(id + 1));
    }
    UICameraState& state = UICameraState::Get();
    // `mTouchIDs` and `activeTouches` run in parallel: the record of an ID has the same index.
    // Whatever adds to or removes from one must do the same to the other.
    if (const auto found = std::ranges::find(state.mTouchIDs, id); found != state.mTouchIDs.end()) {
        return state.activeTouches[found - state.mTouchIDs.begin()];
    }
    if (!createIfMissing) {
        return nullptr;
    }
    auto touch = std::make_shared<UICameraMouseOrTouch>();
    // Without this, `deltaTime` would count from 0 and a new touch would look like a very long
    // press.
    touch->pressTime = RealTime::time();
    state.activeTouches.push_back(touch);
    state.mTouchIDs.push_back(id);
    return touch;
}

// Sends no events, and an unknown ID is ignored. Whoever still holds the shared record can go on
// using it.
void UICamera::RemoveTouch(int32_t id) {
    UICameraState& state = UICameraState::Get();
    if (const auto found = std::ranges::find(state.mTouchIDs, id); found != state.mTouchIDs.end()) {
        // The record goes first, because erasing from `mTouchIDs` invalidates `found`, from which
        // the index is computed.
        state.activeTouches.erase(state.activeTouches.begin() + (found - state.mTouchIDs.begin()));
        state.mTouchIDs.erase(found);
    }
}

const PointerRecord& UICamera::GetMouse(int32_t button) {
    const auto& buttons = UICameraState::Get().mMouse;
    if (button < 0 || button >= std::ssize(buttons)) {
        throw runtime::IndexError("There is no mouse button " + std::to_string(button));
    }
    return buttons[button];
}

const PointerRecord& UICamera::controller() {
    return UICameraState::Get().controller;
}

const std::vector<PointerRecord>& UICamera::activeTouches() {
    return UICameraState::Get().activeTouches;
}

// Queries.

int32_t UICamera::CountInputSources() {
    return CountPointers([](const UICameraMouseOrTouch& pointer) { return pointer.pressed; });
}

// `BeginPress` sets `dragged` together with `pressed`, so this also counts pointers that hold a
// node but have not moved far enough to start a drag.
int32_t UICamera::dragCount() {
    return CountPointers([](const UICameraMouseOrTouch& pointer) { return pointer.dragged; });
}

bool UICamera::IsPressed(const runtime::Node* node) {
    return CountPointers([node](const UICameraMouseOrTouch& pointer) { return pointer.pressed == node; }) > 0;
}

// Finds a press on nodes below the given one; a pointer that presses nothing is skipped first.
bool UICamera::IsPressedWithin(const runtime::Node& node) {
    return CountPointers([&node](const UICameraMouseOrTouch& pointer) {
               return pointer.pressed && pointer.pressed->IsBelow(node);
           }) > 0;
}

// `ProcessRelease` only notes the lifted fingers, so a release still counts as over the UI until
// this runs. If the bits of fingers 0 and 2 are set and finger 0 was released, 101 becomes 100 and
// `mIsOverUI` stays true. Without a released finger nothing changes.
void UICameraState::ForgetReleasedFingers() {
    if (mReleaceFingerID.any()) {
        mIsOverFingerUI &= ~mReleaceFingerID;
        // Once no finger is down, leftover bits are dropped as well, so none can block the game
        // world for good.
        if (TouchManager::Inst != nullptr && !TouchManager::Inst->IsAnyTouched()) {
            mIsOverFingerUI.reset();
        }
        mIsOverUI = mIsOverFingerUI.any();
        mReleaceFingerID.reset();
    }
}

bool UICamera::isOverUI() {
    // While an event is handled, only the current pointer counts. Otherwise the remembered flag is
    // asked first, which still holds if the pressed node has been destroyed since, and then the
    // live pointers.
    return currentTouch != nullptr ? currentTouch->isOverUI() : UICameraState::Get().mIsOverUI || AnyPointerOnUI();
}

bool UICamera::IsOverUIFinger(int32_t fingerID) {
    // The range check protects the bit lookup below.
    if (fingerID < 0 || fingerID >= MaxSupportFingerNum) {
        return false;
    }
    const UICameraState& state = UICameraState::Get();
    const auto matches = [fingerID](const PointerRecord& pointer) {
        return pointer->fingerID == fingerID && PressesUI(pointer);
    };
    return state.mIsOverFingerUI[fingerID] || std::ranges::any_of(state.activeTouches, matches) ||
           matches(state.controller);
}

// Broader than `isOverUI` in two ways: a focused input field is enough, and so is a mouse button
// that went down on the UI and has since moved off it. The remembered flag is not used here.
bool UICamera::uiHasFocus() {
    if (inputHasFocus()) {
        return true;
    }
    if (currentTouch != nullptr) {
        return currentTouch->isOverUI();
    }
    return AnyPointerOnUI() || std::ranges::any_of(UICameraState::Get().mMouse, PressesUI);
}

bool UICamera::inputHasFocus() {
    const UICameraState& state = UICameraState::Get();
    // The focus flag alone is not enough, because the selected node may have been destroyed or
    // deactivated since it was set.
    return state.mInputFocus && state.mSelected && state.mSelected->ActiveInTree();
}

runtime::Vec2 UICamera::lastEventPosition() {
    // A controller has no position of its own, so the centre of the node it hovers over is
    // projected to the screen. Without such a node, or a camera for its layer, the last pointer
    // position is used.
    const runtime::Node* hovered = currentScheme() == eControlScheme::eController ? hoveredObject() : nullptr;
    const runtime::Camera* camera = hovered != nullptr ? WgtTools::FindCameraForLayer(hovered->Layer()) : nullptr;
    if (camera == nullptr) {
        return UICameraState::Get().mLastPos;
    }
    const runtime::Vec3 center = WgtMath::CalculateAbsoluteWidgetBounds(&hovered->Transform()).center;
    const runtime::Vec3 point = camera->WorldToScreen(center);
    return {point.x, point.y};
}

void UICamera::SetlastEventPosition(runtime::Vec2 position) {
    UICameraState::Get().mLastPos = position;
}

runtime::Vec2 UICamera::lastClickPosition() {
    return UICameraState::Get().mLastClickPos;
}

runtime::Ray UICamera::currentRay() {
    // Without a camera or a current pointer the result is a default ray, so callers outside an
    // event should not rely on it.
    return currentCamera && currentTouch != nullptr ? currentCamera->ScreenRay(currentTouch->pos) : runtime::Ray{};
}

// Keys and the control scheme.

bool UICamera::GetKey(int32_t key) {
    return !IsKeyIgnored(key) && runtime::Input::Held(key);
}

bool UICamera::GetKeyDownFunction(int32_t key) {
    return !IsKeyIgnored(key) && runtime::Input::Down(key);
}

bool UICamera::GetKeyUp(int32_t key) {
    return !IsKeyIgnored(key) && runtime::Input::Up(key);
}

float UICamera::GetAxis(std::string_view name) {
    // All axes read 0 while controller input is ignored, since a name does not tell which device
    // moves the axis.
    return ignoreControllerInput ? 0 : runtime::Input::Axis(name);
}

// Derives the scheme from the current key: 0 is touch, `Joystick0` and above is the controller,
// and the rest, keyboard keys included, is the mouse. The submit keys are the exception:
// `submitKey0` keeps the controller scheme if that was the last one, but after the mouse it gives
// the mouse scheme.
eControlScheme UICamera::currentScheme() {
    const UICameraState& state = UICameraState::Get();
    const int32_t key = state.mCurrentKey;
    if (key == 0) {
        return eControlScheme::eTouch;
    }
    const bool submitsForController = state.mLastScheme == eControlScheme::eController && current &&
                                      (key == current->submitKey0 || key == current->submitKey1);
    return key >= runtime::Key::Joystick0 || submitsForController ? eControlScheme::eController
                                                                  : eControlScheme::eMouse;
}

// Changes the scheme by setting a key that stands for it, so that `currentScheme`, which looks at
// the key, agrees.
void UICamera::SetcurrentScheme(eControlScheme scheme) {
    UICameraState& state = UICameraState::Get();
    if (scheme == state.mLastScheme) {
        return;
    }
    switch (scheme) {
        case eControlScheme::eController: SetcurrentKey(runtime::Key::Joystick0); break;
        case eControlScheme::eMouse: SetcurrentKey(runtime::Key::Mouse0); break;
        case eControlScheme::eTouch: SetcurrentKey(0); break;
        default: SetcurrentKey('0'); break;
    }
    state.mLastScheme = scheme;
}

int32_t UICamera::currentKey() {
    return UICameraState::Get().mCurrentKey;
}

void UICamera::SetcurrentKey(int32_t key) {
    UICameraState& state = UICameraState::Get();
    // The key is stored even if the scheme turns out the same; only a change of scheme goes on to
    // the steps below.
    if (std::exchange(state.mCurrentKey, key) == key) {
        return;
    }
    // This must be worked out before `mLastScheme` is overwritten, because the submit keys are
    // judged by the previous scheme.
    const eControlScheme scheme = currentScheme();
    if (std::exchange(state.mLastScheme, scheme) == scheme) {
        return;
    }

    HideTooltip();
    runtime::Device& device = runtime::Device::Current();
    if (scheme == eControlScheme::eMouse) {
        device.cursorLocked = false;
        // The `|=` can only show the cursor. Without `autoResetLockState`, a hidden cursor stays
        // hidden.
        device.cursorVisible |= autoResetLockState;
    } else if (current && current->autoHideCursor) {
        device.cursorLocked = true;
        device.cursorVisible = false;
        // For two frames the mouse counts as not moving, so a jump caused by locking the cursor is
        // not taken for a movement.
        mouse0()->ignoreDelta = 2;
    }
    // Comes last, so that receivers find the new key, scheme and cursor state in place.
    CallOnSchemeChange();
}

bool UICamera::disableController() {
    // An open popup list overrides the setting, so this can return false right after
    // `SetdisableController(true)`.
    return UICameraState::Get().mDisableController && !UIPopupList::isOpen();
}

void UICamera::SetdisableController(bool value) {
    UICameraState::Get().mDisableController = value;
}

}  // namespace LightQz
