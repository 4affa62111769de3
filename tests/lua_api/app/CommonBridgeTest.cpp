/*
 * Checks the functions that Lua scripts call in the application: HTTP requests, text downloads,
 * log upload, clearing the game data, the loading screen, number helpers and the notch height. A
 * script starts the call, a local test server answers, and frames are run until the result shows
 * up as a call recorded in Lua or as a log line. Static state that outlives a test is reset by the
 * fixture, so the tests do not depend on their order.
 */
#include "lua_api/app/CommonBridge.h"

#include <gmock/gmock.h>

#include <atomic>
#include <memory>
#include <thread>

#include "app/startup/FirstMeet.h"
#include "runtime/core/Encoding.h"
#include "runtime/plugin/DesktopPlugin.h"
#include "tests/support/GameServerFixture.h"
#include "tests/support/PluginRecorder.h"
#include "tests/support/TestLua.h"
#include "tests/support/TestServer.h"

namespace luaBridge {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using ZUroz::Global;

class CommonBridgeTest : public HostFixture {
protected:
    // Puts the bridge and the server's address into Lua globals, which the scripts of all the
    // tests here use.
    CommonBridgeTest() { lua.Run("Common = luaBridge.EngineBridge.CommonBridge; url = '" + server.Url("") + "'"); }
    ~CommonBridgeTest() override {
        CommonBridge::Reset();
        ZUroz::FirstMeet::IsDestory = false;
    }

    void Serve(const std::string& path, const std::string& body, const std::string& contentType = "text/plain") {
        TestServer::Answer answer;
        answer.body = body;
        answer.headers["Content-Type"] = contentType;
        server.Set(path, answer);
    }
    /// Runs the code, then frames until something has been called in Lua, and returns those calls.
    std::vector<std::string> Await(const std::string& code) {
        lua.Run(code);
        std::vector<std::string> calls;
        // Flush hands over the recorded calls, so the condition keeps them in the variable;
        // calling it again later would not give them back.
        FramesUntil([&] { return !(calls = lua.Flush()).empty(); });
        return calls;
    }
    std::string Show(const std::string& expression) { return lua.Eval<std::string>("tostring(" + expression + ")"); }

