#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "runtime/animation/Animated.h"
#include "runtime/animation/AnimatorController.h"
#include "runtime/animation/Pose.h"

namespace runtime {

/// Plays the states of an AnimatorController on its node and the descendants. Each layer plays one state, and higher
/// layers override lower ones. A disabled animator can still be advanced by calling `Step`.
class Animator final : public Animated {
public:
    using State = AnimatorController::State;

    AnimatorController* Controller() const { return controller_.Get(); }
    /// A different controller starts in its first states. Setting the same controller changes nothing.
    void SetController(AnimatorController* controller);
    float speed = 1;

    /// Plays a state from the normalised time `start`. Without `start`, a state that is already playing continues.
    /// Returns false if there is no such layer or state.
    bool Play(std::string_view state, int32_t layer = 0, std::optional<float> start = std::nullopt);
    int32_t LayerCount() const { return static_cast<int32_t>(layers_.size()); }
    /// The state that the layer is playing, or null.
    const State* Current(int32_t layer = 0) const;
    /// 1 is the end of the state. The time of a looping state keeps growing; other states stay at 1.
    double NormalizedTime(int32_t layer = 0) const;

    // Unknown parameters read as 0, and writes to them are ignored.
    int32_t Int(std::string_view parameter) const;
    void SetInt(std::string_view parameter, int32_t value);

    /// Advances by `seconds`, which may be negative; 0 only applies the current pose. Also notifies the behaviours of
    /// states that were entered or left since the last step.
    void Step(float seconds) override;
    /// Resets states and parameters, discards the recording, and looks up the animated nodes and fields again.
    void Rebind();

    /// Records playback from now on, for at most `steps` steps including the current one.
    void StartRecording(int32_t steps);
    void StopRecording() { maxRecordedSteps_ = 0; }
    /// Seconds from the start of the recording to its last step.
    float RecordedSeconds() const { return recorded_.empty() ? 0 : recorded_.back().time; }
    // During playback, each step applies the recorded pose at the playback time.
    void StartPlayback();
    void StopPlayback() { playingBack_ = false; }
    void SetPlaybackTime(float seconds) { playbackTime_ = seconds; }

    static void Describe(TypeInfo<Animator>& type);

private:
    struct Playhead {
        int32_t state = 0;
        double time = 0;
    };
    struct Bound {  // a state's clip and its resolved tracks
        Ref<AnimationClip> clip;
        Pose::Tracks tracks;
    };
    struct Layer {
        Playhead now;
        int32_t notifiedState = -1;  // the state whose behaviours last received OnEnter
        std::vector<Bound> bound;    // by state
    };
    struct RecordedStep {
        float time;
        std::vector<Playhead> playheads;  // by layer
    };

    const State& StateOf(std::size_t layer) const {
        return controller_->layers[layer].states[layers_[layer].now.state];
    }
    void Move(std::size_t layer, float seconds);
    void TakeTransitions(std::size_t layer);
    void ShowRecorded();
    void Record(float time);
    void WritePose();
    void NotifyBehaviours();

    Ref<AnimatorController> controller_;
    std::vector<Layer> layers_;
    std::vector<int32_t> values_;  // of the controller's parameters
    Pose pose_;

    std::vector<RecordedStep> recorded_;
    std::size_t maxRecordedSteps_ = 0;  // 0: nothing is being recorded
    bool playingBack_ = false;
    float playbackTime_ = 0;
};

}  // namespace runtime
