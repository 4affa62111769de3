/*
 * Keeps the loaded sound banks and the event instances made from them, and hands volumes, pauses
 * and the listener on to those instances. A caller initializes the system, loads a bank, looks up
 * an event by path and creates an instance from it, then calls `Update` regularly to advance fades
 * and discard finished instances. Unloading a bank or releasing the system invalidates the
 * instances concerned, even those that callers still hold. Failures are reported as a
 * `SoundResult`, and output arguments are written only on success.
 */
#include "runtime/sound/EventSystem.h"

#include <algorithm>
#include <atomic>
#include <mutex>

#include "runtime/core/Clock.h"
#include "runtime/core/Errors.h"
#include "runtime/sound/SoundDevice.h"

namespace runtime {
namespace {

// The lock does not cover the instances, volumes, listener or pause flags. They are read and
// written without it, so the functions that use them must not run at the same time on several
// threads.
struct EventSystemState {
    std::mutex banksLock;  // guards `banks` and writes to `valid`
    std::vector<std::shared_ptr<SoundBank>> banks;
    std::atomic<bool> valid = false;

    std::vector<std::shared_ptr<EventInstance>> instances;
    std::map<std::string, float, std::less<>> vcaVolumes;
    ListenerPose listener;
    bool silent = false;
    bool masterPaused = false;
    bool recordPaused = false;
};

EventSystemState& Events() {
    // The state is never deleted, so it can still be used while static objects are destroyed.
    static auto& state = *new EventSystemState;
    return state;
}

// Returns a copy, so callers can loop over it without holding the lock. `Release` depends on this,
// because `UnloadBank` takes the lock and erases from the original list during the loop.
std::vector<std::shared_ptr<SoundBank>> LoadedBanks() {
    const std::lock_guard lock(Events().banksLock);
    return Events().banks;
}

}  // namespace

std::string ToText(SoundResult result) {
    constexpr const char* kNames[] = {"Ok",        "InvalidParameter", "InvalidHandle", "NotInitialized",
                                      "BadFormat", "NotFound"};
    // The value is used as an index, so the names must stay in the order of the enumeration.
    return kNames[static_cast<int>(result)];
}

SoundResult EventSystem::Initialize(const Settings& settings) {
    // This also clears the valid flag, so a rejected setting below leaves the system
    // uninitialized.
    Release();
    EventSystemState& state = Events();
    // Silent output skips the checks and the device setup. `VcaGain` then returns 0 for every
    // instance.
    state.silent = settings.output == kNoSoundOutput;
    if (!state.silent) {
        if (settings.output != kDefaultOutput || settings.sampleRate <= 0 || settings.audibleVoices <= 0) {
            return SoundResult::InvalidParameter;
        }
        SoundDevice::SetRate(settings.sampleRate);
        Voice::SetAudibleLimit(settings.audibleVoices);
    }
    const std::lock_guard lock(state.banksLock);
    state.valid = true;
    return SoundResult::Ok;
}

void EventSystem::Release() {
    EventSystemState& state = Events();
    {
        const std::lock_guard lock(state.banksLock);
        // The flag falls before the banks are listed. A `LoadBank` on another thread has either
        // added its bank by now, so the loop below unloads it, or sees the flag and gives up.
        state.valid = false;
    }
    for (const auto& bank : LoadedBanks()) {
        UnloadBank(bank);
    }
    for (const auto& instance : state.instances) {
        instance->Invalidate();
    }
    state.instances.clear();
    state.vcaVolumes.clear();
    state.listener = {};
    state.masterPaused = state.recordPaused = false;
}

bool EventSystem::IsValid() {
    return Events().valid;
}

void EventSystem::Update() {
    const float seconds = Time::UnscaledDelta();
    std::erase_if(Events().instances, [seconds](const std::shared_ptr<EventInstance>& instance) {
        instance->Update(seconds);
        // An instance that nobody else holds stays until it has finished playing. One that is
        // stopped but still held is kept so that it can start again, unless it has become invalid.
        // An active snapshot counts as playing, so it stays in force after its owner drops it.
        return !instance->IsPlaying() && (instance.use_count() == 1 || !instance->IsValid());
    });
}

SoundResult EventSystem::LoadBank(std::vector<uint8_t> file, std::shared_ptr<SoundBank>& bank) {
    std::shared_ptr<SoundBank> opened;
    try {
        // The file is parsed before the lock is taken, so a large bank does not hold up other
        // threads.
        opened = std::make_shared<SoundBank>(std::move(file));
    } catch (const ParseError&) {
        return SoundResult::BadFormat;
    }
    const std::lock_guard lock(Events().banksLock);
    // Tested under the lock, so that `Release` cannot slip in between this test and the insertion.
    if (!IsValid()) {
        return SoundResult::NotInitialized;
    }
    Events().banks.push_back(opened);
    bank = std::move(opened);
    return SoundResult::Ok;
}

void EventSystem::UnloadBank(const std::shared_ptr<SoundBank>& bank) {
    if (bank == nullptr) {
        return;
    }
    for (const auto& [path, event] : bank->GetEvents()) {
        // Callers may still hold the description, and `CreateInstance` refuses it from now on.
        event->valid = false;
        ReleaseAllInstances(*event);
    }
    const std::lock_guard lock(Events().banksLock);
    std::erase(Events().banks, bank);
}

SoundResult EventSystem::GetEvent(std::string_view path, std::shared_ptr<const EventDescription>& description) {
    const std::lock_guard lock(Events().banksLock);
    // The search runs from the newest bank to the oldest, so if two contain the same path, the one
    // loaded last wins.
    for (auto bank = Events().banks.rbegin(); bank != Events().banks.rend(); ++bank) {
        if (const auto found = (*bank)->GetEvents().find(path); found != (*bank)->GetEvents().end()) {
            description = found->second;
            return SoundResult::Ok;
        }
    }
    return IsValid() ? SoundResult::NotFound : SoundResult::NotInitialized;
}

SoundResult EventSystem::CreateInstance(std::shared_ptr<const EventDescription> description,
                                        std::shared_ptr<EventInstance>& instance) {
    if (!IsValid()) {
        return SoundResult::NotInitialized;
    }
    if (description == nullptr || !description->valid) {
        return SoundResult::InvalidHandle;
    }
    // The list shares ownership with the caller, which is what lets a dropped instance play on.
    instance = Events().instances.emplace_back(std::make_shared<EventInstance>(std::move(description)));
    return SoundResult::Ok;
}

void EventSystem::ReleaseAllInstances(const EventDescription& description) {
    for (const auto& instance : Events().instances) {
        if (instance->description_.get() == &description) {
            instance->Invalidate();
        }
    }
    // Without a sound it is a snapshot, and `Invalidate` has only cleared its flag. The other
    // instances still carry its gains until they are recomputed.
    if (description.sound == nullptr) {
        ApplyVcaGains();
    }
}

SoundResult EventSystem::SetVcaVolume(std::string_view path, float volume) {
    constexpr std::string_view kPrefix = "vca:/";
    if (!path.starts_with(kPrefix)) {
        return SoundResult::InvalidParameter;
    }
    // For "vca:/Music" the name is "Music".
    const std::string_view name = path.substr(kPrefix.size());
    if (std::ranges::none_of(LoadedBanks(), [name](const auto& bank) { return bank->HasVca(name); })) {
        return SoundResult::NotFound;
    }
    // The volume is stored by name, so it also applies to instances created later and outlasts the
    // bank, until `Release`.
    Events().vcaVolumes[std::string(name)] = volume;
    ApplyVcaGains();
    return SoundResult::Ok;
}

// Multiplies the volume set for the VCA, or 1 if none was set, by the gain that each active
// snapshot has for it. A volume of 0.5 with one snapshot at 0.5 and another that does not mention
// the VCA gives 0.25.
float EventSystem::VcaGain(const std::string& name) {
    const EventSystemState& state = Events();
    if (state.silent) {
        return 0;
    }
    const auto volume = state.vcaVolumes.find(name);
    float gain = volume != state.vcaVolumes.end() ? volume->second : 1;
    for (const auto& instance : state.instances) {
        if (instance->snapshotActive_) {
            const auto& gains = instance->description_->snapshotGains;
            const auto found = gains.find(name);
            gain *= found != gains.end() ? found->second : 1;
        }
    }
    return gain;
}

// A snapshot may affect several VCAs, so the gain of every instance is recomputed. This must run
// after any change to the volumes or to the active snapshots, because instances keep a copy of
// their gain.
void EventSystem::ApplyVcaGains() {
    for (const auto& instance : Events().instances) {
        instance->vcaGain_ = VcaGain(instance->description_->vca);
        instance->ApplyGain();
    }
}

SoundResult EventSystem::SetBusPaused(std::string_view path, bool paused) {
    if (!IsValid()) {
        return SoundResult::NotInitialized;
    }
    if (path != kMasterBus && path != kRecordBus) {
        return SoundResult::NotFound;
    }
    (path == kMasterBus ? Events().masterPaused : Events().recordPaused) = paused;
    // Instances that start later ask for the bus state themselves in `EventInstance::Start`.
    for (const auto& instance : Events().instances) {
        instance->ApplyPause();
    }
    return SoundResult::Ok;
}

// The master bus pauses every path, while the record bus pauses only events that are assigned to
// it.
bool EventSystem::IsBusPaused(std::string_view path) {
    return Events().masterPaused || (Events().recordPaused && path == kRecordBus);
}

const ListenerPose& EventSystem::Listener() {
    return Events().listener;
}

// Instances pick the new pose up when they next compute their position, in `Start` or `Update`.
void EventSystem::SetListener(const ListenerPose& listener) {
    Events().listener = listener;
}

}  // namespace runtime
