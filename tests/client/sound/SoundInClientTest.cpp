/*
 * Runs the client with its sound output recorded and checks what a player would hear: music,
 * clicks, hits and voice messages. Recording drives the client, because the loopback calls back to
 * advance time and run a frame, so listening also lets scripts, fades and end callbacks go on. The
 * tests start at the login screen with its music playing, and those that judge a sound of their
 * own stop the music first. Voice data comes either from a local server or straight through the
 * message pool.
 */
#include <gmock/gmock.h>

#include "app/net/CSMessagePool.h"
#include "app/net/Messages.h"
#include "app/startup/FirstMeet.h"
#include "app/voice/VoiceManager.h"
#include "app/voice/VoiceSingleton.h"
#include "app/voice/VoiceUtil.h"
#include "objects/sound/SoundSingleton.h"
#include "runtime/sound/AudioClip.h"
#include "tests/support/ClientFixture.h"
#include "tests/support/GameServerFixture.h"
#include "tests/support/Loopback.h"
#include "tests/support/SoundWriter.h"

namespace {

class SoundInClientTest : public ClientFixture {
protected:
    SoundInClientTest() {
        Bake(
            "sound{name = 'hum', music = true, loop = true, seconds = 0.1, "
            "wave = function(t) return 0.3 * math.sin(2 * math.pi * 300 * t) end}");
        PlayToLoginScreen();
        // The login music must be audible before a test starts, or StopMusic could find silence
        // that comes before the music.
        RunUntil([] { return runtime::Voice::AudibleCount() == 1; });
        RunLua("Sounds, Voices = luaBridge.manager.SoundBridgeManager, luaBridge.manager.VoiceBridgeManager");
    }
    // Records 1.6 seconds before it listens, so that music which fades out has time to end.
    // Afterwards whatever is heard belongs to the test.
    void StopMusic() {
        RunLua("LuaSoundBridgeMgr.SetMusic(nil) LuaSoundBridgeMgr.SetAmbience(nil)");
        ears.Record(1.6);
        EXPECT_TRUE(ears.Listen().Silent());
    }

