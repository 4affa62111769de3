#pragma once

#include "runtime/core/Delegate.h"
#include "runtime/math/Shapes.h"

namespace ZUroz {

/// The usable screen rectangle and the size of the display cut-out, for the start-up steps, the UI root and Lua. The
/// rectangle is always the whole screen; the UI avoids the cut-out by moving its side anchors inward.
class SafeAreaUtils {
public:
    static constexpr int32_t Simulate_X = 0;
    static constexpr float Simulate_iPhoneXScale = 1;

    /// The pixels that the cut-out takes from one side of the landscape screen.
    static inline float notchHeight = 0;
    /// Called by `SetNotchHeight`. `GameImpl` installs it and moves the UI anchors in a later frame.
    static inline runtime::Delegate<void()> OnNotchChanged;

    /// The first call also reads `notchHeight` from the phone plugin, replacing any earlier value.
    static runtime::Rect Get();
    static void SetNotchHeight(float newHeight);
    /// The left edge of the rectangle as a fraction of the screen width.
    static float LiuHaiWidthRate();

    /// Restores the initial state. For tests.
    static void Reset();

private:
    static inline bool isInit = false;
};

}  // namespace ZUroz
