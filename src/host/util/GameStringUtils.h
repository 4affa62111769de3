#pragma once

#include <cstdint>
#include <string_view>

namespace ZUroz {

/// Measures names for the input field bridge, which limits their length.
class GameStringUtils {
public:
    /// Counts 3 for each 16-bit unit that takes three bytes in UTF-8, such as a Chinese character, and 2 for any other.
    static int32_t GetNameLength(std::string_view content);
};

}  // namespace ZUroz
