#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "runtime/scene/Node.h"
#include "ui/core/UIEnum.h"
#include "ui/input/EventDelegate.h"

namespace runtime {
class ScreenKeyboard;
}

namespace LightQz {

class UICamera;
class UILabel;
class UITexture;

/// Returns the character to insert at the position, or 0 to refuse it.
using OnValidate = runtime::Delegate<char16_t(std::u16string_view text, int32_t position, char16_t ch)>;
using GetKeyStateFunc = runtime::Delegate<bool(int32_t key)>;

/// Turns a label into an editable text field. The event camera selects it, and Lua configures and reads it through
/// `UIInputBridge`. While it is selected it takes text from the on-screen keyboard on phones, and otherwise from the
/// typed text of the runtime. It draws a caret and a selection unless the keyboard shows the text in a box of its own,
/// which it does only on a device without a physical keyboard.
///
/// Positions count UTF-16 code units of the value, markup included. An edit never splits a surrogate pair.
class UIInput : public StreamDataBehaviour {
public:
    /// Typed characters with a lower code are dropped.
    static constexpr char32_t s_charSpace = 32;

    // The value.
    const std::string& Value();
    void SetValue(std::string_view value) { Set(value, true); }
    const std::string& text() { return Value(); }
    void Settext(std::string_view value) { SetValue(value); }
    /// Stores the validated value. With `notify`, a change runs `onChange`.
    void Set(std::string_view value, bool notify);
    /// Returns the text as the validation and the character limit would leave it.
    std::string Validate(std::string_view value) const;
    /// Replaces the selection. Markup tags are not validated, and a backspace character deletes.
    virtual void Insert(std::string_view inserted);
    /// Runs `onSubmit` and stores the value. The field stays selected.
    void Submit();
    // These use the stored setting `savedAs`. A password is never stored.
    void SaveValue();
    void LoadValue();

    // What the label shows while the field is empty and not selected.
    const std::string& defaultText();
    void SetdefaultText(std::string_view value);
    runtime::Color defaultColor();
    void SetdefaultColor(runtime::Color value);
    /// Redraws the label, the caret and the selection.
    void UpdateLabel();

    // The focus.
    bool isSelected() const { return selection == this; }
    void SetisSelected(bool value);
    bool selected() const { return isSelected(); }
    void Setselected(bool value) { SetisSelected(value); }
    void RemoveFocus(int32_t /*useID*/ = 0) { SetisSelected(false); }
    /// Whether the on-screen keyboard is opened without its own text box.
    bool inputShouldBeHidden() const;

    // The caret is at the end of the selection. The setters do nothing while the field draws no caret.
    int32_t cursorPosition();
    void SetcursorPosition(int32_t value) { MoveSelection(mSelectionEnd, value); }
    int32_t selectionStart();
    void SetselectionStart(int32_t value) { MoveSelection(mSelectionStart, value); }
    int32_t selectionEnd() { return cursorPosition(); }
    void SetselectionEnd(int32_t value);
    UITexture* caret() const;

    // The messages of the event camera.
    virtual void OnSelect(bool hasFocus);
    virtual void OnPress(bool isPressed);
    virtual void OnDrag(runtime::Vec2 delta);
    void OnKey(int32_t key);

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIInput>& type);

    /// The field whose callbacks are running. The callbacks of other fields do not run meanwhile.
    static inline runtime::Ref<UIInput> current;
    static inline runtime::Ref<UIInput> selection;
    /// The frame in which a key moved the focus. No field reacts to a key again in that frame.
    static inline int32_t mIgnoreKey = 0;

