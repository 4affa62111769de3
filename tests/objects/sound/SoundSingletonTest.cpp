#include "objects/sound/SoundSingleton.h"

#include <gmock/gmock.h>

#include "objects/display/DisplayAttachInfo.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/sound/EngineSound.h"
#include "objects/sound/LightQzAudioSourceBase.h"
#include "objects/sound/SoundObject.h"
#include "objects/sound/backends/BankCollection.h"
#include "objects/sound/backends/FlashSoundCollection.h"
#include "resources/update/CatalogueReload.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/graphics/Camera.h"
#include "runtime/sound/EventSystem.h"
#include "tests/support/Allocations.h"
#include "tests/support/Loopback.h"
#include "tests/support/ObjectFixture.h"
#include "tests/support/SoundWriter.h"

using namespace LightQz;
using testing::ElementsAre;

namespace {

constexpr int kSoundConfig = 16, kFirstSound = 90000001;
constexpr eSoundGroup kGroup = eSoundGroup::eSG_Group2;

/// The events "beep" and "again" (500 Hz, 0.4 s) share their data. "hum" (300 Hz) loops, "bell" (800 Hz, 1 s) is
/// positional, "broken" has a damaged file, the resource of "unlisted" is unknown, and the bank of "absent" lacks that
/// event. The parameter says whether the middleware is in use.
class SoundThreadsTest : public ObjectFixture, public testing::WithParamInterface<bool> {
protected:
    SoundThreadsTest() {
        AddSound(0, R"("event:/beep": {"clip": "a", "vca": "UI"}, "event:/again": {"clip": "a"})", ToneFile(500, 0.4));
        AddSound(1, R"("event:/hum": {"clip": "a", "loop": true, "vca": "UI"})", ToneFile(300, 0.1));
        AddSound(2, R"("event:/bell": {"clip": "a", "3d": true}, "event:/gong": {"clip": "a", "3d": true})",
                 ToneFile(800, 1));
        AddSound(3, "", {1, 2, 3});
        AddCompressedFile({.id = kSoundConfig, .name = "soundcfg", .type = "soundcfg"}, Config().all);
        AddService<SoundSingleton>().InitSingleton();
        Start();
        config = Load(kSoundConfig);
        RenderSingleton::Inst->GetMainCamera()->Transform().SetPosition({});
        RenderSingleton::Inst->GetMainCamera()->Transform().SetEuler({});
        Sounds().SetSoundGroupVCAPath(kGroup, "UI");
    }
    ~SoundThreadsTest() override { StopServices(); }

    static SoundSingleton& Sounds() { return *SoundSingleton::Inst; }

    void AddSound(int index, const std::string& events, const std::vector<uint8_t>& clip) {
        const CatalogueRow row{.id = kFirstSound + index, .name = "s" + std::to_string(index), .type = "sound"};
        if (GetParam()) {
            AddCompressedFile(row, BankFile("{\"events\": {" + events + "}}", {{"a", clip}}));
        } else {
            AddFile(row, BundleWriter().Add("a", runtime::AssetKind::Audio, clip).Bytes());
        }
    }

    Bytes Config(int beepIndex = 0) const {
        Bytes body;
        if (GetParam()) {
            for (const char* json : {R"({"vcas": ["UI"], "snapshots": {"snapshot:/Quiet": {"UI": 0.5}}})", "{}"}) {
                const std::vector<uint8_t> bank = BankFile(json);
                body.Text("master").Text("master").Int(0, bank.size()).Add({bank});
            }
        }
        body.Int(5);
        for (const int id : {kFirstSound, kFirstSound + 1, kFirstSound + 2, kFirstSound + 3, 99}) {
            body.Text("data").Text("data").Int(id);
        }
        const std::map<std::string, int> events = {{"beep", beepIndex}, {"again", 0},  {"hum", 1},      {"bell", 2},
                                                   {"gong", 2},         {"broken", 3}, {"unlisted", 4}, {"absent", 0}};
        body.Int(events.size());
        for (const auto& [name, index] : events) {
            (GetParam() ? body.Text(name).Text("event:/" + name) : body.Text(name)).Int(index);
        }
        return body;
    }

