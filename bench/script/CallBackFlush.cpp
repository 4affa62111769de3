// Queueing and flushing 1,000 click events, against writing the same three columns with Lua's C interface.

#include <unistd.h>

#include <filesystem>

#include "bench/Ratio.h"
#include "tests/support/TestLua.h"

namespace {

using luaBridge::CallBackManager;

// Sends the same events to Lua in two ways: through CallBackManager, which queues each and flushes
// them in ExecuteAction, and through FillByHand, which writes the columns itself and makes one
// call. Measure first replaces the receiving Lua function with one that just returns, so no event
// handling is timed.
constexpr int kEvents = 1000;

void FillByHand(lua_State* state, const std::vector<luaBridge::VoidDelegateVo>& events) {
    using Vo = luaBridge::VoidDelegateVo;
    const auto fill = [&](const char* column, int32_t Vo::*value) {
        // The manager table must be on top here. Each fill pops its column again, so the next one
        // finds it there.
        lua_getfield(state, -1, column);
        // An absolute index stays valid while a value lies above the table.
        const int table = lua_gettop(state);
        for (int i = 0; i < kEvents; ++i) {
            lua_pushnumber(state, events[i].*value);
            lua_rawseti(state, table, i);
        }
        lua_pop(state, 1);
    };
    lua_getglobal(state, "LuaCallBackMgr");
    fill("CallOnTouchDic_intBuffer0", &Vo::callbackId);
    fill("CallOnTouchDic_intBuffer1", &Vo::value0);
    fill("CallOnTouchDic_intBuffer2", &Vo::value1);
    lua_getfield(state, -1, "CallVoidDelegateList");
    lua_pushnumber(state, kEvents);
    // Takes the function and the count off the stack and drops the result, so the last pop removes
    // the manager table and leaves the stack balanced.
    lua_call(state, 1, 0);
    lua_pop(state, 1);
}

bool Measure() {
    TestLua lua;
    lua.Run("function LuaCallBackMgr.CallVoidDelegateList() return true end");
    const std::vector<luaBridge::VoidDelegateVo> events(kEvents, {1, 2, 3});
    const auto queueAndFlush = [&] {
        for (const auto& event : events) {
            CallBackManager::CallVoidDelegate(luaBridge::CallbackId(event.callbackId), event);
        }
        CallBackManager::Inst().ExecuteAction();
    };
    return WithinRatio("1,000 events queued and flushed", 1.5, queueAndFlush,
                       [&] { FillByHand(lua.State().Raw(), events); });
}

}  // namespace

int main() {
    const auto folder = std::filesystem::temp_directory_path() / ("client-bench-" + std::to_string(getpid()));
    runtime::Files::SetFolders(folder.string(), {});
    const bool fastEnough = Measure();
    std::filesystem::remove_all(folder);
    return fastEnough ? 0 : 1;
}
