#include <nlohmann/json.hpp>

#include "app/voice/VoiceManager.h"
#include "app/voice/VoiceSingleton.h"
#include "app/voice/VoiceUtil.h"
#include "kernel/app/IntervalTimer.h"
#include "runtime/core/Scope.h"
#include "runtime/sound/AudioClip.h"
#include "tests/support/GameServerFixture.h"
#include "tests/support/SoundWriter.h"
#include "tests/support/TestServer.h"

using namespace ZUroz;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

TEST_F(SceneFixture, VoiceIsCodedInWholeFramesAndDecodedUpToALimit) {
    std::vector<float> tone = ToneSamples(400, 1, 16000);
    const std::vector<uint8_t> bytes = VoiceUtil::SpeexCompress(tone);
    EXPECT_EQ(bytes.size(), 969u) << "There are 50 frames of 155 bits.";
    EXPECT_EQ(tone[1], 0);
    EXPECT_EQ(VoiceUtil::SpeexDecompress(bytes, 240000).size(), 16000u);
    EXPECT_EQ(VoiceUtil::SpeexDecompress(bytes, 1000).size(), 1000u);
    EXPECT_EQ(VoiceUtil::SpeexDecompress(std::span(bytes).first(50), 240000).size(), 640u);
    EXPECT_THAT(VoiceUtil::SpeexDecompress(std::vector<uint8_t>(100, 0x7F), 240000), IsEmpty());
}

TEST_F(SceneFixture, VoiceSamplesConvertWithTheirOwnScales) {
    const std::vector<float> samples = {0, 1, -1, 1.5f};
    EXPECT_THAT(VoiceUtil::ToShortArray(samples), ElementsAre(0, 32767, -32767, 32767));
    EXPECT_THAT(VoiceUtil::ToFloatArray(std::vector<int16_t>{32767, 5}, 1), ElementsAre(1, 0));
    const auto& clip = *runtime::Make<runtime::AudioClip>(runtime::Sound::FromSamples(samples, 1, 16000));
    EXPECT_THAT(VoiceUtil::AudioClipToBytes(clip), ElementsAre(127, 255, 0, 255));
    EXPECT_THAT(VoiceUtil::EncodeToPCM(clip, 3), ElementsAre(0, 0, 0xFE, 0x7F, 0x01, 0x80));
    EXPECT_EQ(VoiceUtil::EncodeToPCM(clip, 6).size(), 12u);
    EXPECT_EQ(NextVoiceCounter(2147483646), 1);
}

class SpeechThreadsTest : public HostFixture {
protected:
    SpeechThreadsTest() {
        BuildConfig::speechHost = BuildConfig::speechTokenHost = server.Url("");
        BuildConfig::speechApiKey = "id";
        BuildConfig::speechSecretKey = "hush";
        server.Set("/oauth/2.0/token", {.body = R"({"access_token": "T"})"});
    }
    ~SpeechThreadsTest() override { VoiceSingleton::Inst()->Remove(); }

    VoiceManager& StartVoices() {
        VoiceSingleton::Inst()->Init(*game);
        VoiceSingleton::Inst()->manager->AddTranslateCallback(luaBridge::CallbackId(9));
        return *VoiceSingleton::Inst()->manager;
    }
    static void Ask(int32_t translateId) {
        std::vector<float> samples = {1, 0};
        VoiceSingleton::Inst()->manager->TranslateVoice(translateId, samples);
    }
    /// Runs delivery ticks until the condition holds.
    template <class Condition>
    static void TickUntil(const Condition& condition) {
        const runtime::ScopedAssign step(IntervalTimer::getDistanceTime,
                                         runtime::Delegate<double()>([] { return 150.0; }));
        FramesUntil([&] {
            IntervalTimer::Inst()->SingletonUpdate(0, 0);
            return condition();
        });
    }

    TestServer server;
    TestLua lua;
};

TEST_F(SpeechThreadsTest, ATextReachesLuaWithTheIdOfItsVoice) {
    server.Set("/server_api", {.body = R"({"result": ["你好，，"]})"});
    VoiceManager& voices = StartVoices();
    Ask(5);
    Ask(6);
    voices.AddVoiceId(5, {4000000000u, 1}, 3, {8, 7});
    std::vector<std::string> calls;
    TickUntil([&] { return !(calls = lua.Flush()).empty(); });
    EXPECT_THAT(calls, ElementsAre(testing::AllOf(HasSubstr("CallTranslateDelegateList(1)"), HasSubstr("=4000000000"),
                                                  HasSubstr("=你好，"), testing::Not(HasSubstr("，，")))));
    TickUntil([this] { return log.Contains("有一条翻译无法匹配到语音Id，已丢弃"); });

    const std::vector<TestServer::Request> requests = server.Requests();
    EXPECT_EQ(requests.at(0).path, "/oauth/2.0/token?grant_type=client_credentials&client_id=id&client_secret=hush");
    EXPECT_EQ(requests.at(1).headers.at("content-type"), "application/json ; charset=utf-8");
    EXPECT_EQ(requests.at(1).body, R"({"format":"pcm","rate":16000,"channel":1,"token":"T","cuid":")" +
                                       PhoneInterface::GetDeviceId() + R"(","len":4,"speech":"/38AAA=="})");
    EXPECT_FALSE(log.Contains("hush"));
}

TEST_F(SpeechThreadsTest, ARequestThatAlwaysFailsStopsBlockingTheQueue) {
    std::atomic<int> posts = 0;
    server.Set("/server_api", [&posts](const TestServer::Request&) {
        const int number = ++posts;
        return TestServer::Answer{.status = number == 1 ? 500 : 200,
                                  .body = number <= 3 ? "result" : R"({"result": ["ok"]})"};
    });
    VoiceManager& voices = StartVoices();
    int32_t id = 0;
    TickUntil([&] {
        if (!log.Contains("有一条翻译翻译失败了")) {  // Each new request starts a worker if none is running.
            Ask(++id);
            voices.AddVoiceId(id, {1, 0}, 0, {0, 0});
            return false;
        }
        return !lua.Flush().empty();
    });
    VoiceSingleton::Inst()->Remove();
    EXPECT_GE(posts, 4);
}

TEST_F(SpeechThreadsTest, ClearingAndQuittingDoNotWaitForTheService) {
    server.Set("/server_api", {.delayMilliseconds = 100000});
    VoiceManager& voices = StartVoices();
    Ask(1);
    FramesUntil([this] { return server.Requests().size() == 2; });
    voices.ClearAllData();
    VoiceSingleton::Inst()->Remove();

    BuildConfig::speechTokenHost.clear();
    StartVoices();
    Ask(2);
    Frames(20);
    EXPECT_EQ(server.Requests().size(), 2u) << "Without a host nothing is sent.";
}

}  // namespace
