/*
 * Runs the client inside the test process on a tiny package and checks start-up, the hand-over to
 * Lua, frame counting, drawing and quitting. The fixture's constructor writes the package; a test
 * then overwrites files or sets `options` before it starts the client, because the start reads
 * them. The Lua modules are recorders: calls into their tables pile up as text until TakeCalls
 * fetches and clears them. Tests that start the client repeatedly call Quit in between, as much of
 * its state is global. The last test parses command-line options without a client.
 */
#include "client/Client.h"

#include <SDL.h>
#include <gmock/gmock.h>

#include <filesystem>
#include <sstream>

#include "app/startup/FirstMeet.h"
#include "app/startup/Game.h"
#include "app/startup/GameImpl.h"
#include "app/startup/luapack/LuaPackage.h"
#include "app/startup/screen/FirstLoadingView.h"
#include "host/config/SettingBridge.h"
#include "host/platform/SafeAreaUtils.h"
#include "host/util/CryptoUtils.h"
#include "host/util/StartConfig.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/input/Input.h"
#include "runtime/plugin/DesktopPlugin.h"
#include "runtime/scene/LifeCycle.h"
#include "runtime/screen/ScreenImage.h"
#include "script/state/LuaClassPreload.h"
#include "script/state/LuaSingleton.h"
#include "tests/support/Allocations.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/ClientFixture.h"
#include "tests/support/NoLeakCheck.h"
#include "tests/support/TestServer.h"
#include "ui/language/LanguageSingleton.h"

namespace {

using namespace runtime;
using namespace ZUroz;
using testing::HasSubstr;
using testing::ThrowsMessage;

/// The whole client on the smallest package that starts: a catalogue, the shaders, and scripts that record their calls.
class ClientTest : public ClientFixture {
protected:
    // The shader bundle has the id 8, which the start-up names in its error when the bundle is
    // gone.
    ClientTest() {
        Configure("");
        AddFile({.id = 8, .name = "allshaderes", .type = "shader", .url = "bytes/"}, BundleWriter().Bytes());
        WriteCatalogue();
        WriteScripts("");
    }

    // Replaces the whole file, so lines from an earlier call are lost. `lines` come last, and a
    // repeated key there overrides the default above it, as the test with publicKey=AB relies on.
    void Configure(const std::string& lines) const {
        Files::WriteText(shipped + "/buildconfig.txt", "isInnerNet=true\nluaVersion=1\npublicKey=ab\n" + lines);
    }
    /// `code` runs after all required modules, and may define functions of their tables.
    void WriteScripts(const std::string& code) const {
        const auto& required = LightQz::LuaClassPreload::kModules;
        std::ostringstream stream;
        // The writer takes the number of files in advance: the required modules and one more for
        // the bridge.
        LuaPackageWriter package(stream, std::size(required) + 1);
        const auto add = [&package](std::string_view module, const std::string& source) {
            std::vector<uint8_t> bytes(source.begin(), source.end());
            // The key must equal publicKey in Configure, or the client cannot read the scripts.
            CryptoUtils::Scramble(bytes, "ab");
            // "A.B.C" becomes "/A/B/C" and is split at the last slash into the folder "/A/B" and
            // the file "C.lua". Thanks to the leading slash, a name without a dot also has a slash
            // to split at.
            const std::string path = "/" + text::Replace(module, ".", "/");
            package.Add(path.substr(0, path.rfind('/')), path.substr(path.rfind('/') + 1) + ".lua", bytes);
        };
        // A required module does nothing but require the bridge, so whichever loads first runs the
        // bridge's code, and `require` runs it once. The tables are named after the last part of
        // the module name; without a dot, npos + 1 is 0 and the whole name is taken.
        std::string tables;
        for (const std::string_view module : required) {
            add(module, "require 'LightQz.LuaEngineBridge'");
            tables += "Record('" + std::string(module.substr(module.rfind('.') + 1)) + "')\n";
        }
        // The order matters: `tables` calls Record, which kRecorder defines, kDefaults overwrites
        // parts of those tables, and `code` comes last so that a test can override both.
        add("LightQz.LuaEngineBridge", kRecorder + tables + kDefaults + code);
        Files::WriteText(shipped + "/origin_lua64.zip", stream.str());
    }

