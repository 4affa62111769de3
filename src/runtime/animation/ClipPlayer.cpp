/*
 * Plays named clips by advancing their states and writing the resulting pose, with fades, layers
 * and a queue of waiting clips. Play, CrossFade, Blend and the queued calls set up the states, and
 * Step moves them through time. It advances times and fades, writes the pose, ends finished
 * states, starts waiting clips and sends the collected events, in that order. Entries in
 * `waiting_` refer to states by name, so removing a state has to remove its entries too.
 * Restarting a playing clip with a fade adds a temporary copy, which Find skips.
 */
#include "runtime/animation/ClipPlayer.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "runtime/core/Clock.h"
#include "runtime/scene/LifeCycle.h"

namespace runtime {
namespace {

const Described<ClipPlayer> describedClipPlayer;

bool Repeats(WrapMode mode) {
    return mode == WrapMode::Loop || mode == WrapMode::PingPong;
}

/// Appends the events between two times of a clip in playing order, including the first time and excluding the second.
/// An event at the very end belongs to the loop pass that reaches it.
void CollectEvents(const AnimationClip& clip, WrapMode mode, double from, double to, std::vector<AnimationEvent>& due) {
    const double length = clip.Length();
    if (clip.events.empty() || from == to || !(length > 0) || !std::isfinite(from) || !std::isfinite(to)) {
        return;
    }
    // Playing backwards is handled as playing forwards over negated times.
    const bool backwards = to < from;
    const double start = backwards ? -from : from;
    const double end = backwards ? -to : to;
    constexpr double kMostPasses = 1000;  // in one frame
    // Pass n covers the times from n * length to (n + 1) * length. For a looping clip of 2 seconds
    // and a step from 1.5 to 2.5, pass 0 yields the events from 1.5 to the end and pass 1 those
    // before 0.5.
    double pass = std::floor(start / length);
    double last = std::min(std::floor(end / length), pass + kMostPasses);
    // Without repeating there is a single pass: 0 forwards, or -1 backwards, where the negated
    // times run from -length to 0.
    const double only = backwards ? -1 : 0;
    if (!Repeats(mode)) {
        // A state held at its end starts its step at `length`, which is already pass 1, so its
        // events do not fire again.
        if (pass > only) {
            return;
        }
        pass = std::max(pass, only);
        last = std::min(last, only + 1);
    }
    const auto count = static_cast<int32_t>(clip.events.size());
    for (; pass <= last && (Repeats(mode) || pass == only); ++pass) {
        const double passed = start - pass * length;
        const double reached = end - pass * length;
        // Backwards, pass -1 covers the same stretch as pass 0 does forwards, hence the + 1.
        const bool odd = std::fmod(std::abs(backwards ? pass + 1 : pass), 2) == 1;
        // A mirrored pass runs from the clip's end to its start, so events are walked from the
        // back and timed from the end. Playing order therefore relies on `events` being sorted by
        // time.
        const bool mirrored = backwards != (mode == WrapMode::PingPong && odd);
        for (int32_t i = 0; i < count; ++i) {
            const AnimationEvent& event = clip.events[mirrored ? count - 1 - i : i];
            const double time = mirrored ? length - event.time : event.time;
            // `pass < last` keeps an event at exactly `length`: in a step from 1.5 to 2 with
            // length 2, `reached` is 2 and 2 < 2 fails, but `last` is 1.
            if (time >= passed && (time < reached || pass < last)) {
                due.push_back(event);
            }
        }
    }
}

}  // namespace

void ClipPlayer::Describe(TypeInfo<ClipPlayer>& type) {
    type.Name("NativeEngine.ClipPlayer")
        .Base<Animated>()
        .Property("clips", &ClipPlayer::Clips, &ClipPlayer::SetClips)
        .Field("clip", &ClipPlayer::clip)
        .Field("playAutomatically", &ClipPlayer::playAutomatically)
        .Field("wrapMode", &ClipPlayer::wrapMode)
        .Field("cullingType", &ClipPlayer::cullingType)
        .Field("animatePhysics", &ClipPlayer::animatePhysics);
}

void ClipPlayer::NamedClip::Describe(TypeInfo<NamedClip>& type) {
    type.Name("NativeEngine.NamedClip").Field("name", &NamedClip::name).Field("clip", &NamedClip::clip);
}

// Clips ---------------------------------------------------------------------------------------------------------

void ClipPlayer::AddClip(AnimationClip* clip, std::string_view name) {
    if (clip == nullptr) {
        throw NullReferenceError("No clip to add as " + std::string(name));
    }
    State* state = Find(name);
    if (state == nullptr) {
        state = states_.emplace_back(std::make_unique<State>()).get();
        state->name = name;
    } else {
        pose_.Clear();
    }
    state->clip = clip;
}

void ClipPlayer::RemoveClip(std::string_view name) {
    // DropWaiting, Blocked and StartWaiting dereference what Find returns for a waiting name, so
    // these entries must go with the state.
    std::erase_if(waiting_, [&](const Waiting& waiting) { return waiting.name == name; });
    std::erase_if(states_, [&](const std::unique_ptr<State>& state) { return state->name == name; });
    pose_.Clear();  // discards the properties that only this clip animated
}

std::vector<ClipPlayer::NamedClip> ClipPlayer::Clips() const {
    std::vector<NamedClip> clips;
    for (const auto& state : states_) {
        if (!state->temporary_) {
            clips.push_back({state->name, state->clip});
        }
    }
    return clips;
}

void ClipPlayer::SetClips(const std::vector<NamedClip>& clips) {
    waiting_.clear();
    states_.clear();
    for (const NamedClip& named : clips) {
        if (named.clip) {
            AddClip(named.clip.Get(), named.name);
        }
    }
}

ClipPlayer::State* ClipPlayer::Find(std::string_view name) const {
    for (const auto& state : states_) {
        if (state->name == name && !state->temporary_) {
            return state.get();
        }
    }
    return nullptr;
}

// An empty name picks the state that holds the default clip, whatever its name. If there is none,
// the clip is added under its own name, replacing a clip already stored under that name.
ClipPlayer::State* ClipPlayer::FindToPlay(std::string_view name) {
    if (!name.empty() || !clip) {
        return Find(name);
    }
    for (const auto& state : states_) {
        if (state->clip == clip && !state->temporary_) {
            return state.get();
        }
    }
    const std::string ownName = clip->Name();
    AddClip(clip.Get(), ownName);
    return Find(ownName);
}

// Playing -------------------------------------------------------------------------------------------------------

void ClipPlayer::State::Enable() {
    if (!enabled) {
        enabled = true;
        weight = 0;
        playFrame_ = Time::FrameNumber();
    }
}

void ClipPlayer::State::FadeTo(float target, float seconds) {
    fadeFrame_ = Time::FrameNumber();
    fadeTo_ = target;
    // Going from weight 0.25 to 1 in 0.5 seconds gives 1.5 per second. Without a duration, or with
    // the target already reached, the rate is 0 and the weight is set at once.
    fadeRate_ = seconds > 0 ? std::abs(target - weight) / seconds : 0;
    if (fadeRate_ == 0) {
        weight = target;
    }
}

// Resets playback so that the next start begins at time 0. `temporary_` stays set, which lets Step
// erase finished copies.
void ClipPlayer::End(State& state) {
    pose_.Settle();  // The clip may be unloaded once it has stopped.
    state.enabled = false;
    state.time = 0;
    state.weight = 0;
    state.fadeRate_ = 0;
    state.stopAfterFade_ = false;
    state.ended_ = false;
}

void ClipPlayer::StopOthers(const State& state, float fade, Stop stop) {
    for (const auto& other : states_) {
        if (other.get() == &state || !other->enabled || (stop == Stop::SameLayer && other->layer != state.layer)) {
            continue;
        }
        if (fade > 0 && other->weight > 0) {
            if (!other->stopAfterFade_) {
                other->stopAfterFade_ = true;
                other->FadeTo(0, fade);
            }
        } else {
            End(*other);
        }
    }
}

void ClipPlayer::DropWaiting(const State& state, Stop stop) {
    std::erase_if(waiting_, [&](const Waiting& waiting) {
        return stop == Stop::All || Find(waiting.name)->layer == state.layer;
    });
}

void ClipPlayer::Start(State& state, float fade, Stop stop) {
    StopOthers(state, fade, stop);
    // Enable comes before FadeTo because it zeroes the weight of a stopped state, and the fade
    // rate is computed from that weight.
    state.Enable();
    state.stopAfterFade_ = false;
    state.FadeTo(1, fade);
}

void ClipPlayer::StartAgain(State& state, float fade, Stop stop) {
    if (state.enabled) {
        if (fade > 0) {
            // The copy is enabled and on the same layer, so StopOthers fades it out from its
            // current weight. States are held by pointer, so growing `states_` leaves `state`
            // valid.
            auto passing = std::make_unique<State>(state);
            passing->temporary_ = true;
            states_.push_back(std::move(passing));
        }
        End(state);
    }
    state.time = 0;
    Start(state, fade, stop);
}

bool ClipPlayer::Play(std::string_view name, Stop stop) {
    return CrossFade(name, 0, stop);
}

bool ClipPlayer::CrossFade(std::string_view name, float seconds, Stop stop) {
    State* state = FindToPlay(name);
    if (state == nullptr) {
        return false;
    }
    DropWaiting(*state, stop);
    // A clip that has ended may still be held at its last pose, until its fade is over.
    const bool ended =
        state->stopAfterFade_ && WrapModeOf(*state) != WrapMode::ClampForever && SecondsLeft(*state) <= 0;
    // Start alone would keep the time at the end, with nothing left to play; StartAgain sets it
    // back to 0.
    if (ended) {
        StartAgain(*state, seconds, stop);
    } else {
        Start(*state, seconds, stop);
    }
    return true;
}

bool ClipPlayer::Blend(std::string_view name, float weight, float seconds) {
    State* state = FindToPlay(name);
    if (state == nullptr) {
        return false;
    }
    state->Enable();
    // Blending to 0 stops the state. If it was not playing, Enable gives it weight 0, the target
    // is already reached, and it ends in this call.
    state->stopAfterFade_ = weight <= 0;
    state->FadeTo(weight, seconds);
    if (state->stopAfterFade_ && state->fadeRate_ == 0) {
        End(*state);
    }
    return true;
}

bool ClipPlayer::PlayQueued(std::string_view name, Queue queue, Stop stop) {
    return CrossFadeQueued(name, 0, queue, stop);
}

bool ClipPlayer::CrossFadeQueued(std::string_view name, float seconds, Queue queue, Stop stop) {
    State* state = FindToPlay(name);
    if (state == nullptr) {
        return false;
    }
    if (queue == Queue::Now) {
        DropWaiting(*state, stop);
        StartAgain(*state, seconds, stop);
    } else {
        // `name` may be empty for the default clip, so the state's own name is stored. With
        // nothing to wait for, the clip starts in this call.
        waiting_.push_back({state->name, seconds, stop});
        StartWaiting();
    }
    return true;
}

// Earlier entries come first, and a playing state blocks while it has more time left than the
// fade: with a fade of 0.3, a clip with 0.25 seconds left no longer blocks. The clip's own state
// counts too, so queuing a playing clip waits for that playback. Looping and zero-speed states
// have infinite time left.
bool ClipPlayer::Blocked(std::size_t index) const {
    const Waiting& next = waiting_[index];
    const int32_t layer = Find(next.name)->layer;
    const auto counts = [&](const State& other) { return next.stop == Stop::All || other.layer == layer; };
    for (std::size_t i = 0; i < index; ++i) {
        if (counts(*Find(waiting_[i].name))) {
            return true;
        }
    }
    return std::ranges::any_of(states_, [&](const std::unique_ptr<State>& other) {
        return other->enabled && !other->stopAfterFade_ && counts(*other) && SecondsLeft(*other) > next.fade;
    });
}

void ClipPlayer::StartWaiting() {
    for (std::size_t i = 0; i < waiting_.size();) {
        if (Blocked(i)) {
            ++i;
        } else {
            const Waiting next = std::move(waiting_[i]);
            waiting_.erase(waiting_.begin() + i);
            // `i` stays, as the next entry has moved into this slot. The state started here can
            // now block the entries after it.
            StartAgain(*Find(next.name), next.fade, next.stop);
        }
    }
}

void ClipPlayer::StopAll() {
    waiting_.clear();
    for (const auto& state : states_) {
        End(*state);
    }
}

void ClipPlayer::StopClip(std::string_view name) {
    std::erase_if(waiting_, [&](const Waiting& waiting) { return waiting.name == name; });
    for (const auto& state : states_) {
        if (state->name == name) {
            End(*state);
        }
    }
}

void ClipPlayer::Rewind(std::string_view name) {
    for (const auto& state : states_) {
        if (name.empty() || state->name == name) {
            state->time = 0;
        }
    }
}

bool ClipPlayer::Playing() const {
    return std::ranges::any_of(states_, [](const std::unique_ptr<State>& state) { return state->enabled; });
}

bool ClipPlayer::Playing(std::string_view name) const {
    return std::ranges::any_of(
        states_, [&](const std::unique_ptr<State>& state) { return state->enabled && state->name == name; });
}

// Time ----------------------------------------------------------------------------------------------------------

WrapMode ClipPlayer::WrapModeOf(const State& state) const {
    if (state.wrapMode != WrapMode::Default) {
        return state.wrapMode;
    }
    // The result may still be Default, which neither repeats nor clamps and so ends like Once.
    return wrapMode != WrapMode::Default || !state.clip ? wrapMode : state.clip->wrapMode;
}

float ClipPlayer::SecondsLeft(const State& state) const {
    if (state.speed == 0 || Repeats(WrapModeOf(state))) {
        return std::numeric_limits<float>::infinity();
    }
    // Real seconds, not clip time: 1 second of clip left at speed 2 gives 0.5. Backwards, time 1.5
    // at speed -0.5 gives 3.
    const double left = (state.speed > 0 ? state.Length() - state.time : -state.time) / state.speed;
    // The argument order matters: std::max returns its first argument when the comparison with NaN
    // is false.
    return std::max(0.0f, static_cast<float>(left));  // A NaN becomes 0, so that the clip ends.
}

void ClipPlayer::Advance(State& state, float delta, std::vector<AnimationEvent>& due) {
    const int32_t frame = Time::FrameNumber();
    if (state.fadeRate_ > 0 && state.fadeFrame_ != frame) {
        const float change = state.fadeRate_ * delta;
        if (std::abs(state.fadeTo_ - state.weight) > change) {
            state.weight += state.fadeTo_ > state.weight ? change : -change;
        } else {
            state.weight = state.fadeTo_;
            state.fadeRate_ = 0;
            if (state.stopAfterFade_) {
                End(state);
                return;
            }
        }
    }
    if (state.playFrame_ == frame) {
        return;
    }
    const double from = state.time;
    state.time += double{delta} * state.speed;
    const WrapMode mode = WrapModeOf(state);
    if (state.clip) {
        CollectEvents(*state.clip, mode, from, state.time, due);
    }
    if (!Repeats(mode) && SecondsLeft(state) <= 0) {
        // Held at its end while it fades out, or the pose would jump.
        state.time = state.speed > 0 ? state.Length() : 0;
        // Only marks the state. Step ends it after WritePose, so that its last pose is still
        // written.
        state.ended_ = mode != WrapMode::ClampForever && !state.stopAfterFade_;
    }
}

void ClipPlayer::Step(float delta) {
    if (!Playing() && waiting_.empty()) {
        return;
    }
    std::vector<AnimationEvent> due;
    for (const auto& state : states_) {
        if (state->enabled) {
            Advance(*state, delta, due);
        }
    }
    WritePose(true);
    for (const auto& state : states_) {
        if (state->ended_) {
            End(*state);
        }
    }
    std::erase_if(states_, [](const std::unique_ptr<State>& state) { return state->temporary_ && !state->enabled; });
    // Runs after the finished states were ended, so a waiting clip can start in the step in which
    // the one before it ends.
    StartWaiting();
    // Comes last because receivers may play, stop or remove clips, which would change `states_`
    // during the loops above.
    SendAll(due);
}

void ClipPlayer::SendAll(const std::vector<AnimationEvent>& events) {
    for (const AnimationEvent& event : events) {
        if (Object::LifeOf(this).alive) {
            LifeCycle::Guard(*this, [&] { GetNode().Send(event.message, event.argument); });
        }
    }
}

void ClipPlayer::OnEnable() {
    Animated::OnEnable();
    if (playAutomatically && clip) {
        State* state = FindToPlay("");
        // Play continues from the current time, so the state is rewound first. FindToPlay adds the
        // default clip if needed, so it finds a state here.
        state->time = 0;
        Play();
    }
}

void ClipPlayer::OnDisable() {
    // The states stay enabled and keep their times, so Sample can still apply their pose.
    pose_.Settle();
    Animated::OnDisable();
}

// The pose ------------------------------------------------------------------------------------------------------

Pose::Tracks& ClipPlayer::TracksOf(State& state) {
    if (state.tracks_ == nullptr || !pose_.IsValid(*state.tracks_, *state.clip)) {
        // Makes a new object instead of overwriting the old tracks, which a temporary copy of the
        // state may share. The state must have a clip.
        state.tracks_ = std::make_shared<Pose::Tracks>(pose_.Bind(*state.clip, GetNode()));
    }
    return *state.tracks_;
}

void ClipPlayer::Sample() {
    WritePose(false);
}

void ClipPlayer::WritePose(bool defer) {
    mixed_.clear();
    for (const auto& state : states_) {
        if (state->enabled && state->weight > 0 && state->clip) {
            mixed_.push_back(state.get());
        }
    }
    const auto timeOf = [this](const State& state) { return WrapTime(state.time, state.Length(), WrapModeOf(state)); };
    // The weight is not passed on here, so a clip that fades in alone is shown in full.
    if (mixed_.size() == 1) {
        State& state = *mixed_.front();
        TracksOf(state);
        const std::shared_ptr<Pose::Tracks> tracks = state.tracks_;  // writing may remove the state
        const Ref<AnimationClip> played = state.clip;
        if (defer) {
            pose_.WriteDeferred(*played, tracks, timeOf(state));
        } else {
            pose_.Write(*played, *tracks, timeOf(state));
        }
        return;
    }
    // Mix receives the highest layer first. `defer` has no effect on this path.
    std::ranges::sort(mixed_, std::greater(), &State::layer);
    for (State* state : mixed_) {
        pose_.Mix(*state->clip, TracksOf(*state), timeOf(*state), state->weight, state->layer);
    }
    pose_.WriteMix();
}

bool ClipPlayer::SampleClip(const AnimationClip& clip, double time) {
    for (const auto& state : states_) {
        // Matches the clip itself, not its name. The state's own time and weight are neither used
        // nor changed, and the clip's wrap mode applies even if the player sets another.
        if (state->clip == &clip) {
            TracksOf(*state);
            const std::shared_ptr<Pose::Tracks> tracks = state->tracks_;
            pose_.Write(clip, *tracks, WrapTime(time, clip.Length(), clip.wrapMode));
            return true;
        }
    }
    return false;
}

}  // namespace runtime
