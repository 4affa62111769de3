/*
 * Plays tones through a loopback device and measures the frequency and the level of what comes out
 * on each side. Sound is started in two ways: by an AudioSource on a node, and by events described
 * in a bank. Recording also runs the frames and the event updates, so game time goes on together
 * with the sound. Levels are compared with an earlier recording of the same tone, not with fixed
 * numbers.
 */
#include <sndfile.h>

#include <thread>

#include "runtime/bundle/Bundle.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/platform/Files.h"
#include "runtime/sound/AudioSource.h"
#include "runtime/sound/EventSystem.h"
#include "tests/support/Allocations.h"
#include "tests/support/Loopback.h"
#include "tests/support/SceneFixture.h"
#include "tests/support/SoundWriter.h"

using namespace runtime;

namespace {

class RuntimeSoundTest : public SceneFixture {
protected:
    // The tests that loop a tone choose one with whole waves in the clip, such as 500 * 0.1 = 50,
    // so that it joins without a jump and the measured frequency holds.
    static AudioSource& PlayTone(double frequency, double seconds) {
        AudioSource& source = *Node::Create("Source")->Add<AudioSource>();
        source.SetClip(Make<AudioClip>(Sound::FromSamples(ToneSamples(frequency, seconds, 16000), 1, 16000)));
        source.Play();
        return source;
    }

    // Starts the event system and loads a bank with two looping events on one clip and a snapshot.
    // Only the hum belongs to the VCA that the snapshot lowers.
    static std::shared_ptr<SoundBank> LoadBank() {
        EventSystem::Initialize({});
        std::shared_ptr<SoundBank> bank;
        EXPECT_EQ(EventSystem::LoadBank(BankFile(R"({"events": {
            "event:/hum": {"clip": "a", "loop": true, "vca": "Music", "fadeOut": 0.4},
            "event:/soft": {"clip": "a", "loop": true, "volume": 0.5}},
            "snapshots": {"snapshot:/Talk": {"Music": 0.25}}})",
                                                 {{"a", ToneFile(500, 0.1)}}),
                                        bank),
                  SoundResult::Ok);
        bank->LoadSampleData();
        return bank;
    }
    // Starts a new instance of the event or snapshot, which has to be in a loaded bank. The caller
    // may drop the result and the instance plays on.
    static std::shared_ptr<EventInstance> StartEvent(std::string_view path) {
        std::shared_ptr<const EventDescription> description;
        std::shared_ptr<EventInstance> instance;
        EventSystem::GetEvent(path, description);
        EXPECT_EQ(EventSystem::CreateInstance(description, instance), SoundResult::Ok);
        instance->Start();
        return instance;
    }

    // Called while it records, so that settings changed by a test reach the voices.
    Loopback ears{[] {
        Frames();
        EventSystem::Update();
    }};
};

TEST_F(RuntimeSoundTest, ASourceFollowsItsSettings) {
    AudioSource& source = PlayTone(500, 0.1);
    source.loop = true;
    const Heard full = ears.Listen();
    EXPECT_NEAR(full.frequency, 500, 6);
    EXPECT_NEAR(full.left, full.right, 1e-3);

    source.volume = 0.5f;
    // Plays twice as fast, which also doubles the frequency.
    source.pitch = 2;
    const Heard changed = ears.Listen();
    EXPECT_NEAR(changed.Level() / full.Level(), 0.5, 0.02);
    EXPECT_NEAR(changed.frequency, 1000, 6);

    source.stereoPan = -1;
    const Heard panned = ears.Listen();
    EXPECT_GT(panned.left, 4 * panned.right);
    source.mute = true;
    EXPECT_TRUE(ears.Listen().Silent());
    source.mute = false;
    source.GetNode().SetActive(false);
    EXPECT_TRUE(ears.Listen().Silent());
}

TEST_F(RuntimeSoundTest, TimeIsKeptWithAndWithoutADevice) {
    for (const bool withDevice : {true, false}) {
        SCOPED_TRACE(withDevice);
        if (!withDevice) {
            SoundDevice::Close();
        }
        // A frame lasts 0.02 seconds, so both ways pass the same time.
        const auto pass = [&](int frames) { withDevice ? void(ears.Record(frames * 0.02)) : Frames(frames); };
        AudioSource& source = PlayTone(500, 1);
        pass(20);
        source.Pause();
        // A second passes here, as long as the whole clip, and must not count: the time stays at
        // the 20 * 0.02 = 0.4 played before.
        pass(50);
        EXPECT_FALSE(source.IsPlaying());
        EXPECT_NEAR(source.Time(), 0.4, 0.001);
        source.UnPause();
        source.SetTime(0.8f);
        // Nine frames from 0.8 reach 0.98, just before the end; three more go past it, and the
        // source stops and goes back to 0.
        pass(9);
        EXPECT_TRUE(source.IsPlaying());
        pass(3);
        EXPECT_FALSE(source.IsPlaying());
        EXPECT_EQ(source.Time(), 0);
    }
}

