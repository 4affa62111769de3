#pragma once

#include "runtime/animation/Animated.h"
#include "runtime/animation/Curve.h"
#include "runtime/sound/AudioClip.h"
#include "runtime/sound/Spatial.h"
#include "runtime/sound/Voice.h"

namespace runtime {

/// Marks the node from which audio sources are heard. Of several, the one that was enabled last counts.
class AudioListener final : public Switchable {
public:
    /// Without a listener, sounds are heard from the origin.
    static ListenerPose CurrentPose();
    static void Describe(TypeInfo<AudioListener>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

enum class AudioRollOff { Logarithmic = 0, Linear = 1, Custom = 2 };
void Describe(TypeInfo<AudioRollOff>& type);

/// Plays a clip at the position of its node. Disabling the source or deactivating the node stops it. Changes of the
/// fields are applied by `Play` and once in every frame.
class AudioSource final : public Animated {
public:
    float volume = 1;
    bool mute = false;
    float pitch = 1;
    bool loop = false;
    bool playOnAwake = true;  // whether it plays whenever it is enabled
    int32_t priority = 128;   // see `Voice::SetPriority`
    float spatialBlend = 0;   // 0 ignores the position, and 1 is fully positional
    float stereoPan = 0;      // from -1, left, to 1, right; it applies to the part that is not positional
    float spread = 0;         // in degrees; at 180 the sound comes from both sides, and at 360 from the opposite one
    AudioRollOff rollOff = AudioRollOff::Logarithmic;
    float minDistance = 1;
    float maxDistance = 500;
    AnimationCurve customRollOff;  // the gain over the distance as a fraction of `maxDistance`
    // These are only stored: there are no effects, no reverb and no Doppler shift.
    bool bypassEffects = false;
    bool bypassListenerEffects = false;
    bool bypassReverbZones = false;
    float reverbZoneMix = 1;
    float dopplerLevel = 1;

    AudioClip* Clip() const { return clip_.Get(); }
    /// Another clip stops the source.
    void SetClip(AudioClip* clip);

    /// Does nothing while the source is disabled or has no clip. A source that is playing or paused restarts.
    void Play();
    void Stop() { voice_.Stop(); }
    void Pause() { voice_.SetPaused(true); }
    void UnPause() { voice_.SetPaused(false); }
    /// False while paused.
    bool IsPlaying() const { return voice_.Playing(); }
    /// The position in seconds. `Stop` and the natural end set it to 0.
    float Time() const { return static_cast<float>(voice_.Time()); }
    void SetTime(float seconds) { voice_.SetTime(seconds); }

    static void Describe(TypeInfo<AudioSource>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Step(float seconds) override;

private:
    void ApplySettings();
    float Attenuation(float distance) const;

    Ref<AudioClip> clip_;
    Voice voice_;
};

extern template const Type& TypeOf<AudioListener>();
extern template const Type& TypeOf<AudioSource>();

}  // namespace runtime
