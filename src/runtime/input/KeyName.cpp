#include "runtime/input/KeyName.h"

#include <utility>

#include "runtime/input/Keys.h"

namespace runtime {

std::string KeyName(int32_t key) {
    static constexpr std::pair<int32_t, const char*> kNamed[] = {{0, "None"},
                                                                 {' ', "Space"},
                                                                 {Key::Backspace, "Backspace"},
                                                                 {Key::Tab, "Tab"},
                                                                 {Key::Return, "Return"},
                                                                 {Key::Escape, "Escape"},
                                                                 {Key::Delete, "Delete"},
                                                                 {Key::KeypadEnter, "KeypadEnter"},
                                                                 {Key::Up, "Up"},
                                                                 {Key::Down, "Down"},
                                                                 {Key::Right, "Right"},
                                                                 {Key::Left, "Left"},
                                                                 {Key::Insert, "Insert"},
                                                                 {Key::Home, "Home"},
                                                                 {Key::End, "End"},
                                                                 {Key::PageUp, "PageUp"},
                                                                 {Key::PageDown, "PageDown"},
                                                                 {Key::RightShift, "RightShift"},
                                                                 {Key::LeftShift, "LeftShift"},
                                                                 {Key::RightControl, "RightControl"},
                                                                 {Key::LeftControl, "LeftControl"},
                                                                 {Key::RightAlt, "RightAlt"},
                                                                 {Key::LeftAlt, "LeftAlt"}};
    struct Numbered {
        const char* prefix;
        int32_t firstKey, count, firstNumber;
    };
    static constexpr Numbered kNumbered[] = {{"Keypad", Key::Keypad0, 10, 0},
                                             {"F", Key::F1, 12, 1},
                                             {"Mouse", Key::Mouse0, 7, 0},
                                             {"Joystick", Key::Joystick0, 20, 0}};

    for (const auto& [code, name] : kNamed) {
        if (code == key) {
            return name;
        }
    }
    for (const Numbered& row : kNumbered) {
        if (key >= row.firstKey && key < row.firstKey + row.count) {
            return row.prefix + std::to_string(key - row.firstKey + row.firstNumber);
        }
    }
    if (key > ' ' && key <= '~') {
        return {static_cast<char>(key >= 'a' && key <= 'z' ? key - 'a' + 'A' : key)};
    }
    return std::to_string(key);
}

}  // namespace runtime
