#pragma once

#include <string>

#include "runtime/scene/Node.h"
#include "ui/core/UIEnum.h"
#include "ui/input/EventDelegate.h"

namespace runtime {
class Animator;
class ClipPlayer;
}  // namespace runtime

namespace LightQz {

/// Plays a clip of a clip player, or a state of an animator, forward or in reverse and in unscaled time, and announces
/// the end. Toggles and `UIPlayAnimation` start it through the static functions, which add it to the animated node.
class ActiveAnimation : public StreamDataBehaviour {
public:
    // These empty `onFinished`, and return null if the node is inactive and `enableBeforePlay` does not allow that.
    // eIgnoreDisabledState applies only to an animator. An empty name means the default clip or the current state.
    static ActiveAnimation* PlayAnimNameDirInfo(runtime::ClipPlayer& animation, const std::string& clipName,
                                                UIEnum::eDirection playDirection,
                                                UIEnum::eEnableCondition enableBeforePlay,
                                                UIEnum::eDisableCondition disableCondition, bool loopEnable);
    static ActiveAnimation* PlayAnimtorNameDirInfo(runtime::Animator& animator, const std::string& clipName,
                                                   UIEnum::eDirection playDirection,
                                                   UIEnum::eEnableCondition enableBeforePlay,
                                                   UIEnum::eDisableCondition disableCondition, bool loopEnable);
    static ActiveAnimation* PlayAnimNameDir(runtime::ClipPlayer& animation, const std::string& clipName,
                                            UIEnum::eDirection playDirection);
    static ActiveAnimation* PlayAnimDir(runtime::ClipPlayer& animation, UIEnum::eDirection playDirection);

    /// Plays on the clip player or animator of the last play. eToggle reverses the last direction.
    void PlayNameDir(const std::string& clipName, UIEnum::eDirection playDirection);
    // These jump to the end or to the beginning of the last play.
    void Finish();
    void Reset();
    bool isPlaying() const;
    /// The animator's position in its state, from 0 to 1. It stays at 0.5 in a state that is allowed to loop.
    float playbackTime() const;

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<ActiveAnimation>& type);

    /// The animation whose end is being announced, or null.
    static inline ActiveAnimation* current = nullptr;

    EventDelegateList onFinished;
    // Older data names a message instead of `onFinished`.
    runtime::Ref<runtime::Node> evenReceiver;
    std::string callWhenFinished;

private:
    /// Returns false if the node stays inactive.
    static bool EnsureActive(runtime::Node& node, UIEnum::eEnableCondition enableBeforePlay);
    void Begin(const std::string& clipName, UIEnum::eDirection playDirection,
               UIEnum::eDisableCondition disableCondition, bool loopEnable);
    void PlayClip(const std::string& clipName, UIEnum::eDirection direction);
    void PlayState(const std::string& clipName, UIEnum::eDirection direction);
    /// Moves to the start or the end of the clips, whichever way they are played.
    void Seek(bool toClipEnd);
    // These return whether the play goes on.
    bool AdvanceClips(float delta);
    bool AdvanceAnimator(float delta);
    void AnnounceEnd();

    runtime::Ref<runtime::ClipPlayer> mAnim;
    runtime::Ref<runtime::Animator> mAnimator;
    /// The animator's state that was played last.
    std::string mClip;
    /// It is eToggle before the first play.
    UIEnum::eDirection mLastDirection = UIEnum::eDirection::eToggle;
    /// A play that ends in this direction deactivates the node. eToggle stands for never.
    UIEnum::eDirection mDisableDirection = UIEnum::eDirection::eToggle;
    /// Whether the end of the play has still to be announced.
    bool mNotify = false;
    bool mLoopEnable = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::ActiveAnimation>();
