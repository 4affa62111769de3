#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace runtime {

/// The on-screen keyboard, used by text fields. On a desktop the physical keyboard feeds it: while it is open, typed
/// keys go to its text instead of `Input::Down`. Return confirms (Control+Return in multi-line text), Escape
/// cancels, and Control+V pastes.
class ScreenKeyboard {
public:
    enum class State { Visible, Done, Canceled, LostFocus };

    /// Opens a keyboard and closes the previous one. The layout (`kind`) and masking (`secure`) only apply on a phone.
    static std::shared_ptr<ScreenKeyboard> Open(std::string_view text, int32_t kind = 0, bool multiline = false,
                                                bool secure = false, int32_t limit = 0);
    /// If the keyboard's own text box is hidden, `text` holds only committed text and not the composition in progress.
    static void SetTextBox(bool shown);
    /// The keyboard that is currently open, or null.
    static std::shared_ptr<ScreenKeyboard> Current();

    std::string text;
    /// Whether Tab, Return and Enter go to `Input::Down` as usual, and not into the text.
    bool handsOnFieldKeys = false;
    bool HandsOn(int32_t key) const;
    State GetState() const { return state_; }
    void Close(bool done = true) { End(done ? State::Done : State::Canceled); }
    /// Appends the text without its control characters. In single-line text a line break becomes a space.
    void Paste(std::string_view pasted);

    /// Applies the text typed in this frame. `Input::Snapshot` calls it.
    static void Step();
    static void Reset();

private:
    void End(State state);
    void Type();
    void DropComposition();
    void Append(std::string_view character);

    State state_ = State::Visible;
    bool multiline_ = false;
    int32_t limit_ = 0;     // in UTF-16 code units; 0 means no limit
    std::string composed_;  // the end of the text that is not yet committed
};

}  // namespace runtime
