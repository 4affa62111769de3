/*
 * Runs the animation-event state machine of one animation object. PassEvent tests a request
 * against the current leaf and only stores it; UpdateAfter carries it out later by moving to the
 * answering leaf. UpdateAnimationEvent advances the time, starts the next clip of a leaf, ends a
 * finished event and finds the way back to a root when there is no leaf. These paths share
 * m_event, the clock m_fAnimTimeWithRatio and the length m_fCurEventLife. Callbacks may destroy
 * the machine, so code that goes on after one checks m_lifetime first.
 */
#include "objects/animevent/LQzAnimationEvent.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "objects/animevent/AEvent.h"
#include "objects/animevent/AnimationEventGroup.h"
#include "objects/animevent/AnimationEventNode.h"
#include "objects/animevent/AnimationEventTree.h"
#include "objects/engine/AnimationObject.h"
#include "resources/core/AnimationCsv.h"

namespace LightQz {
namespace {

constexpr float kTimeTolerance = 0.00001f;
/// An event with at least this life has no meaningful progress.
constexpr float kEndlessLife = 10000;

int32_t FadeGroupOf(const AnimationEventLeaf& leaf) {
    return leaf.Node() != nullptr ? leaf.Node()->m_nGroup : 0;
}

}  // namespace

LQzAnimationEvent::LQzAnimationEvent(AnimationObject* sobj, int32_t uTreeID) : m_ctrlobj(sobj) {
    SetAnimationTree(uTreeID);
}

LQzAnimationEvent::~LQzAnimationEvent() = default;

void LQzAnimationEvent::SetAnimationTree(int32_t u) {
    if (u < 0) {
        LDebug::Error("动画树id不能传负数");
    }
    // A negative id is logged but still stored. Find gives null for it, so the machine stays
    // without a tree and a leaf.
    m_uAnimTree = u;
    m_uCurState = 0;
    m_event.state = 0;
    m_event.id = 0;
    m_replay = false;
    OnReLoad();
}

void LQzAnimationEvent::OnReLoad() {
    m_Tree = nullptr;
    m_curASN = nullptr;
    m_lastASN = nullptr;
}

void LQzAnimationEvent::Reset() {
    OnReLoad();
    m_event.id = 0;
    // Without a tree neither of the two calls can reach a callback.
    ReturnRootState(true, s_DefaultLastFade);
    m_event.extra = 0;
    // With the tree and the leaf gone, this call can only look the tree up again and handle a
    // delay that is due. The root is entered at the next update.
    UpdateAnimationEvent(0);
    m_replay = false;
}

void LQzAnimationEvent::SetRootAnimClip(int32_t clipId) {
    // A non-empty replacement from m_LeafAnamiID wins in development mode, then the clips of the
    // node. If neither is found, the earlier root animation stays.
    const auto replaced = GlobalConfig::UseDevelop() ? m_LeafAnamiID.find(clipId) : m_LeafAnamiID.end();
    if (replaced != m_LeafAnamiID.end() && !replaced->second.empty()) {
        m_nRootAnimId = replaced->second;
    } else if (const AnimationEventNode* node = AnimationEventNode::Find(clipId)) {
        m_nRootAnimId = node->m_uAnimationID;
    } else if (GlobalConfig::UseDevelop() && replaced == m_LeafAnamiID.end()) {
        LDebug::Log("没有这个动画事件 id = ", clipId);
    }
}

void LQzAnimationEvent::SetDelayShow(float fDelayTime, bool bShow) {
    m_fDelayTime = fDelayTime;
    m_bDelayShow = bShow;
}

void LQzAnimationEvent::SetAnimEventLeaf(AnimationEventLeaf* leaf) {
    m_replay = false;  // It was meant for the leaf that is left.
    // The leaf that is left is kept because UseAnimationState takes the fade time from its group
    // and the new leaf's.
    m_lastASN = std::move(m_curASN);
    // The pointer aims at the leaf but shares ownership of its tree, so the tree cannot go away
    // while the machine is on one of its leaves.
    m_curASN = leaf != nullptr ? std::shared_ptr<AnimationEventLeaf>(leaf->m_root->shared_from_this(), leaf) : nullptr;
}

float LQzAnimationEvent::GetAnimationProcess() const {
    if (m_bAnyEventPass || m_fCurEventLife <= 0) {
        return 0;
    }
    // The value 2 lies outside the normal range and marks an endless event. Otherwise a time of 3
    // in a life of 4 gives 0.75.
    return m_fCurEventLife >= kEndlessLife
               ? 2
               : std::clamp(static_cast<float>(m_fAnimTimeWithRatio / m_fCurEventLife), 0.0f, 1.0f);
}

bool LQzAnimationEvent::IsProtected() const {
    return m_curASN != nullptr && m_curASN->IsProtected(m_fAnimTimeWithRatio, m_fCurEventLife);
}

bool LQzAnimationEvent::IsAnimEventEnd() const {
    return m_fAnimTimeWithRatio >= m_fCurEventLife - kTimeTolerance;
}

// Passing events ------------------------------------------------------------------------------------------------

void LQzAnimationEvent::PassEvent(const UseEventData& usd) {
    // The interrupt callback may pass another event, which recycles the record.
    Event event{usd.nState, usd.nEvent, usd.exr, usd.exrn, usd.onAnimEnd, usd.onInterrupt, usd.onEndPrm, usd.fEndTime};
    // The running event's interrupt callback is used up here, before the new event is tested, even
    // if that event is then refused. False means that the callback destroyed the machine, so no
    // member may be touched after it.
    if (!Interrupt()) {
        return;
    }
    if (m_curASN != nullptr) {
        if (!LeafAccepts(event.state, event.id)) {
            return;
        }
        const int32_t level = AnimationEventNode::Find(event.id)->m_uBreakLevel;
        // An equal level passes and a lower one is refused: after an event of level 3, one of
        // level 2 is dropped and another of level 3 replaces it. The level returns to 0 when the
        // event ends or the root is entered.
        if (level < _lastNewNodeBreakLevel) {
            return;
        }
        _lastNewNodeBreakLevel = level;
    } else {
        if (m_Tree == nullptr) {
            m_Tree = AnimationEventTree::Find(m_uAnimTree);
        }
        // This has to come before the event is stored. Without a tree it clears m_event.id and
        // m_bAnyEventPass, which would wipe out the new request.
        _ReturnRootAnimation();
        _lastNewNodeBreakLevel = 0;
    }
    m_event = std::move(event);
    m_bAnyEventPass = true;
}

bool LQzAnimationEvent::Interrupt() {
    // The callback is taken out before it is called, so it runs once even if it passes another
    // event that leads back here.
    const OnAEventInterrupt callback = std::exchange(m_event.onInterrupt, {});
    if (!callback) {
        return true;
    }
    // The weak pointer expires together with the machine and is a local, so it can still be asked
    // after the machine is gone.
    const std::weak_ptr<const bool> lifetime = m_lifetime;
    callback(runtime::Value(m_event.endParameter), m_event.useId);
    return !lifetime.expired();
}

bool LQzAnimationEvent::LeafAccepts(int32_t state, int32_t eventId) {
    // The event takes effect in the late update, so the protection is tested at the time of that.
    const double time = m_fAnimTimeWithRatio + GlobalConfig::DTime() * m_ctrlobj->GetCurAniRate();
    const AnimationEventLeaf* answer = m_curASN->GetAnimation(*m_curASN->m_root, state, time, m_fCurEventLife, eventId);
    if (answer == nullptr) {
        return false;
    }
    // A replay of the same leaf is not stored as an event. The flag makes the next
    // UpdateAnimationEvent restart the leaf.
    m_replay = answer == m_curASN.get() && answer->m_replay;
    // A replay keeps the callbacks of the running event. It must still replace another event that waits for the late
    // update, which would otherwise end it.
    return !m_replay || m_bAnyEventPass;
}

bool LQzAnimationEvent::UpdateAfter(double /*fTime*/, float /*fDTime*/) {
    // Until the object is initialized the event keeps waiting. The result is false only without an
    // object.
    if (m_ctrlobj == nullptr || !m_bAnyEventPass || !m_ctrlobj->IsInited()) {
        return m_ctrlobj != nullptr;
    }
    if (m_curASN != nullptr) {
        // The root of the new state has to be entered first, since the event is then answered from
        // that leaf.
        if (m_uCurState != m_event.state) {
            _ChangeRoot(m_event.state);
        }
        AnimationEventLeaf* answer =
            m_curASN->GetAnimation(*m_curASN->m_root, m_event.state, m_fAnimTimeWithRatio, m_fCurEventLife, m_event.id);
        // The leaf is asked again because it may have changed since PassEvent. If it answers with
        // itself, only a skill event restarts it, from the clip's start offset; a different leaf
        // is entered and played from the beginning.
        if (answer == m_curASN.get()) {
            if (AEvent::IsSkillEvent(m_event.id)) {
                m_fAnimTimeWithRatio = 0;
                UseAnimationState(true, {}, true, true);
            }
        } else if (answer != nullptr) {
            m_fAnimTimeWithRatio = 0;
            MoveTo(answer);
            UseAnimationState(true, {}, false, true);
        }
    }
    m_bAnyEventPass = false;
    return true;
}

// The frame -----------------------------------------------------------------------------------------------------

void LQzAnimationEvent::UpdateAnimationEvent(float fDTime) {
    if (m_ctrlobj == nullptr || !m_ctrlobj->IsInited()) {
        return;
    }
    // The frame time is scaled by the playback rate, so the clocks count animation time. The show
    // delay does too: at rate 2, a delay of 1 is over after half a second.
    const float seconds = fDTime * m_ctrlobj->GetCurAniRate();
    m_fDelayTime -= seconds;
    if (m_fDelayTime <= 0) {
        m_ctrlobj->SetNeedShow(m_bDelayShow);
        m_fDelayTime = kNoDelay;
    }

    if (m_curASN != nullptr && m_replay) {
        m_fAnimTimeWithRatio = 0;
        m_replay = false;
        // If the fade to the root has already started the animation, only the clip data is set up
        // and the clip is not started a second time.
        UseAnimationState(true, {}, false, !m_bIsEndFade);
        m_bIsEndFade = false;
    } else if (m_curASN != nullptr) {
        AdvanceLeaf(seconds);
    } else if (m_Tree != nullptr) {
        ResumeWithoutLeaf();
    } else {
        // The lookup is repeated at each update until the tree exists; the leaf is entered one
        // update later.
        m_Tree = AnimationEventTree::Find(m_uAnimTree);
    }
}

void LQzAnimationEvent::ResumeWithoutLeaf() {
    if (m_event.id == 0) {
        // In this case the root is entered without starting its clip, so the animation that the
        // object already plays is not replaced.
        if (m_ctrlobj->KeepsFirstRequest()) {
            _ReturnRootAnimation();
            UseAnimationState(true, m_nRootAnimId, false, false);
        } else {
            ReturnRootState(true, s_DefaultLastFade);
        }
        return;
    }
    // An event was accepted before the tree was there, so it is passed again.
    _ReturnRootAnimation();
    if (!Interrupt()) {
        return;
    }
    if (m_curASN == nullptr || LeafAccepts(m_uCurState, m_event.id)) {
        // The event takes the machine's current state, so UpdateAfter does not change the root for
        // it.
        m_event.state = m_uCurState;
        m_bAnyEventPass = true;
    }
    _SetDefaultAnimName();
}

void LQzAnimationEvent::AdvanceLeaf(float seconds) {
    // One clock runs down for the current clip, the other runs up for the whole event. With clips
    // of 1 and 0.5, the second starts at about 1 and the event ends at about 1.5.
    m_fCurSubAnimLife -= seconds;
    m_fAnimTimeWithRatio += seconds;
    if (!m_bIsEndFade && m_fCurSubAnimLife < kTimeTolerance &&
        m_uCurrentAnimationIndex + 1 < m_uLastUseEventAnim.size()) {
        ++m_uCurrentAnimationIndex;
        __PlayAnimClip(m_bForce, m_bUseOffset, true);
    }
    // A root leaf has no end; it stays until an event or a change of state leads away from it.
    if (m_curASN->IsRootNode()) {
        return;
    }
    if (IsAnimEventEnd()) {
        // m_event already holds the waiting event here, so ending now would call the end callback
        // of an event that has not started.
        if (IsAboutToBeReplaced()) {
            return;
        }
        // The end callback may destroy the machine, and the lines below read its members.
        const std::weak_ptr<const bool> lifetime = m_lifetime;
        EndEvent();
        if (lifetime.expired()) {
            return;
        }
    }
    // When no leaf follows, EndEvent copies the clock into a nonzero endTime. The difference is
    // then 0, so the object is set to that time once and endTime is cleared.
    if (m_event.endTime > 0 && std::abs(m_fAnimTimeWithRatio - m_event.endTime) < kTimeTolerance) {
        m_ctrlobj->SetAnimTime(m_fAnimTimeWithRatio);
        m_event.endTime = 0;
    }
}

bool LQzAnimationEvent::IsAboutToBeReplaced() const {
    if (!m_bAnyEventPass) {
        return false;
    }
    const AnimationEventLeaf* answer =
        m_curASN->GetAnimation(*m_curASN->m_root, m_event.state, m_fAnimTimeWithRatio, m_fCurEventLife, m_event.id);
    // This repeats the choice that UpdateAfter makes, and the two have to stay in step: the same
    // leaf counts as a replacement only for a skill event.
    return answer != nullptr && (answer != m_curASN.get() || AEvent::IsSkillEvent(m_event.id));
}

void LQzAnimationEvent::EndEvent() {
    _lastNewNodeBreakLevel = 0;
    // The reference stays valid after MoveTo, because the leaf that is left moves into m_lastASN.
    AnimationEventLeaf& ended = *m_curASN;
    AnimationEventLeaf* next = ended.GetEndReturnNode(*ended.m_root, ended.m_nNodeID, m_uCurState);
    if (!m_bIsEndFade && ended.IsEndReturnRoot()) {
        // The root animation fades in over the whole life of the event that has ended.
        m_fAnimTimeWithRatio = 0;
        std::span<const int32_t> animations = m_nRootAnimId;
        if (animations.empty() && next != nullptr) {
            animations = next->GetAnim();
        }
        if (!animations.empty()) {
            m_ctrlobj->PlayAnimationFade(animations.front(), m_fCurEventLife, true, 0);
        }
        // The flag stops AdvanceLeaf from starting further clips, and below it keeps the root's
        // clip from being started again over the fade.
        m_bIsEndFade = true;
    }
    if (next != nullptr) {
        m_fAnimTimeWithRatio = 0;
        if (next != &ended) {
            MoveTo(next);
        }
        // An empty list makes UseAnimationState take the leaf's own clips, which is also what
        // happens when no root animation has been set.
        const auto animations =
            next->IsEndReturnRoot() ? std::span<const int32_t>(m_nRootAnimId) : std::span<const int32_t>();
        UseAnimationState(true, animations, false, !m_bIsEndFade);
        m_bIsEndFade = false;
    } else if (m_event.endTime != 0) {
        m_event.endTime = m_fAnimTimeWithRatio;
    }
    // The callback comes last, since it may pass a new event or destroy the machine. It is copied
    // because a new event overwrites m_event while it runs.
    if (const OnAEventEnd callback = m_event.onEnd) {
        callback(runtime::Value(m_event.endParameter), m_event.useId);
    }
}

// Returning to the root -----------------------------------------------------------------------------------------

void LQzAnimationEvent::ChangeAnimationState(int32_t bigEvent) {
    if (bigEvent != m_uCurState) {
        m_uCurState = bigEvent;
        ReturnRootState(true, s_DefaultLastFade);
    }
}

bool LQzAnimationEvent::ReturnRootState(bool bForce, float /*fFadeTime*/) {
    // Protection holds back only an unforced return. Without a tree the result is false and
    // nothing is played.
    if ((!bForce && IsProtected()) || !_ReturnRootAnimation()) {
        return false;
    }
    m_event.id = 0;
    m_event.endTime = 0;
    m_bAnyEventPass = false;
    _lastNewNodeBreakLevel = 0;
    // The old event is cleared before the callback runs, so an event that the callback passes is
    // not wiped out.
    if (Interrupt()) {
        UseAnimationState(true, m_nRootAnimId, false, true);
    }
    return true;
}

bool LQzAnimationEvent::_ReturnRootAnimation() {
    m_fAnimTimeWithRatio = 0;
    if (m_Tree == nullptr) {
        m_bAnyEventPass = false;
        m_event.id = 0;
        return false;
    }
    // A state that the tree does not have would leave the machine without a leaf, and without a way back to one.
    AnimationEventLeaf* root = m_Tree->StateRoot(m_event.state);
    MoveTo(root != nullptr ? root : m_Tree->StateRoot(0));
    return true;
}

void LQzAnimationEvent::_ChangeRoot(int32_t state) {
    m_uCurState = state;
    m_fAnimTimeWithRatio = 0;
    AnimationEventLeaf* root = m_curASN->m_root->StateRoot(state);
    // For a state that the tree lacks, the current leaf stays and goes on answering events.
    if (root == nullptr) {
        LDebug::Error("动作树没有编辑过这个状态，请检查！" + std::to_string(m_uAnimTree));
        return;
    }
    MoveTo(root);
    _SetDefaultAnimName();
}

void LQzAnimationEvent::_SetDefaultAnimName() {
    if (const AnimationEventLeaf* root = m_Tree != nullptr ? m_Tree->StateRoot(m_uCurState) : nullptr) {
        const AnimationEventNode* node = root->Node();
        // A root without a node or without clips gives the animation id 1.
        m_ctrlobj->SetDefaultAnimName(node != nullptr && !node->m_uAnimationID.empty() ? node->m_uAnimationID.front()
                                                                                       : 1);
    }
}

// Playing a leaf ------------------------------------------------------------------------------------------------

void LQzAnimationEvent::MoveTo(AnimationEventLeaf* leaf) {
    SetAnimEventLeaf(leaf);
    // The replacement clips are read once, from the children of the first leaf entered. The leaf
    // must be set before this, as LoadLeafAnim reads m_curASN.
    if (GlobalConfig::UseDevelop() && leaf != nullptr && m_LeafAnamiID.empty()) {
        LoadLeafAnim();
    }
}

void LQzAnimationEvent::LoadLeafAnim() {
    for (int32_t id = 0; id < AnimationEventNode::kMaxEvents; ++id) {
        if (const AnimationEventLeaf* child = m_curASN->Child(id)) {
            m_LeafAnamiID[id] = child->m_reflectionClipID;
        }
    }
}

void LQzAnimationEvent::UseAnimationState(bool bForce, std::span<const int32_t> animId, bool bUseOffset,
                                          bool bPlayAnim) {
    if (m_curASN == nullptr) {
        return;
    }
    int32_t special = 0;
    if (animId.empty()) {
        // The special clip is considered only if the caller names no animation and the leaf has no
        // clips in m_reflectionClipID; 0 means that there is none.
        special = m_curASN->m_reflectionClipID.empty() ? AEvent::SpecialEvent(m_curASN->m_nNodeID, m_event.extra) : 0;
        animId = special != 0 ? std::span<const int32_t>(&special, 1) : m_curASN->GetAnim();
    }
    if (animId.empty()) {
        return;
    }
    // The ids are copied because the span may point at the local variable above, while later clips
    // are started from this list in other frames.
    m_uLastUseEventAnim.assign(animId.begin(), animId.end());
    // The life of the event is the sum of its clips: 0.8 and 1.2 give 2.
    m_fCurEventLife = 0;
    for (const int32_t animation : m_uLastUseEventAnim) {
        m_fCurEventLife += m_ctrlobj->GetAnimationLifeByAnimID(animation);
    }
    m_fFadeTime = m_lastASN != nullptr ? AnimationEventGroup::GetFadeTime(FadeGroupOf(*m_lastASN),
                                                                          FadeGroupOf(*m_curASN), m_fCurEventLife)
                                       : 0;
    m_uCurrentAnimationIndex = 0;
    __PlayAnimClip(bForce, bUseOffset, bPlayAnim);
}

void LQzAnimationEvent::__PlayAnimClip(bool bForce, bool bUseOffset, bool bPlayAnim) {
    m_CurAnimId = m_uLastUseEventAnim[m_uCurrentAnimationIndex];
    m_fCurSubAnimLife = m_ctrlobj->GetAnimationLifeByAnimID(m_CurAnimId);
    // A clip with a negative life is not started. Its countdown of 0 lets the next AdvanceLeaf go
    // on to the following clip, if there is one.
    if (m_fCurSubAnimLife < 0) {
        m_fCurSubAnimLife = 0;
        return;
    }
    // Both values are kept because AdvanceLeaf passes them on when it starts the next clip of the
    // list.
    m_bUseOffset = bUseOffset;
    m_bForce = bForce;
    if (!bPlayAnim) {
        return;
    }
    m_bIsEndFade = false;
    float offset = 0;
    if (bUseOffset) {
        // The start time is a fraction of the clip: 0.25 of a clip of 2 gives an offset of 0.5.
        // The event clock starts there too, so it agrees with the clip.
        offset = AnimationCsv::GetAnimationStartTime(m_CurAnimId) * m_fCurSubAnimLife;
        m_fAnimTimeWithRatio = offset;
    }
    m_ctrlobj->PlayAnimationFade(m_CurAnimId, m_fFadeTime, bForce, offset);
}

}  // namespace LightQz
