#pragma once

#include <string_view>

#include "runtime/input/Input.h"

namespace LightQz {

/// Names the state of a key for diagnostic output.
struct InputKeyState {
    /// The states 1 to 4 are "None", "Hold", "Down" and "Up". Throws OutOfRanceError for any other value.
    static std::string_view ToString(int32_t state);
};
/// Mouse buttons have the same states as keys.
using InputMouseState = InputKeyState;

/// One touch record for each mouse button, for code that emulates touches. `TouchManager` does not read them.
class ENGINE_EXT_INPUT {
public:
    static constexpr int32_t MAX_MOUSE_NUM = 3;
    static constexpr bool touchSupported = true;

    /// Creates the records, unless they exist.
    static void Init();
    // These throw IndexError if there is no record at the index.
    static runtime::Touch GetTouch(int32_t index) { return At(index); }
    static void ResetTouch(int32_t index) { At(index).delta = {}; }

private:
    static runtime::Touch& At(int32_t index);

    static inline std::vector<runtime::Touch> s_touches;
};

}  // namespace LightQz
