#pragma once

#include <functional>
#include <span>
#include <string_view>

#include "runtime/core/Value.h"

namespace runtime {

/// Calls into what only a phone has, by class and method name. At first `DesktopPlugin` answers; whoever stands in for
/// the phone sets other answers. A call that nobody answers throws NotSupportedError.
class Plugin {
public:
    using Answer = std::function<Value(std::span<const Value> arguments)>;

    static Value Call(std::string_view className, std::string_view method, std::span<const Value> arguments = {});
    /// An empty method name stands for all methods of the class that have no answer of their own.
    static void Set(std::string_view className, std::string_view method, Answer answer);
    /// Back to the first answers.
    static void Reset();
};

}  // namespace runtime
