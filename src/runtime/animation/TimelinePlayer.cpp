/*
 * Turns a timeline's entries into running behaviours and tells them when the time enters, stays in
 * or leaves their spans. Play creates the behaviours, Step advances the time and sends the
 * callbacks, and Stop ends and destroys them. A callback may call back into the player, so the
 * loops over running_ remember generation_ and exit once it differs.
 */
#include "runtime/animation/TimelinePlayer.h"

#include <algorithm>
#include <utility>

#include "runtime/scene/LifeCycle.h"

namespace runtime {

static const Described<TimelinePlayer> describedTimelinePlayer;

void TimelinePlayer::Reference::Describe(TypeInfo<Reference>& type) {
    type.Field("name", &Reference::name).Field("target", &Reference::target);
}

void TimelinePlayer::Describe(TypeInfo<TimelinePlayer>& type) {
    type.Name("NativeEngine.TimelinePlayer")
        .Base<Animated>()
        .Field("timeline", &TimelinePlayer::timeline)
        .Field("references", &TimelinePlayer::references)
        .Field("playAutomatically", &TimelinePlayer::playAutomatically);
}

// If a name occurs twice, the first reference wins, even if its target is null.
Object* TimelinePlayer::Find(std::string_view name) const {
    const auto found = std::ranges::find(references, name, &Reference::name);
    return found != references.end() ? found->target.Get() : nullptr;
}

/// An exception from one clip is logged and does not stop the others.
void TimelinePlayer::Notify(const Running& clip, void (TimelineBehaviour::*what)()) {
    const Ref<TimelineBehaviour> behaviour = clip.behaviour;  // the callback may remove the clip
    LifeCycle::Guard(*this, [&] {
        if (behaviour) {
            ((*behaviour).*what)();
        }
    });
}

void TimelinePlayer::Play() {
    if (playing_ || !timeline || !ActiveAndEnabled()) {
        return;
    }
    playing_ = true;
    const int32_t generation = ++generation_;
    // Iterates over a copy, because CreatePlayable may change the timeline's clips.
    for (const Timeline::Entry& entry : std::vector(timeline->clips)) {
        LifeCycle::Guard(*this, [&] {
            TimelineBehaviour* behaviour = entry.clip ? entry.clip->CreatePlayable(*this, GetNode()) : nullptr;
            // The generation changed inside CreatePlayable, so the behaviour is not added to
            // running_, which may already belong to a newer start.
            if (generation != generation_) {
                Destroy(behaviour);
            } else if (behaviour != nullptr) {
                running_.push_back({entry.start, entry.End(), behaviour});
            }
        });
        // Checked again because the lambda cannot return from Play, and CreatePlayable may throw
        // after changing the generation.
        if (generation != generation_) {
            return;
        }
    }
    // A clip that ends is notified first, because the next clip may animate the same object.
    std::ranges::stable_sort(running_, {}, &Running::start);
    for (std::size_t i = 0; generation == generation_ && i < running_.size(); ++i) {
        Notify(running_[i], &TimelineBehaviour::OnStart);
    }
}

void TimelinePlayer::Stop() {
    playing_ = false;
    time_ = 0;
    ++generation_;
    // The list is emptied first, so a callback that calls Play fills a new one while this loop
    // still reaches each old clip.
    for (const Running& clip : std::exchange(running_, {})) {
        if (clip.plays) {
            Notify(clip, &TimelineBehaviour::OnPause);
        }
        Notify(clip, &TimelineBehaviour::OnStop);
        Destroy(clip.behaviour.Get());
    }
}

// While the player is stopped, running_ is empty and Step returns at once, so the time is just
// kept for the next Play.
void TimelinePlayer::SetTime(float seconds) {
    time_ = std::max(seconds, 0.0f);
    const int32_t generation = ++generation_;
    for (std::size_t i = 0; generation == generation_ && i < running_.size(); ++i) {
        if (!running_[i].Contains(time_) && std::exchange(running_[i].plays, false)) {
            Notify(running_[i], &TimelineBehaviour::OnPause);
        }
    }
    if (generation == generation_) {
        Step(0);
    }
}

void TimelinePlayer::Step(float seconds) {
    if (!playing_) {
        return;
    }
    const float before = time_;
    const float now = time_ += seconds;
    const int32_t generation = generation_;
    for (std::size_t i = 0; generation == generation_ && i < running_.size(); ++i) {
        // A long frame may hold a whole clip.
        if (!running_[i].plays && running_[i].start <= now && running_[i].end > before) {
            // Set before the callback, so that a Stop inside OnPlay still sends OnPause. For a
            // clip from 1 to 1.1 seconds, a step from 0.9 to 1.2 sends OnPlay and then OnPause,
            // without OnFrame.
            running_[i].plays = true;
            Notify(running_[i], &TimelineBehaviour::OnPlay);
            if (generation != generation_) {
                return;
            }
        }
        if (running_[i].Contains(now)) {
            Notify(running_[i], &TimelineBehaviour::OnFrame);
        } else if (std::exchange(running_[i].plays, false)) {
            Notify(running_[i], &TimelineBehaviour::OnPause);
        }
    }
    // Stop also rewinds, so Time() returns to 0 at the end.
    if (generation == generation_ && (!timeline || time_ >= timeline->Length())) {
        Stop();
    }
}

void TimelinePlayer::OnEnable() {
    Animated::OnEnable();
    if (playAutomatically) {
        Play();
    }
}

void TimelinePlayer::OnDisable() {
    Animated::OnDisable();  // Before the clips are notified, because one of them may enable the player again.
    Stop();
}

}  // namespace runtime
