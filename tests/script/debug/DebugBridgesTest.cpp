/*
 * Checks two debugging helpers: the script logger, whose switch decides which messages are
 * written, and the search for Lua modules changed since the last check.
 */
#include <gmock/gmock.h>

#include <chrono>
#include <filesystem>

#include "runtime/core/Log.h"
#include "script/debug/LuaRuntimeFixBridge.h"
#include "script/loader/LuaConst.h"
#include "tests/support/TestLua.h"

namespace {

using testing::ElementsAre;

TEST(BridgeDebuger, OnlyErrorsAreWrittenUntilTheLogIsEnabled) {
    runtime::Log::Capture log;
    TestLua lua;
    // Drops what starting Lua may have logged, as the whole list is compared below.
    log.Clear();
    // The first round writes only "e". The second adds the needed message and the warning; the
    // unneeded message and the editor warning appear in neither.
    lua.Run(R"(
        local Debuger = luaBridge.log.BridgeDebuger
        for _, enabled in ipairs{false, true} do
            Debuger.EnableLog = enabled
            Debuger.Log('needed', true)
            Debuger.Log('not needed', false)
            Debuger.LogWarning('w')
            Debuger.LogEditWarning('editor')
            Debuger.New().LogError('e')
        end
        Debuger.EnableLog = false
    )");
    std::vector<std::string> lines;
    for (const runtime::LogLine& line : log.Lines()) {
        lines.push_back(line.text);
    }
    EXPECT_THAT(lines, ElementsAre("e", "needed", "<color=red>WARNING:w</color>", "e"));
}

TEST(LuaRuntimeFixBridge, ListsTheModulesWrittenSinceTheLastCheck) {
    using luaBridge::LuaRuntimeFixBridge;
    using std::chrono::hours;
    const std::string folder = LightQz::LuaConst::luaDir();
    const auto write = [&](const std::string& name, hours fromNow) {
        runtime::Files::WriteWithoutSync(folder + name, {});
        std::filesystem::last_write_time(folder + name, std::chrono::file_clock::now() + fromNow);
    };
    LuaRuntimeFixBridge::InitLastCheckTime();
    // Offsets of an hour keep the result clear of timestamp precision. Only the newer .lua file
    // counts, and its path becomes a module name with dots and no extension.
    write("Core/Main/Changed.lua", hours(1));
    write("Core/Old.lua", hours(-1));
    write("Core/Notes.txt", hours(1));
    EXPECT_THAT(LuaRuntimeFixBridge::GetModNames(), ElementsAre("Core.Main.Changed"));
    runtime::Files::DeleteFolder(folder);
}

}  // namespace
