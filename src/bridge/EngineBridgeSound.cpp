/*
 * Forwards the sound, voice and video calls of the engine facade to two services, SoundSingleton
 * and VideoSingleton. No playback state is kept here: sounds and videos are addressed by the
 * handles that the services return, and a caller passes these back to stop or change them. Each
 * call looks up the service's static Inst anew, so the calls depend on the services having been
 * created.
 */
#include "bridge/EngineBridge.h"
#include "objects/sound/SoundSingleton.h"
#include "objects/sound/video/VideoSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Required.h"

namespace LightQz {
namespace {

// The instance is fetched on every call instead of being stored, because Inst changes when the
// service set creates or destroys the service.
SoundSingleton& Sounds() {
    return runtime::Required(SoundSingleton::Inst);
}

VideoSingleton& Videos() {
    return runtime::Required(VideoSingleton::Inst);
}

}  // namespace

int32_t EngineBridge::SoundPlay2DNew(SoundParam& param) {
    return Sounds().Play2DSound(param);
}

void EngineBridge::SoundStop(int32_t handle, float fadeOut, bool endDestroy) {
    Sounds().Stop(handle, fadeOut, endDestroy);
}

void EngineBridge::SoundSetGroupMute(eSoundGroup group, bool mute) {
    Sounds().SetGroupMute(group, mute);
}

void EngineBridge::SoundSetGroupVolume(eSoundGroup group, float volume) {
    Sounds().SetGroupVolume(group, volume);
}

float EngineBridge::SoundGetGroupVolume(eSoundGroup group) const {
    return Sounds().GetGroupVolume(group);
}

// The group arrives as a plain number here, unlike in the other group methods, and is passed on as
// the eSoundGroup of the same value.
void EngineBridge::SetSoundGroupVCAPath(int32_t group, const std::string& path) {
    Sounds().SetSoundGroupVCAPath(static_cast<eSoundGroup>(group), path);
}

void EngineBridge::ActiveSnapshot(const std::string& name) {
    Sounds().ActiveSnapshot(name);
}

void EngineBridge::DeactiveSnapshot(const std::string& name) {
    Sounds().DeactiveSnapshot(name);
}

void EngineBridge::PreloadSounds(std::span<const std::string> names) {
    // The names are handled one at a time and in order; an empty span does nothing.
    for (const std::string& name : names) {
        Sounds().PreloadSound(name);
    }
}

void EngineBridge::UnloadSounds(std::span<const std::string> names) {
    for (const std::string& name : names) {
        Sounds().UnloadSound(name);
    }
}

bool EngineBridge::CheckSound(const std::string& name) const {
    const int32_t id = Sounds().GetBankResIdByName(name);
    // An id below 1 means that the name has no bank resource, so the resource service is asked
    // only from 1 upwards. An id of 0 gives false without a lookup.
    return id >= 1 && ResourceSingleton::Inst->HasResource(id);
}

// Voice messages.

void EngineBridge::RecordVoice(int32_t seconds, int32_t channels, int32_t rate) {
    Sounds().RecordVoice(seconds, channels, rate);
}

float EngineBridge::GetVoiceVolume() const {
    return Sounds().GetVoiceVolume();
}

std::optional<std::vector<float>> EngineBridge::StopRecordVoice() {
    return Sounds().StopRecordVoice();
}

bool EngineBridge::PlayVoice(std::span<const float> samples, int32_t channels, int32_t rate, float volume,
                             runtime::Delegate<void()> onStop) {
    return Sounds().PlayVoice(samples, channels, rate, volume, std::move(onStop));
}

void EngineBridge::StopVoice() {
    Sounds().StopPlayVoice();
}

// Video.

uint32_t EngineBridge::VideoPlay(int32_t resId, VideoPlayEndCall onEnd, bool loop) {
    return Videos().VideoCreate(resId, std::move(onEnd), true, loop);
}

void EngineBridge::VidePause(uint32_t handle) {
    Videos().VideoPause(handle);
}

void EngineBridge::VideResume(uint32_t handle) {
    Videos().VideoResume(handle);
}

void EngineBridge::VideStop(uint32_t handle) {
    Videos().VideoStop(handle);
}

bool EngineBridge::VideoGetMute(uint32_t handle) const {
    return Videos().VideoGetMute(handle);
}

void EngineBridge::VideoSetMute(bool mute, uint32_t handle) {
    // The service takes the handle first, the facade takes it last: VideoSetMute(true, 7) becomes
    // VideoSetMute(7, true). Both types convert to each other silently, so a mix-up would still
    // compile. VideoSetVolume swaps its arguments in the same way.
    Videos().VideoSetMute(handle, mute);
}

float EngineBridge::VideoGetVolume(uint32_t handle) const {
    return Videos().VideoGetVolume(handle);
}

void EngineBridge::VideoSetVolume(float volume, uint32_t handle) {
    Videos().VideoSetVolume(handle, volume);
}

}  // namespace LightQz
