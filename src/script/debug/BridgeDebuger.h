#pragma once

#include <string_view>

namespace luaBridge {

/// The log of the Lua bridges. Scripts reach it as the module `luaBridge.log.BridgeDebuger`.
class BridgeDebuger {
public:
    /// Enables `Log` and `LogWarning`.
    static inline bool EnableLog = false;
    /// Only the scripts read and write this flag.
    static inline bool LOG_MESSAGE = false;

    static void Log(std::string_view text, bool needLog);
    static void LogWarning(std::string_view text);
    /// Writes only inside the authoring editor.
    static void LogEditWarning(std::string_view text);
    /// Always writes.
    static void LogError(std::string_view text);
};

}  // namespace luaBridge
