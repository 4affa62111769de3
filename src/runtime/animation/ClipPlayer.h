#pragma once

#include <memory>
#include <string>
#include <vector>

#include "runtime/animation/AnimationClip.h"

namespace runtime {

/// Plays clips on its node and what is below: one at a time, cross-faded, or on several layers. Writes local poses;
/// stopping leaves the last one.
class ClipPlayer final : public Switchable {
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
        WrapMode wrapMode = WrapMode::Default;

        float Length() const { return clip ? clip->Length() : 0; }
        float NormalizedTime() const { return Length() > 0 ? time / Length() : 0; }
        void SetNormalizedTime(float value) { time = value * Length(); }

    private:
        friend class ClipPlayer;
        float fadeTo_ = 0;
        float fadeRate_ = 0;
        bool stopAfterFade_ = false;
        bool passing_ = false;  // a queued play; goes when it ends
    };
    enum class Queue { WhenOthersEnd, Now };
    enum class Stop { SameLayer, All };

    /// Played when the component is enabled, if `playAutomatically` is set.
    Ref<AnimationClip> clip;
    bool playAutomatically = true;
    WrapMode wrapMode = WrapMode::Default;

    void AddClip(AnimationClip* clip, std::string_view name);
    void RemoveClip(std::string_view name);
    int32_t ClipCount() const;
    /// The state under the clip's name, or null.
    State* Find(std::string_view name) const;
    const std::vector<std::unique_ptr<State>>& States() const { return states_; }

    /// An empty name means the default clip. False when there is no such clip.
    bool Play(std::string_view name = "", Stop stop = Stop::SameLayer);
    bool CrossFade(std::string_view name, float seconds = 0.3f, Stop stop = Stop::SameLayer);
    void Blend(std::string_view name, float weight = 1, float seconds = 0.3f);
    State* PlayQueued(std::string_view name, Queue queue = Queue::WhenOthersEnd, Stop stop = Stop::SameLayer);
    State* CrossFadeQueued(std::string_view name, float seconds = 0.3f, Queue queue = Queue::WhenOthersEnd,
                           Stop stop = Stop::SameLayer);
    void StopAll();
    void StopClip(std::string_view name);
    void Rewind(std::string_view name = "");
    bool Playing() const;
    bool Playing(std::string_view name) const;

    /// Writes the pose of the enabled states now, also while the component is disabled.
    void Sample();

    /// Step 7 of the frame.
    static void StepAll();

    static void Describe(TypeInfo<ClipPlayer>& type);

protected:
    void OnEnable() override;

private:
    struct Waiting;

    void Step(float delta);

    std::vector<std::unique_ptr<State>> states_;
    std::vector<Waiting> waiting_;
};

}  // namespace runtime
