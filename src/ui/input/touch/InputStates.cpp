/*
 * Names key states and builds the emulated touch records, which `At` can reach only after `Init`
 * has run.
 */
#include "ui/input/touch/InputStates.h"

#include "kernel/core/EngineErrors.h"

namespace LightQz {

std::string_view InputKeyState::ToString(int32_t state) {
    constexpr std::string_view kNames[] = {"None", "Hold", "Down", "Up"};
    if (state < 1 || state > 4) {
        throw OutOfRanceError();
    }
    return kNames[state - 1];
}

void ENGINE_EXT_INPUT::Init() {
    // Counting starts at the present size, so a second call adds nothing.
    for (auto finger = static_cast<int32_t>(s_touches.size()); finger < MAX_MOUSE_NUM; ++finger) {
        s_touches.emplace_back().finger = finger;
    }
}

runtime::Touch& ENGINE_EXT_INPUT::At(int32_t index) {
    // A negative index becomes a huge unsigned value, so this one test rejects it too.
    if (static_cast<std::size_t>(index) >= s_touches.size()) {
        throw runtime::IndexError("There is no emulated touch " + std::to_string(index) + ".");
    }
    return s_touches[index];
}

}  // namespace LightQz
