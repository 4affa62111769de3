/*
 * Plays one event instance of the middleware at a time. `SetSoundEvent` creates it and applies the
 * options, `Play` starts it, and `Stop` gives it up, so another `SetSoundEvent` is needed before
 * the next `Play`. Without an instance, `Play` and `Stop` do nothing, `time` returns 0 and
 * `IsPlaying` returns false.
 */
#include "objects/sound/backends/LightQzAudioSourceMiddleware.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "objects/sound/SoundOption.h"
#include "objects/sound/backends/MiddlewareEvent.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Transform.h"
#include "runtime/sound/EventSystem.h"

namespace LightQz {

static const runtime::Described<LightQzAudioSourceMiddleware> describedLightQzAudioSourceMiddleware;

void LightQzAudioSourceMiddleware::SetSoundEvent(SoundEvent* event, const SoundOption& option, float /*volume*/,
                                                 float /*volumeOrigin*/) {
    const auto* middlewareEvent = dynamic_cast<MiddlewareEvent*>(event);
    if (middlewareEvent == nullptr) {
        return;
    }
    // Has to come before `AllowFadeout` is overwritten below, so that the old instance ends by its
    // own option and not by that of its successor.
    Stop();
    const runtime::SoundResult result =
        runtime::EventSystem::CreateInstance(middlewareEvent->description(), m_instance);
    if (result != runtime::SoundResult::Ok) {
        LDebug::Error("加载事件句柄时出错: " + ToText(result));
        return;
    }
    m_is3D = middlewareEvent->description()->is3D;
    // The flag belonged to the previous instance. The new one has not been paused.
    _bMiddlewarePause = false;
    // This replaces the whole parameter set. Values from `SetParameter` live in the instance too,
    // so they have to be set again after each `SetSoundEvent`.
    if (option.MiddlewareParams != nullptr) {
        m_instance->parameters = *option.MiddlewareParams;
    }
    SetPitch(option.fPitch);
    SetPriority(option.iPriority);
    // Volume serves only as a switch here. An event set on an inactive node gets 0, and `OnEnable`
    // raises it to 1 without restarting the sound.
    SetAudible(ActiveAndEnabled());
    maxDistance = option.fMaxDistance;
    minDistance = option.fMinDistance;
    AllowFadeout = option.bAllowFadeout;
    m_instance->reverbLevels[option.iIndex] = option.fReverbLevel;
    m_instance->listenerMask = option.uListenerMask;
}

float LightQzAudioSourceMiddleware::time() const {
    // The timeline counts in milliseconds, so 2500 becomes 2.5 seconds. `Settime` converts the
    // other way.
    return m_instance != nullptr ? static_cast<float>(m_instance->TimelinePosition()) / 1000 : 0;
}

void LightQzAudioSourceMiddleware::Settime(float seconds) {
    if (m_instance != nullptr) {
        m_instance->SetTimelinePosition(runtime::ToInt(seconds * 1000));
    }
}

bool LightQzAudioSourceMiddleware::IsPlaying() const {
    return m_instance != nullptr && m_instance->IsPlaying();
}

void LightQzAudioSourceMiddleware::SetPitch(float pitch) {
    if (m_instance != nullptr) {
        m_instance->SetPitch(pitch);
    }
}

void LightQzAudioSourceMiddleware::SetPriority(int32_t priority) {
    if (m_instance != nullptr) {
        m_instance->SetPriority(priority);
    }
}

void LightQzAudioSourceMiddleware::SetParameter(const std::string& name, float value) {
    if (m_instance != nullptr) {
        m_instance->parameters[name] = value;
    }
}

void LightQzAudioSourceMiddleware::Play() {
    if (m_instance == nullptr) {
        return;
    }
    if (m_is3D) {
        // Position and distances are handed over before the start, so that the sound does not
        // begin with old values. Changes to the two distance fields after this take effect at the
        // next `Play`.
        UpdatePosition();
        m_instance->minDistance = minDistance;
        m_instance->maxDistance = maxDistance;
    }
    m_instance->Start();
}

void LightQzAudioSourceMiddleware::Stop() {
    // The member is emptied first, so `IsPlaying` is false at once even if the sound is still
    // fading out. The local pointer keeps the instance alive during the call.
    if (const auto instance = std::exchange(m_instance, nullptr)) {
        instance->Stop(AllowFadeout);
    }
}

void LightQzAudioSourceMiddleware::SetPaused(bool paused) {
    // The flag is stored even without an instance. The next successful `SetSoundEvent` clears it.
    _bMiddlewarePause = paused;
    if (m_instance != nullptr) {
        m_instance->SetPaused(paused);
    }
}

void LightQzAudioSourceMiddleware::SetAudible(bool audible) {
    if (m_instance != nullptr) {
        m_instance->SetVolume(audible ? 1 : 0);
    }
}

void LightQzAudioSourceMiddleware::UpdatePosition() {
    if (m_is3D && m_instance != nullptr) {
        m_instance->position = Transform().Position();
    }
}

void LightQzAudioSourceMiddleware::Describe(runtime::TypeInfo<LightQzAudioSourceMiddleware>& type) {
    type.Name("LightQz.ObjectSystem.SoundSystem.LightQzAudioSourceMiddleware")
        .Base<LightQzAudioSourceBase>()
        .Field("AllowFadeout", &LightQzAudioSourceMiddleware::AllowFadeout)
        .Field("minDistance", &LightQzAudioSourceMiddleware::minDistance)
        .Field("maxDistance", &LightQzAudioSourceMiddleware::maxDistance);
}

}  // namespace LightQz
