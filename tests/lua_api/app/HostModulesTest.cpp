/*
 * Checks the modules that the host offers to Lua: configuration, settings, services, files, the
 * client log, and the bridges to the phone and the publisher's SDK. Most tests run a script whose
 * asserts do the checking and expect an empty error text from it. The bridge tests instead give
 * the recorder stubbed plugin methods and compare the calls it has noted. Values are also read
 * back in C++ where a script must change the host's own state.
 */
#include <gmock/gmock.h>

#include "tests/support/HostFixture.h"
#include "tests/support/PluginRecorder.h"
#include "tests/support/TestLua.h"
#include "tests/support/TestServer.h"

namespace ZUroz {
namespace {

// The recorder is declared before the Lua state and so outlives it.
class HostModulesTest : public HostFixture {
protected:
    PluginRecorder plugin;
    TestLua lua;
};

TEST_F(HostModulesTest, ScriptsLoadReadAndChangeTheConfiguration) {
    // Two server addresses are given so that the script can show that area 2 selects the second.
    runtime::Files::WriteText(shipped + "/buildconfig.txt",
                              "NAserversUrl=first\nWEserversUrl=second\nluaVersion=3\nhotload=true\n");
    // The callback has run by the time LoadConfig returns, so its flag is checked at once. The
    // version is 3 from the file until the saved setting 5 takes precedence. Writing MESSAGE_VER
    // and saving nil must both raise an error.
    EXPECT_EQ(lua.ErrorOf(R"(
        local Config, Settings = require('ZUroz.Config.BuildConfig'), luaBridge.utils.SettingBridge
        Config.SetAreaType(2)
        local loaded = false
        Config.LoadConfig(function() loaded = true end)
        assert(loaded and Config.hotload and Config.serversUrl == 'second' and Config.luaVersion == 3)
        assert(Config.splite_packreskey == nil and Config.cdnIpAddressList[1] == '127.0.0.1')

        Settings.SetValue(Config.luacodeVersionPrefsKey, '5')
        assert(Config.luaVersion == 5 and Settings.ReadValue('unknown') == '')
        assert(not pcall(function() Config.MESSAGE_VER = 'other' end))
        assert(not pcall(Settings.SetValue, 'key', nil))
        Config.DOWNLOAD_NO_ALERT_SIZE = 10
        ZUroz.Config.StartConfig.tag = 2
    )"),
              "");
    // The script's assignments have to arrive in the static fields of the host, not just in a Lua
    // table.
    EXPECT_EQ(BuildConfig::DOWNLOAD_NO_ALERT_SIZE, 10);
    EXPECT_EQ(StartConfig::tag, 2);
}

TEST_F(HostModulesTest, AServiceOfAScriptHasTheBaseBehaviour) {
    // The three arguments of New come back as properties, and IsAutoUpdate answers according to
    // the flag it is given. InitSingleton raises an error on this plain service, as does
    // PrepareRender without an object.
    EXPECT_EQ(lua.ErrorOf(R"(
        local Singleton = LightQz.Singleton
        local service = Singleton.New(true, 60, 7)
        assert(service.SingletonType == 7 and service.SingletonUpdateType == 60)
        assert(Singleton.IsAutoUpdate(service, true) and not Singleton.IsAutoUpdate(service, false))
        assert(not pcall(Singleton.InitSingleton, service) and not pcall(Singleton.PrepareRender, nil))
    )"),
              "");
}

TEST_F(HostModulesTest, ScriptsReadAndWriteFilesWithAnyBytes) {
    // The raw string leaves the escapes to Lua, so the file gets the bytes 0 and 255 and then
    // another 0. Text handling that stopped at a zero or converted 255 would change them. Reading
    // a file that does not exist gives nil and no error.
    EXPECT_EQ(lua.ErrorOf(R"(
        local Files, Login = ZUroz.Util.FileUtils, ZUroz.Login.LoginBridge
        local folder = ZUroz.Config.BuildConfig.GetWritePath() .. '/notes/'
        assert(Files.CreateFile(folder, 'a.bin', '\0\255') and Files.AppendFile(folder, 'a.bin', '\0'))
        assert(Files.ReadFile(Files.FindFile(folder, '*.bin')[1]) == '\0\255\0')
        assert(Files.ReadFile(folder .. 'missing') == nil and Login.LoadSavedInfo('missing') == nil)
    )"),
              "");
}

TEST_F(HostModulesTest, ScriptsUploadTheClientLog) {
    TestServer server;
    server.Set("/", TestServer::Answer{});
    lua.Run("url = '" + server.Url("/") + "'");
    // The variable done is nil, and so counts as false, until the upload's callback sets it.
    lua.Run(R"(
        ZUroz.Log.CLogLib.CLog.Warn('from Lua')
        ZUroz.Log.CLogLib.CLog.UploadFiles(url, '42', function() done = true end)
    )");
    // Frames have to run for the callback to be called; the request is looked at only after that.
    FramesUntil([&] { return lua.Eval<bool>("done"); });
    EXPECT_THAT(server.Requests().at(0).body, testing::HasSubstr("[Warn]\tfrom Lua"));
}

TEST_F(HostModulesTest, ThePhoneBridgeFoldsTheNetworkTypeAndGivesMemoryAsText) {
    lua.Run("Phone = luaBridge.phonebridge.PhoneHelperBridge");
    // The mobile types _2G and _4G both become 2, while NONE is 0 and WIFI is 1.
    for (const auto& [type, folded] : {std::pair("NONE", 0), {"WIFI", 1}, {"_2G", 2}, {"_4G", 2}}) {
        plugin.Stub("GetCurrentNetType", type);
        EXPECT_EQ(lua.Eval<int>("Phone.GetCurNetType()"), folded) << type;
    }
    // The plugin reports 2097152, which divided by 1024 gives 2048. Lua does not treat a number
    // and a string as equal, so the comparison also proves that the result is text.
    plugin.Stub("GetSubMemoryLine", int64_t{2048 * 1024});
    EXPECT_TRUE(lua.Eval<bool>("Phone.GetSubMemoryLine() == '2048'"));

    // Drops the calls recorded so far, so that the list below starts with Vibrate.
    plugin.Take();
    plugin.Stub("Vibrate");
    lua.Run(
        "Phone.CallStatic('Vibrate') Phone.CallStaticParm('Vibrate', 'long') Phone.SDKPay('a', 'b', 1, 2, 3, 4, 5)");
    // SDKPay is called as well but leaves no call to the plugin.
    EXPECT_THAT(plugin.Take(), testing::ElementsAre("Vibrate()", "Vibrate(long)"));
}

TEST_F(HostModulesTest, ThePublisherSdkReceivesItsArgumentsInOrderAndWithTheirTypes) {
    // Pairs a script call with the plugin call it must cause, including the type of each argument.
    // 2^40 does not fit into 32 bits and has to arrive as Int64, while 0.5 goes out as Single and
    // 1.5 as Double. DisplayLeaderboard passes on only its first argument, and ShowPostBox adds
    // its own.
    const std::pair<std::string, std::string> cases[] = {
        {"Logout(5, 'GUEST')", "LogoutSefar(Int32 5, String GUEST)"},
        {"SubmitLeaderboardScore('top', 2^40)", "SubmitLeaderboardScoreSefar(String top, Int64 1099511627776)"},
        {"SetAchievement('first', 0.5)", "SetAchievementSefar(String first, Single 0.5)"},
        {"DisplayLeaderboard('top', 2)", "DisplayLeaderboardSefar(String top)"},
        {"SetUsernameInAmbrel('Ann')", "SetUserNameInAmbrel(String Ann)"},
        {"SendAdjustPayEvent('buy', 'KRW', 1.5)", "SendAdjustPayEvent(String buy, String KRW, Double 1.5)"},
        {"ShowPostBox()", R"(ShowWebViewSefar(String post, String {"language":"en"}))"},
    };
    plugin.showTypes = true;
    for (const auto& [call, received] : cases) {
        // The method to stub is the text before the parenthesis, for example LogoutSefar.
        plugin.Stub(received.substr(0, received.find('(')));
        lua.Run("luaBridge.phonebridge.SefraSDKBridge." + call);
        // Take also empties the recorder, so each case sees its own call alone.
        EXPECT_THAT(plugin.Take(), testing::ElementsAre(received));
    }
}

}  // namespace
}  // namespace ZUroz
