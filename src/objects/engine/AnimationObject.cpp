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
#include "resources/core/ResourceSingleton.h"

namespace LightQz {

using runtime::ClipPlayer;

// Life cycle ----------------------------------------------------------------------------------------------------------

AnimationObject::AnimationObject(uint32_t handle, ObjectBaseInfo* info, OnCreated notify)
    : DynamicObject(handle, info, std::move(notify)),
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
    m_uParentEntityHandle = 0;
    DynamicObject::Destroy();
}

void AnimationObject::Revive(uint32_t handle, ObjectBaseInfo* info, OnCreated notify) {
    DynamicObject::Revive(handle, info, std::move(notify));
    m_DefaultAnim = 1;
    m_bAutoUpdateAnim = true;
    m_uLastQuestAnim = m_uStartPlayAnim = m_animIdx = m_nRootAnimId = m_uAnimState = 0;
    m_bLastAnimEventPlayed = m_bLastQueued = m_bLastIsQueued = false;
    m_fLastFade = m_fadetime = 0.2f;
    m_fLastOffset = 0;
    m_uParentEntityHandle = 0;
    m_uLastQuestAnimList = m_uStartPlayAnimList = m_animIdxList = nullptr;
    m_pendingPose.reset();
    m_aniEvent = nullptr;
    m_fAnimationRate = 1;
    for (int32_t index = 0; index < std::ssize(m_animations); ++index) {
        SetAnimationRateByID(index, 1);
    }
    if (m_ObjectInfo->m_bUseAnimTree) {
        CreateEventPlayer();
        if (ClipPlayer* player = RootClipPlayer()) {
            player->SetEnabled(false);
            player->SetEnabled(true);
        }
        SetDefaultAnimName(AnimationCsv::GetStandAnimIndex());
    }
}

void AnimationObject::_GetSceneNodeByRes(Resource& resource) {
    DynamicObject::_GetSceneNodeByRes(resource);
    _GetAnimation();
    m_bLastAnimEventPlayed = false;
}

void AnimationObject::_UpdateObjectInfo(Resource& resource) {
    DynamicObject::_UpdateObjectInfo(resource);
    SetUseAnimationEventTree(m_ObjectInfo->m_bUseAnimTree, m_ObjectInfo->m_nAnimTree);
}

void AnimationObject::OnInited() {
    if (m_uLastQuestAnim == 0) {
        m_uLastQuestAnim = m_DefaultAnim;
    }
    DynamicObject::OnInited();
    // A revived object may have the clip of the pose already, so nothing else may start first.
    if (const std::optional<PendingPose> pose = std::exchange(m_pendingPose, std::nullopt)) {
        SetAnimPercentByAnimName(pose->name, pose->fraction);
    } else {
        PlayAnimationFade(m_uLastQuestAnim, 0, true, 0);
    }
}