    // Calls are separated by spaces and their arguments by colons, as in "SetEngineInit:true".
    // Reading empties the list, so tests call this once just to discard what the start-up
    // recorded.
    static std::string TakeCalls() {
        return LightQz::LuaSingleton::RequireState().Global("TakeCalls").Call<std::string>();
    }

private:
    // Looking up a key that a table lacks yields a function that records the key and its
    // arguments. It is not stored, so a function that a test assigns takes its place and is not
    // recorded. The table's name is left out, and `ipairs` stops at the first nil, so arguments
    // behind a nil are lost.
    static constexpr const char* kRecorder = R"(
        local calls = {}
        function TakeCalls()
            local text = table.concat(calls, ' ')
            calls = {}
            return text
        end
        local function Record(name)
            _G[name] = setmetatable({}, {__index = function(_, key)
                return function(...)
                    local texts = {key}
                    for i, value in ipairs{...} do texts[i + 1] = tostring(value) end
                    calls[#calls + 1] = table.concat(texts, ':')
                end
            end})
        end
    )";
    // These functions stay out of the record. CallTimer.SingletonUpdate still runs after the
    // hand-over, as the failure test below shows, so its entries would mix with those a test
    // compares.
    static constexpr const char* kDefaults = R"(
        local function Nothing() end
        LuaEngineBridge = {BeginAddSingleton = Nothing, EndAddSingleton = Nothing, End = Nothing}
        CallTimer.SingletonUpdate = Nothing
    )";
};

TEST_F(ClientTest, StartUpHandsOverToLuaInOrder) {
    StartToLogin();
    // The comparison is exact: a call that is added, lost or moved makes it fail.
    EXPECT_EQ(TakeCalls(),
              "init SetCSVInited:true SetEngineInit:true initComponnent InstOpenLogin SetShouldLockMsg:false");
    EXPECT_NE(Global::timerBridge, nullptr);
}

TEST_F(ClientTest, AModuleMayRaiseAnEventBeforeAllModulesHaveLoaded) {
    // While UIShowMgr is nil, the Lua state looks as if a module were still to load. The event
    // raised in this gap must not be lost, and the table is put back so that InstOpenLogin can be
    // recorded.
    WriteScripts(R"(
        local defined = UIShowMgr
        UIShowMgr = nil
        luaBridge.EngineBridge.CommonBridge.LuaCallCSEventInt("early", 1)
        UIShowMgr = defined)");
    StartToLogin();
    EXPECT_THAT(TakeCalls(), testing::AllOf(HasSubstr("InstRaiseEventInt:early:1"), HasSubstr("InstOpenLogin")));
}

TEST_F(ClientTest, OnlyThePlayersAccountMayEnterANewWritableFolder) {
    options.data = root + "/new/data";
    Start();
    // owner_all is mode 0700. Testing for equality makes a single permission bit for the group or
    // for others fail the test.
    EXPECT_EQ(std::filesystem::status(options.data).permissions(), std::filesystem::perms::owner_all);
}

TEST_F(ClientTest, TheScriptsMayUnloadTheLoadingScreenDuringTheHandOver) {
    // The loading screen goes while the C++ code that called InstOpenLogin is still running, so
    // that code must not use the screen afterwards without checking. The hand-over must still
    // complete.
    WriteScripts("function UIShowMgr.InstOpenLogin() luaBridge.EngineBridge.CommonBridge.UnloadFirstLoading() end");
    StartToLogin();
    EXPECT_TRUE(Global::HasEnterSelectServer());
    EXPECT_TRUE(FirstMeet::IsDestory);
}

TEST_F(ClientTest, TheLanguageOfTheFirstStartIsStoredAndKept) {
    // The first round stores "korea", the first language on offer. The second round offers English
    // alone, yet the stored choice must win.
    for (const char* offered : {"korea|Korean;english|English", "english|English"}) {
        StartConfig::language = offered;
        StartToLogin();
        EXPECT_EQ(LightQz::LanguageSingleton::Inst->GetCurLanguage(), "korea");
        EXPECT_EQ(luaBridge::SettingBridge::ReadValue("Language"), "korea");
        Quit();
    }
}

TEST_F(ClientTest, TheDelegatesOfLowerFoldersAreInstalled) {
    Start();
    BuildConfig::ShowLoading("Cleaning", true, 0);
    EXPECT_EQ(FirstMeet::Instance().loadingview->bar_loading->Transform().LocalScale().x, 1);
    // Cleared first, so that the true below can only come from SetNotchHeight.
    GameImpl::Instance().SetNeedMoveAnchor(false);
    SafeAreaUtils::SetNotchHeight(80);
    EXPECT_TRUE(GameImpl::Instance().NeedMoveAnchor());
}