TEST_F(RuntimeSoundTest, APositionalSourceComesFromItsSideAndFallsOff) {
    Node& listener = *Node::Create("Listener");
    listener.Add<AudioListener>();
    AudioSource& source = PlayTone(500, 0.1);
    source.loop = true;
    source.spatialBlend = 1;
    source.Transform().SetPosition({1, 0, 0});
    const Heard near = ears.Listen();
    EXPECT_GT(near.right, 4 * near.left);

    source.Transform().SetPosition({4, 0, 0});
    // By default the level falls with the distance: at 4 it is a quarter of that at 1.
    EXPECT_NEAR(ears.Listen().right / near.right, 0.25, 0.01);
    source.rollOff = AudioRollOff::Linear;
    source.maxDistance = 7;
    // Linear falls from full at 1 to nothing at 7, so at 4 it is (7 - 4) / (7 - 1) = 0.5.
    EXPECT_NEAR(ears.Listen().right / near.right, 0.5, 0.01);
    // Facing the other way, the listener has the source on the left at the same distance.
    listener.Transform().SetEuler({0, 180, 0});
    EXPECT_NEAR(ears.Listen().left / near.right, 0.5, 0.01);

    const Allocations allocations;
    // Lies beyond the greatest distance of 7, hence the silence below. The two updates are called
    // by hand so that nothing else of a frame is counted.
    source.Transform().SetPosition({0, 0, 8});
    Animated::StepAll();
    Voice::UpdateAll();
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_TRUE(ears.Listen().Silent());
}

TEST_F(RuntimeSoundTest, TheMostImportantVoicesAreAudibleAndTheOthersKeepTime) {
    Voice::SetAudibleLimit(1);
    AudioSource& background = PlayTone(300, 2);
    AudioSource& urgent = PlayTone(800, 0.4);
    // A lower number is more important, so this one takes the only audible place although it
    // started later.
    urgent.priority = 10;
    EXPECT_NEAR(ears.Listen().frequency, 800, 6);
    ears.Record(0.2);
    EXPECT_FALSE(urgent.IsPlaying());
    EXPECT_NEAR(ears.Listen().frequency, 300, 6);
    // The background counts all the time since its start, also that in which it was not heard.
    EXPECT_NEAR(background.Time(), 0.68, 0.03);
    EXPECT_EQ(Voice::AudibleCount(), 1);
}

TEST_F(RuntimeSoundTest, ClipsOfEveryFormatAreDecodedOnThreads) {
    // The encoder writes to a path, so each tone goes through this file before its bytes are put
    // into the bundle.
    const std::string path = Files::PersistentFolder() + "/tone";
    Files::MakeFolder(Files::PersistentFolder());
    BundleWriter writer;
    const std::map<std::string, int> formats = {{"wav", SF_FORMAT_WAV | SF_FORMAT_FLOAT},
                                                {"ogg", SF_FORMAT_OGG | SF_FORMAT_VORBIS},
                                                {"flac", SF_FORMAT_FLAC | SF_FORMAT_PCM_24}};
    for (const auto& [name, format] : formats) {
        SF_INFO info{0, 22050, 1, format, 0, 0};
        SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
        const std::vector<float> tone = ToneSamples(700, 0.5, 22050);
        sf_write_float(file, tone.data(), std::ssize(tone));
        // Closing completes the file, so it has to come before the reading.
        sf_close(file);
        writer.Add(name, AssetKind::Audio, Files::Read(path));
    }
    Bundle* bundle = Bundle::FromBytes(writer.Add("noise", AssetKind::Audio, "RIFF, but no more").Bytes());
    EXPECT_EQ(bundle->Load("noise"), nullptr);
    EXPECT_TRUE(log.Contains("The audio file is damaged"));

    AudioSource& source = *Node::Create("Source")->Add<AudioSource>();
    for (const auto& [name, format] : formats) {
        source.SetClip(bundle->Load<AudioClip>(name));
        // The length is known without waiting for the decoder.
        EXPECT_FLOAT_EQ(source.Clip()->Length(), 0.5f);
        // Lets the decoding end first. The data is then dropped, so that Play has to ask for it
        // again.
        ThreadPool::Finish();
        source.Clip()->UnloadAudioData();
        source.Play();
        EXPECT_TRUE(source.IsPlaying());
        EXPECT_EQ(Voice::AudibleCount(), 0) << "Playing does not wait for the decoder.";
        ThreadPool::Finish();
        EXPECT_NEAR(ears.Listen().frequency, 700, 6) << name;
    }
}