    // Each call moves the game's time on by 0.02 seconds and runs one frame, so recording 0.2
    // seconds takes about ten frames. Without it the client would stand still while the test
    // listens.
    Loopback ears{[this] {
        runtime::Time::Advance(0.02);
        runtime::FrameLoop::SetTargetRate(0);
        client->Frame();
    }};
};

TEST_F(SoundInClientTest, TheSampleHasMusicAVolumeSliderAndAClick) {
    const float music = ears.Listen(2).Level();
    EXPECT_GT(music, 0.005);
    EXPECT_LT(music, 0.1);
    StopMusic();

    RunLua("LuaSoundBridgeMgr.SetMusic('hum')");
    const float before = ears.Listen().Level();
    ClickPart("LoginView.view", "volume");
    // The click moves the slider from 0.7 to 0.5, so the level should fall to 0.5 / 0.7, about
    // 0.71 of what it was. Comparing the ratio makes the test independent of how loud the tone is.
    EXPECT_NEAR(ears.Listen().Level() / before, 0.5 / 0.7, 0.02);
    StopMusic();

    Frames(3, 20);  // Neither the configuration nor the preloaded click leaves the cache.
    const runtime::Vec2 button = ScreenPoint(PartNode("LoginView.view", "enter"));
    Client::Click(static_cast<int32_t>(button.x), static_cast<int32_t>(button.y));
    EXPECT_FALSE(ears.Record(0.2).Silent());
    // Lets the click end, so that the handles checked next have been released.
    ears.Record(0.2);
    for (int32_t handle = 1; handle <= 3; ++handle) {
        EXPECT_EQ(LightQz::SoundSingleton::Inst->_TryGetSound(handle, false), nullptr);
    }

    // A restart shows that the volume was saved and not just held in memory.
    Quit();
    PlayToLoginScreen();
    EXPECT_NEAR(Eval<float>("luaBridge.manager.SoundBridgeManager.SoundGetGroupVolume(3)"), 0.5f, 0.02f);
}

TEST_F(SoundInClientTest, AHitInTheWorldIsHeardFromTheSideOfItsTarget) {
    RunLua("Opening.seen = true LoginManager.Login()");
    RunUntilLua("HudView.view and not LoadingView.view");
    StopMusic();
    for (const int side : {-1, 1}) {
        RunLua(
            "local at = World.hero:Position() ready = false target = require('Sample.Actor').New{display = 20, "
            "z = at.z, x = at.x + " +
            std::to_string(6 * side) + ", onReady = function() ready = true end}");
        RunUntilLua("ready");
        RunLua("require('Sample.Combine').Play('thunder', {caster = World.hero, target = target})");
        // The music is off, so the one audible voice is that of the hit.
        RunUntil([] { return runtime::Voice::AudibleCount() == 1; });
        const Heard heard = ears.Record(0.2);
        EXPECT_GT(heard.Level(), 0.01);
        // Multiplying by the side lets one check serve both: for -1 the left channel must be the
        // louder one, for 1 the right.
        EXPECT_GT(side * (heard.right - heard.left), heard.Level() / 2) << side;
        // The hit must have died away before the next round, or the wait for one audible voice
        // would end at once on the old sound.
        ears.Record(1.5);
    }
}

TEST_F(SoundInClientTest, AButtonWorksAlthoughTheScriptForItsSoundFails) {
    RunLua("function LuaSoundBridgeMgr.OnButtonClickSound() error('no sound') end");
    ClickPart("LoginView.view", "enter");
    RunUntilLua("LoginManager.started");
    EXPECT_THAT(Errors(), testing::ElementsAre(testing::HasSubstr("no sound")));
}

TEST_F(SoundInClientTest, ScriptsGetEndCallbacksAndErrorsForBadArguments) {
    RunLua(R"(
        local onEnd = LuaCallBackMgr.Register(function(handle) endedHandle = handle end)
        function Play(parameters) return Sounds.SoundPlay2D('Click', 2, 1, 0, false, true, onEnd, parameters) end
        handle = Play{'pitch$0.5'})");
    ears.Record(0.4);
    // The callback must get the same handle that the call returned, as scripts have nothing else
    // to tell their sounds apart.
    EXPECT_TRUE(Eval<bool>("endedHandle == handle"));
    EXPECT_NE(LightQz::SoundSingleton::Inst->_TryGetSound(Eval<int>("handle"), false), nullptr);
    // A decimal comma, a missing value and a repeated name must each raise a Lua error instead of
    // being ignored.
    for (const std::string parameters : {"{'pitch$0,5'}", "{'pitch'}", "{'a$1', 'a$2'}"}) {
        EXPECT_FALSE(Eval<bool>("pcall(Play, " + parameters + ")")) << parameters;
    }
    EXPECT_TRUE(Eval<bool>("luaBridge.EngineBridge.EngineBridgeManager.CheckSound('LAKE')"));
    EXPECT_FALSE(Eval<bool>("luaBridge.EngineBridge.EngineBridgeManager.CheckSound('nothing')"));

    // Every function gets every mixture of two odd values. It may fail, but the client must go on.
    RunLua(R"(
        local values = {0, 1, 3, -1, 2^31 - 1, 0 / 0, math.huge, '', 'click', true, {}, {'click'}}
        for _, module in ipairs{Sounds, Voices} do
            for _, call in pairs(module) do
                for _, a in ipairs(values) do
                    for _, b in ipairs(values) do
                        for _, arguments in ipairs{{}, {a}, {a, b}, {a, b, true}, {a, a, b}, {'click', a, b, b, true, true, 0}} do
                            pcall(call, unpack(arguments))
                        end
                    end
                end
            end
        end)");
    // Twelve values make 144 pairs with six argument lists each, so 864 calls per function. The
    // frames run here bring out trouble that a call has left for later.
    ears.Record(0.4);
}

TEST_F(SoundInClientTest, AVoiceMessageGoesToTheServerAndComesBackAsTheSameTone) {
    using namespace ZUroz;
    StopMusic();
    wire::Server server;
    server.Listen();
    RunLua(R"(
        events = {}
        function LoginManager.SendLogin() connected = true end
        function LuaEventMgr.InstRaiseEventInt(name, id) events[#events + 1] = name .. ' ' .. id end)");
    ByteSocketManager::Inst()->F_Connect("127.0.0.1", server.port, true, false, true);
    server.Accept();
    server.Send(wire::SchemaFrame("v1", wire::Gzip(wire::kSchema)));
    RunUntilLua("connected");

    VoiceManager& voices = *VoiceSingleton::Inst()->manager;
    EXPECT_EQ(voices.SendVoice(), VoiceManager::kNoRecording);
    VoiceData recording;
    recording.clip =
        runtime::Make<runtime::AudioClip>(runtime::Sound::FromSamples(ToneSamples(400, 1, 16000), 1, 16000));
    // One second at 16000 samples per second gives a length of 16000, which must match the clip.
    recording.recordLen = 16000;
    recording.compressData = VoiceUtil::SpeexCompress(*recording.clip, 16000);
    voices.SetSourceData(recording);
    RunLua("Voices.SendVoice()");
    RunFrames(3);

    // The frame starts with its length, a flag and the id; then come the channel, the time and the byte count.
    constexpr std::size_t kHeader = 2 + 3 + 1 + 1 + 2;
    const wire::Bytes upload = server.Receive(kHeader + recording.compressData.size());
    const wire::Bytes voice(upload.begin() + kHeader, upload.end());
    EXPECT_EQ(voice, recording.compressData);

    // The id is above 2147483647, the largest signed 32-bit number, so it arrives intact only if
    // it is treated as unsigned all the way.
    RunLua("id = Voices.ReceiveVoice(1, 4000000000, 0, 3, 1, 0, 7, 0, 2, 'Lin', 0, 0, 0, 0, 0, 0, 0)");
    // The sound itself isn't there yet, so the call answers 3 and playback starts when the
    // server's reply arrives. The same call answers 0 once the data is stored.
    EXPECT_EQ(Eval<int>("Voices.PlayVoiceById(id)"), 3);
    // The reply must name the voice by the same 3, id and 1 that ReceiveVoice was given, or it
    // would not find its record.
    RuvoStreamQuick body(false, true);
    body.WriteInt(3);
    body.WriteRuvoLong({4000000000u, 1});
    body.WriteInt(static_cast<int32_t>(voice.size()));
    body.WriteBytes(voice);
    server.Send(wire::Frame(63420, body.ToByteArray()));
    RunUntilLua("Voices.IsAnyVoicePlaying()");
    ears.Record(0.2);
    // The voice went through a lossy codec, so the pitch is compared and not the samples.
    EXPECT_NEAR(ears.Listen(0.4).frequency, 400, 10);

    // About 0.6 of the tone's 1 second has been heard. Starting it again and recording 0.5 more
    // passes the moment where the first playback would have ended, and another 0.7 passes the end
    // of the second.
    EXPECT_EQ(Eval<int>("Voices.PlayVoiceById(id)"), 0);
    ears.Record(0.5);
    EXPECT_TRUE(Eval<bool>("Voices.IsVoicePlaying(id)")) << "The end of the first playback does not end the second.";
    ears.Record(0.7);
    using Strings = std::vector<std::string>;
    EXPECT_EQ(Eval<Strings>("events"),
              (Strings{"PlayVoiceSuccess 1", "StopPlayVoice 1", "PlayVoiceSuccess 1", "StopPlayVoice 1"}));
    EXPECT_THAT(Eval<std::vector<uint32_t>>("Voices.GetVoiceDataIdByMapId(id)"),
                testing::ElementsAre(1, 4000000000u, 3));
    EXPECT_EQ(Eval<int>("Voices.ReceiveTranslate(1, 4000000000, 'hi')"), 1);
    EXPECT_EQ(Eval<std::string>("Voices.GetVoiceTranslate(Voices.GetAllVoiceDataByPrivateChatTarget(0, 7)[1])"), "hi");
    RunLua("Voices.ClearAllData()");
    // With the data cleared the id is unknown, which answers 4, unlike the 3 for a voice whose
    // sound is still to come.
    EXPECT_EQ(Eval<int>("Voices.PlayVoiceById(id)"), 4);
}

TEST_F(SoundInClientTest, AVoiceThatIsStoppedOrReplacedBeforeItStartsStaysSilent) {
    using namespace ZUroz;
    StopMusic();
    // Two records share voice 5, and the first is removed, so the data for 5 has to reach record
    // 2. The event handler asks for another voice from within the stop event, which tests a call
    // that comes back while the manager is switching.
    RunLua(R"(
        events = {}
        function LuaEventMgr.InstRaiseEventInt(name, id)
            events[#events + 1] = name .. ' ' .. id
            if name == 'StopPlayVoice' and id == 2 then
                nested = Voices.PlayVoiceById(id)
            end
        end
        local function Receive(voiceId) return Voices.ReceiveVoice(0, voiceId, 0, 3, 1, 0, 7, 0, 2, 'Lin', 0, 0, 0, 0, 0, 0, 0) end
        local first, second, third = Receive(5), Receive(5), Receive(6)
        Voices.RemoveVoice(first))");
    SM_ChatVoicePlay message;
    std::vector<float> tone = ToneSamples(400, 1, 16000);
    message.voiceMsg = VoiceUtil::SpeexCompress(tone);
    // Both voices arrive with no frame between them, so voice 6 replaces voice 5 before either can
    // be heard.
    for (const uint32_t voiceId : {5, 6}) {
        message.voiceId = {voiceId, 0};
        CSMessagePool::Inst().F_SendHandler(message.getId(), message);
    }
    RunLua("Voices.StopVoice()");
    ears.Record(0.4);
    EXPECT_TRUE(ears.Listen().Silent());
    EXPECT_THAT(Eval<std::vector<std::string>>("events"),
                testing::ElementsAre("PlayVoiceSuccess 2", "StopPlayVoice 2", "PlayVoiceSuccess 3", "StopPlayVoice 3"));
    EXPECT_EQ(Eval<int>("nested"), VoiceManager::kBusy) << "Voice 3 replaces it before it is heard.";
}

TEST_F(SoundInClientTest, ASoundThatOutlivesTheScriptsDoesNotCallTheNextOnes) {
    // The scripts are reloaded right after the click starts, so its end comes when callback 7
    // belongs to scripts that are gone.
    RunLua(
        "Sounds.SoundPlay2D('click', 2, 1, 0, false, true, 7, nil) "
        "luaBridge.EngineBridge.CommonBridge.ReloadProcess(false)");
    RunUntil([] { return ZUroz::FirstMeet::IsDestory; });
    // Defined after the old scripts are gone, so a late call from the old sound would set called
    // and be noticed.
    RunLua("function LuaCallBackMgr.CallOnEngineSoundPlayEndDic() called = true end");
    ears.Record(1);
    EXPECT_TRUE(Eval<bool>("called == nil"));
}

}  // namespace