TEST_F(ClientTest, WithoutAWindowAStartUpThatCannotGoOnFailsWithOneLine) {
    // Expects the start to throw a single line that contains `text`. Quit then clears the
    // half-started client away, so that the next case begins afresh.
    const auto expectFailure = [this](const char* text) {
        EXPECT_THAT([this] { StartToLogin(); },
                    ThrowsMessage<ApplicationError>(testing::AllOf(HasSubstr(text), testing::Not(HasSubstr("\n")))));
        Quit();
    };
    // The hand-over succeeds, but the scripts then fail to open a screen.
    const std::string script = R"(
        CallTimer.SingletonUpdate = function()
            if waiting then waiting = nil; FAIL end
        end
        function UIShowMgr.InstOpenLogin() waiting = true end)";
    // The first variant raises a Lua error, the second logs one with a traceback. Both must end
    // the run, and the lines of the traceback must not get into the message.
    for (const char* failure :
         {"error('no screen')", "luaBridge.log.BridgeDebuger.LogError(debug.traceback('no screen'))"}) {
        WriteScripts(text::Replace(script, "FAIL", failure));
        options.frames = 1;
        EXPECT_THAT(
            [this] {
                Start();
                // The condition is never true, so the loop can end only by the exception.
                RunUntil([] { return false; });
            },
            ThrowsMessage<ApplicationError>(testing::AllOf(HasSubstr("no screen"), testing::Not(HasSubstr("\n")))));
        Quit();
    }
    // Each fault stops the start-up earlier than the one before.
    WriteScripts("function UIShowMgr.InstOpenLogin() error('no login') end");
    expectFailure("no login");
    // The shaders stay deleted for the cases that follow. Those are reached because their faults
    // strike before the shaders are needed, so the order of the cases must be kept.
    Files::Delete(shipped + "/bytes/allshaderes.assetbundle");
    expectFailure("The shaders (resource 8) are missing");
    WriteScripts("function LuaGlobal.init() error('no init') end");
    expectFailure("no init");
    EXPECT_TRUE(log.Contains("stack traceback"));
    // The scripts are still scrambled with "ab", so with this key they cannot be read.
    Configure("publicKey=AB");
    expectFailure("The step \"Lua引擎初始化\" failed: ");
    EXPECT_TRUE(log.Contains("Most likely, publicKey in buildconfig.txt is not the key"));
    Files::WriteText(shipped + "/bytes/resinfo.bytes", "damaged");
    expectFailure("resource 1 ");
    Files::Delete(shipped + "/origin_lua64.zip");
    expectFailure("Failure to extract.");
    // The temporary server is gone when this statement ends, so at the start nothing of the test
    // listens on its port.
    Configure("hotload=true\nNAResZLUrl=127.0.0.1\ncdnIpPort=" + std::to_string(TestServer().Port()));
    expectFailure("error code：1001");
}

TEST_F(ClientTest, CountedFramesFailIfTheLoadingScreenStays) {
    options.frames = 1;
    StartToLogin();
    // The recorders do not take the loading screen down, so the counted frame does not come.
    // Moving the clock reaches the limit without a real wait.
    Time::Advance(60);
    EXPECT_THAT([this] { client->Run(); }, ThrowsMessage<ApplicationError>(HasSubstr("60 s")));
}

TEST_F(ClientTest, FramesCountFromAnAwaitedTextWhichMustComeInTime) {
    options.awaited = {"first", "second"};
    options.frames = 2;
    options.framesAfter = 1;
    StartToLogin();
    Global::SetHasEnterSelectServer(true);
    // It contains "second" but precedes "first", so it must not count: the end of the test still
    // misses the second text.
    Log::Information("the second comes too early");
    // Five frames are more than `frames`, and must not be counted before the first text appears,
    // although server selection has been reached.
    RunFrames(5);
    Log::Information("the first");
    const int32_t firstFrame = Time::FrameNumber();
    client->Run();
    EXPECT_EQ(Time::FrameNumber() - firstFrame, 3);
    Time::Advance(60);
    EXPECT_THAT([this] { RunFrames(1); }, ThrowsMessage<ApplicationError>(HasSubstr("did not show \"second\"")));
}

TEST_F(ClientTest, FramesAndClicksCountFromServerSelection) {
    options.frames = 3;
    // The click is at x 10 and y 0 in frame 3, the last one that runs, so its touch is still in
    // the phase Began when Run returns. Clicks count rows from the top and touches from the
    // bottom, hence Height() - 1 below.
    options.clicks = {{10, 0, 3}};
    StartToLogin();
    Global::SetHasEnterSelectServer(true);
    const int32_t firstFrame = Time::FrameNumber();
    client->Run();
    EXPECT_EQ(Time::FrameNumber() - firstFrame, 3);
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Began);
    EXPECT_EQ(Input::Touches()[0].position, (Vec2{10, static_cast<float>(Screen::Height() - 1)}));
}

