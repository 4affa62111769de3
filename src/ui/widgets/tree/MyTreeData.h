#pragma once

#include <string>

#include "runtime/core/Value.h"

namespace LightQz {

/// One entry of a `MyTree`. The bridges build it from the arguments of a script.
struct MyTreeData {
    /// The indent for each level, in pixels.
    float offset = 0;
    std::string id{};
    /// "0" for an entry at the top level.
    std::string parentID{};
    /// The depth, from 0. The tree sets it.
    int32_t level = 0;
    std::string name{};
    /// A payload that the tree does not read.
    runtime::Value data{};
    /// Whether the children are shown.
    bool expand = false;
    /// The background and text colour of a title follow only `expand`, not the selection.
    bool ignoreSelectForBg = false;
};

}  // namespace LightQz
