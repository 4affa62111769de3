#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/input/Keys.h"
#include "runtime/math/Vectors.h"

namespace runtime {

enum class TouchPhase { Began = 0, Moved = 1, Stationary = 2, Ended = 3, Canceled = 4 };

struct Touch {
    int32_t finger = 0;  // the lowest free number
    TouchPhase phase = TouchPhase::Began;
    Vec2 position;  // pixels from the bottom left
    Vec2 delta;
    int32_t tapCount = 1;  // 2 for the second of two quick taps at one place
};

/// Touches, keys and text of this frame, the same for everybody until the next one. The left mouse button is also a
/// touch, finger 0 when it is alone.
class Input {
public:
    /// In the order in which they began.
    static const std::vector<Touch>& Touches();

    // Keys and buttons by number, see Keys.h.
    static bool Down(int32_t key);  // in this frame
    static bool Held(int32_t key);
    static bool Up(int32_t key);
    static bool AnyDown();  // a key, a button or a touch
    static Vec2 MousePosition();
    /// "Horizontal" and "Vertical", -1 to 1 by the arrow keys or W, A, S and D; "Mouse ScrollWheel", 0.1 for each notch
    /// away from the user; "Mouse X" and "Mouse Y" in pixels; 0 for others.
    static float Axis(std::string_view name);

    /// What was typed in this frame; backspace is "\b", return "\n".
    static const std::string& Typed();
    static const std::string& Composing();  // not yet committed by the input method
    /// Lets the input method work, with its window at `cursor`, in pixels from the top left.
    static void SetTextInput(bool on, Vec2 cursor = {});

    /// Step 1 of the frame: makes the snapshot from what was reported since the last one. What would hide an earlier
    /// report of the same frame, as the end of a touch hides its begin, waits for the next frame with all that follows.
    static void Snapshot();

    // Reports: from the window, or from a script that plays the user. Positions are pixels from the bottom left.
    static void ReportTouch(int32_t device, TouchPhase phase, Vec2 position);
    /// A key that repeats is reported as going down again.
    static void ReportKey(int32_t key, bool down);
    static void ReportMouse(Vec2 position);
    static void ReportScroll(float notches);
    static void ReportText(std::string_view typed);
    static void ReportComposing(std::string_view text);
    static void Reset();
};

}  // namespace runtime
