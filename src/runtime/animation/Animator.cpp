/*
 * Runs one state machine per layer of the controller and writes their mixed pose to the node. A
 * step moves the playheads, takes transitions, records if asked, writes the pose and then tells
 * the behaviours. The playheads are the central state: a recording stores only them, and playback
 * puts them back and computes the pose anew. `Rebind` must follow every change of controller,
 * because it sizes the lists that the other methods index by layer, state and parameter.
 */
#include "runtime/animation/Animator.h"

#include <algorithm>

#include "runtime/scene/LifeCycle.h"

namespace runtime {

static const Described<Animator> describedAnimator;

void Animator::Describe(TypeInfo<Animator>& type) {
    type.Name("NativeEngine.Animator")
        .Base<Animated>()
        .Property(
            "controller", [](const Animator& animator) { return animator.controller_; },
            [](Animator& animator, const Ref<AnimatorController>& to) { animator.SetController(to.Get()); })
        .Field("speed", &Animator::speed);
}

void Animator::SetController(AnimatorController* controller) {
    if (controller != controller_) {
        if (controller != nullptr) {
            // Comes before the assignment, so that the animator keeps its present controller if
            // this throws.
            controller->Check();
        }
        controller_ = controller;
        Rebind();
    }
}

void Animator::Rebind() {
    // The tracks bound in `layers_` belong to this pose, so both are cleared together. Recorded
    // steps go too, since their state indices mean nothing in another controller.
    pose_.Clear();
    layers_.clear();
    values_.clear();
    recorded_.clear();
    maxRecordedSteps_ = 0;
    playingBack_ = false;
    if (controller_) {
        layers_.resize(controller_->layers.size());
        for (std::size_t i = 0; i < layers_.size(); ++i) {
            layers_[i].bound.resize(controller_->layers[i].states.size());
        }
        for (const AnimatorController::Parameter& parameter : controller_->parameters) {
            // Same order as the controller's parameters, so that one index serves both lists.
            // Values set earlier are lost.
            values_.push_back(parameter.value);
        }
    }
}

// States --------------------------------------------------------------------------------------------------------

bool Animator::Play(std::string_view state, int32_t layer, std::optional<float> start) {
    if (!controller_ || layer < 0 || layer >= LayerCount()) {
        return false;
    }
    const std::vector<State>& states = controller_->layers[layer].states;
    const auto found = std::ranges::find(states, state, &State::name);
    if (found == states.end()) {
        return false;
    }
    const auto index = static_cast<int32_t>(found - states.begin());
    Playhead& now = layers_[layer].now;
    // Without a start, asking for the state that already plays leaves it running. A start is a
    // fraction: 0.5 in a state of length 2 begins at 1.
    if (start || now.state != index) {
        now = {index, start.value_or(0) * found->Length()};
    }
    return true;
}

const Animator::State* Animator::Current(int32_t layer) const {
    const bool plays = controller_ && layer >= 0 && layer < LayerCount() && !controller_->layers[layer].states.empty();
    return plays ? &StateOf(layer) : nullptr;
}

double Animator::NormalizedTime(int32_t layer) const {
    const State* state = Current(layer);
    // Goes beyond 1 in a looping state, whose time is never wrapped: time 3 at length 2 gives 1.5.
    return state != nullptr ? layers_[layer].now.time / state->Length() : 0;
}

int32_t Animator::Int(std::string_view parameter) const {
    for (std::size_t i = 0; controller_ && i < values_.size(); ++i) {
        if (controller_->parameters[i].name == parameter) {
            return values_[i];
        }
    }
    return 0;
}

void Animator::SetInt(std::string_view parameter, int32_t value) {
    for (std::size_t i = 0; controller_ && i < values_.size(); ++i) {
        if (controller_->parameters[i].name == parameter) {
            // Goes on after a match, so all parameters of that name are set. An unknown name
            // changes nothing.
            values_[i] = value;
        }
    }
}

// Steps ---------------------------------------------------------------------------------------------------------

void Animator::Step(float seconds) {
    if (!controller_) {
        return;
    }
    // Playback replaces the whole step: no transitions are taken and no behaviour is told.
    if (playingBack_) {
        ShowRecorded();
        return;
    }
    for (int32_t i = 0; i < LayerCount(); ++i) {
        if (Current(i) != nullptr) {
            Move(i, seconds * speed);
            // Follows the move, so a state that reaches its end in this step can be left in the
            // same step, and the pose already shows the next state.
            TakeTransitions(i);
        }
    }
    if (maxRecordedSteps_ > 0) {
        // Takes the unscaled seconds; `ShowRecorded` applies `speed` itself.
        Record(RecordedSeconds() + seconds);
    }
    WritePose();
    // Comes last, so that behaviours find the pose of the state they are told about already
    // written.
    NotifyBehaviours();
}

void Animator::Move(std::size_t layer, float seconds) {
    const State& state = StateOf(layer);
    double& time = layers_[layer].now.time;
    time += double{seconds} * state.speed;
    if (!state.Loops()) {
        // Both ends are needed, because a negative speed runs the time downwards. With length 2, a
        // move from 1.9 by 0.2 stops at 2.
        time = std::clamp<double>(time, 0, state.Length());
    }
}

void Animator::TakeTransitions(std::size_t layer) {
    const State& state = StateOf(layer);
    Playhead& now = layers_[layer].now;
    for (const AnimatorController::Transition& transition : state.transitions) {
        // A negative parameter index means that no value is required. The first transition that
        // fits wins, and at most one is taken per step, so a chain of states needs several steps.
        if ((transition.parameter < 0 || values_[transition.parameter] == transition.value) &&
            (!transition.atEnd || now.time >= state.Length())) {
            now = {transition.to, 0};
            return;
        }
    }
}

void Animator::WritePose() {
    for (int32_t i = LayerCount() - 1; i >= 0; --i) {
        const State* state = Current(i);
        if (state == nullptr || !state->clip) {
            continue;
        }
        const AnimationClip& clip = *state->clip;
        Bound& bound = layers_[i].bound[layers_[i].now.state];
        // Tracks are kept per state, so coming back to a state needs no new lookup unless its clip
        // was exchanged or the pose no longer accepts them.
        if (bound.clip != &clip || !pose_.IsValid(bound.tracks, clip)) {
            bound = {state->clip, pose_.Bind(clip, GetNode())};
        }
        const float time = WrapTime(layers_[i].now.time, clip.Length(), clip.wrapMode);
        // The lowest layer is mixed last and with full weight, whatever weight the controller
        // gives it.
        pose_.Mix(clip, bound.tracks, time, i == 0 ? 1 : controller_->layers[i].weight, i);
    }
    pose_.WriteMix();
}

void Animator::NotifyBehaviours() {
    const Ref<AnimatorController> controller = controller_;  // a behaviour may set another
    for (std::size_t i = 0; controller == controller_ && i < layers_.size(); ++i) {
        const int32_t entered = Current(static_cast<int32_t>(i)) != nullptr ? layers_[i].now.state : -1;
        // Stored before any hook runs, because a hook that sets another controller replaces
        // `layers_`. Only the states at the end of two steps are compared, so one that was entered
        // and left in between is not reported.
        const int32_t left = std::exchange(layers_[i].notifiedState, entered);
        if (left == entered) {
            continue;
        }
        const auto tell = [&](int32_t state, auto hook) {
            // A state of -1 means none and is skipped. The size is read again each time and the
            // behaviour is held by a reference, since a hook may change the list.
            for (std::size_t b = 0; state >= 0 && b < controller->layers[i].states[state].behaviours.size(); ++b) {
                const Ref<StateBehaviour> behaviour = controller->layers[i].states[state].behaviours[b];
                // An earlier hook may have destroyed this animator.
                if (behaviour && LifeOf(this).alive) {
                    LifeCycle::Guard(*this, [&] { (behaviour.Get()->*hook)(*this); });
                }
            }
        };
        tell(left, &StateBehaviour::OnExit);
        tell(entered, &StateBehaviour::OnEnter);
    }
}

// Recording -----------------------------------------------------------------------------------------------------

void Animator::StartRecording(int32_t steps) {
    playingBack_ = false;
    recorded_.clear();
    // At least one step is kept, and the record below fills it with the present playheads at time
    // 0.
    maxRecordedSteps_ = static_cast<std::size_t>(std::max(steps, 1));
    Record(0);
}

void Animator::Record(float time) {
    // Once the list is full, later steps are dropped and the earliest stay.
    if (recorded_.size() < maxRecordedSteps_) {
        RecordedStep& step = recorded_.emplace_back(RecordedStep{time, {}});
        for (const Layer& layer : layers_) {
            step.playheads.push_back(layer.now);
        }
    }
}

void Animator::StartPlayback() {
    maxRecordedSteps_ = 0;
    // With nothing recorded, the animator simply goes on playing live.
    playingBack_ = !recorded_.empty();
    playbackTime_ = 0;
}

void Animator::ShowRecorded() {
    // With steps at 0, 0.5 and 1, a playback time of 0.7 takes the step at 0.5 and moves its
    // playheads on by 0.2 times `speed`. Past the last step, that step is held. The list is not
    // empty here, because playback starts only with recorded steps.
    const auto after = std::ranges::upper_bound(recorded_, playbackTime_, {}, &RecordedStep::time);
    const RecordedStep& step = after == recorded_.begin() ? *after : *std::prev(after);
    const float since = after == recorded_.begin() || after == recorded_.end() ? 0 : playbackTime_ - step.time;
    for (int32_t i = 0; i < LayerCount() && i < std::ssize(step.playheads); ++i) {
        layers_[i].now = step.playheads[i];
        if (Current(i) != nullptr) {
            Move(i, since * speed);
        }
    }
    WritePose();
}

}  // namespace runtime
