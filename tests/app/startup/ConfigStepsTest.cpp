#include "app/startup/steps/ConfigSteps.h"

#include <gmock/gmock.h>

#include "app/startup/FirstMeet.h"
#include "app/startup/InitCommandQueue.h"
#include "runtime/net/WebRequest.h"
#include "tests/support/HostFixture.h"
#include "tests/support/TestServer.h"

namespace ZUroz {
namespace {

using testing::EndsWith;
using testing::Optional;

class ConfigStepsTest : public HostFixture {
protected:
    ConfigStepsTest() {
        BuildConfig::SetAreaType(1);
        BuildConfig::hotload = true;
        BuildConfig::ZLUrl = origin.Url("");
        Serve("/ver.txt", "0");
        Serve("/start_config.txt", kVersions);
    }

    void Serve(std::string path, std::string text) {
        TestServer::Answer answer;
        answer.body = std::move(text);
        origin.Set(std::move(path), answer);
    }
    void Break(std::string path) {
        TestServer::Answer answer;
        answer.status = 404;
        origin.Set(std::move(path), answer);
    }
    /// Runs both steps until they have ended or show a dialog.
    void RunSteps() {
        complete = false;
        queue->Clear();
        queue->OnComplete = [this] { complete = true; };
        queue->AddCommand("ver", std::make_shared<VerConfigStep>(), 130000);
        queue->AddCommand("start", std::make_shared<StartConfigStep>(), 140000);
        queue->DoCommand();
        Await();
    }
    void Retry() {
        ASSERT_NE(FirstAlert::Instance, nullptr);
        FirstAlert::Instance->OnOkBtnClick();
        Await();
    }
    void Await() {
        FramesUntil([this] { return complete || FirstAlert::Instance != nullptr; });
    }

    static constexpr const char* kVersions = "luaVersion=2\nresVersion=3\n";
    TestServer origin;
    const std::shared_ptr<InitCommandQueue> queue = std::make_shared<InitCommandQueue>();
    bool complete = false;
};

TEST_F(ConfigStepsTest, WithoutHotUpdateNothingIsRequested) {
    BuildConfig::hotload = false;
    RunSteps();
    EXPECT_TRUE(complete);
    EXPECT_TRUE(origin.Requests().empty());
}

TEST_F(ConfigStepsTest, TheVersionSelectsTheStartConfiguration) {
    Serve("/ver.txt", "a| b|both;c|twice;d|both|twice");
    for (const std::string name : {"", "_shenhe", "_ceshi", "_ceshi1"}) {
        Serve("/start_config" + name + ".txt", kVersions + ("serverVersion=file" + name));
    }
    const std::pair<const char*, const char*> cases[] = {
        {"A", "file"}, {"b", "file_shenhe"}, {"c", "file_ceshi"}, {"both", "file_ceshi1"}, {"twice", "file_ceshi1"}};
    for (const auto& [version, file] : cases) {
        BuildConfig::appVersionStr = version;
        BuildConfig::StartConfigCeshi = false;
        RunSteps();
        EXPECT_EQ(StartConfig::serverVersion, file) << version;
    }
}

TEST_F(ConfigStepsTest, EveryKeyReachesItsField) {
    Serve("/ver.txt", "");
    Serve("/start_config.txt",
          "codeVersion=TRUE\r\ncsvVersion=x\n\nresVersion=3\nserverVersion=a=b\ndownload_no_alert_size=4\n"
          "luaVersion=5\r\ntag=2\nappVersionStr=6.1\r\nlanguage=en\nnlib_code_v=7\nminAppVersion=8\nother=1\n");
    StartConfig::csvVersion = 9;
    RunSteps();
    EXPECT_TRUE(complete);
    EXPECT_THAT((std::array{StartConfig::codeVersion, StartConfig::csvVersion, StartConfig::resVersion,
                            BuildConfig::DOWNLOAD_NO_ALERT_SIZE, StartConfig::luaVersion, StartConfig::tag,
                            StartConfig::nlibVersion}),
                testing::ElementsAre(1, 0, 3, 4, 5, 2, 7));
    EXPECT_THAT((std::array{StartConfig::serverVersion, StartConfig::appVersionStr, StartConfig::language,
                            StartConfig::minAppVersion}),
                testing::ElementsAre("a", "6.1", "en", "8"));
}

TEST_F(ConfigStepsTest, EachFailureShowsItsCodeAndTheRetryGoesOn) {
    const auto expectDialog = [this](const char* ending) {
        EXPECT_THAT(FirstMeet::FindFailure(), Optional(EndsWith(ending)));
        EXPECT_FALSE(complete);
    };
    Break("/ver.txt");
    Break("/start_config.txt");
    RunSteps();
    expectDialog("try again. error code：1001");
    EXPECT_EQ(origin.Requests().size(), 4u) << "One resource server allows three retries.";

    Serve("/ver.txt", "0\n");
    Retry();
    expectDialog("internet status. error code：1002");

    Serve("/ver.txt", "0");
    Retry();
    expectDialog("try again. error code：1002");

    for (const char* text : {"", "luaVersion=9\n", "resVersion=9\n", "resVersion=4\nno value\nluaVersion=8",
                             "resVersion=4\ntag=bar\nluaVersion=8"}) {
        Serve("/start_config.txt", text);
        Retry();
        expectDialog("error code：1003");
    }
    EXPECT_TRUE(log.Contains("start_config.txt格式不正确 行：1"));
    EXPECT_EQ(StartConfig::resVersion, 4);
    EXPECT_EQ(StartConfig::luaVersion, 9);

    Serve("/start_config.txt", kVersions);
    Retry();
    EXPECT_TRUE(complete);
}

TEST_F(ConfigStepsTest, OneWorkingAddressIsEnough) {
    const std::string down = TestServer().Url("");
    LightQz::GlobalConfigIP::s_sourceAddress = {down, origin.Url("/missing")};
    RunSteps();
    EXPECT_THAT(FirstMeet::FindFailure(), Optional(EndsWith("1001")));

    LightQz::GlobalConfigIP::s_sourceAddress.insert(LightQz::GlobalConfigIP::s_sourceAddress.end(), 2, origin.Url(""));
    Retry();
    EXPECT_TRUE(complete);
    EXPECT_EQ(StartConfig::luaVersion, 2);
    complete = false;
    Frames(10);
    EXPECT_FALSE(complete) << "Later answers are cut off.";
    EXPECT_EQ(FirstAlert::Instance, nullptr);
}

TEST_F(ConfigStepsTest, TheLoaderRefusesADownloadUntilItIsCleared) {
    int answers = 0;
    const OnFirstLoaderHandler count = [&answers](runtime::WebRequest&) { ++answers; };
    FirstMeet& loader = FirstMeet::Instance();
    loader.StartLoaderWithMultiRequest({}, count, 0, false);
    loader.StartLoader(origin.Url("/refused"), count, 0, false);
    EXPECT_TRUE(log.Contains("FirstLoader冲突！正在加载urlerror中"));

    loader.ClearLoader();
    loader.StartLoader(origin.Url("/ver.txt"), count, 0, true);
    FramesUntil([&] { return answers > 0; });
    ASSERT_EQ(origin.Requests().size(), 1u);
    EXPECT_THAT(origin.Requests()[0].path, testing::MatchesRegex("/ver\\.txt\\?[0-9]{14}"));
}

}  // namespace
}  // namespace ZUroz
