#pragma once

#include <cstdint>

namespace runtime {

/// Key codes. A key that types a character uses the code of the lower-case character: 'a', '7', ' '.
namespace Key {
constexpr int32_t Backspace = 8;
constexpr int32_t Tab = 9;
constexpr int32_t Return = 13;
constexpr int32_t Escape = 27;  // also a phone's back key
constexpr int32_t Delete = 127;
constexpr int32_t Keypad0 = 256;
constexpr int32_t KeypadEnter = 271;
constexpr int32_t Up = 273;
constexpr int32_t Down = 274;
constexpr int32_t Right = 275;
constexpr int32_t Left = 276;
constexpr int32_t Insert = 277;
constexpr int32_t Home = 278;
constexpr int32_t End = 279;
constexpr int32_t PageUp = 280;
constexpr int32_t PageDown = 281;
constexpr int32_t F1 = 282;
constexpr int32_t RightShift = 303;
constexpr int32_t LeftShift = 304;
constexpr int32_t RightControl = 305;
constexpr int32_t LeftControl = 306;
constexpr int32_t RightAlt = 307;
constexpr int32_t LeftAlt = 308;
constexpr int32_t Mouse0 = 323;     // left, then right and middle
constexpr int32_t Joystick0 = 330;  // the first button of a controller
constexpr int32_t Count = 512;
}  // namespace Key

/// Converts an SDL key code to a `Key` code. Returns 0 for keys that have none.
int32_t KeyNumber(int32_t code);

}  // namespace runtime
