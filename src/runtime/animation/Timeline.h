#pragma once

#include <vector>

#include "runtime/scene/Node.h"

namespace runtime {

class TimelinePlayer;

/// The run-time behaviour of one timeline clip. Each player creates its own when it starts and destroys it when it
/// stops.
class TimelineBehaviour : public Object {
public:
    // Called when the whole timeline starts and stops.
    virtual void OnStart() {}
    virtual void OnStop() {}
    // Called when the time enters the clip, on every frame inside it, and when the time leaves it.
    virtual void OnPlay() {}
    virtual void OnFrame() {}
    virtual void OnPause() {}
};

/// The authored data of a timeline clip. It refers to scene objects by names, which the player resolves.
class TimelineClip : public Object {
public:
    /// Creates the behaviour that plays this clip, or returns null to play nothing. `owner` is the player's node.
    virtual TimelineBehaviour* CreatePlayable(TimelinePlayer& player, Node& owner) = 0;
};

/// An asset that arranges clips over time. Many TimelinePlayers may share one.
class Timeline final : public Object {
public:
    struct Entry {
        float start = 0;  // seconds
        float length = 0;
        Ref<TimelineClip> clip;

        float End() const { return start + length; }
        static void Describe(TypeInfo<Entry>& type);
    };

    std::vector<Entry> clips;

    /// The end time of the last clip.
    float Length() const;

    static void Describe(TypeInfo<Timeline>& type);
};

}  // namespace runtime
