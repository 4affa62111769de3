#pragma once

#include <string>
#include <utility>

#include "runtime/screen/DebugGui.h"

namespace ZUroz {

/// One log message, for a tool that lists the log on the screen.
struct LogData {
    static LogData Init(std::string o, std::string s, std::string t) {
        return {std::move(o), std::move(s), std::move(t)};
    }
    /// Shows the message, and the stack below it if asked. Call it from a handler of `DebugGui::Pass`.
    void Show(bool needstrack) const {
        runtime::DebugGui::Label(output);
        if (needstrack) {
            runtime::DebugGui::Label(stack);
        }
    }

    std::string output, stack, time;
};

}  // namespace ZUroz
