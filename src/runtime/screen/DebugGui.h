#pragma once

#include <string_view>

#include "runtime/core/Delegate.h"
#include "runtime/math/Shapes.h"

namespace runtime {

/// Immediate-mode labels and buttons for tools, drawn on top of everything else. A control exists for as long as a
/// handler of `Pass` asks for it in every frame. Areas are in pixels from the top left of the screen.
///
///     if (DebugGui::Button({0, 10, 100, 30}, "Reload")) { Reload(); }
class DebugGui {
public:
    /// Raised in step 11 of every frame.
    static DelegateList<void()>& Pass();

    static void Label(Vec2 topLeft, std::string_view text);
    /// Places the label at the left edge, below those that were placed this way in the same frame.
    static void Label(std::string_view text);
    /// Returns true in the frame in which a touch that began on the button ends on it.
    static bool Button(const Rect& area, std::string_view text);

    /// Whether a touch is pressing a button, so that the game should ignore it.
    static bool HoldsInput();

    // Steps of the frame loop.
    /// Raises `Pass`, and replaces the controls that are shown with those that were asked for since the last call.
    static void Collect();
    static void DrawAll();
    static void Reset();
};

}  // namespace runtime
