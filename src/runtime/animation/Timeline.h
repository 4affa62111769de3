#pragma once

#include <vector>

#include "runtime/scene/Node.h"

namespace runtime {

class TimelinePlayer;

/// What one clip does while its timeline plays. Each player makes its own at the start and ends it when it stops.
class TimelineBehaviour : public Object {
public:
    // The whole timeline.
    virtual void OnStart() {}
    virtual void OnStop() {}
    // The time comes into the clip, every frame in there, and leaves it.
    virtual void OnPlay() {}
    virtual void OnFrame() {}
    virtual void OnPause() {}
};

/// A clip as it was authored. What it moves it knows by a reference's name, which the player resolves.
class TimelineClip : public Object {
public:
    /// `owner` is the player's node. Null plays nothing.
    virtual TimelineBehaviour* CreatePlayable(TimelinePlayer& player, Node& owner) = 0;
};

/// Clips over time. Many players may share one.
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

    /// To the end of the last clip.
    float Length() const;

    static void Describe(TypeInfo<Timeline>& type);
};

}  // namespace runtime
