#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace runtime {

/// The on-screen keyboard. On a desktop the real one stands in for it: while it is open, the keys that type go to its
/// text and not to `Input::Down`. Return finishes, in a text of several lines Control and Return; Escape cancels.
class ScreenKeyboard {
public:
    enum class State { Visible, Done, Canceled, LostFocus };

    /// Closes the one that was open. Layout (`kind`) and hidden letters (`secure`) are a phone's affair.
    static std::shared_ptr<ScreenKeyboard> Open(std::string_view text, int32_t kind = 0, bool multiline = false,
                                                bool secure = false, int32_t limit = 0);
    /// Without its own text box, the text holds only what was committed and not what is being composed.
    static void SetTextBox(bool shown);
    /// The open one, or null.
    static std::shared_ptr<ScreenKeyboard> Current();

    std::string text;
    State GetState() const { return state_; }
    void Close(bool done = true) { End(done ? State::Done : State::Canceled); }

    /// Takes in what was typed in this frame. `Input::Snapshot` calls it.
    static void Step();
    static void Reset();

private:
    void End(State state);
    void Type();

    State state_ = State::Visible;
    bool multiline_ = false;
    int32_t limit_ = 0;     // in 16-bit units; 0 for none
    std::string composed_;  // the end of the text that is not yet committed
};

}  // namespace runtime
