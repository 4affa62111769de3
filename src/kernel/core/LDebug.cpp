#include "kernel/core/LDebug.h"

#include <atomic>

#include "runtime/core/Log.h"

namespace LightQz {
namespace {

std::atomic<int> passLevel = 0;

bool Dropped(int level) {
    return passLevel >= (level <= 0 ? 0 : 1);
}

/// Returns a view of a buffer of the calling thread, which the thread's next call overwrites.
std::string_view Join(std::string_view first, std::string_view second, std::string_view third) {
    static thread_local std::string line;
    line.assign(first).append(second).append(third);
    return line;
}

}  // namespace

void LDebug::Log(std::string_view strPre, const runtime::Value& strInfo, std::string_view strEnd, int nLevle) {
    if (!Dropped(nLevle)) {
        runtime::Log::Information(Join(strPre, strInfo.ToText(), strEnd));
    }
}

void LDebug::Warning(std::string_view strPre, const runtime::Value& strInfo, const runtime::Value& strEnd, int nLevle) {
    if (!Dropped(nLevle)) {
        runtime::Log::Warning(Join(strPre, strInfo.ToText(), strEnd.ToText()));
    }
}

void LDebug::Error(const runtime::Value& strInfo, std::string_view strEnd) {
    runtime::Log::Error(Join(strInfo.ToText(), strEnd, {}));
}

int LDebug::LogPassLevel() {
    return passLevel;
}

void LDebug::SetLogPassLevel(int value) {
    passLevel = value;
}

}  // namespace LightQz
