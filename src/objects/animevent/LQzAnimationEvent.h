#pragma once

#include <cstdint>
#include <limits>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "objects/animevent/UseEventData.h"

namespace LightQz {

class AnimationEventLeaf;
class AnimationEventTree;
class AnimationObject;

/// The state machine that turns the game events of one animation object into animations. It decides with the object's
/// tree whether an event is accepted, which leaf answers it and where to go when it is over. The object owns it, calls
/// its two updates and plays the clips that it chooses.
///
/// The owner may delete the machine from inside an end or interrupt callback.
class LQzAnimationEvent final {
public:
    /// A negative tree id is logged and finds no tree.
    LQzAnimationEvent(AnimationObject* sobj, int32_t uTreeID);
    ~LQzAnimationEvent();
    LQzAnimationEvent(const LQzAnimationEvent&) = delete;
    LQzAnimationEvent& operator=(const LQzAnimationEvent&) = delete;

    void SetAnimationTree(int32_t u);
    /// Forgets the tree, so that the next update fetches it again.
    void OnReLoad();
    /// Returns to the state of a new machine and runs one update.
    void Reset();
    /// Uses the animations of that event's node as those of the root state.
    void SetRootAnimClip(int32_t clipId);

    /// Accepts or refuses an event. An accepted event takes effect in `UpdateAfter`. The record stays with the caller.
    void PassEvent(const UseEventData& usd);
    /// Calls and drops the interrupt callback. Returns false if the callback has deleted the machine.
    bool Interrupt();
    /// Returns to the root of that state, unless it is the current one.
    void ChangeAnimationState(int32_t bigEvent);
    /// Returns false without a tree, and for an unforced return while the current event is protected. The fades come
    /// from `AnimationEventGroup`, so `fFadeTime` has no effect.
    bool ReturnRootState(bool bForce, float fFadeTime);
    /// Shows or hides the body after that many seconds of animation time.
    void SetDelayShow(float fDelayTime, bool bShow);
    /// Starts the current leaf with these animations, or with its own if the list is empty. Without `bPlayAnim` it only
    /// takes over their times.
    void UseAnimationState(bool bForce, std::span<const int32_t> animId, bool bUseOffset, bool bPlayAnim);

    void UpdateAnimationEvent(float fDTime);
    /// Moves to the leaf of an accepted event. Returns whether the machine has an owner.
    bool UpdateAfter(double fTime, float fDTime);

    // These copy the position of one machine into another.
    const std::shared_ptr<AnimationEventTree>& AnimTree() const { return m_Tree; }
    void SetAnimTree(std::shared_ptr<AnimationEventTree> tree) { m_Tree = std::move(tree); }
    AnimationEventLeaf* AnimEventLeaf() const { return m_curASN.get(); }
    /// The current leaf becomes the last one.
    void SetAnimEventLeaf(AnimationEventLeaf* leaf);

    AnimationEventLeaf* GetCurPlayLeaf() const { return m_curASN.get(); }
    int32_t GetCurAnimId() const { return m_CurAnimId; }
    /// The seconds spent in the current event, scaled by the animation rate.
    double GetAnimTime() const { return m_fAnimTimeWithRatio; }
    /// Whether an accepted event waits for the late update.
    bool IsPlaying() const { return m_bAnyEventPass; }
    /// From 0 to 1, or 2 for an event that loops.
    float GetAnimationProcess() const;
    bool IsProtected() const;
    bool IsAnimEventEnd() const;

    /// The application can set it, but the machine does not use it.
    static void SetEndFadeRatio(float value) { s_fEndFadeRatio = value; }
    static inline float s_fEndFadeRatio = 0.9f;
    static constexpr float s_DefaultLastFade = -1;

private:
    /// The members of the last accepted event.
    struct Event {
        int32_t state = 0;
        int32_t id = 0;  // 0 for none
        runtime::Value extra;
        luaBridge::CallbackId useId;
        OnAEventEnd onEnd;
        OnAEventInterrupt onInterrupt;
        runtime::Value endParameter;
        double endTime = 0;
    };
    static constexpr float kNoDelay = std::numeric_limits<float>::infinity();

    /// Asks the current leaf whether it lets the event in, and notes a replay.
    bool LeafAccepts(int32_t state, int32_t eventId);
    void ResumeWithoutLeaf();
    void AdvanceLeaf(float seconds);
    /// Whether the late update will start an accepted event in place of the current one. The callbacks are already
    /// those of the accepted event, so the end of the current one must not be reported to them.
    bool IsAboutToBeReplaced() const;
    void EndEvent();
    void MoveTo(AnimationEventLeaf* leaf);
    bool _ReturnRootAnimation();
    void _ChangeRoot(int32_t state);
    void _SetDefaultAnimName();
    void __PlayAnimClip(bool bForce, bool bUseOffset, bool bPlayAnim);
    void LoadLeafAnim();

    AnimationObject* m_ctrlobj;
    int32_t m_uAnimTree = 0;
    std::shared_ptr<AnimationEventTree> m_Tree;
    // Each of these keeps the tree of its leaf alive.
    std::shared_ptr<AnimationEventLeaf> m_curASN, m_lastASN;
    int32_t m_uCurState = 0;

    Event m_event;
    bool m_bAnyEventPass = false;
    bool m_replay = false;
    int32_t _lastNewNodeBreakLevel = 0;  // of the last event that was accepted since the last return to the root

    // The animations of the current leaf.
    std::vector<int32_t> m_uLastUseEventAnim;
    std::size_t m_uCurrentAnimationIndex = 0;
    int32_t m_CurAnimId = 0;
    float m_fCurEventLife = 1;
    float m_fCurSubAnimLife = 0;  // the time left in the clip that is playing
    double m_fAnimTimeWithRatio = 0;
    float m_fFadeTime = 0.2f;
    bool m_bForce = false;
    bool m_bUseOffset = false;
    bool m_bIsEndFade = false;  // The end of the last event has started the root animation already.

    std::vector<int32_t> m_nRootAnimId;
    std::map<int32_t, std::vector<int32_t>> m_LeafAnamiID;  // replacement lists by event, in development mode only

    float m_fDelayTime = kNoDelay;
    bool m_bDelayShow = false;

    /// Expires with the machine, which tells a running call that its callback has deleted the machine.
    std::shared_ptr<const bool> m_lifetime = std::make_shared<const bool>(true);
};

}  // namespace LightQz