TEST_F(RuntimeSoundTest, VcasSnapshotsAndBusesMixEvents) {
    const auto bank = LoadBank();
    const auto hum = StartEvent("event:/hum");
    const float full = ears.Listen().Level();
    EXPECT_EQ(EventSystem::SetVcaVolume("vca:/Music", 0.5f), SoundResult::Ok);
    EXPECT_EQ(EventSystem::SetVcaVolume("vca:/Other", 0), SoundResult::NotFound);
    const auto talk = StartEvent("snapshot:/Talk");
    // The VCA and the snapshot multiply: 0.5 * 0.25 = 0.125.
    EXPECT_NEAR(ears.Listen().Level() / full, 0.125, 0.005);
    talk->Stop(false);
    EXPECT_NEAR(ears.Listen().Level() / full, 0.5, 0.005);

    EventSystem::SetBusPaused("bus:/", true);
    EXPECT_TRUE(ears.Listen().Silent());
    // A paused bus silences its events without stopping them.
    EXPECT_TRUE(hum->IsPlaying());
    EventSystem::SetBusPaused("bus:/", false);

    // True lets the event fade, here over 0.4 seconds, where false would end it at once.
    hum->Stop(true);
    // The next 0.04 seconds then lie around 0.2, the middle of the fade. With the 0.2 after them
    // 0.42 have passed, and the event is over.
    ears.Record(0.18);
    EXPECT_NEAR(ears.Record(0.04).Level() / full, 0.5 * 0.54, 0.02) << "Half of the fade has passed.";
    ears.Record(0.2);
    EXPECT_FALSE(hum->IsPlaying());

    StartEvent("event:/soft");
    EXPECT_NEAR(ears.Listen().Level() / full, 0.5, 0.005) << "An instance that was dropped plays on.";
    // Ends the instances of the bank's events, and handles still held, such as the hum, become
    // invalid.
    EventSystem::UnloadBank(bank);
    EXPECT_TRUE(ears.Listen().Silent());
    EXPECT_FALSE(hum->IsValid());
}

TEST_F(RuntimeSoundTest, ForeignAndDamagedBanksAreRefused) {
    EventSystem::Initialize({});
    const std::vector<uint8_t> clip = ToneFile(500, 0.01);
    // In order: a bare sound file, a bundle with nothing in it, a description that is no object, a
    // clip that is missing, a negative volume, and a snapshot that is no object.
    for (const std::vector<uint8_t>& file :
         {clip, BundleWriter().Bytes(), BankFile("[]"), BankFile(R"({"events": {"e": {"clip": "missing"}}})"),
          BankFile(R"({"events": {"e": {"clip": "a", "volume": -1}}})", {{"a", clip}}),
          BankFile(R"({"snapshots": {"s": 1}})")}) {
        std::shared_ptr<SoundBank> bank;
        EXPECT_EQ(EventSystem::LoadBank(file, bank), SoundResult::BadFormat);
    }
}

TEST_F(RuntimeSoundTest, ADamagedClipSilencesOnlyItsOwnEvents) {
    EventSystem::Initialize({});
    std::vector<uint8_t> cut = ToneFile(500, 0.1);
    cut.resize(44);  // The header, which claims 0.1 seconds.
    std::shared_ptr<SoundBank> bank;
    // The bank itself loads, although one clip cannot be read and another ends after its header.
    ASSERT_EQ(EventSystem::LoadBank(
                  BankFile(R"({"events": {"a": {"clip": "a"}, "b": {"clip": "b", "vca": "V"}, "c": {"clip": "c"}}})",
                           {{"a", ToneFile(500, 0.1)}, {"b", {1, 2, 3}}, {"c", cut}}),
                  bank),
              SoundResult::Ok);
    bank->LoadSampleData();
    StartEvent("a");
    EXPECT_FALSE(ears.Listen().Silent());
    std::shared_ptr<const EventDescription> description;
    EXPECT_EQ(EventSystem::GetEvent("b", description), SoundResult::NotFound);
    // The event with the unreadable clip is left out, but the VCA it names is there.
    EXPECT_EQ(EventSystem::SetVcaVolume("vca:/V", 1), SoundResult::Ok);
}

TEST_F(RuntimeSoundTest, BanksLoadOnThreadsWhileEventsPlayAndTheSystemEnds) {
    const auto bank = LoadBank();
    // Loads small banks over and over until LoadBank no longer returns Ok, which the release below
    // brings about. Both threads use the VCA "Music" meanwhile.
    std::thread worker([] {
        std::shared_ptr<SoundBank> other;
        while (EventSystem::LoadBank(BankFile(R"({"vcas": ["Music"]})"), other) == SoundResult::Ok) {
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    });
    for (int i = 0; i < 50; ++i) {
        StartEvent("event:/hum")->Stop(false);
        EventSystem::SetVcaVolume("vca:/Music", 1);
    }
    // Has to come before the join, since the worker ends only when its loading is refused.
    EventSystem::Release();
    worker.join();
    EXPECT_EQ(EventSystem::SetVcaVolume("vca:/Music", 1), SoundResult::NotFound);
}

}  // namespace
