/*
 * Runs a sound from the binding of its event to its destruction. `BindSound` waits for the event's
 * data if need be, `PlaySound` takes a use of the event, finds or creates node and player, and
 * hands over to `Start`. After that, `Update` looks for the end of the sound before it advances a
 * fade, and returns false when the caller must destroy the sound. These steps share `m_state`,
 * `m_fade` and `m_bLoaded`, and whichever path ends the sound, its end callback runs at most once.
 */
#include "objects/sound/EngineSound.h"

#include <algorithm>
#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sound/LightQzAudioSourceBase.h"
#include "objects/sound/SoundEvent.h"
#include "objects/sound/SoundSingleton.h"
#include "runtime/core/Numbers.h"
#include "runtime/scene/Node.h"

namespace LightQz {

EngineSound::EngineSound(int32_t handle, const SoundParam& param)
    : LeakTracker("enginesound"),
      m_iHandle(handle),
      m_useID(param.useID),
      m_eGroup(param.group),
      _PlayEnd(param.onPlayEnd),
      m_fVolumeOrigin(param.fVolumeOrigin),
      m_fVolumeScale(param.fVolumeScale),
      m_bCanAutoDestroy(param.autoDestroy) {
    m_soundOption.bLoop = param.loop;
    m_soundOption.bPlayOnAwake = param.bAutoPlay;
    m_soundOption.fSpatialBlend = static_cast<float>(param.spatalBlend);
    m_soundOption.MiddlewareParams = param.MiddlewareParams;
}

void EngineSound::BindSound(std::shared_ptr<SoundEvent> event, int32_t resId) {
    if (event == nullptr) {
        LDebug::Error("不存在该声音资源 请检查声音资源名字");
        return;
    }
    m_iResId = resId;
    m_event = std::move(event);
    if (m_event->AudioIsLoaded()) {
        PlaySound();
        return;
    }
    // Loading may outlast the sound, so the callback holds only a weak reference, which requires
    // that a `shared_ptr` already owns the sound. It does nothing if the sound has started or been
    // stopped meanwhile; a paused one is let through, because `PlaySound` restores the pause.
    m_event->LoadSoundData([weak = weak_from_this()] {
        if (const auto self = weak.lock(); self != nullptr && !self->m_bLoaded && self->m_state != State::Stopped) {
            self->PlaySound();
        }
    });
}

void EngineSound::PlaySound() {
    if (m_event == nullptr) {
        return;
    }
    // Remembers a pause that was requested while the data was loading. If the data is unusable,
    // the state stays `Playing` with `m_bLoaded` false, which `HasEnded` reports as an end.
    const bool paused = std::exchange(m_state, State::Playing) == State::Paused;
    if (!m_event->AudioIsLoaded() || !m_event->IsPreLoadedSoundDataSuc()) {
        return;
    }
    AcquireEvent();
    m_bLoaded = true;
    if (!m_gBindedObject) {
        m_gBindedObject = runtime::Node::Create(m_event->name());
        m_gBindedObject->Transform().SetPosition(m_vStartPosition);
    }
    if (!m_cSourceScript) {
        m_cSourceScript = LightQzAudioSourceBase::AddTo(*m_gBindedObject);
        m_cSourceScript->Setmute(m_bMute);
    }
    m_cSourceScript->SetEnabled(true);
    m_cSourceScript->SetSoundEvent(m_event.get(), m_soundOption, m_fVolumeScale, m_fVolumeOrigin);
    Start(m_fAutoFadeInValue);
    // `Start` has set the state to `Playing`, so the earlier pause must be applied again after it.
    if (paused) {
        Pause();
    }
}

void EngineSound::Start(float fFadeIn) {
    if (!m_bLoaded || !m_cSourceScript) {
        return;
    }
    m_cSourceScript->Settime(0);
    m_state = State::Playing;
    m_fade = {.type = fFadeIn != 0 ? Fade::In : Fade::None, .seconds = fFadeIn};
    ApplyVolume(fFadeIn != 0 ? 0 : 1);  // An interrupted fade has left another volume.
    m_cSourceScript->Play();
}

void EngineSound::Stop(float fFadeOut, bool bDestroyOnEnd) {
    if (fFadeOut != 0 && !_bPause()) {
        m_fade = {.type = Fade::Out, .seconds = fFadeOut, .destroysSound = bDestroyOnEnd};
    } else {  // A sound that is paused or has not started has nothing to fade.
        StopAtOnce(bDestroyOnEnd);
    }
}

// Callers pass `m_fade.destroysSound` by value, so the flag survives the reset of `m_fade`. The
// request to destroy comes last, when state, player and volume are settled.
void EngineSound::StopAtOnce(bool destroy) {
    m_state = State::Stopped;
    m_fade = {};
    if (m_bLoaded && m_cSourceScript) {
        m_cSourceScript->Stop();
    }
    ApplyVolume();  // A fade has left another volume, at which `Resume` would play.
    if (destroy) {
        SoundSingleton::Inst->DestorySound(m_iHandle);
    }
}

void EngineSound::Pause() {
    // `Update` looks for an end only in the state `Playing`, so a change to `Paused` here would
    // hide it.
    if (m_state == State::Playing && HasEnded()) {  // The next update takes notice of the end.
        return;
    }
    if (m_cSourceScript) {
        m_cSourceScript->Pause();
    }
    // A stopped sound stays stopped, but one that is still loading becomes paused, which
    // `PlaySound` later honours.
    if (m_state != State::Stopped) {
        m_state = State::Paused;
    }
}

void EngineSound::Resume() {
    if (LightQzAudioSourceBase* source = m_cSourceScript.Get()) {
        source->UnPause();
        // A time of 0 means that the player has no position to continue from, so it is started
        // afresh.
        if (source->time() == 0) {
            source->Play();
        }
    }
    if (m_state == State::Paused || !_bPause()) {  // The middleware cannot resume a sound that was stopped.
        // Without a start yet, the state returns to `Loading`, so that the sound plays unpaused
        // once its data arrives.
        m_state = m_bLoaded ? State::Playing : State::Loading;
    }
}

bool EngineSound::Update(float fDTime) {
    if (m_state == State::Playing && HasEnded()) {
        // Tested before the loop, so a looping sound that reaches its end during a fade-out is
        // stopped and not started again.
        if (m_fade.type == Fade::Out) {
            StopAtOnce(m_fade.destroysSound);
            return true;
        }
        if (m_soundOption.bLoop && m_bLoaded && m_cSourceScript) {
            m_cSourceScript->Play();
            return true;
        }
        // The callback is not lost here: `Destroy` calls it. A sound that is kept reports its end
        // below instead.
        if (m_bCanAutoDestroy) {
            return false;
        }
        m_state = State::Stopped;
        NotifyEnd();
    }
    if (m_fade.type != Fade::None) {
        _UpdateFade(fDTime);
    }
    return true;
}

/// Also true if the sound could not start, or if its player was destroyed with its node.
bool EngineSound::HasEnded() const {
    const LightQzAudioSourceBase* source = m_cSourceScript.Get();
    // Both tests are needed: a player paused at 1.5 seconds is not playing either, but its time is
    // not 0.
    return !m_bLoaded || source == nullptr || (!source->IsPlaying() && source->time() == 0);
}

void EngineSound::_UpdateFade(float fDTime) {
    // The fade's clock stands still while the player does, so a pause does not use up the fade.
    if (_bPause()) {
        return;
    }
    m_fade.elapsed += fDTime;
    // Half a second into a fade-out of 2 seconds the ratio is 0.25 and the volume factor 0.75. A
    // duration that is not positive gives 1, which ends the fade at once and avoids the division.
    const float ratio = m_fade.seconds > 0 ? std::clamp(m_fade.elapsed / m_fade.seconds, 0.0f, 1.0f) : 1;
    ApplyVolume(m_fade.type == Fade::In ? ratio : 1 - ratio);
    if (ratio < 1) {
        return;
    }
    if (m_fade.type == Fade::Out) {
        StopAtOnce(m_fade.destroysSound);
    } else {
        m_fade = {};
    }
}

void EngineSound::ApplyVolume(float fadeRatio) {
    if (m_cSourceScript) {
        m_cSourceScript->Setvolume(fadeRatio * m_fVolumeScale * m_fVolumeOrigin);
    }
}

void EngineSound::NotifyEnd() {
    // The callback is cleared before it is called, so a nested or later call finds nothing to
    // report.
    if (const OnEngineSoundPlayEnd callback = std::exchange(_PlayEnd, nullptr)) {
        callback(m_iHandle, m_useID);
    }
}

void EngineSound::AcquireEvent() {
    m_event->AcquireEvent();
    if (SoundData* data = m_event->GetSoundData()) {
        data->AcquireSoundData();
    }
}

void EngineSound::ReleaseEvent() {
    if (m_event == nullptr) {
        return;
    }
    if (!m_bLoaded) {  // The sound has not started, so the uses that are counted belong to others.
        if (m_event->m_iReferCount > 0) {
            return;
        }
        // Nobody holds a use, so one is taken here for the release below to give back.
        AcquireEvent();
    }
    m_event->ReleaseEvent();
}

void EngineSound::Destroy() {
    m_state = State::Stopped;
    m_fade = {};
    NotifyEnd();
}

runtime::Node* EngineSound::sceneNode() const {
    return m_gBindedObject.Get();
}

runtime::Vec3 EngineSound::SoundVector() const {
    return m_gBindedObject ? m_gBindedObject->Transform().Position() : m_vStartPosition;
}

// The position is stored even without a node, because `PlaySound` places a new node there.
void EngineSound::SetSoundVector(runtime::Vec3 position) {
    m_vStartPosition = position;
    if (m_gBindedObject) {
        m_gBindedObject->Transform().SetPosition(position);
    }
}

void EngineSound::SetVolumeScale(float value) {
    m_fVolumeScale = value;
    ApplyVolume();
}

void EngineSound::SetVolumeOrigin(float value) {
    m_fVolumeOrigin = value;
    ApplyVolume();
}

bool EngineSound::Mute() const {
    return !m_cSourceScript || m_cSourceScript->mute();
}

// The wish is kept in `m_bMute`, so that a player created later by `PlaySound` starts with it.
void EngineSound::SetMute(bool mute) {
    m_bMute = mute;
    if (m_cSourceScript) {
        m_cSourceScript->Setmute(mute);
    }
}

// A player time of 1.5 seconds is reported as 1500.
int32_t EngineSound::SoundTimeLine() const {
    return m_cSourceScript ? runtime::ToInt(m_cSourceScript->time() * 1000) : 0;
}

void EngineSound::SetSoundTimeLine(int32_t milliseconds) {
    if (m_cSourceScript) {
        m_cSourceScript->Settime(static_cast<float>(milliseconds) / 1000);
    }
}

bool EngineSound::_bPause() const {
    return !m_cSourceScript || !m_cSourceScript->IsPlaying();
}

void EngineSound2D::SetAudioSource(LightQzAudioSourceBase* source) {
    m_cSourceScript = source;
}

void EngineSound2D::SetSceneNode(runtime::Node* node) {
    m_gBindedObject = node;
}

void EngineSound2D::Destroy() {
    // The player is borrowed, so the member is cleared before the player goes back to the reserve.
    // Otherwise this sound could still act on it when another sound uses it.
    if (const runtime::Ref<LightQzAudioSourceBase> source = std::exchange(m_cSourceScript, nullptr)) {
        source->Stop();
        SoundSingleton::Inst->ReserverAudioSource(source.Get());
    }
    EngineSound::Destroy();
}

bool EngineSound3D::Update(float fDTime) {
    if (LightQzAudioSourceBase* source = m_cSourceScript.Get()) {
        source->UpdatePosition();
    }
    return EngineSound::Update(fDTime);
}

void EngineSound3D::Destroy() {
    if (m_cSourceScript) {
        m_cSourceScript->Stop();
    }
    // If an engine object carries the sound, the registry deletes that object; otherwise the sound
    // disposes of its node itself. Clearing the handle keeps a second call from deleting the
    // object again.
    if (const std::optional<uint32_t> object = std::exchange(m_objectHandle, std::nullopt)) {
        ObjectSingleton::Inst->_DeleteObject(*object, false, GlobalConfig::s_UseCache);
    } else if (GlobalConfig::UseDevelop()) {
        runtime::DestroyLater(std::exchange(m_gBindedObject, nullptr).Get());
    } else {
        runtime::Destroy(m_gBindedObject.Get());
    }
    EngineSound::Destroy();
}

}  // namespace LightQz
