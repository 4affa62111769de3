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
    int32_t tapCount = 1;  // 2 for the second tap of a double tap
};

/// The touches, keys and text input of the current frame. They do not change until the next frame. The left mouse
/// button also counts as a touch, with finger 0 if there is no other touch.
class Input {
public:
    /// The current touches, in the order in which they began.
    static const std::vector<Touch>& Touches();

    // Keys and buttons by number, see Keys.h.
    static bool Down(int32_t key);  // pressed in this frame
    static bool Held(int32_t key);
    static bool Up(int32_t key);
    static bool AnyDown();  // whether any key, button or touch went down
    static Vec2 MousePosition();
    /// "Horizontal" and "Vertical", -1 to 1 by the arrow keys or W, A, S and D; "Mouse ScrollWheel", 0.1 for each notch
    /// away from the user; "Mouse X" and "Mouse Y" in pixels; 0 for others.
    static float Axis(std::string_view name);

    /// The text typed in this frame. Backspace is "\b" and return is "\n".
    static const std::string& Typed();
    static const std::string& Composing();  // not yet committed by the input method
    /// Enables or disables the input method and positions its window at `cursor`, in pixels from the top left.
    static void SetTextInput(bool on, Vec2 cursor = {});

    /// Step 1 of the frame: builds the snapshot from the events reported since the last one. An event that would hide
    /// an earlier event of the same frame, such as the end of a touch that has just begun, is deferred to the next
    /// frame together with all later events. What is typed while Tab is held arrives after its release.
    static void Snapshot();

    // Events are reported by the window or by a script that simulates the user. Positions are pixels from the bottom
    // left.
    static void ReportTouch(int32_t device, TouchPhase phase, Vec2 position);
    /// Key repeat is reported as another key-down event.
    static void ReportKey(int32_t key, bool down);
    static void ReportMouse(Vec2 position);
    static void ReportScroll(float notches);
    static void ReportText(std::string_view typed);
    static void ReportComposing(std::string_view text);
    /// The user can no longer be followed: releases all keys and buttons and cancels all touches.
    static void ReportInterruption();
    static void Reset();
};

}  // namespace runtime
