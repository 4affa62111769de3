#pragma once

#include <memory>
#include <string>

#include "objects/sound/LightQzAudioSourceBase.h"

namespace runtime {
class EventInstance;
}

namespace LightQz {

/// The player of the middleware back end. It drives one event instance, from `SetSoundEvent` until `Stop`. Its volume
/// and mute flag have no effect, because VCAs control the volume. It is silent while its node is inactive.
class LightQzAudioSourceMiddleware : public LightQzAudioSourceBase {
public:
    /// Stops the previous instance first.
    void SetSoundEvent(SoundEvent* event, const SoundOption& option, float volume, float volumeOrigin) override;

    float time() const override;
    void Settime(float seconds) override;
    /// A paused instance counts as playing.
    bool IsPlaying() const override;
    void SetPitch(float pitch) override;
    void SetPriority(int32_t priority) override;
    void SetParameter(const std::string& name, float value);
    bool bPause() const { return _bMiddlewarePause; }

    void Play() override;
    /// Releases the instance, which first fades out if `AllowFadeout` is set.
    void Stop() override;
    void Pause() override { SetPaused(true); }
    void UnPause() override { SetPaused(false); }
    void UpdatePosition() override;

    static void Describe(runtime::TypeInfo<LightQzAudioSourceMiddleware>& type);

    bool AllowFadeout = true;
    float minDistance = -1, maxDistance = -1;  // `Play` gives them to a 3D instance.

protected:
    void OnEnable() override { SetAudible(true); }
    void OnDisable() override { SetAudible(false); }
    void OnNodeDestroyed() override { Stop(); }

private:
    void SetPaused(bool paused);
    void SetAudible(bool audible);

    std::shared_ptr<runtime::EventInstance> m_instance;
    bool m_is3D = false;
    bool _bMiddlewarePause = false;
};

}  // namespace LightQz
