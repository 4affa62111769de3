#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace LightQz {

/// The engine's log. Lines of a level that does not exceed the pass level are dropped before their text is made; levels
/// count as 0 or 1. Errors are always written. Any thread, as long as the value holds no runtime object.
class LDebug {
public:
    static void Log(std::string_view strPre, const runtime::Value& strInfo = {}, std::string_view strEnd = {},
                    int nLevle = 0);
    static void Warning(std::string_view strPre, const runtime::Value& strInfo = {}, const runtime::Value& strEnd = {},
                        int nLevle = 0);
    static void Error(const runtime::Value& strInfo, std::string_view strEnd = {});
    static void EditorLog(const runtime::Value&) {}

    static int LogPassLevel();
    static void SetLogPassLevel(int value);
};

}  // namespace LightQz
