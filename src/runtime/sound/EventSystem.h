#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/sound/EventInstance.h"
#include "runtime/sound/Spatial.h"

namespace runtime {

enum class SoundResult { Ok, InvalidParameter, InvalidHandle, NotInitialized, BadFormat, NotFound };
/// The name of the result, for the log.
std::string ToText(SoundResult result);

/// The audio middleware: it plays the events of loaded banks (SoundBank.h) through voices, and mixes them by VCAs,
/// snapshots and buses. Main thread only, except where noted.
class EventSystem {
public:
    static constexpr std::string_view kMasterBus = "bus:/", kRecordBus = "bus:/Record";
    static constexpr int32_t kDefaultOutput = 0, kNoSoundOutput = 2;

    struct Settings {
        int32_t output = kDefaultOutput;
        int32_t sampleRate = 48000;
        int32_t audibleVoices = 64;
    };

    /// Fails for an unknown output and, unless the output is silent, for a sample rate or voice count that is not
    /// positive. A missing sound device is no failure.
    static SoundResult Initialize(const Settings& settings);
    /// Stops all instances and unloads all banks.
    static void Release();
    /// Any thread.
    static bool IsValid();
    /// Once a frame: runs fade-outs, positions 3D instances and frees the instances that are stopped and dropped.
    static void Update();

    /// Blocks while it reads the directory, but decodes no clip. Any thread.
    static SoundResult LoadBank(std::vector<uint8_t> file, std::shared_ptr<SoundBank>& bank);
    /// Stops the instances of the bank's events. Null is ignored.
    static void UnloadBank(const std::shared_ptr<SoundBank>& bank);

    /// Finds an event or a snapshot by its full path. The bank that was loaded last takes precedence.
    static SoundResult GetEvent(std::string_view path, std::shared_ptr<const EventDescription>& description);
    /// The description may also be the caller's own, to play a sound that is in no bank.
    static SoundResult CreateInstance(std::shared_ptr<const EventDescription> description,
                                      std::shared_ptr<EventInstance>& instance);
    /// Stops and invalidates every instance of the event.
    static void ReleaseAllInstances(const EventDescription& description);

    /// `path` starts with "vca:/". The volume outlasts the banks that define the VCA.
    static SoundResult SetVcaVolume(std::string_view path, float volume);
    /// The master bus contains all others.
    static SoundResult SetBusPaused(std::string_view path, bool paused);
    static const ListenerPose& Listener();
    static void SetListener(const ListenerPose& listener);

private:
    friend class EventInstance;

    static float VcaGain(const std::string& name);
    static void ApplyVcaGains();
    static bool IsBusPaused(std::string_view path);
};

}  // namespace runtime
