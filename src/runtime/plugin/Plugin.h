#pragma once

#include <functional>
#include <span>
#include <string_view>

#include "runtime/core/Value.h"

namespace runtime {

/// Calls the phone's native plugins by class and method name. `DesktopPlugin` provides the default handlers, and `Set`
/// replaces them. A call without a handler throws NotSupportedError.
class Plugin {
public:
    using Handler = std::function<Value(std::span<const Value> arguments)>;

    static Value Call(std::string_view className, std::string_view method, std::span<const Value> arguments = {});
    /// An empty method name sets the fallback for all methods of the class that have no handler of their own.
    static void Set(std::string_view className, std::string_view method, Handler handler);
    /// Restores the default handlers.
    static void Reset();
};

}  // namespace runtime
