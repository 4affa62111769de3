#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ZUroz {

/// The target versions and switches that the resource origin publishes in "start_config.txt". A start-up step fills the
/// fields; the later steps and Lua read them.
class StartConfig {
public:
    static inline int32_t codeVersion = 0;
    static inline int32_t nlibVersion = 0;
    static inline int32_t csvVersion = 0;
    static inline int32_t resVersion = 0;
    static inline int32_t luaVersion = 0;
    static inline std::string appVersionStr = "0";
    static inline std::string minAppVersion;
    static inline std::string serverVersion;
    static inline std::string content;   // the whole text as it was received
    static inline int32_t tag = 0;       // loading screen style: 1 effect, 2 movie, neither a progress bar
    static inline std::string language;  // the languages to show

    /// Whether the two are equal apart from spaces, line feeds and tabs.
    static bool CompareServerVersion(std::string_view first, std::string_view second);

    /// Restores the initial values. For tests.
    static void Reset();
};

}  // namespace ZUroz