TEST_F(ClientTest, ARestartIsACleanQuit) {
    StartToLogin();
    PhoneInterface::RestartApplication();
    // This test sets no number of frames: Run is to return because of the restart.
    client->Run();
    client.reset();
    EXPECT_TRUE(DesktopPlugin::restartRequested);
    EXPECT_TRUE(Global::isQuitGame);
    EXPECT_EQ(Global::m_Engine, nullptr);
}

TEST_F(ClientTest, QuittingAtAnyStageStopsTheThreadsAndLeavesNoNodes) {
    bool handedOver = false;
    // Up to 16 frames the step is 1, then it grows: 16 is followed by 18, and 32 by 35. So early
    // stages are tried frame by frame, and the loop ends with the first start that gets as far as
    // the hand-over.
    for (int32_t frames = 0; !handedOver; frames += 1 + frames / 16) {
        Start();
        RunUntil([left = frames]() mutable { return left-- == 0; });
        handedOver = Game::EngineStart;
        client.reset();
        // Checked before Quit, so that the client itself must have removed the nodes and not the
        // fixture's clean-up.
        ASSERT_TRUE(Loaded<Node>().empty()) << "after " << frames << " frames";
        Quit();
    }
    for (const LogLine& line : log.Lines()) {
        EXPECT_NE(line.level, LogLevel::Exception) << line.text;
    }
}

TEST_F(ClientTest, QuittingDoesNotWaitForAStalledOrigin) {
    TestServer origin;
    TestServer::Answer stalled;
    // This is one hour: if quitting waited for the answer, the test would hang.
    stalled.delayMilliseconds = 3'600'000;
    origin.Set("/ver.txt", stalled);
    Configure("hotload=true\nNAResZLUrl=127.0.0.1\ncdnIpPort=" + std::to_string(origin.Port()));
    Start();
    // The client has to quit with its request under way, so the test waits until the request has
    // arrived.
    RunUntil([&] { return !origin.Requests().empty(); });
}

