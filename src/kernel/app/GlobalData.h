#pragma once

#include <string_view>

namespace ZUroz {

/// Constants that several parts of the application share.
struct GlobalData {
    /// The two characters that stand for a line break in strings from data files.
    static constexpr std::string_view s_NN_DOUBLECHAR = "\\n";
};

}  // namespace ZUroz
