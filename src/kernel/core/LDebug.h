#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace LightQz {

/// The engine's log. A line is written if its level is above the pass level; levels are clamped to 0..1. Errors are
/// always written. It may be called from any thread as long as the value holds no runtime object.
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
