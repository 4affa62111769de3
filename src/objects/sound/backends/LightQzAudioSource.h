#pragma once

#include <optional>

#include "objects/sound/LightQzAudioSourceBase.h"
#include "runtime/sound/AudioSource.h"

namespace LightQz {

/// The player of the native back end. It adds an audio source of its own to its node and forwards to it. While it is
/// disabled, it holds no clip. While only its node is inactive, as that of an attachment is until it is
/// placed, the sound continues silently.
class LightQzAudioSource : public LightQzAudioSourceBase {
public:
    void SetSoundEvent(SoundEvent* event, const SoundOption& option, float volume, float volumeOrigin) override;

    float volume() const override { return _audio->volume; }
    void Setvolume(float value) override { _audio->volume = value; }
    bool mute() const override { return _audio->mute; }
    void Setmute(bool value) override { _audio->mute = value; }
    float time() const override { return _audio->Time(); }
    void Settime(float seconds) override { _audio->SetTime(seconds); }
    bool IsPlaying() const override;
    void SetPitch(float pitch) override { _audio->pitch = pitch; }
    void SetPriority(int32_t priority) override { _audio->priority = priority; }

    void Play() override { _audio->Play(); }
    void Stop() override;
    void Pause() override { _audio->Pause(); }
    void UnPause() override { _audio->UnPause(); }

    static void Describe(runtime::TypeInfo<LightQzAudioSource>& type);

protected:
    void Wake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    /// The position that a sound on an inactive node has reached, unless it has ended.
    std::optional<float> SilentTime() const;

    runtime::Ref<runtime::AudioSource> _audio;
    std::optional<double> m_silentStart;  // The real time at which such a sound was at its beginning.
};

}  // namespace LightQz
