#pragma once

#include <string>
#include <utility>
#include <vector>

#include "host/platform/PhoneInterface.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Types.h"
#include "runtime/plugin/Plugin.h"

/// Replaces methods of a plugin class and records their calls as "method(argument, argument)".
class PluginRecorder {
public:
    explicit PluginRecorder(std::string_view className = ZUroz::PhoneInterface::PLUGINPATH) : className_(className) {}
    ~PluginRecorder() { runtime::Plugin::Reset(); }

    void Stub(const std::string& method, const runtime::Value& result = {}) {
        runtime::Plugin::Set(className_, method, [this, method, result](std::span<const runtime::Value> arguments) {
            std::string call = method + "(";
            for (const runtime::Value& argument : arguments) {
                call += &argument != arguments.data() ? ", " : "";
                call += (showTypes ? argument.Kind().Name() + " " : "") + argument.ToText();
            }
            calls_.push_back(call + ")");
            return result;
        });
    }
    /// Makes the method throw "broken".
    void Fail(const std::string& method) {
        runtime::Plugin::Set(className_, method, [](auto) -> runtime::Value { throw runtime::IoError("broken"); });
    }
    /// Returns the calls since the last time.
    std::vector<std::string> Take() { return std::exchange(calls_, {}); }

    /// Whether each argument is preceded by its type, as in "Int32 5".
    bool showTypes = false;

private:
    std::string className_;
    std::vector<std::string> calls_;
};
