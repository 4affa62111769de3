#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "runtime/animation/Animated.h"
#include "runtime/animation/AnimatorController.h"
#include "runtime/animation/Pose.h"

namespace runtime {

/// Plays the states of a controller on its node and what is below: one state on each layer, higher layers over lower
/// ones. While it is disabled, whoever wants it to move steps it.
class Animator final : public Animated {
public:
    using State = AnimatorController::State;

    AnimatorController* Controller() const { return controller_.Get(); }
    /// Another controller begins with its first states; the same one goes on.
    void SetController(AnimatorController* controller);
    float speed = 1;

    /// Plays a state from `start`, a share of its length; without one, a state that plays already goes on. False when
    /// there is no such layer or state.
    bool Play(std::string_view state, int32_t layer = 0, std::optional<float> start = std::nullopt);
    int32_t LayerCount() const { return static_cast<int32_t>(layers_.size()); }
    /// What the layer plays, or null.
    const State* Current(int32_t layer = 0) const;
    /// 1 is the state's end; states that loop run on, the others stay there.
    float NormalizedTime(int32_t layer = 0) const;

    // Unknown names read 0 and take nothing.
    int32_t Int(std::string_view parameter) const;
    void SetInt(std::string_view parameter, int32_t value);

    /// Moves on by so many seconds, or back; 0 writes the pose as it is. The behaviours of states that were entered or
    /// left since the last step hear of it here.
    void Step(float seconds) override;
    /// Back to the first states and values, without a recording, and the nodes and fields are found anew.
    void Rebind();

    /// Keeps what is played from now on, at most so many steps with the present one.
    void StartRecording(int32_t steps);
    void StopRecording() { mostRecorded_ = 0; }
    /// Seconds from the start of the recording to its last step.
    float RecordedSeconds() const { return recorded_.empty() ? 0 : recorded_.back().time; }
    // While a recording is played back, each step shows it at the set time.
    void StartPlayback();
    void StopPlayback() { playsBack_ = false; }
    void SetPlaybackTime(float seconds) { playbackTime_ = seconds; }

    static void Describe(TypeInfo<Animator>& type);

private:
    struct Place {
        int32_t state = 0;
        float time = 0;
    };
    struct Bound {  // a state's clip, tied to what it moves
        Ref<AnimationClip> clip;
        Pose::Tracks tracks;
    };
    struct Layer {
        Place now;
        int32_t told = -1;         // the state whose behaviours have heard that it plays
        std::vector<Bound> bound;  // by state
    };
    struct Moment {
        float time;
        std::vector<Place> places;  // by layer
    };

    const State& StateOf(std::size_t layer) const {
        return controller_->layers[layer].states[layers_[layer].now.state];
    }
    void Move(std::size_t layer, float seconds);
    void TakeWays(std::size_t layer);
    void ShowRecorded();
    void Record(float time);
    void WritePose();
    void TellBehaviours();

    Ref<AnimatorController> controller_;
    std::vector<Layer> layers_;
    std::vector<int32_t> values_;  // of the controller's parameters
    Pose pose_;

    std::vector<Moment> recorded_;
    std::size_t mostRecorded_ = 0;  // 0: nothing is being recorded
    bool playsBack_ = false;
    float playbackTime_ = 0;
};

}  // namespace runtime