    int32_t Request(const std::string& name, const std::function<void(SoundParam&)>& change = {}) {
        SoundParam param;
        param.uResName = name;
        param.group = kGroup;
        param.loop = name == "hum";
        param.autoDestroy = true;
        param.onPlayEnd = [this](int32_t handle, int32_t) { ended.push_back(handle); };
        if (change) {
            change(param);
        }
        return Sounds().Play2DSound(param);
    }
    /// Runs frames in which no time passes until so many voices are audible.
    static void WaitForVoices(int count) {
        for (int i = 0; i < 10000 && runtime::Voice::AudibleCount() < count; ++i) {
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            Frames(1, runtime::Voice::AudibleCount() == 0 && !IsAnyPlaying() ? 0.02 : 0);
        }
        ASSERT_EQ(runtime::Voice::AudibleCount(), count);
    }
    static bool IsAnyPlaying() {
        return std::ranges::any_of(runtime::All<LightQzAudioSourceBase>(), &LightQzAudioSourceBase::IsPlaying);
    }
    int32_t Play(const std::string& name, const std::function<void(SoundParam&)>& change = {}) {
        const int voices = runtime::Voice::AudibleCount();
        const int32_t handle = Request(name, change);
        WaitForVoices(voices + 1);
        return handle;
    }
    static uint32_t PlayAt(const std::string& name, runtime::Vec3 position) {
        auto info = Sounds().GetSoundObjectInfo(name);
        info->m_vPos = position;
        const uint32_t handle = Registry()._CreateBaseObject({}, std::move(info));
        WaitForVoices(1);
        return handle;
    }
    bool Reload(const Bytes& body) const {
        return ReloadResource(*config, std::make_shared<RuvoStream>(Compressed(body.all), true));
    }
    static bool IsLive(int32_t handle) { return Sounds()._TryGetSound(handle, false) != nullptr; }

