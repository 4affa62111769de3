#pragma once

#include <cstdint>
#include <memory>

#include "runtime/math/Vectors.h"

namespace runtime {

class Sound;
class SoundBuffer;

/// One playback of a `Sound`; audio sources and event instances each own one. A voice keeps time by the real clock.
/// It is audible while it has one of the device's sources. If there are more voices than sources, the most important
/// ones get them, and the others continue silently until one is free. Main thread only.
class Voice {
public:
    Voice() = default;
    ~Voice() { Stop(); }
    Voice(const Voice&) = delete;
    Voice& operator=(const Voice&) = delete;

    /// Plays from the position given to `SetTime` if the voice is stopped, and otherwise restarts. A sound that is not
    /// decoded yet is decoded on a worker; meanwhile the voice counts as playing.
    void Play(std::shared_ptr<Sound> sound);
    /// Sets the time to 0, as the natural end does.
    void Stop();
    /// A paused voice keeps its time. It has no effect on a stopped one.
    void SetPaused(bool paused);
    bool Playing() const { return sound_ != nullptr && !paused_; }
    bool Stopped() const { return sound_ == nullptr; }
    double Time() const { return time_; }  // in seconds
    void SetTime(double seconds);

    /// Clamped to 0..1.
    void SetGain(float gain);
    void SetPitch(float pitch);
    void SetLoop(bool loop);
    /// From 0, the most important, to 256. Among equals, the louder voice is more important.
    void SetPriority(int32_t priority) { priority_ = priority; }
    /// Sets the direction from which the voice is heard, in the listener's space, and the gain that its distance
    /// leaves. With a zero direction and a gain of 1, the channels play as they are.
    void Place(Vec3 direction, float attenuation);

    /// Advances all voices and redistributes the sources. The frame loop calls it.
    static void UpdateAll();
    /// How many voices may be audible at once, up to `SoundDevice::kMaxVoices`.
    static void SetAudibleLimit(int32_t count);
    static int32_t AudibleCount();
    /// Called before the device is closed.
    static void DeleteSources();

private:
    void Advance(double now);
    bool WantsSource() const { return source_ == 0 && buffer_ != nullptr && !paused_ && time_ < length_; }
    /// Whether this voice should take the source of the other one.
    bool Outranks(const Voice& other, float margin) const;
    void Resume();
    void TakeSource();
    void ReturnSource();
    void ApplySpatialMode() const;

    std::shared_ptr<Sound> sound_;         // null while stopped
    std::shared_ptr<SoundBuffer> buffer_;  // null until the sound is decoded
    double length_ = 0;
    double time_ = 0;
    double advancedAt_ = 0;  // the real time to which `time_` refers
    Vec3 position_;          // in OpenAL's listener space
    float attenuation_ = 1;
    float gain_ = 1;
    float pitch_ = 1;
    int32_t priority_ = 128;
    uint32_t source_ = 0;
    bool loop_ = false;
    bool paused_ = false;
};

}  // namespace runtime
