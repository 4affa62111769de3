/*
 * Reports the Lua modules whose files were written after `m_LastCheckTime`, then moves that time
 * forward. The time starts at 0, so without an earlier `InitLastCheckTime` the first call reports
 * practically every listed source.
 */
#include "script/debug/LuaRuntimeFixBridge.h"

#include <chrono>
#include <filesystem>

#include "runtime/core/Clock.h"
#include "runtime/core/Text.h"
#include "runtime/lua/Module.h"
#include "runtime/platform/Files.h"
#include "script/loader/LuaConst.h"

namespace luaBridge {
namespace {

int64_t LastWriteMilliseconds(std::string_view path) {
    // The file clock may count from another epoch, so the time is converted to the system clock
    // before it is compared with UTC milliseconds.
    const auto time = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(runtime::Files::Path(path)));
    return std::chrono::duration_cast<std::chrono::milliseconds>(time.time_since_epoch()).count();
}

const runtime::lua::Module kLuaRuntimeFixModule =
    runtime::lua::Module("luaBridge.LuaRuntimeFixBridge")
        .Function("InitLastCheckTime", &LuaRuntimeFixBridge::InitLastCheckTime)
        .Function("GetModNames", &LuaRuntimeFixBridge::GetModNames);

}  // namespace

void LuaRuntimeFixBridge::InitLastCheckTime() {
    m_LastCheckTime = runtime::Time::UtcMilliseconds();
}

std::vector<std::string> LuaRuntimeFixBridge::GetModNames() {
    const std::string folder = LightQz::LuaConst::luaDir();
    std::vector<std::string> names;
    for (const std::string& path : runtime::Files::List(folder, true)) {
        if (path.ends_with(".lua") && LastWriteMilliseconds(path) > m_LastCheckTime) {
            // For `ui/main.lua` below the folder, this leaves `ui/main`, which becomes `ui.main`.
            const auto module =
                runtime::Files::Path(path).lexically_relative(runtime::Files::Path(folder)).replace_extension();
            names.push_back(runtime::text::Replace(module.string(), "/", "."));
        }
    }
    InitLastCheckTime();
    return names;
}

}  // namespace luaBridge
