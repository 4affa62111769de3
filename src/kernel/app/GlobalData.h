#pragma once

#include <string_view>

namespace ZUroz {

/// Constants that several parts of the application share.
struct GlobalData {
    /// A backslash and an n: how texts from data write a line break.
    static constexpr std::string_view s_NN_DOUBLECHAR = "\\n";
};

}  // namespace ZUroz
