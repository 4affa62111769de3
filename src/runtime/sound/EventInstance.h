#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "runtime/sound/SoundBank.h"
#include "runtime/sound/Voice.h"

namespace runtime {

/// One playback of an event or a snapshot, created by `EventSystem::CreateInstance`. When its owner drops it, it plays
/// to its end. Once its bank is unloaded it is stopped and cannot be started.
class EventInstance {
public:
    explicit EventInstance(std::shared_ptr<const EventDescription> description);

    bool IsValid() const { return valid_; }
    /// Plays from the timeline position if the instance is stopped, and otherwise restarts.
    void Start();
    /// With `allowFadeOut` it continues for the fade-out time of its event.
    void Stop(bool allowFadeOut);
    /// A paused or fading instance counts as playing.
    bool IsPlaying() const { return snapshotActive_ || !voice_.Stopped(); }
    void SetPaused(bool paused);

    /// In milliseconds; 0 once the instance has stopped.
    int32_t TimelinePosition() const;
    void SetTimelinePosition(int32_t milliseconds) { voice_.SetTime(milliseconds / 1000.0); }
    void SetPitch(float pitch) { voice_.SetPitch(pitch); }
    void SetPriority(int32_t priority) { voice_.SetPriority(priority); }
    /// A factor on top of the volumes of the event and its VCA.
    void SetVolume(float volume);

    // These apply to 3D events, from `Start` or the next `EventSystem::Update` on.
    Vec3 position;
    float minDistance = 1;
    float maxDistance = 500;

    // These are only stored, because banks have no parameters or reverbs and there is one listener.
    std::map<std::string, float> parameters;
    std::map<int32_t, float> reverbLevels;
    uint32_t listenerMask = 0;

private:
    friend class EventSystem;

    void Update(float seconds);
    void Invalidate();
    void ApplyGain();
    void ApplyPause();
    void ApplyPosition();

    std::shared_ptr<const EventDescription> description_;
    Voice voice_;
    float volume_ = 1;
    float vcaGain_ = 1;
    float fade_ = 1;  // It falls to 0 while `stopping_` is set.
    bool is3D_;
    bool stopping_ = false;
    bool paused_ = false;
    bool snapshotActive_ = false;
    bool valid_ = true;
};

}  // namespace runtime