    /// The gzip stream of "abc".
    const std::string zipped{"\x1F\x8B\x08\0\0\0\0\0\0\x03\x4B\x4C\x4A\x06\0\xC2\x41\x24\x35\x03\0\0\0", 23};
    TestServer server;
    TestLua lua;
};

TEST_F(CommonBridgeTest, AnswersAnHttpRequestWithTheTextOrAnError) {
    runtime::Time::SetUtc(1709413530000, 0);  // 2 March 2024, 21:05:30
    Serve("/list", R"({"login_token":"secret"})");
    EXPECT_THAT(Await("Common.SendHttpRequest(4, url .. '/list?a=1', true)"),
                ElementsAre(R"(LuaHttpManager.OnHttpResponse(4, {"login_token":"secret"}))"));
    // The third argument adds v to the query. It holds year, minutes, day, hour on the twelve-hour
    // clock, minutes and seconds: 2024, 05, 02, 09, 05, 30.
    EXPECT_EQ(server.Requests()[0].path, "/list?a=1&v=20240502090530");
    EXPECT_THAT(Await("Common.SendHttpRequest(5, url .. '/missing?login_token=secret', false)"),
                ElementsAre("LuaHttpManager.OnHttpError(5)"));
    // The logged address ends before the query, which keeps the token out of the log, while the
    // answer above reaches Lua unchanged.
    EXPECT_TRUE(log.Contains("http请求错误 url：" + server.Url("/missing")));
    EXPECT_FALSE(log.Contains("secret"));
    EXPECT_THAT(Global::ClientLog, testing::Not(HasSubstr("secret")));

    // Two GBK bytes have to arrive as one UTF-8 character, with the charset name in quotes and the
    // key in mixed case.
    Serve("/gbk", "\xC4\xE3", "text/plain; Charset=\"GBK\"");
    EXPECT_THAT(Await("Common.SendHttpRequest(6, url .. '/gbk', false)"),
                ElementsAre("LuaHttpManager.OnHttpResponse(6, 你)"));
    // A nil address must not raise an error in the script.
    EXPECT_EQ(lua.ErrorOf("Common.SendHttpRequest(7, nil, false)"), "");
}

TEST_F(CommonBridgeTest, UnzipsAnAnswerThatIsSentAsBytesOrAsText) {
    const std::string request = "Common.SendHttpRequest(1, url .. '/?isZip=1', false)";
    // The second body is the zipped stream read as Latin-1 and sent as UTF-8, so bytes above 7F
    // take two bytes each. Both forms must unpack to abc.
    for (const std::string& body : {zipped, runtime::text::Decode(zipped, "iso-8859-1")}) {
        Serve("/", body, "text/plain; charset=utf-8");
        EXPECT_THAT(Await(request), ElementsAre("LuaHttpManager.OnHttpResponse(1, abc)"));
    }
    std::string bomb;  // 257 parts of a megabyte each
    // Gzip streams can be joined, so this body stays small on the wire but would unpack to 257
    // megabytes. It has to end in an error instead.
    const wire::Bytes part = wire::Gzip(std::string(1 << 20, 'x'));
    while (bomb.size() < 257 * part.size()) {
        bomb.append(part.begin(), part.end());
    }
    // The first 15 bytes hold the header and the data but not the checksum and length at the end.
    for (const std::string& bad : {zipped.substr(0, 15), bomb}) {
        Serve("/", bad);
        EXPECT_THAT(Await(request), ElementsAre("LuaHttpManager.OnHttpError(1)"));
    }
}

TEST_F(CommonBridgeTest, DropsAnAnswerThatArrivesWhileLuaIsRebooted) {
    Serve("/", "text");
    // Set before the request is sent. With this value the answer is not passed on, so the single
    // call awaited below belongs to the text download.
    Global::isReStartLuaSingleton = false;
    lua.Run("Common.SendHttpRequest(1, url .. '/', false)");
    FramesUntil([&] { return !server.Requests().empty(); });
    // A later text download marks the time by which the answer would have arrived.
    EXPECT_THAT(Await("Common.LuaCallCSLoadTextByUrl(url .. '/', 2)"), ElementsAre(HasSubstr("int0=2")));
}

TEST_F(CommonBridgeTest, TextDownloadsShareOneRequestAndCanBeRepeatedAfterAFailure) {
    // The server has no answer for this path yet. The failed download must not stay registered, or
    // the later requests for the same address would wait for it.
    lua.Run("Common.LuaCallCSLoadTextByUrl(url .. '/text', 1)");
    FramesUntil([&] { return log.Contains("http请求错误"); });

    TestServer::Answer redirect;
    redirect.status = 302;
    redirect.headers["Location"] = server.Url("/moved");
    server.Set("/text", redirect);
    Serve("/moved", "news");
    // Two ids ask for one address and are answered by one Lua call that lists both, in the order
    // of the requests.
    EXPECT_THAT(Await("for id = 3, 2, -1 do Common.LuaCallCSLoadTextByUrl(url .. '/text', id) end"),
                ElementsAre("LuaCallBackMgr.CallStringDelegateList(2) int0=3,2 string0=news,news"));
    // The failed request, the redirected one and the one to the new address.
    EXPECT_EQ(server.Requests().size(), 3u);
}

TEST_F(CommonBridgeTest, TheNoticeCallbackComesWithOrWithoutAFile) {
    EXPECT_THAT(Await("Common.LoadGainInfoNotice(1)"), ElementsAre(testing::EndsWith("int0=1 string0=")));
    // The file starts with a byte order mark, which must not reach Lua.
    runtime::Files::WriteText(shipped + "/gaininfonotice.json", "\xEF\xBB\xBF{}");
    EXPECT_THAT(Await("Common.LoadGainInfoNotice(2)"), ElementsAre(testing::EndsWith("int0=2 string0={}")));
}

TEST_F(CommonBridgeTest, SendsTheClientLogInTheBackgroundAndOnlyToTheConfiguredHostOfAKnownArea) {
    // Shared with the server's handler, which belongs to the fixture and can outlive this
    // function's variables.
    const auto answers = std::make_shared<std::atomic<bool>>(false);
    server.Set("/tav_usa_client", [answers](const auto&) {
        while (!*answers) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return TestServer::Answer();
    });
    Global::ClientLog = "early";
    ZUroz::BuildConfig::NAerrorReportHost = server.Url("");
    // Only the host of area 1 is configured, so areas 0 and 2 send nothing. The second call for
    // area 1 finds the first upload still waiting for its answer. That the loop goes on meanwhile
    // shows that the upload does not block.
    for (const int area : {0, 2, 1, 1}) {
        ZUroz::BuildConfig::SetAreaType(area);
        lua.Run("Common.UpdateLoadClientCLog()");
    }
    *answers = true;
    // The upload has to be reported as finished before another one is accepted, which the last
    // call then shows.
    FramesUntil([this] { return log.Contains("PostWebRequestAsync Data"); });
    ASSERT_EQ(server.Requests().size(), 1u);
    EXPECT_EQ(server.Requests()[0].body, "IMEI:\nearly");
    lua.Run("Common.UpdateLoadClientCLog()");
    FramesUntil([this] { return server.Requests().size() == 2; });
}

TEST_F(CommonBridgeTest, ClearingTheGameDataEmptiesTheFolderAndRestartsAfterTheDialog) {
    runtime::Files::WriteText(writable + "/res_version.Qz", "1");
    runtime::Files::WriteText(writable + "/cache/model", "1");
    lua.Run("Common.ClearGameRes()");
    // The folder is emptied during the call itself; only the restart waits for the dialog.
    EXPECT_THAT(runtime::Files::List(writable, true), testing::IsEmpty());
    ASSERT_NE(ZUroz::FirstAlert::Instance, nullptr);
    ZUroz::FirstAlert::Instance->OnOkBtnClick();
    // After the button the restart takes about a second: 0.9 is too early, and 1.1 in total is
    // enough.
    Frames(1, 0.9);
    EXPECT_FALSE(runtime::DesktopPlugin::restartRequested);
    Frames(1, 0.2);
    EXPECT_TRUE(runtime::DesktopPlugin::restartRequested);
}

TEST_F(CommonBridgeTest, HidingTheLoadingScreenDoesNotBringItBack) {
    // The hide call comes when the screen is already unloaded, and must not create a new one in
    // order to hide it.
    lua.Run("Common.ShowFirstLoading('Wait') Common.UnloadFirstLoading() Common.HideFirstLoading(0)");
    EXPECT_TRUE(Global::HasEnterSelectServer());
    EXPECT_TRUE(ZUroz::FirstMeet::IsDestory);
}

TEST_F(CommonBridgeTest, TheTextAndNumberHelpers) {
    // Halves round to the even neighbour, so 2.5 gives 2 and -3.5 gives -4. The width of ToFillInt
    // counts digits without the sign and does not cut longer numbers. A stray byte becomes the
    // replacement character, and data that cannot be unpacked or decoded gives nil.
    const std::pair<const char*, const char*> cases[] = {
        {"GetMD5('abc')", "900150983cd24fb0d6963f7d28e17f72"},
        {"GetRoundDouble(2.5)", "2"},
        {"GetRoundDouble(-3.5)", "-4"},
        {"ToFillInt(7, 3)", "007"},
        {"ToFillInt(-7, 3)", "-007"},
        {"ToFillInt(1234, 2)", "1234"},
        {"ToFillInt(0, 0)", "0"},
        {"GetUTF8Str('你\\255')", "你\xEF\xBF\xBD"},
        {"DecompressFromGzip('no gzip')", "nil"},
        {"Decode('bytes')", "nil"},
        {"EscapeURL('a&你')", "a%26%E4%BD%A0"},
    };
    for (const auto& [call, result] : cases) {
        EXPECT_EQ(Show(std::string("Common.") + call), result) << call;
    }
    // Widths that are negative or far too large raise an error in Lua instead of building a
    // string.
    EXPECT_NE(lua.ErrorOf("Common.ToFillInt(1, -1)"), "");
    EXPECT_NE(lua.ErrorOf("Common.ToFillInt(1, 2147483647)"), "");

    // Accepted are outer spaces, commas before the decimal point, an exponent, a sign on either
    // side, parentheses for a negative number and the currency sign ¤.
    for (const char* text : {"1", " -1,234.5e+3 ", ".5", "5.", "12-", "(¤3)", "-¤ 3", "3 ¤", "NaN", "-Infinity"}) {
        EXPECT_TRUE(CommonBridge::TryParseDouble(text)) << text;
    }
    // Refused are commas at the start or after the point, an exponent without digits, doubled
    // signs, unpaired parentheses and hexadecimal numbers.
    for (const char* text :
         {"", ".", ",1", "1.2,3", "1e", "--1", "-1-", "- 1", "(1", "1)", "(-1)", "$1", "0x1", "1 2"}) {
        EXPECT_FALSE(CommonBridge::TryParseDouble(text)) << text;
    }
}

TEST_F(CommonBridgeTest, TheNotchComesFromThePluginOnceAndFromLuaAfterwards) {
    PluginRecorder plugin;
    plugin.Stub("GetScreenAdapationHeight", 80);
    int changes = 0;
    ZUroz::SafeAreaUtils::OnNotchChanged = [&changes] { ++changes; };
    lua.Run("Common.SetNotchHeight(10)");
    // The first request for the safe area asks the plugin, whose 80 replaces the 10 set by Lua.
    // The second request no longer asks, so the 0 set in between stays.
    EXPECT_THAT(lua.Eval<std::vector<int>>("Common.GetSafeArea()"),
                ElementsAre(0, 0, runtime::Screen::Width(), runtime::Screen::Height()));
    EXPECT_EQ(Show("Common.GetNotchHeight()"), "80");
    lua.Run("Common.SetNotchHeight(0) Common.GetSafeArea()");
    EXPECT_EQ(Show("Common.GetNotchHeight()"), "0");
    EXPECT_EQ(changes, 2);
}

/// Closes the Lua state while the scene is being destroyed, as the application does at quit.
class ClosesLua : public runtime::Behaviour {
    // Closing the state runs the finalizers that are still pending, here at a moment when other
    // parts of the scene may already be destroyed.
    void OnNodeDestroyed() override { LightQz::LuaSingleton::Inst->UnInitSingleton(); }
};

TEST_F(CommonBridgeTest, FinalizersSurviveServicesThatAreGone) {
    // The proxy is held by a global, so its finalizer waits for the state to close. Each bridge
    // call may fail inside pcall but must return. The log line at the end is outside pcall and
    // appears only if all of them did.
    lua.Run(R"(
        finalized = newproxy(true)
        getmetatable(finalized).__gc = function()
            pcall(Common.LuaCallCSEvent, 'Bye', 1)
            pcall(Common.LuaCallCSEventInt, 'Bye', 1)
            pcall(Common.LuaDoFile, 'Bye.lua')
            pcall(Common.SendHttpRequest, 1, url, false)
            pcall(Common.LuaCallCSLoadTextByUrl, url, 1)
            pcall(Common.PostWebRequest, url, '')
            pcall(Common.SetNotchHeight, 1)
            pcall(Common.ShowFirstLoading, 'Bye')
            pcall(Common.HideFirstLoading, 1)
            pcall(luaBridge.EngineBridge.SystemTimerBridge.getRunTime)
            pcall(ZUroz.Log.LogCatch.SendLog, ZUroz.Log.LogCatch.Instance, '')
            ZUroz.Log.CLogLib.CLog.InfoU('finalized')
        end
    )");
    game->Add<ClosesLua>();
    // Destroys the scene and with it the node that closes Lua.
    runtime::FrameLoop::Reset();
    EXPECT_TRUE(log.Contains("finalized"));
    // The call to ShowFirstLoading in the finalizer must not leave a new screen behind.
    EXPECT_THAT(runtime::Loaded<ZUroz::FirstMeet>(), testing::IsEmpty());
}

}  // namespace
}  // namespace luaBridge
