#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/math/Vectors.h"

namespace runtime {

enum class TouchPhase { Began = 0, Moved = 1, Stationary = 2, Ended = 3, Canceled = 4 };

struct Touch {
    int32_t finger = 0;  // the lowest free number
    TouchPhase phase = TouchPhase::Began;
    Vec2 position;  // pixels from the bottom left
    Vec2 delta;
    int32_t tapCount = 1;
};

/// Touches, keys and text of this frame, the same for everybody until the next one. The left mouse button is also
/// finger 0.
class Input {
public:
    static const std::vector<Touch>& Touches();

    // Keys by number: letters and digits as their lower-case characters, back 27, mouse buttons from 323.
    static bool Down(int32_t key);  // in this frame
    static bool Held(int32_t key);
    static bool Up(int32_t key);
    static bool AnyDown();  // a key, a button or a touch
    static Vec2 MousePosition();
    /// "Horizontal", "Vertical", "Mouse ScrollWheel", "Mouse X", "Mouse Y"; 0 for others.
    static float Axis(std::string_view name);

    /// What was typed in this frame; backspace is "\b", return "\n".
    static const std::string& Typed();
    static const std::string& Composing();  // not yet committed by the input method
    static void SetTextInput(bool on, Vec2 cursor = {});

    /// Step 1 of the frame: makes the snapshot from what was reported since the last one.
    static void Snapshot();

    // Reports: from the window, or from a script that plays the user.
    static void ReportTouch(int32_t device, TouchPhase phase, Vec2 position);
    static void ReportKey(int32_t key, bool down);
    static void ReportMouse(Vec2 position);
    static void ReportScroll(float amount);
    static void ReportText(std::string_view typed);
    static void ReportComposing(std::string_view text);
    static void Reset();
};

/// The on-screen keyboard. On a desktop, the typed keys feed it.
class ScreenKeyboard {
public:
    enum class State { Visible, Done, Canceled, LostFocus };

    static std::shared_ptr<ScreenKeyboard> Open(std::string_view text, int32_t kind = 0, bool multiline = false,
                                                bool secure = false, int32_t limit = 0);
    std::string text;
    State GetState() const { return state_; }
    void Close(bool done = true);
    /// Takes in what was typed in this frame.
    static void Step();

private:
    State state_ = State::Visible;
    bool multiline_ = false;
    int32_t limit_ = 0;
};

}  // namespace runtime
