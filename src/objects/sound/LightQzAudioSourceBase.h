#pragma once

#include <cstdint>

#include "kernel/core/RuvoBehaviour.h"

namespace LightQz {

class SoundEvent;
class SoundOption;

/// Base of the players: the behaviours through which an `EngineSound` plays its event. Each back end has its own kind.
class LightQzAudioSourceBase : public RuvoBehaviour {
public:
    /// Adds a player of the active back end's kind to the node.
    static LightQzAudioSourceBase* AddTo(runtime::Node& node);

    /// Binds the event and applies the options. An event of another back end is ignored.
    virtual void SetSoundEvent(SoundEvent* /*event*/, const SoundOption& /*option*/, float /*volume*/,
                               float /*volumeOrigin*/) {}

    virtual float volume() const { return 0; }
    virtual void Setvolume(float /*value*/) {}
    virtual bool mute() const { return false; }
    virtual void Setmute(bool /*value*/) {}
    /// The position in seconds. A sound has ended when it is not playing and its time is 0.
    virtual float time() const { return 0; }
    virtual void Settime(float /*seconds*/) {}
    virtual bool IsPlaying() const { return false; }
    virtual void SetPitch(float /*pitch*/) {}
    virtual void SetPriority(int32_t /*priority*/) {}

    virtual void Play() {}
    virtual void Stop() {}
    virtual void Pause() {}
    virtual void UnPause() {}
    /// Makes a 3D sound follow the node.
    virtual void UpdatePosition() {}

    static void Describe(runtime::TypeInfo<LightQzAudioSourceBase>& type);
};

}  // namespace LightQz
