#include "objects/engine/AnimationObject.h"

#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "objects/animevent/LQzAnimationEvent.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/tables/ObjectAnimationResidCsv.h"
#include "resources/core/AnimationCsv.h"
#include "resources/core/AnimationResource.h"

namespace LightQz {

using runtime::ClipPlayer;

// Life cycle ----------------------------------------------------------------------------------------------------------

AnimationObject::AnimationObject(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify)
    : DynamicObject(handle, std::move(info), std::move(notify)),
      m_animations(static_cast<std::size_t>(AnimationCsv::MaxAnimationNums())) {}

AnimationObject::~AnimationObject() = default;

void AnimationObject::Init() {
    if (m_ObjectInfo->m_bUseAnimTree) {
        CreateEventPlayer();
        SetDefaultAnimName(AnimationCsv::GetStandAnimIndex());
    }
}

void AnimationObject::Destroy() {
    m_bAnimInited = false;
    ReleaseEvents();
    DestroyResource();
    DynamicObject::Destroy();
}

void AnimationObject::Revive(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify) {
    DynamicObject::Revive(handle, std::move(info), std::move(notify));
    Init();
}

void AnimationObject::_SetSleep() {
    ReleaseEvents();
    DynamicObject::_SetSleep();
    m_play = {};
    for (int32_t index = 0; index < std::ssize(m_animations); ++index) {
        SetAnimationRateByID(index, 1);
    }
}

void AnimationObject::_GetSceneNodeByRes(Resource& resource) {
    DynamicObject::_GetSceneNodeByRes(resource);
    _GetAnimation();
    m_play.isStarted = false;
}

void AnimationObject::_UpdateObjectInfo() {
    DynamicObject::_UpdateObjectInfo();
    if (m_ObjectInfo->m_bUseAnimTree) {
        StopDefaultClip();
    }
}

void AnimationObject::OnInited() {
    if (m_play.requested == 0) {
        m_play.requested = m_play.defaultIndex;
    }
    DynamicObject::OnInited();
    // A revived object may have the clip of the pose already, so nothing else may start first.
    if (const std::optional<PendingPose> pose = std::exchange(m_play.pose, std::nullopt)) {
        SetAnimPercentByAnimName(pose->name, pose->fraction);
    } else {
        PlayAnimationFade(m_play.requested, 0, true, 0);
    }
}

bool AnimationObject::Update(double fTime, float fDTime) {
    m_play.frameTime = fDTime;
    if (UsesTree() && m_play.isAutomatic) {
        m_aniEvent->UpdateAnimationEvent(fDTime);
    }
    const bool awake = DynamicObject::Update(fTime, fDTime);
    m_play.offset += fDTime;
    if (!m_play.isStarted) {
        StartPendingRequest();
    }
    return awake;
}

// The clip player -----------------------------------------------------------------------------------------------------

ClipPlayer* AnimationObject::RootClipPlayer() const {
    return m_voz && m_voz->_op != nullptr ? m_voz->_op->_ani.Get() : nullptr;
}

bool AnimationObject::_CheckAnimation() {
    if (m_bAnimInited || !IsInited() || !m_voz || !m_voz->_bHasAnyAnimation) {
        return m_bAnimInited;
    }
    m_anim = RootClipPlayer();
    if (!m_anim) {
        return false;
    }
    m_bAnimInited = true;
    for (const auto& state : m_anim->States()) {
        const int32_t index = AnimationCsv::GetAnimIndex(state->name);
        if (AnimationSlot* slot = SlotOf(index)) {
            slot->state = state.get();
            SetAnimationRateByID(index, slot->speed);
        }
    }
    return true;
}

const AnimationObject::AnimationSlot* AnimationObject::SlotOf(int32_t index) const {
    return static_cast<std::size_t>(index) < m_animations.size() ? &m_animations[index] : nullptr;
}

AnimationObject::AnimationSlot* AnimationObject::SlotOf(int32_t index) {
    return const_cast<AnimationSlot*>(std::as_const(*this).SlotOf(index));
}

ClipPlayer::State* AnimationObject::StateOf(int32_t index) const {
    const AnimationSlot* slot = SlotOf(index);
    return slot != nullptr && m_anim ? slot->state : nullptr;
}

void AnimationObject::__PlayAnim(int32_t /*nameid*/, float /*fFade*/, double /*offset*/) {
    throw AbstractMethodError();
}

void AnimationObject::__PlayAnimQueued(const AnimationList& /*names*/, float /*fFade*/) {
    throw AbstractMethodError();
}

void AnimationObject::__PlayInvAnim(int32_t /*nameid*/) {
    throw AbstractMethodError();
}

void AnimationObject::_StopPlay() {
    if (m_anim) {
        m_anim->StopAll();
    }
}

// Requests ------------------------------------------------------------------------------------------------------------

void AnimationObject::PlayAnimationFade(int32_t nameid, float fFadeLen, bool bForce, double fOffset) {
    if (nameid == 0) {
        return;
    }
    if (!bForce && nameid == m_play.started && !m_play.isQueue) {
        if (m_play.requested != nameid) {  // The started animation goes on, and the pending one must not replace it.
            m_play.requested = nameid;
            m_play.isStarted = true;
            m_play.pose.reset();
        }
        return;
    }
    m_play.offset = fOffset;
    m_play.isQueue = false;
    m_play.pose.reset();  // It would replace this request once the clips are there.
    if (!IsInited()) {
        m_play.requested = nameid;
        m_play.isStarted = false;
        m_play.fade = fFadeLen;
    } else if (_CheckAnimation()) {
        _UseAnimation(nameid, fFadeLen, bForce);
    }
}

void AnimationObject::_UseAnimation(int32_t nameid, float fFadeLen, bool bForce) {
    m_play.fade = fFadeLen;
    m_play.requested = nameid;
    if (!QuestAnimationByAnimID(nameid)) {
        m_play.isStarted = false;
    } else if (nameid != m_play.started || bForce || m_play.isQueue) {
        _InnerPlay(m_play.fade);
    }
}

void AnimationObject::StartPendingRequest() {
    if (!m_bAnimInited || !IsInited()) {
        return;
    }
    if (!BindClip(m_play.requested)) {
        const bool isPosed = m_play.started != 0;  // A pose is started, but plays nothing.
        if (m_play.playing == 0 && !isPosed && m_play.requested != m_play.defaultIndex && HasRequestFailed()) {
            PlayStandIn();
        }
        return;
    }
    // The pose may belong to another clip, which is then requested and keeps the pose pending.
    if (const std::optional<PendingPose> pose = std::exchange(m_play.pose, std::nullopt)) {
        SetAnimPercentByAnimName(pose->name, pose->fraction);
    } else {
        _InnerPlay(m_play.fade);
    }
}

void AnimationObject::PlayStandIn() {
    if (!std::exchange(m_play.hasAskedForStandIn, true)) {
        QuestAnimationByAnimID(m_play.defaultIndex);
    }
    if (BindClip(m_play.defaultIndex)) {
        __PlayAnim(m_play.defaultIndex, 0, 0);
    }
}

void AnimationObject::_InnerPlay(float fLen) {
    if (!m_bAnimInited) {
        return;
    }
    if (m_motion.parentEntity != 0) {
        if (!FollowParentAnimation()) {
            m_play.isStarted = false;
            return;
        }
    } else if (const float life = GetAnimationLifeByAnimID(m_play.requested); m_play.offset > life) {
        m_play.offset = life != 0 ? std::fmod(m_play.offset, life) : 0;
    }
    __PlayAnim(m_play.requested, fLen, m_play.offset);
    m_play.isStarted = true;
    SetStarted(m_play.requested);
}

/// Takes over the rate and the time of the parent. Returns false while the parent's own request is pending.
bool AnimationObject::FollowParentAnimation() {
    auto* parent = ObjectSingleton::Inst->GetDynamicObject<AnimationObject>(m_motion.parentEntity);
    if (parent == nullptr) {
        return true;
    }
    const int32_t requested = parent->GetCurrentAnimId();
    if (!parent->IsAnimStarted(requested) && !parent->HasRequestFailed()) {
        return false;
    }
    SetAnimationRate(parent->GetCurAniRate());
    // The time of another animation may be past the end of one that does not loop, such as a rider's attack.
    if (requested == m_play.requested || AnimationCsv::IsLoop(m_play.requested)) {
        m_play.offset = parent->GetAnimTimeByAnimId(requested) + m_play.frameTime;
    }
    if (m_motion.followedStarts-- == 0) {
        m_motion.parentEntity = 0;
    }
    return true;
}

void AnimationObject::PlayAnimationQueued(const AnimationList& names, float fFade, bool bForce) {
    if (names != nullptr && !names->empty()) {
        m_play.isQueue = true;
        _UseAnimationQueued(names, fFade, bForce);
    }
}

void AnimationObject::_UseAnimationQueued(const AnimationList& names, float fFade, bool bForce) {
    m_play.fade = fFade;
    m_play.requestedList = names;
    if (names != m_play.startedList || bForce || !m_play.isQueue) {
        _InnerPlayQueued(fFade);
    }
}

void AnimationObject::_InnerPlayQueued(float fLen) {
    if (m_bAnimInited) {
        __PlayAnimQueued(m_play.requestedList, fLen);
        m_play.isStarted = true;
    }
    m_play.startedList = m_play.requestedList;
}

void AnimationObject::_InnerInvPlay() {
    if (m_bAnimInited) {
        __PlayInvAnim(m_play.requested);
        m_play.isStarted = true;
    }
    SetStarted(m_play.requested);
}

void AnimationObject::SetDefaultAnimName(int32_t index) {
    m_play.defaultIndex = index;
    m_play.defaultName = AnimationCsv::GetAnimNameByIndex(index);
    if (!m_play.isStarted) {
        PlayAnimationFade(index, 0, true, 0);
    }
}

void AnimationObject::ResetAnim() {
    m_play.requested = m_play.defaultIndex;
    ResetAnimation();
}

void AnimationObject::SetAnimAutoUpdate(bool automatic) {
    m_play.isAutomatic = automatic;
    if (IsInited() && m_bAnimInited) {
        automatic ? _StartPlay() : _StopPlay();
    }
}

// Clips and their resources -------------------------------------------------------------------------------------------

bool AnimationObject::QuestAnimation(const std::string& name) {
    return QuestAnimationByAnimID(AnimationCsv::GetAnimIndex(name));
}

bool AnimationObject::QuestAnimationByAnimID(int32_t index) {
    // In development mode, models contain all their clips.
    return GlobalConfig::UseDevelop() ? _CheckAnimation() : _QuestAnimationByAnimID(index);
}

bool AnimationObject::_QuestAnimationByAnimID(int32_t index) {
    if (!IsInited()) {
        return false;
    }
    if (HasAnimationByID(index) != 0) {
        return BindClip(index);
    }
    if (GlobalConfig::UseDevelop()) {
        LDebug::Error("object need animation " + m_ObjectInfo->m_strResName + "can not find anim" +
                      AnimationCsv::GetAnimNameByIndex(index));
    } else if (const auto row = GetAnimationCSV()) {
        // The other clips are loaded after that for standing, unless it cannot be loaded.
        const int32_t stand = AnimationCsv::GetStandAnimIndex();
        const bool depends = index != stand && ClipState(stand) != eClipState::eMissing;
        AddAnimation(row->ResIDOf(index), index, depends ? row->ResIDOf(stand) : 0);
    }
    return false;
}

bool AnimationObject::BindClip(int32_t index) {
    const eClipState state = ClipState(index);
    return state == eClipState::ePresent || (state == eClipState::eLoaded && CreateAnimationClip(index));
}

void AnimationObject::AddAnimation(int32_t resID, int32_t index, int32_t dependResID) {
    if (resID != 0) {
        AddSkeletonAnimation(index, resID, dependResID);
    }
}

void AnimationObject::AddSkeletonAnimation(int32_t index, int32_t resID, int32_t dependResID) {
    AnimationSlot* slot = SlotOf(index);
    if (slot == nullptr) {
        return;
    }
    if (slot->resource) {
        LDebug::Error("不能反复添加动画资源");
        return;
    }
    const runtime::Value dependency = dependResID != 0 ? runtime::Value(dependResID) : runtime::Value();
    const auto onEnded = [this, index](bool loaded) {
        if (loaded) {
            CreateAnimationClip(index);
        }
    };
    slot->resource.Request(resID, onEnded, 1, 0, dependency);
    if (slot->resource && !CanPlay(*slot->resource.Get())) {
        slot->resource.Release();
    }
}

bool AnimationObject::CanPlay(const Resource& resource) const {
    return dynamic_cast<const AnimationResource*>(&resource) != nullptr;
}

bool AnimationObject::CreateAnimationClip(int32_t index) {
    AnimationSlot* slot = SlotOf(index);
    if (slot == nullptr || !m_anim) {
        return false;
    }
    if (ClipPlayer::State* state = m_anim->Find(AnimationCsv::GetAnimNameByIndex(index))) {
        slot->state = state;
        return true;
    }
    auto* clip = slot->resource.Content<runtime::AnimationClip>();
    if (clip != nullptr) {
        OnAnimLoaded(index, *clip);
    }
    return clip != nullptr;
}

void AnimationObject::OnAnimLoaded(int32_t index, runtime::AnimationClip& clip) {
    if (!m_bAnimInited || m_anim->Find(clip.Name()) != nullptr) {
        return;
    }
    m_anim->AddClip(&clip, clip.Name());
    AnimationSlot& slot = *SlotOf(index);
    slot.state = m_anim->Find(clip.Name());
    if (clip.Name() == m_play.defaultName) {
        m_anim->clip = &clip;
    }
    SetAnimationRateByID(index, slot.speed);
}

void AnimationObject::RemoveEvent(const OnResourceLoaded& callback) {
    for (const AnimationSlot& slot : m_animations) {
        if (slot.resource) {
            slot.resource.Get()->RemoveEvent(callback);
        }
    }
}

void AnimationObject::DestroyResource() {
    for (int32_t index = 0; index < std::ssize(m_animations); ++index) {
        if (m_animations[index].resource) {
            DestroyAnimationClip(index);
            m_animations[index] = {};
        }
    }
}

void AnimationObject::DestroyAnimationClip(int32_t index) {
    if (m_bAnimInited && m_anim) {
        m_anim->RemoveClip(AnimationCsv::GetAnimNameByIndex(index));
    }
}

bool AnimationObject::HasAnimation(int32_t index) const {
    return m_bAnimInited && StateOf(index) != nullptr;
}

AnimationObject::eClipState AnimationObject::ClipState(int32_t index) const {
    if (HasAnimation(index)) {
        return eClipState::ePresent;
    }
    const AnimationSlot* slot = SlotOf(index);
    if (slot == nullptr || !slot->resource) {
        return eClipState::eUnrequested;
    }
    if (!slot->resource.HasEnded()) {
        return eClipState::eLoading;
    }
    return slot->resource.IsLoaded() ? eClipState::eLoaded : eClipState::eMissing;
}

int32_t AnimationObject::HasAnimationByID(int32_t index) const {
    const eClipState state = ClipState(index);
    if (state == eClipState::ePresent) {
        return 2;
    }
    return m_bAnimInited && state != eClipState::eUnrequested ? 1 : 0;
}

int32_t AnimationObject::GetAnimationResourceState(int32_t index) const {
    const eClipState state = ClipState(index);
    if (state == eClipState::eUnrequested) {
        return 0;
    }
    return state == eClipState::eLoading || state == eClipState::eMissing ? 1 : 2;
}

bool AnimationObject::KeepsFirstRequest() {
    const bool isHeld = m_play.isStarted && m_anim && !m_anim->Playing();
    return std::exchange(m_play.treeIsNew, false) && (m_play.pose || isHeld || m_play.requested != m_play.defaultIndex);
}

bool AnimationObject::HasRequestFailed() const {
    const eClipState state = ClipState(m_play.requested);
    return IsInited() && !m_play.isStarted &&
           (!m_bAnimInited || (state != eClipState::eLoading && state != eClipState::ePresent));
}

// Lengths -------------------------------------------------------------------------------------------------------------

float AnimationObject::GetAnimationLifeByAnimID(int32_t index) {
    if (m_ObjectInfo->m_bFullObject && m_anim) {
        if (const ClipPlayer::State* state = m_anim->Find(AnimationCsv::GetAnimNameByIndex(index))) {
            return state->Length();
        }
    }
    const int32_t resID = GetAnimationResID(index);
    return resID != 0 ? AnimationResource::GetAnimationLife(resID) : -1;
}

float AnimationObject::GetAnimationClipLifeByAnimID(int32_t index) {
    const int32_t resID = GetAnimationResID(index);
    return resID != 0 ? GetAnimationClipLife(resID) : 0;
}

float AnimationObject::GetAnimationClipLife(int32_t resID) {
    return AnimationResource::GetAnimationClipLife(resID);
}

int32_t AnimationObject::GetAnimationResID(int32_t index) const {
    const auto row = GetAnimationCSV();
    if (row == nullptr) {
        LDebug::Log(std::string(kGenericObjectTypeName) + ":   " + name(), "   animation info no exist---",
                    AnimationCsv::GetAnimNameByIndex(index));
        return 0;
    }
    const int32_t resID = row->ResIDOf(index);
    if (resID == 0) {
        LDebug::Warning(std::to_string(m_ObjectInfo->m_uResID) + "--" + std::string(kGenericObjectTypeName),
                        " animation no exist---", AnimationCsv::GetAnimNameByIndex(index), 2);
    }
    return resID;
}

std::shared_ptr<const OBJECTANIMTION> AnimationObject::GetAnimationCSV() const {
    return ObjectAnimationResidCsv::FindModel(m_ObjectInfo->m_uResID);
}

// Time, poses and rates -----------------------------------------------------------------------------------------------

double AnimationObject::GetAnimTimeByAnimId(int32_t index) const {
    const ClipPlayer::State* state = StateOf(index);
    return state != nullptr ? state->time : 0;
}

double AnimationObject::GetAnimPercent() {
    const ClipPlayer::State* state = StateOf(m_play.playing);
    return state != nullptr ? state->NormalizedTime() : 0;
}

void AnimationObject::SampleState(const ClipPlayer::State& state, double seconds) {
    m_anim->StopAll();
    if (state.clip) {
        m_anim->SampleClip(*state.clip, seconds);
    }
}

void AnimationObject::SetAnimTime(double seconds) {
    if (const ClipPlayer::State* state =
            m_anim ? m_anim->Find(AnimationCsv::GetAnimNameByIndex(m_play.playing)) : nullptr) {
        SampleState(*state, seconds);
    }
}

bool AnimationObject::_SampleAnimation(const std::string& name, float fraction) {
    const ClipPlayer::State* state = IsInited() && m_anim ? m_anim->Find(name) : nullptr;
    if (state == nullptr) {
        return false;
    }
    SampleState(*state, state->Length() * fraction);
    m_play.isStarted = true;
    SetStarted(m_play.requested);
    return true;
}

void AnimationObject::RequestPose(int32_t index, const std::string& name, float fraction) {
    if (_SampleAnimation(name, fraction)) {
        return;
    }
    PlayAnimationFade(index, 0, true, 0);
    if (_SampleAnimation(name, fraction)) {  // The request has added a clip whose resource was loaded already.
        return;
    }
    if (const eClipState state = ClipState(index);
        !IsInited() || state == eClipState::eLoading || state == eClipState::eMissing) {
        m_play.pose = PendingPose{name, fraction};
    }
}

void AnimationObject::SetAnimPercentByAnimId(int32_t index, float fraction) {
    RequestPose(index, AnimationCsv::GetAnimNameByIndex(index), fraction);
}

void AnimationObject::SetAnimPercentByAnimName(const std::string& name, float fraction) {
    RequestPose(AnimationCsv::GetAnimIndex(name), name, fraction);
}

void AnimationObject::SetAnimationRateByID(int32_t index, float factor) {
    if (AnimationSlot* slot = SlotOf(index)) {
        slot->speed = factor;
        SetStarted(m_play.started);
    }
    if (ClipPlayer::State* state = StateOf(index)) {
        state->speed = factor * m_play.rate;
    }
}

void AnimationObject::InnerSetAnimationRate(float rate) {
    if (!m_bAnimInited || std::abs(rate - m_play.rate) < 1e-5f) {
        return;
    }
    m_play.rate = rate;
    for (int32_t index = 0; index < std::ssize(m_animations); ++index) {
        SetAnimationRateByID(index, m_animations[index].speed);
    }
}

void AnimationObject::SetStarted(int32_t index) {
    const AnimationSlot* slot = SlotOf(index);
    m_play.started = index;
    m_play.startedSpeed = slot != nullptr ? slot->speed : 1;
}

}  // namespace LightQz
