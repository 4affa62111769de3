#pragma once

#include <memory>
#include <string>
#include <vector>

#include "runtime/animation/Animated.h"
#include "runtime/animation/AnimationClip.h"
#include "runtime/animation/Pose.h"

namespace runtime {

/// Plays clips on its node and what is below: one at a time, cross-faded, or on several layers. Writes local poses;
/// stopping leaves the last one.
///
/// The nodes and fields that a clip moves are found when it is first played. After nodes were renamed, replaced or
/// moved to other parents, adding the clip again finds them anew.
class ClipPlayer final : public Animated {
public:
    /// One clip's playing. Lives until its clip is removed.
    struct State {
        std::string name;
        Ref<AnimationClip> clip;
        float time = 0;   // runs on past the length when the clip repeats
        float speed = 1;  // 0 still counts as playing
        float weight = 0;
        int32_t layer = 0;
        bool enabled = false;
        WrapMode wrapMode = WrapMode::Default;  // the default asks the player, then the clip, and ends as Once

        float Length() const { return clip ? clip->Length() : 0; }
        float NormalizedTime() const { return Length() > 0 ? time / Length() : 0; }
        void SetNormalizedTime(float value) { time = value * Length(); }

    private:
        friend class ClipPlayer;
        void Enable();
        void FadeTo(float target, float seconds);

        std::shared_ptr<Pose::Tracks> tracks_;
        float fadeTo_ = 0;
        float fadeRate_ = 0;  // per second; 0 when no fade runs
        // The frames in which the play and its fade began. Their time runs from the next one on, or whatever starts in
        // a long frame would be over before it was seen.
        int32_t playFrame_ = 0;
        int32_t fadeFrame_ = 0;
        bool leaving_ = false;  // stops when its fade has ended
        bool passing_ = false;  // fades out an earlier play of a clip that was started again, then goes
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

    /// Another clip of that name is replaced; its state, with speed and layer, stays.
    void AddClip(AnimationClip* clip, std::string_view name);
    void RemoveClip(std::string_view name);
    int32_t ClipCount() const { return static_cast<int32_t>(Clips().size()); }
    std::vector<NamedClip> Clips() const;
    /// The state under the clip's name, or null.
    State* Find(std::string_view name) const;
    const std::vector<std::unique_ptr<State>>& States() const { return states_; }

    // An empty name means the default clip. False when there is no such clip. A clip that is playing goes on from where
    // it is; Stop and Rewind put it to its start.
    bool Play(std::string_view name = "", Stop stop = Stop::SameLayer);
    bool CrossFade(std::string_view name, float seconds = 0.3f, Stop stop = Stop::SameLayer);
    /// Fades a clip to a weight beside those that play.
    bool Blend(std::string_view name, float weight = 1, float seconds = 0.3f);

    // From the start, now or once the clips before it have ended; a fade begins that much earlier. Clips that repeat do
    // not end. `stop` says which others it waits for and stops: those on its layer or all.
    bool PlayQueued(std::string_view name, Queue queue = Queue::WhenOthersEnd, Stop stop = Stop::SameLayer);
    bool CrossFadeQueued(std::string_view name, float seconds = 0.3f, Queue queue = Queue::WhenOthersEnd,
                         Stop stop = Stop::SameLayer);

    void StopAll();
    void StopClip(std::string_view name);
    void Rewind(std::string_view name = "");  // without a name: all
    bool Playing() const;
    bool Playing(std::string_view name) const;

    /// Writes the pose of the enabled states now, also while the component is disabled.
    void Sample();
    /// Writes one clip's pose, whatever plays. False when the player does not have the clip.
    bool SampleClip(const AnimationClip& clip, float time);

    static void Describe(TypeInfo<ClipPlayer>& type);

protected:
    void Step(float delta) override;
    void OnEnable() override;

private:
    struct Waiting {
        std::string name;
        float fade;
        Stop stop;
    };  // by the name of a clip that is there

    void SetClips(const std::vector<NamedClip>& clips);
    State* FindToPlay(std::string_view name);
    WrapMode WrapModeOf(const State& state) const;
    float SecondsLeft(const State& state) const;
    Pose::Tracks& TracksOf(State& state);

    void StopOthers(const State& state, float fade, Stop stop);
    void DropWaiting(const State& state, Stop stop);
    void Start(State& state, float fade, Stop stop);
    void StartAgain(State& state, float fade, Stop stop);
    static void End(State& state);
    bool Blocked(std::size_t index) const;
    void StartWaiting();

    void Advance(State& state, float delta, std::vector<AnimationEvent>& due);
    void SendAll(const std::vector<AnimationEvent>& events);

    std::vector<std::unique_ptr<State>> states_;
    std::vector<Waiting> waiting_;
    std::vector<State*> mixed_;  // scratch of Sample
    Pose pose_;
};

}  // namespace runtime
