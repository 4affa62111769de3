/*
 * Checks the native functions that call Lua functions by name in global tables. The Lua side is a
 * set of recording tables, so each test makes a call, natively or through the script module, and
 * compares the recorded text. Further tests replace or remove tables to show which operations skip
 * a missing target and which throw, what is cached, and how results, raw bytes and script-supplied
 * lists are converted.
 */
#include "script/calls/CsCallLuaMgr.h"

#include <gmock/gmock.h>

#include "runtime/core/Log.h"
#include "tests/support/TestLua.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using ZUroz::CsCallLuaMgr;

class NamedCalls : public testing::Test {
protected:
    runtime::Log::Capture log;
    TestLua lua;
};

// Going through the Lua module checks its registration, too.
TEST_F(NamedCalls, OperationsReachTheirFunctions) {
    // Each pair holds a script call and the Lua call it must cause; names and arguments may
    // differ. InstF_CloseSocketCon adds false, and the resize call passes only the count 3 for its
    // three values. In ReceiveByteMessage the count 1 delivers just the first of two integers, the
    // count -1 becomes 0, and the unsigned value -1 arrives as 4294967295.
    const std::pair<const char*, const char*> cases[] = {
        {"LuaGlobalinit()", "LuaGlobal.init()"},
        {"LuaGlobalSetCSVInited(true)", "LuaGlobal.SetCSVInited(true)"},
        {"LuaGlobalAlertMessage('oops')", "LuaGlobal.GetShouldLockMsg(oops)"},
        {"UIShowMgrInstOpenLogin()", "UIShowMgr.InstOpenLogin()"},
        {"InstF_CloseSocketCon()", "SocketManager.InstF_CloseSocketCon(false)"},
        {"OnHttpResponse(3, 'body')", "LuaHttpManager.OnHttpResponse(3, body)"},
        {"OffLineOpenLoginState()", "LoginManager.CheckFinishOnLogin()"},
        {"LuaOffLineReconnectSetFocus(false)", "LuaOffLineReconnect.SetFocus(false)"},
        {"LuaCallBackMgrCallOnScreenResizeDic{7, 8, 9}", "LuaCallBackMgr.CallOnScreenResizeDic(3)"},
        {"GetIsStoryOut()", "UIShowMgr.IsStoryOut_Get()"},
        {"StoryUIDestory(4)", "StoryViewMgr.DestoryUI(4)"},
        {"OpenUpLoadLogView{'a', 'b'}", "UpLoadLogControl.OpenUpLoadLogView([a,b])"},
        {"LuaDisplayBridgeManagerInstSavePickResultData(1, 2, {3, 4, 5}, 6, 7)",
         "LuaDisplayBridgeManager.InstSavePickResultData(1, 2, 3, 4, 5, 6, 7)"},
        {"SetLogicCheckCallback(1, 2)", "GameMapManager.SetBoxShowHandler(1, 2)"},
        {"ExtraPackageResUpdateProgressHandler(1, 0.5, 3, 4)",
         "LuaExtraPackageLoaderController.OnResUpdateProgressHandler(1, 0.5, 3, 4)"},
        {"CsCallCustomResLoaded('n', 'data')", "LuaCustomResourceMgr.CsCallCustomResLoaded(n, data)"},
        {"OnReceiveChangeAccount('x')", "LuaPhoneReceive.OnReceiveSwitchAccount(x)"},
        {"CallBackSefraLogin('{}', true, 5, 't')", "LuaSefraReceive.CallBackSefraLogin({}, true, 5, t)"},
        {"CallBackUnconsumedProducts('{}', {'p'})", "LuaSefraReceive.CallBackUnconsumedProducts({}, [p])"},
        {"ReceiveByteMessage({1, 2}, {'s'}, {}, 1, 1, -1, {1, 0, 1, 1}, {-1}, 1, 9)",
         "SocketManager.ReceiveByteMessage(1, 1, 0, [1,0,1,1], 1, 9) ints=1 strings=s uints=4294967295"},
    };
    for (const auto& [call, expected] : cases) {
        lua.Run(std::string("ZUroz.CsCallLuaMgr.") + call);
        EXPECT_THAT(lua.TakeCalls(), ElementsAre(expected));
    }
    // An empty name or absent data suppresses the call altogether.
    CsCallLuaMgr::CsCallCustomResLoaded("", "data");
    CsCallLuaMgr::CsCallCustomResLoaded("name", std::nullopt);
    EXPECT_THAT(lua.TakeCalls(), IsEmpty());
}

