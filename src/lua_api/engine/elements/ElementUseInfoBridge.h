#pragma once

#include <string>

namespace luaBridge {

/// Formats the element service's statistics for a debug label.
struct ElementUseInfoBridge {
    /// The number of combines, and for each limit group its limit and the elements that are playing, with colour
    /// markup.
    static std::string GetStringInfo();
};

}  // namespace luaBridge
