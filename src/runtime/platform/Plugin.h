#pragma once

#include <functional>
#include <span>
#include <string_view>

#include "runtime/core/Value.h"

namespace runtime {

/// Calls into what only a phone has, by class and method name. Answers are set by whoever stands in for the phone;
/// a call that nobody answers throws NotSupportedError.
class Plugin {
public:
    using Answer = std::function<Value(std::span<const Value> arguments)>;

    static Value Call(std::string_view className, std::string_view method, std::span<const Value> arguments = {});
    static void Set(std::string_view className, std::string_view method, Answer answer);
    static void Reset();
};

}  // namespace runtime
