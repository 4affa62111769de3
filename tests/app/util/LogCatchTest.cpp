#include "app/util/LogCatch.h"

#include <gmock/gmock.h>

#include "lua_api/app/CommonBridge.h"
#include "runtime/input/Input.h"
#include "runtime/net/HttpClient.h"
#include "tests/support/Allocations.h"
#include "tests/support/HostFixture.h"
#include "tests/support/TestLua.h"
#include "tests/support/TestServer.h"

namespace ZUroz {
namespace {

using luaBridge::CommonBridge;
using runtime::Log;
using testing::HasSubstr;
using testing::MatchesRegex;

class LogCatchTest : public HostFixture {
protected:
    LogCatchTest() { game->Add<LogCatch>(); }
    ~LogCatchTest() override { CommonBridge::Reset(); }

    /// Puts a finger into each corner, holds them for some frames and lifts them. The last finger is at `lastX`, as a
    /// fraction of the screen width.
    static void PressCorners(float lastX = 0.9f) {
        const runtime::Vec2 corners[] = {{0.1f, 0.1f}, {0.1f, 0.9f}, {0.9f, 0.1f}, {lastX, 0.9f}};
        for (const runtime::TouchPhase phase : {runtime::TouchPhase::Began, runtime::TouchPhase::Ended}) {
            for (int finger = 0; finger < 4; ++finger) {
                runtime::Input::ReportTouch(finger, phase,
                                            {corners[finger].x * static_cast<float>(runtime::Screen::Width()),
                                             corners[finger].y * static_cast<float>(runtime::Screen::Height())});
            }
            Frames(4);
        }
    }
    static std::string LogFileText() { return runtime::Files::ReadText(CLog::GetLogFiles().back()); }
};

TEST_F(LogCatchTest, RecordsEveryErrorAndReportsTheFirstThreeAcrossThreads) {
    TestServer server;
    BuildConfig::SetAreaType(2);
    BuildConfig::WEerrorReportHost = server.Url("");
    runtime::Time::SetUtc(1709647629000, 0);  // 5 March 2024, 14:07:09
    Log::Information("plain");
    Log::Warning("warning");
    Log::Error("one");
    Log::Exception("two\nstack traceback:\n\tmain.lua:3");
    std::thread([] { Log::Error(R"(three "login_token":"secret")"); }).join();
    Log::Error("four");
    FramesUntil([&] { return server.Requests().size() == 3; });

    const std::string reports =
        "FirstError:3/5 14:7:9 onestrackTrace:;"
        "SecondError:3/5 14:7:9 twostrackTrace:stack traceback:\n\tmain.lua:3;"
        "ThirdError:3/5 14:7:9 three \"login_token\":\"***\"strackTrace:;";
    EXPECT_EQ(CommonBridge::TesmorGlobalStr, reports);
    EXPECT_THAT(server.Requests(), testing::Contains(testing::Field(&TestServer::Request::body, reports)));
    EXPECT_EQ(server.Requests()[0].path, "/tav_europe_client");
    EXPECT_THAT(LogFileText(), HasSubstr("four"));
    EXPECT_THAT(LogFileText(), testing::Not(testing::ContainsRegex("plain|warning|secret")));

    server.Set("/batch", TestServer::Answer{});
    ClickStreamMgr::SendClickStream2BSD(server.Url("/batch"));
    EXPECT_THAT(server.Requests().back().body, HasSubstr("fourstrackTrace:"));
}

TEST_F(LogCatchTest, TheThirdFourCornerPressWithinTwoSecondsOpensTheUploadView) {
    TestLua lua;
    PressCorners();
    PressCorners();
    PressCorners(0.7f);
    Frames(1, 2);
    PressCorners();  // too late: it only ends the series
    PressCorners();
    PressCorners();
    EXPECT_THAT(lua.TakeCalls(), testing::IsEmpty());
    PressCorners();
    EXPECT_THAT(lua.TakeCalls(), testing::ElementsAre(HasSubstr("[" + CLog::GetLogFiles()[0] + "]")));
    CLog::Info("open again");
    EXPECT_THAT(LogFileText(), HasSubstr("open again"));
}

TEST_F(LogCatchTest, UploadsForLuaOnlyToTheConfiguredAddress) {
    TestLua lua;
    TestServer server;
    TestServer::Answer thanks;
    thanks.body = "thanks";
    server.Set("/log", thanks);
    const auto upload = [&](const std::string& call) {
        log.Clear();
        lua.Run("ZUroz.Log.LogCatch.Instance:" + call);
        FramesUntil([&] { return log.Contains("thanks"); });
        return runtime::UrlDecode(server.Requests().back().body);
    };
    lua.Run("ZUroz.Log.LogCatch.Instance:SendLog('nowhere')");
    BuildConfig::uploadLogUrl = server.Url("/log");
    EXPECT_THAT(upload("SendLog('text')"), MatchesRegex("gid=[0-9]+&key2=text"));
    EXPECT_EQ(server.Requests().size(), 1u);

    lua.Run("ZUroz.Log.LogCatch.Instance:SetPlayerID('42')");
    EXPECT_EQ(upload("SendLog('text')"), "gid=42&key2=text");
    runtime::Files::WriteText(writable + "/old.1.txt", "lines");
    EXPECT_THAT(upload("SendPlayerLog('" + writable + "/old.1.txt')"),
                MatchesRegex("gid=rvm_p42_old_[0-9]+&Log=lines"));

    EXPECT_THAT(lua.ErrorOf("ZUroz.Log.LogCatch.Instance:SendPlayerLog('missing.txt')"), HasSubstr("missing.txt"));
    CLog::Info("open again");
    EXPECT_THAT(LogFileText(), HasSubstr("open again"));
}

TEST_F(LogCatchTest, AnIdleFrameAllocatesNothing) {
    Frames(3);
    const Allocations allocations;
    Frames(10);
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
}  // namespace ZUroz
