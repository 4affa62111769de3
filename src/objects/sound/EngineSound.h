#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "objects/sound/SoundOption.h"
#include "objects/sound/SoundParam.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Node;
}

namespace LightQz {

class LightQzAudioSourceBase;
class SoundEvent;

/// A live sound of `SoundSingleton`. It binds an event to a player on a scene node, starts it once the event's data is
/// loaded, runs its fades and detects its end. Without a player, operations on the audio do nothing.
class EngineSound : public LeakTracker, public std::enable_shared_from_this<EngineSound> {
public:
    EngineSound(int32_t handle, const SoundParam& param);

    /// Plays the event now, or when its data has loaded. A null event is logged.
    virtual void BindSound(std::shared_ptr<SoundEvent> event, int32_t resId);
    /// Starts the bound event. It first creates a node and a player if the sound has none.
    virtual void PlaySound();
    /// Plays from the beginning. Fade times are in scaled seconds, and 0 means no fade.
    virtual void Start(float fFadeIn);
    virtual void Stop(float fFadeOut, bool bDestroyOnEnd);
    virtual void Pause();
    virtual void Resume();
    /// Returns false if the service must destroy the sound.
    virtual bool Update(float fDTime);
    /// The service calls these two when it has removed the sound.
    void ReleaseEvent();
    void Destroy() override;

    int32_t Handle() const { return m_iHandle; }
    eSoundGroup Group() const { return m_eGroup; }
    void SetGroup(eSoundGroup group) { m_eGroup = group; }
    int32_t exr() const { return m_iResId; }
    bool Loop() const { return m_soundOption.bLoop; }
    /// The engine object that carries a 3D sound. It is deleted together with the sound.
    uint32_t ObjectHandle() const { return m_objectHandle.value_or(0); }
    void SetObjectHandle(uint32_t handle) { m_objectHandle = handle; }
    /// The node of the player. Null until a 3D sound has started.
    runtime::Node* sceneNode() const;
    runtime::Node* Object() const { return sceneNode(); }
    /// The world position of the node. Until there is one, it is the position at which it will be created.
    runtime::Vec3 SoundVector() const;
    void SetSoundVector(runtime::Vec3 position);

    // The player's volume is the scale, which comes from the group, times the sound's own factor.
    float VolumeScale() const { return m_fVolumeScale; }
    void SetVolumeScale(float value);
    float VolumeOrigin() const { return m_fVolumeOrigin; }
    void SetVolumeOrigin(float value);
    /// True without a player.
    bool Mute() const;
    void SetMute(bool mute);
    float AutoFadeInValue() const { return m_fAutoFadeInValue; }
    void SetAutoFadeInValue(float seconds) { m_fAutoFadeInValue = seconds; }
    /// The position in milliseconds, or 0 without a player.
    int32_t SoundTimeLine() const;
    void SetSoundTimeLine(int32_t milliseconds);
    /// True unless the player is playing.
    bool _bPause() const;
    /// Whether `Pause` has been called and `Resume` has not.
    bool bPause() const { return m_state == State::Paused; }

protected:
    runtime::Ref<runtime::Node> m_gBindedObject;
    runtime::Ref<LightQzAudioSourceBase> m_cSourceScript;
    std::optional<uint32_t> m_objectHandle;

private:
    /// A sound that fades out is still playing. One that cannot start counts as playing too, and the next update
    /// notices its end.
    enum class State { Loading, Playing, Paused, Stopped };
    struct Fade {
        enum { None, In, Out } type = None;
        float seconds = 0, elapsed = 0;
        bool destroysSound = false;  // At the end of a fade-out.
    };

    void AcquireEvent();
    bool HasEnded() const;
    void _UpdateFade(float fDTime);
    void StopAtOnce(bool destroy);
    void ApplyVolume(float fadeRatio = 1);
    void NotifyEnd();

    int32_t m_iHandle;
    luaBridge::CallbackId m_useID;
    int32_t m_iResId = 0;
    eSoundGroup m_eGroup;
    SoundOption m_soundOption;
    std::shared_ptr<SoundEvent> m_event;
    OnEngineSoundPlayEnd _PlayEnd;
    runtime::Vec3 m_vStartPosition;
    float m_fVolumeOrigin;
    float m_fVolumeScale;
    float m_fAutoFadeInValue = 0;
    bool m_bCanAutoDestroy;
    bool m_bMute = false;
    bool m_bLoaded = false;  // It has started, and so holds a use of the event and its data.
    State m_state = State::Loading;
    Fade m_fade;
};

/// A sound without a position. It borrows its player from the service's reserve.
class EngineSound2D : public EngineSound {
public:
    using EngineSound::EngineSound;

    void SetAudioSource(LightQzAudioSourceBase* source);
    void SetSceneNode(runtime::Node* node);
    void Destroy() override;
};

/// A sound on a node of its own, which usually is the node of a `SoundObject`.
class EngineSound3D : public EngineSound {
public:
    using EngineSound::EngineSound;

    bool Update(float fDTime) override;
    void Destroy() override;
};

}  // namespace LightQz