TEST_F(NamedCalls, ResultsAreConverted) {
    // The recording functions give no usable value yet. Text, lists and booleans fall back to
    // empty or false, but a port number has no such fallback and throws.
    EXPECT_EQ(CsCallLuaMgr::JudgeIsInOtherPackage("coin"), "");
    EXPECT_THAT(CsCallLuaMgr::GetShieldUIDs(), IsEmpty());
    EXPECT_FALSE(CsCallLuaMgr::GetIsStoryOut());
    EXPECT_THROW(CsCallLuaMgr::GetPort(), runtime::lua::LuaError);
    lua.Run(R"(
        function LuaGlobal.JudgeIsInOtherPackage(name) return name .. 's' end
        function UIShowMgr.GetShieldUIDs() return {4, 5} end
        function LuaGlobalData.GetPort() return 8000 end
        function RoleRotateMgr.GetDirection(id) return id / 2 end
    )");
    EXPECT_EQ(CsCallLuaMgr::JudgeIsInOtherPackage("coin"), "coins");
    EXPECT_THAT(CsCallLuaMgr::GetShieldUIDs(), ElementsAre(4, 5));
    EXPECT_EQ(CsCallLuaMgr::GetPort(), 8000);
    // 3 / 2 has to keep its fraction on the way back.
    EXPECT_EQ(CsCallLuaMgr::GetDirection(3), 1.5f);
}

TEST_F(NamedCalls, OnlyOptionalOperationsSkipWhatIsMissing) {
    // Three kinds of damage: a missing table, a function name holding a number, and a table
    // without functions. The first two calls log or skip what is missing. Being optional belongs
    // to the operation and not to the table, since OnReceiveAudioState throws for the same missing
    // LuaPhoneReceive.
    lua.Run("LuaPhoneReceive = nil; LuaOffLineReconnect = {SetFocus = 1}; LoginManager = {}");
    CsCallLuaMgr::OnReceiveNetState(1);
    CsCallLuaMgr::SetPreFocusTimeVal();
    EXPECT_TRUE(log.Contains("LuaPhoneReceive"));
    EXPECT_THAT([] { CsCallLuaMgr::OnReceiveAudioState(""); },
                testing::ThrowsMessage<runtime::NullReferenceError>(HasSubstr("LuaPhoneReceive")));
    EXPECT_THROW(CsCallLuaMgr::LuaOffLineReconnectSetFocus(true), runtime::ArgumentError);
    EXPECT_THROW(CsCallLuaMgr::SendLogin(), runtime::NullReferenceError);
    // The failed calls must also leave the Lua stack balanced.
    EXPECT_EQ(lua_gettop(lua.State().Raw()), 0);

    // With no state at all, closing the socket and the runtime fix do nothing, while an ordinary
    // operation throws.
    lua.Service().UnInitSingleton();
    CsCallLuaMgr::InstF_CloseSocketCon();
    CsCallLuaMgr::CallLuaRuntimeFix({});
    EXPECT_THROW(CsCallLuaMgr::LuaGlobalinit(), runtime::NullReferenceError);
}

