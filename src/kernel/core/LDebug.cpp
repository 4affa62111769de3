#include "kernel/core/LDebug.h"

#include <atomic>

#include "runtime/core/Log.h"

namespace LightQz {
namespace {

std::atomic<int> passLevel = 0;

bool Dropped(int level) {
    return passLevel >= (level <= 0 ? 0 : 1);
}

}  // namespace

void LDebug::Log(std::string_view strPre, const runtime::Value& strInfo, std::string_view strEnd, int nLevle) {
    if (!Dropped(nLevle)) {
        runtime::Log::Information(std::string(strPre) + strInfo.ToText() + std::string(strEnd));
    }
}

void LDebug::Warning(std::string_view strPre, const runtime::Value& strInfo, const runtime::Value& strEnd, int nLevle) {
    if (!Dropped(nLevle)) {
        runtime::Log::Warning(std::string(strPre) + strInfo.ToText() + strEnd.ToText());
    }
}

void LDebug::Error(const runtime::Value& strInfo, std::string_view strEnd) {
    runtime::Log::Error(strInfo.ToText() + std::string(strEnd));
}

int LDebug::LogPassLevel() {
    return passLevel;
}

void LDebug::SetLogPassLevel(int value) {
    passLevel = value;
}

}  // namespace LightQz