    const runtime::ScopedAssign<bool> backEnd{GlobalConfig::s_UseMiddleware, GetParam()};
    Loopback ears{[] { Frames(); }};
    std::shared_ptr<Resource> config;
    std::vector<int32_t> ended;
};

INSTANTIATE_TEST_SUITE_P(BackEnds, SoundThreadsTest, testing::Bool(),
                         [](const auto& which) { return which.param ? "Middleware" : "Native"; });

TEST_P(SoundThreadsTest, ASoundIsHeardEndsAndReturnsItsPlayer) {
    EXPECT_EQ(Play("BEEP"), 1);
    EXPECT_NEAR(ears.Listen().frequency, 500, 6);
    ears.Record(0.24);
    EXPECT_THAT(ended, ElementsAre(1));
    EXPECT_FALSE(IsLive(1));
    EXPECT_TRUE(ears.Listen().Silent());

    // The data is loaded by now, but this event has never asked for it.
    EXPECT_EQ(Play("again", [](SoundParam& param) { param.autoDestroy = false; }), 2);
    EXPECT_NEAR(ears.Listen().frequency, 500, 6);
    ears.Record(0.5);
    EXPECT_THAT(ended, ElementsAre(1, 2));
    EXPECT_TRUE(IsLive(2));
    Sounds().DestorySound(2);
    EXPECT_THAT(ended, ElementsAre(1, 2));
    EXPECT_EQ(runtime::Node::Find("2DSoundMgr")->GetAll<LightQzAudioSourceBase>().size(), 32u);
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

TEST_P(SoundThreadsTest, GroupsScaleAndMuteTheirSounds) {
    const int32_t hum = Play("hum");
    const float full = ears.Listen().Level();
    Sounds().SetGroupVolume(kGroup, 0.5f);
    EXPECT_NEAR(ears.Listen().Level() / full, 0.5, 0.01);
    Sounds().SetGroupMute(kGroup, true);
    Sounds().SetGroupVolume(kGroup, 0.25f);
    EXPECT_TRUE(ears.Listen().Silent());
    Sounds().SetGroupMute(kGroup, false);
    EXPECT_NEAR(ears.Listen().Level() / full, GetParam() ? 0.25 : 0.5, 0.01);
    Sounds().SetSoundGroupVCAPath(eSoundGroup::eSG_Group4, "UI");
    Sounds().MuteGame(true);
    EXPECT_TRUE(ears.Listen().Silent());
    Sounds().MuteGame(false);
    EXPECT_NEAR(ears.Listen().Level() / full, GetParam() ? 0.25 : 0.5, 0.01) << "The last volume of the shared VCA.";

    Sounds().Pause(hum);
    EXPECT_TRUE(ears.Listen().Silent());
    Sounds().Resume(hum);
    EXPECT_FALSE(ears.Listen().Silent());
    Sounds().PauseSingleton(true);
    EXPECT_EQ(ears.Listen().Silent(), GetParam());
    Sounds().PauseSingleton(false);
    Sounds().DestorySound(hum);
    EXPECT_TRUE(ears.Listen().Silent());
}

TEST_P(SoundThreadsTest, SoundsChangeTheirVolumeGroupAndPosition) {
    const int32_t hum = Play("hum");
    const float full = ears.Listen().Level();
    const auto expectLevels = [&](double middleware, double native) {
        EXPECT_NEAR(ears.Listen().Level() / full, GetParam() ? middleware : native, 0.01);
    };
    Sounds().SetVolume(hum, 0.25f);
    expectLevels(1, 0.25);
    Sounds().SetGroupVolume(eSoundGroup::eSG_Group4, 0.5f);
    Sounds().ChangeSoundGroup(hum, eSoundGroup::eSG_Group4);
    EXPECT_EQ(Sounds().GetVolume(hum), 0.5f);
    expectLevels(1, 0.5);
    Sounds().ActiveSnapshot("Quiet");
    expectLevels(0.5, 0.5);
    Sounds().DeactiveSnapshot("Quiet");
    expectLevels(1, 0.5);
    Sounds().DestorySound(hum);

    const int32_t beep = Play("beep");
    Sounds().SetSoundTimeLine(beep, 0.36f);
    ears.Record(0.1);
    EXPECT_FALSE(IsLive(beep));
}

TEST_P(SoundThreadsTest, OnlyTheNativeBackEndFades) {
    const int32_t hum = Play("hum", [](SoundParam& param) { param.fFadeIn = 1; });
    ears.Record(0.48);
    const float halfway = ears.Record(0.04).Level();
    ears.Record(0.5);
    const float full = ears.Listen().Level();
    EXPECT_NEAR(halfway / full, GetParam() ? 1 : 0.5, 0.06);
    Sounds().Stop(hum, 1, true);
    ears.Record(0.74);
    EXPECT_NEAR(ears.Record(0.04).Level() / full, GetParam() ? 0 : 0.25, 0.06);
    ears.Record(0.3);
    EXPECT_FALSE(IsLive(hum));

    const int32_t paused = Play("hum");
    Sounds().Pause(paused);
    Sounds().Stop(paused, 1, true);
    EXPECT_FALSE(IsLive(paused));

    const int32_t restarted = Play("hum");
    Sounds().Stop(restarted, 1, false);
    ears.Record(0.5);
    Sounds()._TryGetSound(restarted, true)->Start(0);
    EXPECT_NEAR(ears.Listen().Level() / full, GetParam() ? 0 : 1, 0.01);
    Sounds().Stop(restarted, 1, false);
    ears.Record(0.5);
    Sounds().Stop(restarted, 0, false);
    Sounds().Resume(restarted);
    EXPECT_NEAR(ears.Listen().Level() / full, GetParam() ? 0 : 1, 0.01);
    Sounds().DestorySound(restarted);

    const int32_t beep = Play("beep");
    Sounds().Stop(beep, 10, true);
    ears.Record(0.5);
    EXPECT_FALSE(IsLive(beep)) << "The clip has ended before its fade.";
}

TEST_P(SoundThreadsTest, EventsThatWaitForTheSameDataAllStartUnlessStopped) {
    Request("beep");
    Request("again");
    Sounds().Stop(Request("hum"), 1, true);
    Sounds().PreloadSound("hum");
    WaitForVoices(2);
    ears.Record(0.6);
    EXPECT_THAT(ended, testing::UnorderedElementsAre(1, 2, 3));
    EXPECT_TRUE(ears.Listen().Silent());
}

TEST_P(SoundThreadsTest, DataCanBeUsedAsSoonAsItsResourceHasLoaded) {
    SoundData& data = *Sounds().GetEvent("bell")->GetSoundData();
    data.LoadSoundData({});
    const std::shared_ptr<Resource> bank = Service().GetResource(kFirstSound + 2);
    while (!bank->IsLoaded()) {
        Frames();
        for (int i = 0; i < 100 && !bank->IsLoaded(); ++i) {  // Between two frames, only the worker can finish it.
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
    }
    int answers = 0;
    data.LoadSoundData([&answers] { ++answers; });
    EXPECT_EQ(answers, 1);
    EXPECT_TRUE(data.m_soundDataLoaded);
    Service().UnLoadResource(bank);
    Play("bell");
    EXPECT_EQ(answers, 1);
}

TEST_P(SoundThreadsTest, ASoundThatIsPausedAtOnceIsHeardAfterItsResumption) {
    for (const bool loaded : {false, true}) {
        const int32_t beep = Request("beep");
        Sounds().Pause(beep);
        EXPECT_TRUE(ears.Record(0.5).Silent()) << loaded;
        FramesUntil([] { return Sounds().GetEvent("beep")->GetSoundData()->m_soundDataLoaded; });
        EXPECT_TRUE(ears.Record(0.5).Silent()) << loaded;
        ASSERT_TRUE(IsLive(beep)) << loaded;
        Sounds().Resume(beep);
        WaitForVoices(1);
        ears.Record(0.5);
        EXPECT_FALSE(IsLive(beep)) << loaded;
        Sounds().PreloadSound("beep");
    }
}

TEST_P(SoundThreadsTest, ASoundThatEndsWhileItWaitsLeavesTheOthersOfItsEventAlone) {
    const int32_t stopped = Request("hum"), destroyed = Request("hum");
    Request("hum");
    Sounds().Stop(stopped, 0, true);
    Sounds().DestorySound(destroyed);
    WaitForVoices(1);
}

TEST_P(SoundThreadsTest, ASoundThatNeverStartedDoesNotUnloadTheDataOfLaterOnes) {
    Sounds().DestorySound(Request("hum"));
    FramesUntil([] { return Sounds().GetEvent("hum")->GetSoundData()->m_soundDataLoaded; });
    const int32_t first = Play("hum");
    Play("hum");
    Sounds().DestorySound(first);
    Frames(20, 1);
    EXPECT_FALSE(ears.Listen().Silent());
}

TEST_P(SoundThreadsTest, AnEndCallbackMayStopItsSoundAndStartOthersBeyondTheVoices) {
    Play("beep", [this](SoundParam& param) {
        param.autoDestroy = false;
        param.onPlayEnd = [this](int32_t handle, int32_t) {
            Sounds().Stop(handle, 0, true);
            for (int i = 0; i < 200; ++i) {
                Request("beep");
            }
        };
    });
    ears.Record(0.46);
    WaitForVoices(64);
    ears.Record(0.6);
    EXPECT_EQ(ended.size(), 200u);
    EXPECT_EQ(runtime::Node::Find("2DSoundMgr")->GetAll<LightQzAudioSourceBase>().size(), 200u);
}

TEST_P(SoundThreadsTest, BadRequestsFailAlone) {
    EXPECT_EQ(Request("nothing"), 0);
    EXPECT_TRUE(log.Contains("无法找到声音资源 nothing"));
    EXPECT_EQ(Request("beep", [](SoundParam& param) { param.group = eSoundGroup::eSG_Max; }), 0);
    EXPECT_EQ(Sounds().GetGroupVolume(static_cast<eSoundGroup>(-1)), 0);
    Sounds().Pause(77);
    EXPECT_TRUE(log.Contains("此声音已被销毁，请检查句柄"));
    EXPECT_EQ(Sounds().GetBankResIdByName("Hum"), kFirstSound + 1);
    EXPECT_EQ(Sounds().GetBankResIdByName("nothing"), -1);

    Play("beep");
    if (GetParam()) {
        Sounds().SetSoundGroupVCAPath(kGroup, "Nowhere");
        EXPECT_THROW(Sounds().SetGroupVolume(kGroup, 1), runtime::KeyError);
    }
}

TEST_P(SoundThreadsTest, ASoundThatCannotPlayEnds) {
    std::vector<std::string> names = {"broken", "unlisted"};
    if (GetParam()) {
        names.emplace_back("absent");
    }
    for (const std::string& name : names) {
        for (const bool autoDestroy : {true, false}) {
            SCOPED_TRACE(name + (autoDestroy ? " destroyed" : " kept"));
            ended.clear();
            const int32_t handle = Request(name, [=](SoundParam& param) {
                param.autoDestroy = autoDestroy;
                param.loop = true;
            });
            Sounds().Resume(handle);
            Sounds().Pause(handle);
            FramesUntil([this] { return !ended.empty(); });
            EXPECT_THAT(ended, ElementsAre(handle));
            EXPECT_EQ(IsLive(handle), !autoDestroy);
            Sounds().DestorySound(handle);

            auto info = Sounds().GetSoundObjectInfo(name);
            const uint32_t object = Registry()._CreateBaseObject({}, std::move(info));
            FramesUntil([object] { return Registry()._GetObject(object, false) == nullptr; });
        }
    }
    Play("beep");
}

TEST_P(SoundThreadsTest, TheConfigurationIsReloadedWhileSoundsPlay) {
    const int32_t hum = Play("hum");
    const int32_t waiting = Request("beep");
    Sounds().ActiveSnapshot("Quiet");
    ASSERT_TRUE(Reload(Config()));
    ears.Record(0.2);
    EXPECT_FALSE(IsLive(waiting)) << "The data that it waited for will not come.";
    Sounds().DestorySound(hum);
    EXPECT_TRUE(ears.Listen().Silent());

    Play("hum");
    const float full = ears.Listen().Level();
    Sounds().ActiveSnapshot("Quiet");
    EXPECT_NEAR(ears.Listen().Level() / full, GetParam() ? 0.5 : 1, 0.01);

    Bytes truncated = Config();
    truncated.all.pop_back();
    for (const Bytes& damaged : {Config(5), truncated, Bytes().Int(0x7FFFFFFF)}) {
        EXPECT_FALSE(Reload(damaged));
        EXPECT_EQ(Request("hum"), -1);
    }
    ASSERT_TRUE(Reload(Config()));
    EXPECT_GT(Request("beep"), 0) << "The services then shut down while its data loads.";
}

TEST_P(SoundThreadsTest, DataIsUnloadedAfterItsLastUseUnlessItIsPreloaded) {
    const auto isLoaded = [] { return Service().GetManager(eResType::eSound)->GetResourcesNums() > 0; };
    Sounds().PreloadSound("beep");
    Sounds().DestorySound(Play("beep"));
    Frames(20, 1);
    EXPECT_EQ(isLoaded(), GetParam());
    Sounds().UnloadSound("beep");
    Frames(20, 1);
    Play("beep");
    EXPECT_NEAR(ears.Listen().frequency, 500, 6);
}

TEST_P(SoundThreadsTest, DataThatSeveralSoundsUsedAtOnceIsUnloadedAfterTheLast) {
    Request("beep");
    Request("beep");
    WaitForVoices(2);
    Play("again");
    ears.Record(0.6);
    Frames(20, 1);
    EXPECT_EQ(Service().GetManager(eResType::eSound)->GetResourcesNums(), 0);
}

TEST_P(SoundThreadsTest, ASoundObjectIsHeardFromItsSideAndIsReusedAfterItsEnd) {
    const runtime::ScopedAssign cache(GlobalConfig::s_UseCache, true);
    const uint32_t first = PlayAt("bell", {2, 0, 0});
    const runtime::Ref<SoundObject> object = Registry().GetDynamicObject<SoundObject>(first);
    const Heard right = ears.Listen();
    EXPECT_GT(right.right, 4 * right.left);
    object->SetPos({-4, 0, 0});
    ears.Record(0.04);
    EXPECT_NEAR(ears.Listen().left / right.right, 0.5, 0.02);
    ears.Record(0.6);
    EXPECT_EQ(Registry()._GetObject(first, false), nullptr);

    const uint32_t second = PlayAt("gong", {0, 0, 3});
    ASSERT_EQ(Registry()._GetObject(second, false), object.Get());
    const runtime::Ref<runtime::Node> node = object->GetObject();
    EXPECT_EQ(node->Name(), "gong");
    EXPECT_EQ(runtime::Node::Find("bell"), nullptr);
    EXPECT_NEAR(ears.Listen().frequency, 800, 6);
    {
        const Allocations allocations;
        node->Transform().SetPosition({1, 0, 3});
        Sounds().SingletonUpdate(0, 0.02f);
        runtime::Voice::UpdateAll();
        EXPECT_EQ(allocations.Count(), 0);
    }
    Registry()._DeleteObject(second, false, false);
    EXPECT_FALSE(node);
    EXPECT_TRUE(ears.Listen().Silent());
}

TEST_P(SoundThreadsTest, AttachedSoundsFollowTheirDisplayAndAreDetachedAtTheirEnd) {
    constexpr auto kBone = eBoneName::eWeapon_r;
    DisplayObjectQz& hero = ReadyDisplay(kHero, {-3, 0});
    for (int round = 0; round < 2; ++round) {
        for (const char* name : {"bell", "gong"}) {
            DisplayAttachInfo* request = DisplayAttachInfo::NewEmpty_Engine(kBone, kFirstSound + 2, false, 0);
            request->bIsSound = true;
            request->strResName = name;
            hero.AttachByInfo(request);
        }
        WaitForVoices(2);
        ears.Record(0.1);
        const Heard heard = ears.Listen();
        EXPECT_GT(heard.left, 4 * heard.right);
        hero.SetVisible(false);
        EXPECT_TRUE(ears.Listen().Silent());
        hero.SetVisible(true);
        EXPECT_NEAR(ears.Listen().left / heard.left, 1, 0.05);
        ears.Record(1);
        EXPECT_EQ(hero.GetAttachFeature()->GetBoneAttachInfo(kBone), nullptr);
    }
}

TEST_P(SoundThreadsTest, AVoicePlaysToItsEndAndARecordingIsPaddedToWholeFrames) {
    int stops = 0;
    ASSERT_TRUE(Sounds().PlayVoice(ToneSamples(600, 0.4, 16000), 1, 16000, 1, [&stops] { ++stops; }));
    EXPECT_NEAR(ears.Listen().frequency, 600, 6);
    EXPECT_EQ(stops, 0);
    ears.Record(0.3);
    Sounds().StopPlayVoice();
    EXPECT_EQ(stops, 1);

    runtime::Recording::SetSignal([](double) { return 0.5f; });
    Sounds().RecordVoice(2, 1, 16000);
    Frames(1, 1000.0 / 16000);
    EXPECT_EQ(Sounds().GetVoiceVolume(), GetParam() ? 49.5f : 0);
    const auto samples = Sounds().StopRecordVoice();
    runtime::Recording::SetSignal(nullptr);
    ASSERT_EQ(samples.has_value(), GetParam());
    if (samples) {
        EXPECT_EQ(samples->size(), 1280u);
        EXPECT_EQ(std::ranges::count(*samples, 0.5f), 1000);
    }
}

class FlashSoundTest : public SoundThreadsTest {};
INSTANTIATE_TEST_SUITE_P(Native, FlashSoundTest, testing::Values(false));

TEST_P(FlashSoundTest, TheOlderCollectionPlaysTheSameConfigurationWithoutVoices) {
    const auto older = std::make_shared<FlashSoundCollection>();
    RuvoStream stream(Config().all, true);
    older->Load(stream);
    Sounds().SetSoundCollection(older);
    Play("beep");
    EXPECT_NEAR(ears.Listen().frequency, 500, 6);
    EXPECT_FALSE(Sounds().PlayVoice(ToneSamples(600, 0.4, 16000), 1, 16000, 1, {}));

    EXPECT_EQ(Resource::GetMapGame2Resource().at(kFirstSound), 1);
    Sounds().DestroySoundCollection();
    EXPECT_EQ(Resource::GetMapGame2Resource().at(kFirstSound), 0);
    EXPECT_EQ(Request("beep"), -1);
}

TEST_F(SceneFixture, MiddlewareThatCannotStartRunsWithoutSound) {
    const runtime::ScopedAssign output(GlobalConfig::s_MiddlewareOutputMode, 99);
    EXPECT_THROW(BankCollection::InitializeMiddleware(), runtime::ApplicationError);
    EXPECT_TRUE(BankCollection::initializated());
    BankCollection::UninitializeMiddleware();
    EXPECT_FALSE(BankCollection::initializated());
}

}  // namespace
