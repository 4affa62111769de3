// How a selected input field reads the keyboard, the input method and the pointer.

#include "runtime/core/Clock.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Camera.h"
#include "runtime/input/ScreenKeyboard.h"
#include "runtime/platform/Device.h"
#include "ui/controls/field/UIInput.h"
#include "ui/controls/navigation/UIKeyBinding.h"
#include "ui/controls/navigation/UIKeyNavigation.h"
#include "ui/input/UICamera.h"
#include "ui/text/UILabel.h"

namespace LightQz {

using runtime::Input;
using runtime::ScreenKeyboard;

namespace {

/// The text of a keyboard without a text box. If it disappears, the user pressed backspace.
constexpr std::string_view kKeyboardMarker = "|";

/// Some systems report the arrow keys and Delete as these private-use characters.
bool IsFunctionKeyCharacter(char32_t ch) {
    return (ch >= 0xF700 && ch <= 0xF703) || ch == 0xF728;
}

bool IsPointerScheme() {
    return UICamera::currentScheme() != UIEnum::eControlScheme::eController;
}

}  // namespace

// Multi-line and password fields keep the text box even if `hideInput` is set.
bool UIInput::inputShouldBeHidden() const {
    return hideInput && label && !label->multiLine() && inputType != UIEnum::eInputType::ePassword;
}

// Runs one frame of the selected field. Text is read before the submit keys, so that letters typed
// in the same frame as Enter are part of the submitted value.
void UIInput::Update() {
    if (!isSelected() || mSelectTime == runtime::Time::FrameNumber()) {
        return;
    }
    InitFromLabel();
    // The exchange comes first in the condition, so the request is used up even if the label has
    // gone.
    if (std::exchange(mBeginTyping, false) && label) {
        BeginTyping();
        // Text that was typed in the starting frame is read right away instead of being lost.
        if (Input::Typed().empty()) {
            return;
        }
    }
    if (mKeyboard != nullptr) {
        ReadKeyboard();
    } else {
        ReadTypedText();
    }
    // A callback or a closed keyboard may have taken the focus away.
    if (!isSelected()) {
        return;
    }
    ReadComposition();
    BlinkCaret();
    if (label && label->finalAlpha != mLastAlpha) {
        UpdateLabel();
    }
    // ReadSubmitKeys and OnKey take their key codes from this camera and ignore those keys until
    // it is found.
    if (!mCam) {
        mCam = UICamera::FindCameraForLayer(GetNode().Layer());
    }
    ReadSubmitKeys();
    if (UICamera::GetKeyUp(runtime::Key::Tab)) {
        OnKey(runtime::Key::Tab);
    }
}

void UIInput::BeginTyping() {
    mSelectionEnd = runtime::text::Length(mValue);
    mSelectionStart = selectAllTextOnFocus ? 0 : mSelectionEnd;
    mDrawStart = 0;
    const runtime::Device& device = runtime::Device::Current();
    if (device.platform == runtime::RunningPlatform::Android || device.platform == runtime::RunningPlatform::IPhone) {
        // With a hidden box the field draws its own text and caret, and the keyboard holds just
        // the marker.
        mKeyboardHidden = device.hasKeyboard || inputShouldBeHidden();
        if (!mKeyboardHidden) {
            // The keyboard's box takes over the editing, so nothing stays selected in the field.
            mSelectionStart = mSelectionEnd;
        }
        mCached = mKeyboardHidden ? kKeyboardMarker : mValue;
        const bool secure = inputType == UIEnum::eInputType::ePassword;
        ScreenKeyboard::SetTextBox(!mKeyboardHidden);
        // Without a physical keyboard, a password or a field with `hideInput` gets a single-line
        // keyboard even if its label has several lines.
        const bool multiLine = label->multiLine() && (device.hasKeyboard || (!secure && !hideInput));
        mKeyboard = ScreenKeyboard::Open(mCached, static_cast<int32_t>(keyboardType), multiLine, secure);
        mKeyboard->handsOnFieldKeys = device.hasKeyboard;
        ScreenKeyboard::Step();  // The first letters may have been typed in this frame.
    }
    // A desktop's input method also feeds the on-screen keyboard, so its window is placed in both cases.
    runtime::Vec3 corner = label->GetWorldCorners()[0];
    if (UICamera* eventCamera = UICamera::FindCameraForLayer(GetNode().Layer())) {
        corner = eventCamera->cachedCamera()->WorldToScreen(corner);
    }
    // The y axis is flipped: on a screen 1080 high, a corner at y 200 is passed on as 880.
    Input::SetTextInput(true, {corner.x, static_cast<float>(runtime::Screen::Height()) - corner.y});
    mTyping = true;
    UpdateLabel();
}

// Can be called repeatedly, as OnDisable followed by OnSelect does: each state is exchanged for
// its idle value, so a second call finds nothing to close.
void UIInput::EndTyping() {
    mBeginTyping = false;
    mLastIME.clear();
    const bool wasTyping = std::exchange(mTyping, false);
    if (mKeyboard != nullptr) {
        std::exchange(mKeyboard, nullptr)->Close(false);
    } else if (wasTyping) {
        Input::SetTextInput(false);
    }
}

void UIInput::ReadTypedText() {
    // The keys belong to the input method until its composition is finished.
    if (!Input::Composing().empty()) {
        return;
    }
    const std::string& typed = Input::Typed();
    for (std::size_t position = 0; position < typed.size();) {
        const char32_t ch = runtime::text::Next(typed, position);
        if (ch >= s_charSpace && !IsFunctionKeyCharacter(ch)) {
            // Each character is a separate edit that runs `onChange`. The first one replaces the
            // selection and leaves the caret behind it for the next.
            Insert(runtime::text::ToUtf8(ch));
        }
    }
}

void UIInput::ReadKeyboard() {
    // A callback may deselect the field, which drops the keyboard.
    const std::shared_ptr<ScreenKeyboard> keyboard = mKeyboard;
    if (keyboard->text != mCached && !mKeyboardHidden) {
        mCached = keyboard->text;
        // Passes a copy, because Set may assign mCached while its argument would still refer to
        // that text.
        SetValue(std::string(mCached));
    } else if (keyboard->text != kKeyboardMarker && mKeyboardHidden) {
        // Puts the marker back at once, ready for the next key. A text of `|ab` inserts `ab`,
        // while an empty text means that the marker was deleted.
        const std::string typed = std::exchange(keyboard->text, kKeyboardMarker);
        if (typed.starts_with(kKeyboardMarker)) {
            Insert(std::string_view(typed).substr(kKeyboardMarker.size()));
        } else if (!mValue.empty() && (mSelectionStart != 0 || mSelectionEnd != 0)) {
            Insert("\b");
        }
    }
    // If a callback above ended the typing, mKeyboard has changed and the old keyboard must not
    // submit. Otherwise any state but Visible ends the focus, and all of these except Canceled
    // submit first.
    if (keyboard == mKeyboard && keyboard->GetState() != ScreenKeyboard::State::Visible) {
        if (keyboard->GetState() != ScreenKeyboard::State::Canceled) {
            Submit();
        }
        SetisSelected(false);
    }
}

void UIInput::ReadComposition() {
    // A keyboard with a text box has the composition in its text already.
    if (KeyboardShowsText() || Input::Composing() == mLastIME) {
        return;
    }
    mLastIME = Input::Composing();
    if (mLastIME.empty()) {
        // Once the composition is over, the caret returns to the start of the selection, where
        // UpdateLabel showed the composed text.
        mSelectionEnd = mSelectionStart;
    }
    UpdateLabel();
    Notify(onChange);
}

// Keys.

void UIInput::ReadSubmitKeys() {
    const auto wentDown = [](int32_t key) {
        return UICamera::GetKeyDownFunction(key) ||
               (key == runtime::Key::Return && UICamera::GetKeyDownFunction(runtime::Key::KeypadEnter));
    };
    if (mCam && wentDown(mCam->submitKey0)) {
        if (OnSpeKeyDown) {
            // The delegate receives KeypadEnter, whatever key submitKey0 is set to.
            OnSpeKeyDown(runtime::Key::KeypadEnter);
        } else {
            OnSubmitKey(mCam->submitKey0);
        }
    }
    if (mCam && wentDown(mCam->submitKey1)) {
        OnSubmitKey(mCam->submitKey1);
    }
}

void UIInput::OnSubmitKey(int32_t key) {
    const bool withControl = UIKeyBinding::IsModifierActive(UIEnum::eModifier::eControl);
    // With `eSubmit`, Enter submits and Control+Enter breaks the line. With the other settings it
    // is the reverse. A single-line field submits in both cases.
    if (label && label->multiLine() && withControl == (onReturnKey == UIEnum::eOnReturnKey::eSubmit)) {
        Insert("\n");
        return;
    }
    if (UICamera::controller()->current) {
        UICamera::controller()->clickNotification = UIEnum::eClickNotification::eNone;
    }
    // Set before Submit, so the callbacks can see which key caused it.
    UICamera::SetcurrentKey(key);
    Submit();
}

void UIInput::OnKey(int32_t key) {
    const bool cancels = mCam && (key == mCam->cancelKey0 || key == mCam->cancelKey1);
    if (mIgnoreKey == runtime::Time::FrameNumber() || !(cancels || key == runtime::Key::Tab)) {
        return;
    }
    // Recorded before the focus moves, so the field that gains it does not react to the same Tab
    // in this frame.
    mIgnoreKey = runtime::Time::FrameNumber();
    SetisSelected(false);
    // A cancel key only drops the focus, while Tab is passed on to the navigation of the node, if
    // it has one.
    if (auto* navigation = cancels ? nullptr : GetNode().Get<UIKeyNavigation>()) {
        navigation->OnKey(key);
    }
}

// The pointer.

void UIInput::OnPress(bool isPressed) {
    if (isPressed && isSelected() && label && IsPointerScheme() && !mValue.empty()) {
        // Read once for both ends, because moving the first end redraws the label, which may
        // scroll another character under the pointer.
        const int position = CharacterUnderPointer();
        SetselectionEnd(position);
        // With Shift the start stays where it was, so the press extends the selection.
        if (!UIKeyBinding::IsModifierActive(UIEnum::eModifier::eShift)) {
            SetselectionStart(position);
        }
    }
}

void UIInput::OnDrag(runtime::Vec2 /*delta*/) {
    if (label && IsPointerScheme()) {
        // Only the end moves, so the start set by OnPress anchors the dragged selection.
        SetselectionEnd(CharacterUnderPointer());
    }
}

int UIInput::CharacterUnderPointer() const {
    const Quad corners = label->GetWorldCorners();
    // Two adjacent edges give the label's plane, so a rotated or tilted label works as well.
    const runtime::Vec3 normal =
        runtime::Cross(runtime::Normalize(corners[1] - corners[0]), runtime::Normalize(corners[2] - corners[1]));
    const runtime::Ray ray = UICamera::currentRay();
    float distance = 0;
    if (!runtime::Hit(ray, runtime::Plane::Through(normal, corners[0]), distance)) {
        return 0;
    }
    // The label holds only the visible part of the text, so the scrolled-out characters are added:
    // with a start of 8, index 2 becomes position 10.
    return mDrawStart + label->GetCharacterIndexAtPositionVec3(ray.At(distance), false);
}

}  // namespace LightQz
