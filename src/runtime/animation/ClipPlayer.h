#pragma once

#include <memory>
#include <string>
#include <vector>

#include "runtime/animation/Animated.h"
#include "runtime/animation/AnimationClip.h"
#include "runtime/animation/Pose.h"

namespace runtime {

/// Plays clips on its node and the descendants: one at a time, cross-faded, or on several layers. It writes local
/// poses, and stopping leaves the last pose applied.
///
/// The nodes and fields that a clip animates are looked up when it is first played. After renaming, replacing or
/// reparenting nodes, add the clip again to repeat the lookup.
class ClipPlayer final : public Animated {
public:
    /// When a player may skip animating nodes that no camera sees.
    enum class CullingType : int32_t { AlwaysAnimate, BasedOnRenderers, BasedOnClipBounds, BasedOnUserBounds };
    /// How a state is meant to combine with the other playing states.
    enum class BlendMode : int32_t { Blend, Additive };

    /// The playback state of one clip. It exists until the clip is removed.
    struct State {
        std::string name;
        Ref<AnimationClip> clip;
        double time = 0;  // keeps growing past the length if the clip loops
        float speed = 1;  // 0 still counts as playing
        float weight = 0;
        int32_t layer = 0;
        bool enabled = false;
        WrapMode wrapMode = WrapMode::Default;   // Default falls back to the player's mode, the clip's, then Once
        BlendMode blendMode = BlendMode::Blend;  // kept for callers; states are always blended by weight

        float Length() const { return clip ? clip->Length() : 0; }
        // Time and speed in clip lengths. A state that has no clip yet counts as one second long.
        double NormalizedTime() const { return UnitLength() > 0 ? time / UnitLength() : 0; }
        void SetNormalizedTime(double value) { time = value * UnitLength(); }
        void SetNormalizedSpeed(float value) { speed = value * UnitLength(); }

    private:
        friend class ClipPlayer;
        float UnitLength() const { return clip ? clip->Length() : 1; }
        void Enable();
        void FadeTo(float target, float seconds);

        std::shared_ptr<Pose::Tracks> tracks_;
        float fadeTo_ = 0;
        float fadeRate_ = 0;  // per second; 0 when no fade runs
        // The frames in which playback and the fade began. Their time starts to run in the next frame; otherwise a clip
        // started during a long frame could finish before it was ever shown.
        int32_t playFrame_ = 0;
        int32_t fadeFrame_ = 0;
        bool stopAfterFade_ = false;  // the state stops when its fade has finished
        /// A copy that fades out the previous playback of a restarted clip and is then removed.
        bool temporary_ = false;
        bool ended_ = false;
    };
    enum class Queue { WhenOthersEnd, Now };
    enum class Stop { SameLayer, All };
    struct NamedClip {
        std::string name;
        Ref<AnimationClip> clip;
        bool operator==(const NamedClip&) const = default;
        static void Describe(TypeInfo<NamedClip>& type);
    };

    /// Played from its start when the component is enabled, if `playAutomatically` is set.
    Ref<AnimationClip> clip;
    bool playAutomatically = true;
    WrapMode wrapMode = WrapMode::Default;
    // Kept for callers and clones. Callers always see the pose of the current frame, but the curves of bones that
    // nobody reads or draws are not evaluated.
    CullingType cullingType = CullingType::AlwaysAnimate;
    bool animatePhysics = false;

    /// Adds the clip under `name`. An existing clip with that name is replaced, but its state keeps its speed and
    /// layer.
    void AddClip(AnimationClip* clip, std::string_view name);
    void RemoveClip(std::string_view name);
    std::vector<NamedClip> Clips() const;
    /// Returns the state of the clip with this name, or null.
    State* Find(std::string_view name) const;
    const std::vector<std::unique_ptr<State>>& States() const { return states_; }

    // An empty name means the default clip. These return false if there is no such clip. A clip that is already playing
    // continues from its current time; stopping or rewinding resets it to the start.
    bool Play(std::string_view name = "", Stop stop = Stop::SameLayer);
    bool CrossFade(std::string_view name, float seconds = 0.3f, Stop stop = Stop::SameLayer);
    /// Fades a clip to the given weight without stopping the others.
    bool Blend(std::string_view name, float weight = 1, float seconds = 0.3f);

    // These play the clip from its start, either now or when the clips before it have finished; a cross-fade starts
    // earlier by its duration. Looping clips never finish. `stop` selects which clips are waited for and stopped: those
    // on the same layer, or all.
    bool PlayQueued(std::string_view name, Queue queue = Queue::WhenOthersEnd, Stop stop = Stop::SameLayer);
    bool CrossFadeQueued(std::string_view name, float seconds = 0.3f, Queue queue = Queue::WhenOthersEnd,
                         Stop stop = Stop::SameLayer);

    void StopAll();
    void StopClip(std::string_view name);
    void Rewind(std::string_view name = "");  // an empty name rewinds all clips
    bool Playing() const;
    bool Playing(std::string_view name) const;

    /// Applies the pose of the enabled states immediately, even while the component is disabled.
    void Sample();
    /// Applies the pose of one clip, regardless of what is playing. Returns false if the player does not have the clip.
    bool SampleClip(const AnimationClip& clip, double time);

    static void Describe(TypeInfo<ClipPlayer>& type);

protected:
    void Step(float delta) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    struct Waiting {
        std::string name;
        float fade;
        Stop stop;
    };  // `name` always refers to an existing clip

    void SetClips(const std::vector<NamedClip>& clips);
    State* FindToPlay(std::string_view name);
    WrapMode WrapModeOf(const State& state) const;
    float SecondsLeft(const State& state) const;
    Pose::Tracks& TracksOf(State& state);

    /// With `defer`, the transforms that a single clip animates are written only when they are next used.
    void WritePose(bool defer);

    void StopOthers(const State& state, float fade, Stop stop);
    void DropWaiting(const State& state, Stop stop);
    void Start(State& state, float fade, Stop stop);
    void StartAgain(State& state, float fade, Stop stop);
    void End(State& state);
    bool Blocked(std::size_t index) const;
    void StartWaiting();

    void Advance(State& state, float delta, std::vector<AnimationEvent>& due);
    void SendAll(const std::vector<AnimationEvent>& events);

    std::vector<std::unique_ptr<State>> states_;
    std::vector<Waiting> waiting_;
    std::vector<State*> mixed_;  // scratch buffer of Sample
    Pose pose_;
};

}  // namespace runtime