    runtime::Ref<UILabel> label;
    UIEnum::eInputType inputType = UIEnum::eInputType::eStandard;
    UIEnum::eOnReturnKey onReturnKey = UIEnum::eOnReturnKey::eDefault;
    UIEnum::eKeyboardType keyboardType = UIEnum::eKeyboardType::eDefault;
    bool hideInput = false;
    bool selectAllTextOnFocus = true;
    UIEnum::eValidation validation = UIEnum::eValidation::eNone;
    /// Markup does not count. 0 or less means no limit.
    int32_t characterLimit = 0;
    std::string savedAs;
    /// Start moves it into the node's `UIKeyNavigation`.
    runtime::Ref<runtime::Node> selectOnTab;
    runtime::Color activeTextColor = runtime::kWhite;
    runtime::Color caretColor{1, 1, 1, 0.8f};
    runtime::Color selectionColor{1, 223 / 255.0f, 141 / 255.0f, 0.5f};
    EventDelegateList onSubmit, onChange;
    /// The label's markup is switched off for good when the field gains the focus.
    bool needSelRestEncodeState = false;
    /// If set, it replaces `validation`.
    OnValidate onValidate;
    /// If set, the first submit key calls it instead of submitting.
    GetKeyStateFunc OnSpeKeyDown;

protected:
    void OnEnable() override;
    void OnDisable() override;
    /// Hides the caret and the selection.
    virtual void Cleanup();

private:
    /// Takes the default text and its look from the label, once there is one.
    void InitFromLabel();
    void Notify(EventDelegateList& callbacks);
    /// Appends the validated character that starts at the index, and returns its length in code units.
    int AppendValidated(std::u16string& result, std::u16string_view source, int index) const;
    /// Returns the nearest position at or before the index that lies in the text and not inside a surrogate pair.
    static int SnapPosition(std::u16string_view text, int index);
    void MoveSelection(int32_t& end, int32_t position);

    // Reading the input, in UIInputTyping.cpp.
    void BeginTyping();
    void EndTyping();
    void ReadTypedText();
    void ReadKeyboard();
    void ReadComposition();
    void ReadSubmitKeys();
    void OnSubmitKey(int32_t key);
    bool KeyboardShowsText() const { return mKeyboard != nullptr && !mKeyboardHidden; }
    bool DrawsCaret() const { return isSelected() && !KeyboardShowsText(); }

    // Drawing, in UIInputLabel.cpp.
    std::u16string MaskedValue() const;
    /// Drops as much from the start of a single clamped line as is needed to keep the position visible.
    std::string ScrollTo(std::u16string_view shown, int position);
    void DrawOverlay();
    UITexture& PrepareOverlay(runtime::Ref<UITexture>& widget, std::string_view name);
    void BlinkCaret();
    int CharacterUnderPointer() const;

    std::string mValue;
    int32_t mSelectionStart = 0, mSelectionEnd = 0;
    bool mDoInit = true, mStarted = false, mLoadSavedValue = true;

    // The label's own settings, which the field overrides while it is in use.
    std::string mDefaultText;
    runtime::Color mDefaultColor = runtime::kWhite;
    UIEnum::eAlignment mAlignment = UIEnum::eAlignment::eA_Left;
    bool mEllipsis = false;

    /// The frame in which the field was selected. Typing begins in the next one.
    int32_t mSelectTime = -1;
    bool mBeginTyping = false, mTyping = false;
    runtime::Ref<UICamera> mCam;
    std::shared_ptr<runtime::ScreenKeyboard> mKeyboard;
    bool mKeyboardHidden = false;
    /// The text that was last seen in the keyboard's own box.
    std::string mCached;
    /// The text that the input method is composing, as the label shows it.
    std::string mLastIME;

    runtime::Ref<UITexture> mHighlight, mCaret;
    /// The number of characters that are scrolled out to the left.
    int32_t mDrawStart = 0;
    double mNextBlink = 0;
    float mLastAlpha = 0;
};

/// A component without behaviour, which UI data may store next to an input field.
class UIInputOnGUI : public StreamDataBehaviour {
public:
    static void Describe(runtime::TypeInfo<UIInputOnGUI>& type);
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIInput>();