bool AnimationObject::Update(float fTime, float fDTime) {
    m_fLastDetalTime = fDTime;
    if (UsesTree() && m_bAutoUpdateAnim) {
        m_aniEvent->UpdateAnimationEvent(fDTime);
    }
    const bool awake = DynamicObject::Update(fTime, fDTime);
    m_fLastOffset += fDTime;
    if (!m_bLastAnimEventPlayed) {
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

void AnimationObject::__PlayAnim(int32_t /*nameid*/, float /*fFade*/, float /*offset*/) {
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

void AnimationObject::PlayAnimationFade(int32_t nameid, float fFadeLen, bool bForce, float fOffset) {
    if (nameid == 0) {
        return;
    }
    if (!bForce && nameid == m_uStartPlayAnim && !m_bLastQueued) {
        if (m_uLastQuestAnim != nameid) {  // The started animation goes on, and the pending one must not replace it.
            m_uLastQuestAnim = nameid;
            m_bLastAnimEventPlayed = true;
            m_pendingPose.reset();
        }
        return;
    }
    m_fLastOffset = fOffset;
    m_bLastQueued = false;
    if (!IsInited()) {
        m_uLastQuestAnim = nameid;
        m_bLastAnimEventPlayed = false;
        m_fLastFade = fFadeLen;
    } else if (_CheckAnimation()) {
        _UseAnimation(nameid, fFadeLen, bForce);
    }
}

void AnimationObject::_UseAnimation(int32_t nameid, float fFadeLen, bool bForce) {
    m_fLastFade = fFadeLen;
    m_uLastQuestAnim = nameid;
    if (!QuestAnimationByAnimID(nameid)) {
        m_bLastAnimEventPlayed = false;
    } else if (nameid != m_uStartPlayAnim || bForce || m_bLastQueued) {
        _InnerPlay(m_fLastFade);
    }
}

void AnimationObject::StartPendingRequest() {
    if (!m_bAnimInited || !IsInited() || m_uLastQuestAnim == m_uStartPlayAnim || !HasAnimation(m_uLastQuestAnim)) {
        return;
    }
    // The pose may belong to another clip, which is then requested and keeps the pose pending.
    if (const std::optional<PendingPose> pose = std::exchange(m_pendingPose, std::nullopt)) {
        SetAnimPercentByAnimName(pose->name, pose->fraction);
    } else {
        _InnerPlay(m_fLastFade);
    }
}

void AnimationObject::_InnerPlay(float fLen) {
    if (!m_bAnimInited) {
        return;
    }
    if (m_uParentEntityHandle != 0) {
        if (!FollowParentAnimation()) {
            m_bLastAnimEventPlayed = false;
            return;
        }
    } else if (const float life = GetAnimationLifeByAnimID(m_uLastQuestAnim); m_fLastOffset > life) {
        m_fLastOffset = life != 0 ? std::fmod(m_fLastOffset, life) : 0;
    }
    __PlayAnim(m_uLastQuestAnim, fLen, m_fLastOffset);
    m_bLastAnimEventPlayed = true;
    m_uStartPlayAnim = m_uLastQuestAnim;
    m_pendingPose.reset();  // Otherwise a later request whose clip must be loaded would get this pose.
}

/// Takes over the rate and the time of the parent. Returns false while the parent's own request is pending.
bool AnimationObject::FollowParentAnimation() {
    const auto* parent = ObjectSingleton::Inst->GetDynamicObject<AnimationObject>(m_uParentEntityHandle);
    if (parent == nullptr) {
        return true;
    }
    const int32_t requested = parent->GetCurrentAnimId();
    if (!parent->IsAnimStarted(requested)) {
        return false;
    }
    SetAnimationRate(parent->GetCurAniRate());
    m_fLastOffset = parent->GetAnimTimeByAnimId(requested) + m_fLastDetalTime;
    if (m_sysTimes-- == 0) {
        m_uParentEntityHandle = 0;
    }
    return true;
}

void AnimationObject::PlayAnimationQueued(const AnimationList& names, float fFade, bool bForce) {
    if (names != nullptr && !names->empty()) {
        m_bLastQueued = true;
        _UseAnimationQueued(names, fFade, bForce);
    }
}

void AnimationObject::_UseAnimationQueued(const AnimationList& names, float fFade, bool bForce) {
    m_fLastFade = fFade;
    m_uLastQuestAnimList = names;
    if (names != m_uStartPlayAnimList || bForce || !m_bLastQueued) {
        _InnerPlayQueued(fFade);
    }
}

void AnimationObject::_InnerPlayQueued(float fLen) {
    if (m_bAnimInited) {
        __PlayAnimQueued(m_uLastQuestAnimList, fLen);
        m_bLastAnimEventPlayed = true;
    }
    m_uStartPlayAnimList = m_uLastQuestAnimList;
}

void AnimationObject::_InnerInvPlay() {
    if (m_bAnimInited) {
        __PlayInvAnim(m_uLastQuestAnim);
        m_bLastAnimEventPlayed = true;
    }
    m_uStartPlayAnim = m_uLastQuestAnim;
}

void AnimationObject::SetDefaultAnimName(int32_t index) {
    m_DefaultAnim = index;
    m_strDefaultAnim = AnimationCsv::GetAnimNameByIndex(index);
    if (!m_bLastAnimEventPlayed) {
        PlayAnimationFade(index, 0, true, 0);
    }
}

void AnimationObject::ResetAnim() {
    m_uLastQuestAnim = m_DefaultAnim;
    ResetAnimation();
}

void AnimationObject::SetAnimAutoUpdate(bool automatic) {
    m_bAutoUpdateAnim = automatic;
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
    if (const int32_t presence = HasAnimationByID(index); presence != 0) {
        return presence == 2;
    }
    if (GlobalConfig::UseDevelop()) {
        LDebug::Error("object need animation " + m_ObjectInfo->m_strResName + "can not find anim" +
                      AnimationCsv::GetAnimNameByIndex(index));
    } else if (const auto row = GetAnimationCSV()) {
        const int32_t stand = AnimationCsv::GetStandAnimIndex();
        AddAnimation(row->ResIDOf(index), index, index == stand ? 0 : row->ResIDOf(stand));
    }
    return false;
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
    if (slot->resource != nullptr) {
        LDebug::Error("不能反复添加动画资源");
        return;
    }
    const OnResourceLoaded callback = runtime::Bind<&AnimationObject::OnAnimationLoaded>(this);
    const runtime::Value dependency = dependResID != 0 ? runtime::Value(dependResID) : runtime::Value();
    std::shared_ptr<Resource> resource = ResourceSingleton::Inst->LoadResourceByID(resID, callback, 1, 0, dependency);
    if (resource == nullptr || !AnimationIndexOf(*resource)) {
        ResourceSingleton::Inst->UnLoadResource(resource, callback);
        return;
    }
    slot->resource = std::move(resource);
    if (slot->resource->IsLoaded()) {
        CreateAnimationClip(index);
    }
}

std::optional<int32_t> AnimationObject::AnimationIndexOf(const Resource& resource) const {
    const auto* animation = dynamic_cast<const AnimationResource*>(&resource);
    return animation != nullptr ? std::optional(animation->GetAnimationIndex()) : std::nullopt;
}

void AnimationObject::OnAnimationLoaded(Resource& resource) {
    if (const std::optional<int32_t> index = AnimationIndexOf(resource)) {
        CreateAnimationClip(*index);
    }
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
    if (slot->resource == nullptr || !slot->resource->IsLoaded()) {
        return false;
    }
    auto* clip = dynamic_cast<runtime::AnimationClip*>(
        slot->resource->InstantiateSceneNodeAndCombine(eCullLayerDefine::eCL_Default));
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
    if (clip.Name() == m_strDefaultAnim) {
        m_anim->clip = &clip;
    }
    SetAnimationRateByID(index, slot.speed);
}

void AnimationObject::RemoveEvent(const OnResourceLoaded& callback) {
    for (const AnimationSlot& slot : m_animations) {
        if (slot.resource != nullptr) {
            slot.resource->RemoveEvent(callback);
        }
    }
}

void AnimationObject::DestroyResource() {
    for (int32_t index = 0; index < std::ssize(m_animations); ++index) {
        if (m_animations[index].resource == nullptr) {
            continue;
        }
        const AnimationSlot slot = std::exchange(m_animations[index], {});
        DestroyAnimationClip(index, *slot.resource);
        ResourceSingleton::Inst->UnLoadResource(slot.resource,
                                                runtime::Bind<&AnimationObject::OnAnimationLoaded>(this));
    }
}

void AnimationObject::DestroyAnimationClip(int32_t index, Resource& /*resource*/) {
    if (m_bAnimInited && m_anim) {
        m_anim->RemoveClip(AnimationCsv::GetAnimNameByIndex(index));
    }
}

bool AnimationObject::HasAnimation(int32_t index) {
    return m_bAnimInited && StateOf(index) != nullptr;
}

int32_t AnimationObject::HasAnimationByID(int32_t index) {
    if (HasAnimation(index)) {
        return 2;
    }
    const AnimationSlot* slot = SlotOf(index);
    return m_anim && slot != nullptr && slot->resource != nullptr ? 1 : 0;
}

bool AnimationObject::HasRequestFailed() const {
    if (!IsInited() || m_bLastAnimEventPlayed || StateOf(m_uLastQuestAnim) != nullptr) {
        return false;
    }
    const AnimationSlot* slot = SlotOf(m_uLastQuestAnim);
    return !m_anim || slot == nullptr || slot->resource == nullptr || slot->resource->HasFailed();
}

int32_t AnimationObject::GetAnimationResourceState(int32_t index) {
    if (HasAnimation(index)) {
        return 2;
    }
    const AnimationSlot* slot = SlotOf(index);
    if (slot == nullptr || slot->resource == nullptr) {
        return 0;
    }
    return slot->resource->IsLoaded() ? 2 : 1;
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

float AnimationObject::GetAnimTimeByAnimId(int32_t index) const {
    const ClipPlayer::State* state = StateOf(index);
    return state != nullptr ? state->time : 0;
}

float AnimationObject::GetAnimPercent() {
    const ClipPlayer::State* state = StateOf(m_animIdx);
    return state != nullptr ? state->NormalizedTime() : 0;
}

void AnimationObject::SampleState(const ClipPlayer::State& state, float seconds) {
    m_anim->StopAll();
    if (state.clip) {
        m_anim->SampleClip(*state.clip, seconds);
    }
}

void AnimationObject::SetAnimTime(float seconds) {
    if (const ClipPlayer::State* state = m_anim ? m_anim->Find(AnimationCsv::GetAnimNameByIndex(m_animIdx)) : nullptr) {
        SampleState(*state, seconds);
    }
}

bool AnimationObject::_SampleAnimation(const std::string& name, float fraction) {
    const ClipPlayer::State* state = IsInited() && m_anim ? m_anim->Find(name) : nullptr;
    if (state == nullptr) {
        return false;
    }
    SampleState(*state, state->Length() * fraction);
    m_bLastAnimEventPlayed = true;
    m_uStartPlayAnim = m_uLastQuestAnim;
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
    constexpr int32_t kLoading = 1;
    if (!IsInited() || HasAnimationByID(index) == kLoading) {
        m_pendingPose = PendingPose{name, fraction};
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
    }
    if (ClipPlayer::State* state = StateOf(index)) {
        state->speed = factor * m_fAnimationRate;
    }
}

void AnimationObject::InnerSetAnimationRate(float rate) {
    if (!m_bAnimInited || std::abs(rate - m_fAnimationRate) < 1e-5f) {
        return;
    }
    m_fAnimationRate = rate;
    for (int32_t index = 0; index < std::ssize(m_animations); ++index) {
        SetAnimationRateByID(index, m_animations[index].speed);
    }
}

float AnimationObject::GetCurAniRate() const {
    const AnimationSlot* slot = SlotOf(m_uStartPlayAnim);
    return (slot != nullptr ? slot->speed : 1) * m_fAnimationRate;
}

}  // namespace LightQz