TEST_F(NamedCalls, TheTimerFunctionIsCachedWithTheTables) {
    lua.Run("function CallTimer.SingletonUpdate(time, step) sum = time + step end");
    CsCallLuaMgr::RegLuaTable();
    // The function taken by RegLuaTable stays in use after the global is replaced, so 2 + 0.5
    // still reaches `sum`. Only the next RegLuaTable notices the empty table, and the error then
    // appears at the timer call.
    lua.Run("CallTimer = {}");
    CsCallLuaMgr::LuaCallCallTimer(2, 0.5f);
    EXPECT_EQ(lua.Eval<float>("sum"), 2.5f);
    CsCallLuaMgr::RegLuaTable();
    EXPECT_THROW(CsCallLuaMgr::LuaCallCallTimer(0, 0), runtime::NullReferenceError);

    // A missing CallTimer table makes RegLuaTable itself throw. The new LuaSefraReceive must be
    // reachable all the same, which the change of `sum` from 2.5 to 0 proves.
    lua.Run("CallTimer = nil; LuaSefraReceive = {CallBackOnBackPressed = function() sum = 0 end}");
    EXPECT_THROW(CsCallLuaMgr::RegLuaTable(), runtime::NullReferenceError);
    CsCallLuaMgr::CallBackOnBackPressed();
    EXPECT_EQ(lua.Eval<float>("sum"), 0);
}

TEST_F(NamedCalls, MessagesArriveByteForByteInEachNewState) {
    const std::vector<int32_t> ints = {2, -7}, counts = {2, 1, 1, 0};
    // The explicit length 3 keeps the zero byte and what follows it; a plain literal would end
    // after "a".
    const std::vector<std::string> strings = {std::string("a\0\xFF", 3)};
    const std::vector<float> floats = {0.5f};
    // The second round runs in a rebooted state, so nothing kept from the first state may be
    // needed to deliver the message.
    for (int state = 0; state < 2; ++state) {
        CsCallLuaMgr::ReceiveSocketMessage({ints, strings, floats, {}, counts});
        EXPECT_THAT(lua.TakeCalls(),
                    ElementsAre("SocketManager.ReceiveSocketMessage(2, 1, 1, [2,1,1,0], 0) ints=2,-7 strings=" +
                                strings[0] + " floats=0.5"));
        lua.Service().UnInitSingleton();
        lua.Boot();
    }
}

TEST_F(NamedCalls, TheRuntimeFixTableIsUsedOnceItExists) {
    // The table does not exist yet, so "a.b" is dropped without an error. It is not delivered
    // later, and the absence is not remembered either: "c.d" arrives once the table is there.
    CsCallLuaMgr::CallLuaRuntimeFix({"a.b"});
    lua.Run("RuntimeFixMgr = require('TestLua.Recorder').New('RuntimeFixMgr')");
    CsCallLuaMgr::CallLuaRuntimeFix({"c.d"});
    EXPECT_THAT(lua.TakeCalls(), ElementsAre("RuntimeFixMgr.CallLuaRuntimeFix([c.d])"));
}

TEST_F(NamedCalls, ScriptsCanFillTables) {
    // The last two arguments are a length and the first index to write: 2 and 5 put 'a' at 5 and
    // 'b' at 6, and leave 'c' out. A nil table is accepted here with length 0, but SetDicTable
    // rejects nil.
    lua.Run(R"(
        Mgr, t = ZUroz.CsCallLuaMgr, {}
        Mgr.SetStringByteListTableByLen(t, {'a', 'b', 'c'}, 2, 5)
        Mgr.SetStringByteListTableByLen(nil, {}, 0, 0)
        Mgr.SetDicTable(t, {key = 'value'})
        assert(t[5] == 'a' and t[6] == 'b' and t[7] == nil and t.key == 'value')
    )");
    EXPECT_THAT(lua.ErrorOf("Mgr.SetDicTable(nil, {})"), HasSubstr("needs a table"));
    EXPECT_THAT(lua.ErrorOf("Mgr.SetStringByteListTableByLen(t, {}, 1, 0)"), HasSubstr("bounds"));
    // A count of 1 for an empty integer list is an error, unlike the negative count above, which
    // is taken as 0.
    EXPECT_THAT(lua.ErrorOf("Mgr.ReceiveSocketMessage({}, {}, {}, 1, 0, 0, {}, {}, 0)"), HasSubstr("bounds"));
}

}  // namespace
