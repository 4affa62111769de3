/*
 * Plays clips on an audio source that `Wake` adds to the node, and keeps the place of a sound
 * while the node is inactive. `OnDisable` notes when the sound would have begun, `SilentTime`
 * works out from this where it is now, and `OnEnable` resumes it there. `Wake` has to come first,
 * because playing and `SetSoundEvent` use `_audio` without a check.
 */
#include "objects/sound/backends/LightQzAudioSource.h"

#include <cmath>

#include "objects/sound/SoundOption.h"
#include "objects/sound/backends/NativeSoundCollection.h"
#include "runtime/core/Clock.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Node.h"

namespace LightQz {

static const runtime::Described<LightQzAudioSource> describedLightQzAudioSource;

void LightQzAudioSource::Wake() {
    _audio = GetNode().Add<runtime::AudioSource>();
    _audio->SetEnabled(false);
}

void LightQzAudioSource::OnEnable() {
    // Has to be taken before the reset, after which `SilentTime` returns nothing.
    const std::optional<float> position = SilentTime();
    m_silentStart.reset();
    _audio->SetEnabled(true);
    _audio->Stop();  // It may have started by itself.
    if (position) {
        _audio->SetTime(*position);
        _audio->Play();
    }
}

void LightQzAudioSource::OnDisable() {
    if (!_audio) {
        return;
    }
    // `Enabled()` still holds if only the node became inactive. A sound at position 3 at real time
    // 100 then gets the start 97, so at time 105 it is at 8. In the other cases the clip is
    // dropped.
    if (Enabled() && _audio->IsPlaying()) {
        m_silentStart = runtime::Time::Real() - _audio->Time();
    } else {
        _audio->SetClip(nullptr);
    }
    _audio->SetEnabled(false);
}

std::optional<float> LightQzAudioSource::SilentTime() const {
    // A missing start, a missing clip and an empty clip all give length 0, so `fmod` below never
    // divides by 0.
    const float length = m_silentStart && _audio->Clip() != nullptr ? _audio->Clip()->Length() : 0;
    if (length <= 0) {
        return std::nullopt;
    }
    const double passed = runtime::Time::Real() - *m_silentStart;
    // Without looping, the sound is over once its length has passed. With looping it wraps: 12
    // seconds into a clip of 5 seconds is position 2.
    if (!_audio->loop && passed >= length) {
        return std::nullopt;
    }
    return static_cast<float>(std::fmod(passed, length));
}

bool LightQzAudioSource::IsPlaying() const {
    return _audio->IsPlaying() || SilentTime();
}

void LightQzAudioSource::Stop() {
    // Otherwise a sound stopped on an inactive node would still count as playing, and `OnEnable`
    // would start it again.
    m_silentStart.reset();
    _audio->Stop();
}

void LightQzAudioSource::SetSoundEvent(SoundEvent* event, const SoundOption& option, float volume, float volumeOrigin) {
    const auto* nativeEvent = dynamic_cast<NativeSoundEvent*>(event);
    // An event of another back end leaves the source as it was.
    if (nativeEvent == nullptr) {
        return;
    }
    runtime::AudioSource& audio = *_audio;
    audio.SetClip(nativeEvent->audioClip());
    audio.volume = volume * volumeOrigin;
    audio.pitch = option.fPitch;
    audio.maxDistance = option.fMaxDistance;
    audio.priority = option.iPriority;
    audio.loop = option.bLoop;
    audio.bypassEffects = option.bBypassEffects;
    audio.bypassListenerEffects = option.bBypassListenerEffects;
    audio.bypassReverbZones = option.bBypassReverbZones;
    audio.playOnAwake = option.bPlayOnAwake;
    audio.stereoPan = option.fStereoPan;
    audio.spatialBlend = option.fSpatialBlend;
    audio.reverbZoneMix = option.fReverbZoneMix;
    audio.dopplerLevel = option.fDopplerLevel;
    audio.spread = option.fSpread;
    // The minimum distance is set only for the two built-in curves. A mode not listed here keeps
    // the previous roll-off.
    switch (option.iRollOffMode) {
        case SoundOption::kCustomRollOff:
            audio.rollOff = runtime::AudioRollOff::Custom;
            audio.customRollOff = option.cCustomCurve;
            break;
        case SoundOption::kLinearRollOff:
            audio.rollOff = runtime::AudioRollOff::Linear;
            audio.minDistance = option.fMinDistance;
            break;
        case SoundOption::kLogarithmicRollOff:
            audio.rollOff = runtime::AudioRollOff::Logarithmic;
            audio.minDistance = option.fMinDistance;
            break;
    }
}

void LightQzAudioSource::Describe(runtime::TypeInfo<LightQzAudioSource>& type) {
    type.Name("LightQz.ObjectSystem.SoundSystem.LightQzAudioSource").Base<LightQzAudioSourceBase>();
}

}  // namespace LightQz
