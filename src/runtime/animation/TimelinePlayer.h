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
    /// Ties a name that clips use to something of this scene.
    struct Reference {
        std::string name;
        Ref<Object> target;

        static void Describe(TypeInfo<Reference>& type);
    };

    Ref<Timeline> timeline;
    std::vector<Reference> references;
    bool playAutomatically = true;  // when it is enabled

    /// What the name refers to, or null when that is nothing or no `T`.
    template <class T>
    T* Resolve(std::string_view name) const {
        return dynamic_cast<T*>(Find(name));
    }

    /// Does nothing while it plays or is disabled.
    void Play();
    /// Back to the start. Disabling does the same.
    void Stop();
    bool Playing() const { return playing_; }
    float Time() const { return time_; }
    /// Shows that time at once, if it plays.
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

        bool Holds(float time) const { return start <= time && time < end; }
    };

    Object* Find(std::string_view name) const;
    void Tell(const Running& clip, void (TimelineBehaviour::*what)());

    std::vector<Running> running_;  // by start
    bool playing_ = false;
    float time_ = 0;
    /// Grows with every start, stop and jump, which any clip may cause: whoever walks through the clips then ends.
    int32_t round_ = 0;
};

}  // namespace runtime
