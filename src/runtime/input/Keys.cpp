#include "runtime/input/Keys.h"

#include <SDL_keycode.h>

namespace runtime {

int32_t KeyNumber(int32_t code) {
    if (code > 0 && code < 128) {
        return code;
    }
    if (code >= SDLK_F1 && code <= SDLK_F12) {
        return Key::F1 + (code - SDLK_F1);
    }
    if (code >= SDLK_KP_1 && code <= SDLK_KP_9) {
        return Key::Keypad0 + 1 + (code - SDLK_KP_1);
    }
    switch (code) {
        case SDLK_AC_BACK: return Key::Escape;
        case SDLK_KP_0: return Key::Keypad0;
        case SDLK_KP_PERIOD: return Key::Keypad0 + 10;
        case SDLK_KP_DIVIDE: return Key::Keypad0 + 11;
        case SDLK_KP_MULTIPLY: return Key::Keypad0 + 12;
        case SDLK_KP_MINUS: return Key::Keypad0 + 13;
        case SDLK_KP_PLUS: return Key::Keypad0 + 14;
        case SDLK_KP_ENTER: return Key::KeypadEnter;
        case SDLK_UP: return Key::Up;
        case SDLK_DOWN: return Key::Down;
        case SDLK_RIGHT: return Key::Right;
        case SDLK_LEFT: return Key::Left;
        case SDLK_INSERT: return Key::Insert;
        case SDLK_HOME: return Key::Home;
        case SDLK_END: return Key::End;
        case SDLK_PAGEUP: return Key::PageUp;
        case SDLK_PAGEDOWN: return Key::PageDown;
        case SDLK_RSHIFT: return Key::RightShift;
        case SDLK_LSHIFT: return Key::LeftShift;
        case SDLK_RCTRL: return Key::RightControl;
        case SDLK_LCTRL: return Key::LeftControl;
        case SDLK_RALT: return Key::RightAlt;
        case SDLK_LALT: return Key::LeftAlt;
        default: return 0;
    }
}

}  // namespace runtime