TEST_F(ClientTest, AnIdleFrameAllocatesNothing) {
    StartToLogin();
    FirstMeet::Unload();
    Global::SetHasEnterSelectServer(true);
    const auto idle = [this] {
        for (int i = 0; i < 500; ++i) {
            Time::Advance(0.02);
            client->Frame();
        }
    };
    // A warm-up of 500 frames, or 10 s on the test's clock, in which buffers may still grow.
    // Counted is the same stretch once more.
    idle();
    const Allocations allocations;
    idle();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(ClientTest, TheBackKeyRepeatsOnceASecond) {
    StartToLogin();
    TakeCalls();
    Input::ReportKey(Key::Escape, true);
    // The key is held for 18 + 17 frames of 0.1 s, or 3.5 s: one call at the press and one after
    // 1, 2 and 3 s make the 4 expected. The jump of the clock in between must neither add nor
    // delay a call.
    Frames(18, 0.1);
    Time::SetUtc(0, 0);  // The player sets the clock back.
    Frames(17, 0.1);
    EXPECT_EQ(text::Split(TakeCalls(), " "), std::vector<std::string>(4, "ForceCallOnBackButtonClick"));
}

TEST_F(ClientTest, FocusReachesLuaOnlyAfterTheHandOver) {
    StartToLogin();
    TakeCalls();
    LifeCycle::Focus(false);
    EXPECT_THAT(TakeCalls(), testing::MatchesRegex(".*:ApplicationFocus:false .*SetFocus:false SetPreFocusTimeVal"));
    // Puts the flag back as if the hand-over were still to come. The pattern below has no place
    // for a space, so exactly one call may arrive: neither SetFocus nor anything for the pause.
    Game::EngineStart = false;
    LifeCycle::Focus(true);
    LifeCycle::Pause(true);
    EXPECT_THAT(TakeCalls(), testing::MatchesRegex("[A-Za-z]*:ApplicationFocus:true"));
}

TEST_F(ClientTest, AnIdlePlayersScreenIsDimmedOnceAndRestoredByAKey) {
    std::vector<int32_t> levels;
    Plugin::Set(PhoneInterface::PLUGINPATH, "setBrightness", [&](std::span<const Value> arguments) {
        levels.push_back(arguments[0].As<int32_t>());
        return Value();
    });
    Start();
    Global::isEnterGame = true;
    Frames(2, 200);
    EXPECT_TRUE(levels.empty());
    // The 400 s without input have already passed, so this flag alone was missing. Three frames
    // must dim the screen once (-2), and the key restores it (0).
    Global::isLowBrightness = true;
    Frames(3);
    Input::ReportKey('a', true);
    Frames(3);
    EXPECT_THAT(levels, testing::ElementsAre(-2, 0));
    // The plugin's function refers to `levels`, so the client has to end before that vector does.
    Quit();
}

TEST_F(ClientTest, AHighScreenIsDrawnAt720PixelsUnlessItIsAWindow) {
    options.openGl = true;
    options.width = 400;
    options.height = 1080;
    Plugin::Set(PhoneInterface::PLUGINPATH, "GetScreenAdapationHeight", [](auto) { return Value(80); });
    Start();
    EXPECT_EQ(Screen::Height(), 1080);

    Device::Current().keepScreenSize = false;
    FirstMeet::Instance().DoFirstMeet();
    // The width loses the 80 reported by the plugin, 400 - 80 = 320, and is then scaled with the
    // height: 320 * 720 / 1080 = 213.3, cut to 213.
    EXPECT_EQ(GraphicsDevice::Current().ScreenSize(), (Vec2{213, 720}));
    EXPECT_EQ(Global::originalScreenSize, (Vec2{320, 1080}));
}

TEST_F(ClientTest, TheShotShowsThePackagesBackgroundBehindTheDialog) {
    Image green(4, 2);
    // A pixel has four bytes, so the odd indices are green and alpha: the image becomes opaque
    // green.
    for (std::size_t i = 1; i < green.pixels.size(); i += 2) {
        green.pixels[i] = 255;
    }
    Files::Write(shipped + "/firstloading/tex_first_loading_01.jpg", EncodePng(green));
    options.openGl = true;
    options.width = 320;
    options.height = 240;
    options.shot = root + "/shot.png";
    Start();
    RunUntil([] { return FirstMeet::Instance().loadingview->img_bg->Enabled(); });
    FirstMeet::AlertNeedHotFix({});
    EXPECT_THROW(client->Run(), ApplicationError);

    const Image shot = DecodeImage(Files::Read(options.shot));
    // The image is 2:1 and the screen 4:3, so its colour reaches the corner only if it is scaled
    // to cover the screen and not to fit into it.
    EXPECT_NEAR(shot.At(0, 239)[1], 140, 3) << "The dialog shades the background, which covers the corner.";
    EXPECT_GT(shot.At(130, 86)[0], 200) << "The button is drawn in the middle.";
}

TEST_F(ClientTest, TheWindowHasTheNameOfTheGameAndOpensAlthoughTheIconIsDamaged) {
    const NoLeakCheck noLeakCheck;  // SDL unloads the GL driver, and what that keeps would count as lost.
    // SDL's offscreen driver provides a window and a GL context without a display. The variable is
    // removed after the start so that later tests do not inherit it.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    Configure("gameName=灯 湖\n");
    // Just the first four bytes of a PNG signature, so decoding must fail, which may cost the
    // window its icon but not stop the start.
    Files::WriteText(shipped + "/icon.png", "\x89PNG");
    options.openGl = true;
    options.headless = false;
    StartToLogin();
    unsetenv("SDL_VIDEODRIVER");
    EXPECT_STREQ(SDL_GetWindowTitle(SDL_GL_GetCurrentWindow()), "灯 湖");
    EXPECT_TRUE(log.Contains("The window has no icon."));
}

TEST(OptionsTest, ReadsValuesAndRejectsBadOnes) {
    const char* good[] = {"--size", "64x32", "--click", "0,5@2", "--after", "x", "--click", "7,8@9", "--data", "d"};
    const Options options = Options::Read(good);
    EXPECT_EQ(options.height, 32);
    EXPECT_EQ(options.data, "d");
    ASSERT_EQ(options.clicks.size(), 2u);
    // The fields are x, y, the frame and the number of --after options read so far: 0 for the
    // first click and 1 for the second, which follows "--after x".
    EXPECT_THAT(options.clicks[0], testing::FieldsAre(0, 5, 2, 0u));
    EXPECT_THAT(options.clicks[1], testing::FieldsAre(7, 8, 9, 1u));

    // Among the bad clicks are one without a frame, one with the frame in the wrong place and one
    // in frame 0, as frames count from 1.
    const char* bad[][2] = {{"--click", "1,2"},   {"--click", "1@2,3"}, {"--click", "1,2@0"}, {"--size", "5"},
                            {"--frames", "many"}, {"--help", "--data"}, {"--what", "x"}};
    for (const auto& arguments : bad) {
        EXPECT_THROW(Options::Read(arguments), ArgumentError) << arguments[0] << " " << arguments[1];
    }
}

}  // namespace
