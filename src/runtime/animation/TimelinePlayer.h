#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/animation/Animated.h"
#include "runtime/animation/Timeline.h"

namespace runtime {

/// Plays a timeline once, from its start or a set time to its end.
class TimelinePlayer final : public Animated {
public:
    /// Maps a name that clips use to an object in this scene.
    struct Reference {
        std::string name;
        Ref<Object> target;

        static void Describe(TypeInfo<Reference>& type);
    };

    Ref<Timeline> timeline;
    std::vector<Reference> references;
    bool playAutomatically = true;  // start playing when the component is enabled

    /// Returns the object that the name refers to, or null if there is none or it is not a `T`.
    template <class T>
    T* Resolve(std::string_view name) const {
        return dynamic_cast<T*>(Find(name));
    }

    /// Does nothing if the player is already playing or is disabled.
    void Play();
    /// Stops and rewinds to the start. Disabling the player does the same.
    void Stop();
    bool Playing() const { return playing_; }
    float Time() const { return time_; }
    /// Sets the time. While playing, the new time is applied immediately.
    void SetTime(float seconds);

    static void Describe(TypeInfo<TimelinePlayer>& type);

protected:
    void Step(float seconds) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Running {
        float start = 0;
        float end = 0;
        Ref<TimelineBehaviour> behaviour;
        bool plays = false;

        bool Contains(float time) const { return start <= time && time < end; }
    };

    Object* Find(std::string_view name) const;
    void Notify(const Running& clip, void (TimelineBehaviour::*what)());

    std::vector<Running> running_;  // sorted by start time
    bool playing_ = false;
    float time_ = 0;
    /// Incremented by every start, stop and seek. A clip's callback may cause these, so loops over the clips exit when
    /// it changes.
    int32_t generation_ = 0;
};

}  // namespace runtime
