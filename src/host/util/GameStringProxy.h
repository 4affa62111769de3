#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace ZUroz {

/// Number formatting and string splitting for the framework and its Lua bridges.
class GameStringProxy {
public:
    // Both take 0, 1 or 2 digits; any other count means 2. Halves are rounded away from zero.
    /// At most that many decimals, without trailing zeros.
    static std::string NumToString(double number, int32_t digits);
    /// Exactly that many decimals.
    static std::string NumToString2(double number, int32_t digits);

    /// Truncates toward zero to that many decimals.
    static double NumDigit(double number, int32_t digits);

    /// Splits at every character of `separators` and drops the empty pieces.
    static std::vector<std::string> Split(std::string_view text, std::string_view separators);
    /// Returns the 16-bit unit at the index. Throws OutOfRanceError past the end.
    static char16_t GetChar(std::string_view text, int32_t index);
};

}  // namespace ZUroz
