/*
 * Connects the sound service to the middleware: it starts and stops the event system, reads the
 * bank lists, and records and plays voice messages. The system is started and released by static
 * functions, separately from the life of a collection, and must be running before a voice message
 * can be played. Update runs once a frame to advance the system and to notice when a voice message
 * has ended. A recording lives from RecordVoice to StopRecordVoice, and at most one voice channel
 * is held at a time.
 */
#include "objects/sound/backends/BankCollection.h"

#include <algorithm>
#include <array>
#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "objects/sound/backends/BankData.h"
#include "objects/sound/backends/MiddlewareAudioListener.h"
#include "objects/sound/backends/MiddlewareEvent.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/plugin/Plugin.h"
#include "runtime/scene/Node.h"
#include "runtime/sound/EventSystem.h"
#include "runtime/sound/SoundDevice.h"

namespace LightQz {

using runtime::EventSystem;
using runtime::SoundResult;
using runtime::ToText;

namespace {

constexpr int64_t kSpeechFrameSize = 320;
constexpr int64_t kLevelWindow = 128;
constexpr float kMaxVoiceLevel = 99;

/// Logs a failed step. Returns whether it succeeded.
bool _CheckInitResult(SoundResult result, const std::string& step) {
    if (result != SoundResult::Ok) {
        LDebug::Error("加载失败 错误内容:" + ToText(result) + " " + step);
    }
    return result == SoundResult::Ok;
}

int32_t ReadOutputProperty(const std::string& name) {
    const runtime::Value arguments[] = {"android.media.property." + name};
    const auto text = runtime::Plugin::Call("android.media.AudioManager", "getProperty", arguments).As<std::string>();
    const std::optional<int32_t> value = runtime::ParseInt(text);
    // Throwing here sends OutputSampleRate to its fallback instead of passing on an unusable rate.
    if (!value) {
        throw runtime::ParseError(name + " is not a number: " + text);
    }
    return *value;
}

/// The phone's own sample rate, at which its output needs no resampling, or else the configured one.
int32_t OutputSampleRate() {
    try {
        const int32_t rate = ReadOutputProperty("OUTPUT_SAMPLE_RATE");
        // The buffer size is only logged, but it is read inside the same try block, so failing to
        // read it also selects the configured rate.
        const int32_t frames = ReadOutputProperty("OUTPUT_FRAMES_PER_BUFFER");
        LDebug::Log("通过Android获取缓冲区大小：" + ToText(frames) + "，采样率：" + ToText(rate));
        return rate;
    } catch (const runtime::Error& error) {
        LDebug::Error(std::string("获取源生安卓声音配置时出现错误:") + error.what());
        return GlobalConfig::s_MiddlewareSampleRate;
    }
}

}  // namespace

void BankCollection::InitializeMiddleware() {
    EventSystem::Settings settings{
        .output = GlobalConfig::s_MiddlewareOutputMode,
        .sampleRate = OutputSampleRate(),
        .audibleVoices = std::min(GlobalConfig::s_MiddlewareRealChannel, runtime::SoundDevice::kMaxVoices),
    };
    const SoundResult result = EventSystem::Initialize(settings);
    if (!_CheckInitResult(result, "Initialize; the output falls back to silent mode")) {
        // Only the output changes for the second attempt. The first result is kept, so the
        // exception names the original cause and not the outcome of the silent start.
        settings.output = EventSystem::kNoSoundOutput;
        EventSystem::Initialize(settings);
        throw runtime::ApplicationError("Output forced to NO SOUND mode: " + ToText(result));
    }
}

void BankCollection::UninitializeMiddleware() {
    // UnInitSingleton calls this whichever back end is in use, so a system that was never started,
    // or is already released, must be left alone.
    if (EventSystem::IsValid()) {
        EventSystem::Release();
        LDebug::Log("释放Middleware系统成功", {}, {}, 1);
    }
}

bool BankCollection::initializated() {
    return EventSystem::IsValid();
}

void BankCollection::Load(RuvoStream& stream) {
    // The reads must follow the order of the stream: master bank, strings bank, then the lists.
    // Swapping any two would misread everything after them.
    m_master = std::make_shared<BankData>();
    m_master->Read(stream, true);
    m_master_string = std::make_shared<BankData>();
    m_master_string->Read(stream, true);
    ReadLists<BankData, MiddlewareEvent>(stream);
}

void BankCollection::Initialization(runtime::Node* goCam) {
    if (goCam != nullptr) {
        SetupListener(*goCam);
    }
}

void BankCollection::SetupListener(runtime::Node& camera) const {
    // GetOrAdd keeps repeated calls for one camera from stacking up listeners.
    camera.GetOrAdd<MiddlewareAudioListener>();
}

void BankCollection::Update() {
    // A message that has run to its end is treated like one stopped by hand, so its callback is
    // run. StopPlayVoice clears the channel, which keeps this from repeating in the next frame.
    if (_chVoice != nullptr && !_chVoice->IsPlaying()) {
        StopPlayVoice();
    }
    EventSystem::Update();
}

void BankCollection::Destroy() {
    SoundCollection::Destroy();
    // Both members are emptied before either bank is destroyed, so a second Destroy finds null and
    // skips them.
    for (const auto& bank : {std::exchange(m_master, nullptr), std::exchange(m_master_string, nullptr)}) {
        if (bank != nullptr) {
            bank->Destroy();
        }
    }
    StopVoiceChannel();
}

void BankCollection::RecordVoice(int32_t iRecordSec, int32_t channels, int32_t frequency) {
    try {
        // A running recording is replaced. If the arguments are rejected the optional is left
        // empty, so a later StopRecordVoice reports that there is none.
        _soundRecord.emplace(iRecordSec, channels, frequency);
    } catch (const runtime::ArgumentError&) {
        _CheckInitResult(SoundResult::InvalidParameter, "RecordVoice");
    }
}

std::optional<std::vector<float>> BankCollection::StopRecordVoice() {
    if (!_soundRecord) {
        _CheckInitResult(SoundResult::InvalidHandle, "StopRecordVoice");
        return std::nullopt;
    }
    const int64_t position = _soundRecord->Position() * _soundRecord->Channels();
    // Position times channels gives the number of single values, rounded up here to a multiple of
    // 320. For example, 500 positions in 2 channels are 1000 values, and (1000 + 319) / 320 = 4
    // frames, so 1280 values are returned. An exact multiple is not extended.
    std::vector<float> samples((position + kSpeechFrameSize - 1) / kSpeechFrameSize * kSpeechFrameSize);
    LDebug::Log("++++++++++++++++++++position:" + ToText(position) +
                " comp len:" + ToText(int64_t{std::ssize(samples)}));
    _soundRecord->Read(0, samples);
    _soundRecord.reset();
    return samples;
}

float BankCollection::GetVoiceVolume() const {
    if (!_soundRecord) {
        return 0;
    }
    std::array<float, kLevelWindow> samples;
    // Reads the 128 values just before the current position: at 1000 values, those from 872 to
    // 999. With several channels the window is shared between them.
    _soundRecord->Read(_soundRecord->Position() * _soundRecord->Channels() - kLevelWindow, samples);
    // Only the positive side of the wave counts, and the lower bound of 0 covers a window without
    // positive values. A peak of 0.5 gives 49.5.
    return kMaxVoiceLevel * std::max(std::ranges::max(samples), 0.0f);
}

bool BankCollection::PlayVoice(std::span<const float> arrVoice, int32_t channel, int32_t frequency, float playVolume,
                               LightQz::StopPlayVoice onStop) {
    onStopPlayVoice = std::move(onStop);
    // Stops the old channel without notifying. The new callback is already stored, so
    // StopPlayVoice would report the end of a message that has not begun.
    StopVoiceChannel();
    const auto description = std::make_shared<runtime::EventDescription>();
    try {
        description->sound = runtime::Sound::FromSamples(arrVoice, channel, frequency);
    } catch (const runtime::ArgumentError&) {
        // The check gets a fixed error, so it logs and returns false.
        return _CheckInitResult(SoundResult::InvalidParameter, "PlayVoice");
    }
    description->bus = EventSystem::kRecordBus;
    description->volume = playVolume;
    if (!_CheckInitResult(EventSystem::CreateInstance(description, _chVoice), "PlayVoice")) {
        return false;
    }
    _chVoice->Start();
    return true;
}

void BankCollection::StopPlayVoice() {
    // The channel goes first, so that a callback which starts another message does not have its
    // new channel stopped here. The notification is sent even if no channel was held.
    StopVoiceChannel();
    NotifyVoiceStopped();
}

void BankCollection::StopVoiceChannel() {
    // The member is cleared before the stop, and without a channel nothing happens.
    if (const auto channel = std::exchange(_chVoice, nullptr)) {
        channel->Stop(false);
    }
}

}  // namespace LightQz
