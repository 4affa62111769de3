/*
 * Plays clips through a voice and places them relative to the listener that was enabled last.
 * Listeners enter and leave a shared list as they are enabled and disabled, and `CurrentPose`
 * reads its end. `Play` and `Step` both push the public fields to the voice through
 * `ApplySettings`, so a change made during playback is heard from the next step on. That method
 * blends a plain stereo pan with a direction and gain computed from the distance.
 */
#include "runtime/sound/AudioSource.h"

#include <cmath>
#include <numbers>

#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Transform.h"

namespace runtime {

template const Type& TypeOf<AudioListener>();
template const Type& TypeOf<AudioSource>();
static const Described<AudioListener> describedAudioListener;
static const Described<AudioSource> describedAudioSource;

namespace {

std::vector<AudioListener*>& EnabledListeners() {
    // The list is never deleted, so listeners that are disabled during program exit still find it.
    static auto& listeners = *new std::vector<AudioListener*>;
    return listeners;
}

}  // namespace

// Enabling a listener again moves it to the end of the list, so it takes over. The three vectors
// are its local x, y and z axes in world space.
ListenerPose AudioListener::CurrentPose() {
    if (EnabledListeners().empty()) {
        return {};
    }
    const runtime::Transform& transform = EnabledListeners().back()->Transform();
    const Quat rotation = transform.Rotation();
    return {transform.Position(), rotation * Vec3{1, 0, 0}, rotation * Vec3{0, 1, 0}, rotation * Vec3{0, 0, 1}};
}

void AudioListener::OnEnable() {
    EnabledListeners().push_back(this);
}

void AudioListener::OnDisable() {
    std::erase(EnabledListeners(), this);
}

void AudioListener::Describe(TypeInfo<AudioListener>& type) {
    type.Name("NativeEngine.AudioListener").Base<Switchable>();
}

void AudioSource::SetClip(AudioClip* clip) {
    if (clip_ != clip) {
        Stop();
    }
    clip_ = clip;
}

void AudioSource::Play() {
    if (ActiveAndEnabled() && clip_) {
        // The voice gets its settings first, so playback does not begin with those of an earlier
        // run.
        ApplySettings();
        voice_.Play(clip_->GetSound());
    }
}

void AudioSource::OnEnable() {
    Animated::OnEnable();
    if (playOnAwake) {
        Play();
    }
}

void AudioSource::OnDisable() {
    Stop();
    Animated::OnDisable();
}

void AudioSource::Step(float /*seconds*/) {
    if (voice_.Stopped()) {
        return;
    }
    // The clip is also exposed as a described field, so it can change without passing through
    // `SetClip`.
    if (clip_) {
        ApplySettings();
    } else {
        Stop();
    }
}

void AudioSource::ApplySettings() {
    voice_.SetGain(mute ? 0 : volume);
    voice_.SetPitch(pitch);
    voice_.SetLoop(loop);
    voice_.SetPriority(priority);

    // Beyond this range the square root below would be taken of a negative number. A pan of 0.6
    // gives (0.6, 0, 0.8), which has length 1.
    const float pan = std::clamp(stereoPan, -1.0f, 1.0f);
    const Vec3 panned{pan, 0, std::sqrt(1 - pan * pan)};
    // Written this way round, the test also sends a NaN blend down the path that ignores the
    // position.
    if (!(spatialBlend > 0)) {
        voice_.Place(pan != 0 ? panned : Vec3(), 1);
        return;
    }
    const float blend = std::min(spatialBlend, 1.0f);
    const Vec3 offset = AudioListener::CurrentPose().ToLocal(Transform().Position());
    Vec3 direction = Normalize(offset);
    if (spread != 0) {  // The part of the sideways direction that the spread removes goes to the front.
        const float halfAngle = spread * std::numbers::pi_v<float> / 360;
        // This needs x before it is scaled. For a source directly to the right, (1, 0, 0), a
        // spread of 180 gives (0, 0, 1) and 360 gives (-1, 0, 0).
        direction.z += std::abs(direction.x) * std::sin(halfAngle);
        direction.x *= std::cos(halfAngle);
    }
    // The gain is blended as well: an attenuation of 0.2 at a blend of 0.5 gives 0.6.
    voice_.Place(Lerp(panned, direction, blend), std::lerp(1.0f, Attenuation(Length(offset)), blend));
}

float AudioSource::Attenuation(float distance) const {
    switch (rollOff) {
        case AudioRollOff::Linear: return LinearRollOff(distance, minDistance, maxDistance);
        // From the maximum distance on, the curve is read at its end. The comparison also avoids
        // dividing by a maximum of 0.
        case AudioRollOff::Custom: return customRollOff.At(distance < maxDistance ? distance / maxDistance : 1);
        default: return LogarithmicRollOff(distance, minDistance, maxDistance);
    }
}

void Describe(TypeInfo<AudioRollOff>& type) {
    type.Name("NativeEngine.AudioRolloffMode")
        .Value("Logarithmic", AudioRollOff::Logarithmic)
        .Value("Linear", AudioRollOff::Linear)
        .Value("Custom", AudioRollOff::Custom);
}

void AudioSource::Describe(TypeInfo<AudioSource>& type) {
    type.Name("NativeEngine.AudioSource")
        .Base<Animated>()
        .Field("clip", &AudioSource::clip_)
        .Field("volume", &AudioSource::volume)
        .Field("mute", &AudioSource::mute)
        .Field("pitch", &AudioSource::pitch)
        .Field("loop", &AudioSource::loop)
        .Field("playOnAwake", &AudioSource::playOnAwake)
        .Field("priority", &AudioSource::priority)
        .Field("spatialBlend", &AudioSource::spatialBlend)
        .Field("panStereo", &AudioSource::stereoPan)
        .Field("spread", &AudioSource::spread)
        .Field("rolloffMode", &AudioSource::rollOff)
        .Field("minDistance", &AudioSource::minDistance)
        .Field("maxDistance", &AudioSource::maxDistance)
        .Field("customRolloff", &AudioSource::customRollOff)
        .Field("bypassEffects", &AudioSource::bypassEffects)
        .Field("bypassListenerEffects", &AudioSource::bypassListenerEffects)
        .Field("bypassReverbZones", &AudioSource::bypassReverbZones)
        .Field("reverbZoneMix", &AudioSource::reverbZoneMix)
        .Field("dopplerLevel", &AudioSource::dopplerLevel);
}

}  // namespace runtime
