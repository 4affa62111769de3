// The value of an input field, its edits and its focus.

#include "ui/controls/field/UIInput.h"

#include <algorithm>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Scope.h"
#include "runtime/core/Text.h"
#include "runtime/input/ScreenKeyboard.h"
#include "runtime/platform/Settings.h"
#include "ui/controls/field/InputValidation.h"
#include "ui/controls/navigation/UIKeyNavigation.h"
#include "ui/input/UICamera.h"
#include "ui/text/UILabel.h"
#include "ui/text/WgtText.h"

// Keeps the text of an input field as UTF-8 and converts it to UTF-16 to validate and edit it. A
// whole new value goes through Set and typed text through Insert; both filter it with
// AppendValidated, redraw the label and may then run the change callbacks. The fields share one
// focus in the static `selection`, which OnSelect takes and drops. InitFromLabel has to read the
// label's own look before the first redraw overwrites it, so Value, Submit and OnSelect call it
// first.
template const runtime::Type& runtime::TypeOf<LightQz::UIInput>();

namespace LightQz {

using runtime::text::IsPairAt;
using runtime::text::ToUtf16;
using runtime::text::ToUtf8;

namespace {

const runtime::Described<UIInput> describedUIInput;
const runtime::Described<UIInputOnGUI> describedUIInputOnGUI;

/// UI data spells a line break as a backslash and an n.
std::string UnescapeLineBreaks(std::string_view text) {
    return runtime::text::Replace(text, "\\n", "\n");
}

}  // namespace

void UIInput::Describe(runtime::TypeInfo<UIInput>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UIInput")
        .Base<StreamDataBehaviour>()
        .Field("label", &UIInput::label)
        .Field("inputType", &UIInput::inputType)
        .Field("onReturnKey", &UIInput::onReturnKey)
        .Field("keyboardType", &UIInput::keyboardType)
        .Field("hideInput", &UIInput::hideInput)
        .Field("selectAllTextOnFocus", &UIInput::selectAllTextOnFocus)
        .Field("validation", &UIInput::validation)
        .Field("characterLimit", &UIInput::characterLimit)
        .Field("savedAs", &UIInput::savedAs)
        .Field("selectOnTab", &UIInput::selectOnTab)
        .Field("activeTextColor", &UIInput::activeTextColor)
        .Field("caretColor", &UIInput::caretColor)
        .Field("selectionColor", &UIInput::selectionColor)
        .Field("onSubmit", &UIInput::onSubmit)
        .Field("onChange", &UIInput::onChange)
        .Field("needSelRestEncodeState", &UIInput::needSelRestEncodeState)
        .Field("mValue", &UIInput::mValue)
        .Message("OnSelect", &UIInput::OnSelect)
        .Message("OnPress", &UIInput::OnPress)
        .Message("OnDrag", &UIInput::OnDrag)
        .Message("OnKey", &UIInput::OnKey)
        .Message("Submit", &UIInput::Submit)
        .Message("RemoveFocus", &UIInput::RemoveFocus)
        .Message("LoadValue", &UIInput::LoadValue)
        .Message("SaveValue", &UIInput::SaveValue)
        .Message("UpdateLabel", &UIInput::UpdateLabel);
}

void UIInputOnGUI::Describe(runtime::TypeInfo<UIInputOnGUI>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UIInputOnGUI").Base<StreamDataBehaviour>();
}

// Does its work once, in the first call that finds a label. Until then it returns at once and a
// later call tries again.
void UIInput::InitFromLabel() {
    if (!mDoInit || !label) {
        return;
    }
    // Cleared before the work below, because UpdateLabel calls this method again and would recurse
    // without end.
    mDoInit = false;
    mDefaultText = label->text();
    mDefaultColor = label->color();
    mEllipsis = label->overflowEllipsis();
    if (label->alignment() == UIEnum::eAlignment::eA_Justified) {
        label->Setalignment(UIEnum::eAlignment::eA_Left);
        runtime::Log::Warning("Input fields using labels with justified alignment are not supported at this time" +
                              GetNode().Name());
    }
    // Read after the change above, so a justified label is remembered as left-aligned. ScrollTo
    // restores this alignment whenever nothing is scrolled.
    mAlignment = label->alignment();
    UpdateLabel();
}

void UIInput::Start() {
    if (mStarted) {
        return;
    }
    if (selectOnTab) {
        GetNode().GetOrAdd<UIKeyNavigation>()->onDown = std::exchange(selectOnTab, nullptr);
    }
    // Set clears mLoadSavedValue when it changes the value, so a value assigned before Start wins
    // over the stored one.
    if (mLoadSavedValue && !savedAs.empty()) {
        LoadValue();
    } else {
        // Set returns at once if unescaping changes nothing, so a plain text runs no `onChange`
        // here.
        SetValue(UnescapeLineBreaks(mValue));
    }
    // Assigned last, because Set saves the value of a started field and would write the initial
    // text back to the settings.
    mStarted = true;
}

// The value.

const std::string& UIInput::Value() {
    InitFromLabel();
    return mValue;
}

void UIInput::Set(std::string_view value, bool notify) {
    if (value == Value()) {
        return;
    }
    mDrawStart = 0;
    std::string filtered = Validate(value);
    // Comes before the next comparison, because a refused character leaves the value as it was but
    // still stands in the keyboard's box. If `12a` is filtered to `12`, the value stays `12`, yet
    // the box must lose the `a`.
    if (KeyboardShowsText() && mCached != filtered) {
        mKeyboard->text = mCached = filtered;
    }
    if (filtered == mValue) {
        return;
    }
    mLoadSavedValue = false;
    mValue = std::move(filtered);
    // While the field is selected, a change only moves the caret to the end. Storing it is left to
    // Submit.
    if (isSelected()) {
        mSelectionStart = mSelectionEnd = runtime::text::Length(mValue);
    } else if (mStarted) {
        SaveValue();
    }
    UpdateLabel();
    if (notify) {
        Notify(onChange);
    }
}

// The returned length counts a refused character too, so the loops of the callers move on in
// either case.
int UIInput::AppendValidated(std::u16string& result, std::u16string_view source, int index) const {
    const int length = IsPairAt(source, index) ? 2 : 1;
    const std::size_t before = result.size();
    for (char16_t ch : source.substr(index, length)) {
        if (onValidate) {
            // The validator sees the text accepted so far, not the source, and the character it
            // returns is the one that is stored.
            ch = onValidate(result, static_cast<int32_t>(result.size()), ch);
        } else if (Enabled()) {
            ch = ValidateInputCharacter(validation, result, ch);
        }
        if (ch == 0) {
            // If the second half of a surrogate pair is refused, the first half is already in the
            // result. Cutting back to the old size removes it as well.
            result.resize(before);
            break;
        }
        result += ch;
    }
    return length;
}

// In a text of `a` and one surrogate pair, which has size 3, index 2 lies inside the pair and
// becomes 1, while index 9 is clamped to 3.
int UIInput::SnapPosition(std::u16string_view text, int index) {
    index = std::clamp(index, 0, static_cast<int>(text.size()));
    return index > 0 && IsPairAt(text, index - 1) ? index - 1 : index;
}

std::string UIInput::Validate(std::string_view value) const {
    const std::u16string source = ToUtf16(value);
    std::u16string result;
    for (int i = 0; i < std::ssize(source);) {
        i += AppendValidated(result, source, i);
    }
    // The limit counts valid length, not code units, so the place to cut has to be looked up as an
    // index and then moved off the middle of a pair.
    if (characterLimit > 0 && WgtText::CalculateTextValidLength(result) > characterLimit) {
        result.resize(SnapPosition(result, WgtText::CalculateTextValidIndex(result, characterLimit)));
    }
    return ToUtf8(result);
}

// Joins the text left of the selection, the filtered insertion and the text right of it. The right
// part is validated again because other text now precedes it. `onChange` runs even if the value
// ends up the same.
void UIInput::Insert(std::string_view inserted) {
    const std::u16string value = ToUtf16(Value()), source = ToUtf16(inserted);
    const int from = SnapPosition(value, std::min(mSelectionStart, mSelectionEnd));
    const int to = SnapPosition(value, std::max(mSelectionStart, mSelectionEnd));
    const std::u16string_view right = std::u16string_view(value).substr(to);
    // The room for everything before the caret. With a limit of 10 and 3 counted characters on the
    // right, typing stops once the result counts 7.
    const int room = characterLimit > 0 ? characterLimit - WgtText::CalculateTextValidLength(right) : 0;

    std::u16string result = value.substr(0, from);
    for (int i = 0; i < std::ssize(source);) {
        if (const int tag = WgtText::CalculateIgnoreLength(source, i, false)) {
            result.append(source, i, tag);
            i += tag;
        } else if (source[i] == '\b') {
            // A leading backspace with a selection has nothing more to do, since the result ends
            // at `from` and so lacks the selected text already. Any other backspace removes the
            // end of the result.
            const bool removesSelection = i == 0 && from != to;
            if (!removesSelection && !result.empty()) {
                WgtText::BackTextValue(result, static_cast<int>(result.size()));
                // BackTextValue leaves the new length in a static variable, so it is read before
                // another call can change it.
                result.resize(WgtText::searchStartIndex);
            }
            ++i;
        } else if (characterLimit > 0 &&
                   WgtText::CalculateTextValidLength(result) + (IsPairAt(source, i) ? 2 : 1) > room) {
            // Ends the whole insertion, later tags and backspaces included. A surrogate pair needs
            // room for 2.
            break;
        } else {
            i += AppendValidated(result, source, i);
        }
    }
    // Taken before the right part is appended, so the caret stands directly behind the inserted
    // text.
    mSelectionStart = mSelectionEnd = static_cast<int32_t>(result.size());
    for (int i = 0; i < std::ssize(right);) {
        i += AppendValidated(result, right, i);
    }
    mValue = ToUtf8(result);
    UpdateLabel();
    Notify(onChange);
}

// `current` is also the guard against recursion: a callback that sets the value again changes the
// field, but runs no second round of callbacks.
void UIInput::Notify(EventDelegateList& callbacks) {
    if (!current) {
        const runtime::ScopedAssign notifying(current, this);
        EventDelegate::Execute(callbacks);
    }
}

void UIInput::Submit() {
    if (ActiveAndEnabled()) {
        InitFromLabel();
        Notify(onSubmit);
        SaveValue();
    }
}

void UIInput::SaveValue() {
    if (savedAs.empty()) {
        return;
    }
    // Deleting the setting of an empty value makes the next LoadValue fall back to the text of the
    // field.
    if (mValue.empty() || inputType == UIEnum::eInputType::ePassword) {
        runtime::Settings::Delete(savedAs);
    } else {
        runtime::Settings::SetText(savedAs, mValue);
    }
}

void UIInput::LoadValue() {
    if (savedAs.empty()) {
        return;
    }
    const std::string loaded = runtime::Settings::Text(savedAs, UnescapeLineBreaks(Value()));
    if (inputType == UIEnum::eInputType::ePassword) {
        runtime::Settings::Delete(savedAs);  // An older version stored it in the clear.
    }
    // Emptied so that Set sees a difference. Otherwise a loaded text equal to the current one
    // would skip validation and `onChange`.
    mValue.clear();
    SetValue(loaded);
    UpdateLabel();  // Set leaves the label alone if the loaded value is empty.
}

// The focus and the selection.

void UIInput::SetisSelected(bool value) {
    if (value) {
        UICamera::SetselectedObject(&GetNode());
    } else if (isSelected()) {
        UICamera::SetselectedObject(nullptr);
        // A script may have called OnSelect without selecting the node.
        if (isSelected() && UICamera::selectedObject() != &GetNode()) {
            OnSelect(false);
        }
    }
}

void UIInput::OnSelect(bool hasFocus) {
    InitFromLabel();
    if (!hasFocus) {
        EndTyping();
        // Another field may have taken the focus already, and its entry must stay.
        if (isSelected()) {
            selection = nullptr;
        }
        if (label) {
            label->SetoverflowEllipsis(mEllipsis);
        }
        UpdateLabel();
        return;
    }
    if (label) {
        if (needSelRestEncodeState) {
            label->SetsupportEncoding(false);
        }
        // A repeated OnSelect(true) would read back the `false` written below and lose the label's
        // own setting.
        if (!isSelected()) {
            mEllipsis = label->overflowEllipsis();
        }
        label->SetoverflowEllipsis(false);
    }
    selection = this;
    mSelectTime = runtime::Time::FrameNumber();
    // Only a request: Update consumes it and calls BeginTyping.
    mBeginTyping = label && ActiveAndEnabled();
}

void UIInput::OnEnable() {
    // An inactive node can be selected, but it is not notified.
    if (UICamera::selectedObject() == &GetNode()) {
        OnSelect(true);
    }
}

void UIInput::OnDisable() {
    // An open keyboard would go on taking all keys.
    EndTyping();
    Cleanup();
    if (isSelected() && UICamera::selectedObject() != &GetNode()) {
        OnSelect(false);  // The event camera drops an inactive node without notifying it.
    }
}

int32_t UIInput::cursorPosition() {
    return DrawsCaret() ? mSelectionEnd : runtime::text::Length(Value());
}

// While the keyboard shows the text, this is 0 and cursorPosition is the length, so the whole text
// counts as selected.
int32_t UIInput::selectionStart() {
    if (KeyboardShowsText()) {
        return 0;
    }
    return isSelected() ? mSelectionStart : runtime::text::Length(Value());
}

void UIInput::SetselectionEnd(int32_t value) {
    if (!mValue.empty()) {
        SetcursorPosition(value);
    }
}

void UIInput::MoveSelection(int32_t& end, int32_t position) {
    if (DrawsCaret()) {
        end = SnapPosition(ToUtf16(mValue), position);
        UpdateLabel();
    }
}

}  // namespace LightQz
