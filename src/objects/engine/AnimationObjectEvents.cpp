#include "components/option/SceneNodeOption.h"
#include "objects/animevent/ConcomitantEffect.h"
#include "objects/animevent/ConcomitantEffectManager.h"
#include "objects/animevent/LQzAnimationEvent.h"
#include "objects/animevent/UseEventData.h"
#include "objects/engine/AnimationObject.h"
#include "resources/core/AnimationCsv.h"
#include "runtime/core/Required.h"

namespace LightQz {

// The event player ----------------------------------------------------------------------------------------------------

void AnimationObject::CreateEventPlayer() {
    m_aniEvent = std::make_unique<LQzAnimationEvent>(this, m_ObjectInfo->m_nAnimTree);
}

void AnimationObject::SetUseAnimationEventTree(bool use, int32_t treeId) {
    m_ObjectInfo->m_bUseAnimTree = use;
    m_play.treeIsNew = m_play.treeIsNew && !IsInited();
    if (!use) {
        if (const auto ended = std::exchange(m_aniEvent, nullptr)) {
            _StopPlay();
            ended->Interrupt();
        }
        return;
    }
    if (m_aniEvent == nullptr || treeId != m_ObjectInfo->m_nAnimTree) {
        m_ObjectInfo->m_nAnimTree = treeId;
        CreateEventPlayer();
    }
    StopDefaultClip();
    SetDefaultAnimName(AnimationCsv::GetStandAnimIndex());
}

/// The tree decides what plays, so the clip player must not start a clip by itself.
void AnimationObject::StopDefaultClip() {
    if (m_voz && m_voz->_op != nullptr && (RootClipPlayer() != nullptr || m_voz->OptimizeAnim())) {
        RootClipPlayer()->clip = nullptr;
    }
}

bool AnimationObject::NeedSetTree(bool use, int32_t treeId) const {
    return m_ObjectInfo->m_bUseAnimTree == use && m_ObjectInfo->m_nAnimTree == treeId;
}

void AnimationObject::PassEvent(Pooled<UseEventData> usd) {
    UseEventData& event = runtime::Required(usd.get());
    m_usd = std::move(usd);
    if (!UsesTree()) {
        return;
    }
    if (event.nEvent == 0) {
        m_aniEvent->ReturnRootState(true, event.fFadeTime);
        return;
    }
    event.nState = GetCurGameState();
    m_aniEvent->PassEvent(event);
}

void AnimationObject::PassFullEvent(int32_t nEventTree, Pooled<UseEventData> usd) {
    if (!NeedSetTree(true, nEventTree)) {
        SetUseAnimationEventTree(true, nEventTree);
    }
    SetCurGameState(runtime::Required(usd.get()).nState);
    usd->onEndPrm = -1;
    PassEvent(std::move(usd));
}

void AnimationObject::ReSetEvent(float fFadeTime) {
    if (UsesTree() && !m_aniEvent->ReturnRootState(true, fFadeTime) && m_play.treeIsNew) {
        // The tree has yet to start, and would keep what was requested before.
        PlayAnimationFade(m_play.defaultIndex, fFadeTime, true, 0);
    }
}

void AnimationObject::ResetAnimation() {
    if (m_aniEvent != nullptr) {
        m_aniEvent->Reset();
    }
}

void AnimationObject::SetAnimationTree(int32_t treeId) {
    if (m_aniEvent != nullptr) {
        m_aniEvent->SetAnimationTree(treeId);
    }
}

void AnimationObject::SetRootAnimClip(int32_t clipId) {
    if (std::exchange(m_play.rootClip, clipId) != clipId && m_aniEvent != nullptr) {
        m_aniEvent->SetRootAnimClip(clipId);
    }
}

void AnimationObject::ReplayCurrentAnimId() {
    if (m_aniEvent != nullptr) {
        PlayAnimationFade(m_aniEvent->GetCurAnimId(), 0, true, 0);
    }
}

float AnimationObject::GetAnimationProcess() const {
    return m_aniEvent != nullptr ? m_aniEvent->GetAnimationProcess() : 0;
}

bool AnimationObject::IsAnimationProtected() const {
    return m_aniEvent != nullptr && m_aniEvent->IsProtected();
}

const AnimationEventLeaf* AnimationObject::GetCurAniEventLeaf() const {
    return m_aniEvent != nullptr ? m_aniEvent->GetCurPlayLeaf() : nullptr;
}

// Accompanying effects ------------------------------------------------------------------------------------------------

template <class Predicate>
void AnimationObject::DeleteConcomitantEffectsIf(Predicate ends) {
    for (std::size_t i = m_lisAllConcomitantEffect.size(); i-- > 0;) {
        if (const std::shared_ptr<ConcomitantEffect> effect = m_lisAllConcomitantEffect[i]; ends(*effect)) {
            std::erase(m_lisAllConcomitantEffect, effect);
            ConcomitantEffectManager::Inst->DeleteCCME(effect);
        }
    }
}

bool AnimationObject::LateUpdate(double fTime, float fDTime) {
    if (UsesTree() && m_play.isAutomatic) {
        m_aniEvent->UpdateAfter(fTime, fDTime);
    }
    DeleteConcomitantEffectsIf([fDTime](ConcomitantEffect& effect) { return !effect.UpdateState(fDTime); });
    return true;
}

void AnimationObject::__NotityAnimStart(int32_t nameid) {
    DeleteConcomitantEffectsIf([nameid](ConcomitantEffect& effect) {
        return !effect.AnimationChange(nameid) || ConcomitantEffect::m_bConEffectPlay;
    });
    _AutoRegConcomitantEvent(nameid);
}

void AnimationObject::_AutoRegConcomitantEvent(int32_t index) {
    ConcomitantEffectManager& manager = *ConcomitantEffectManager::Inst;
    if (auto effect = manager.CreateCCME(index, manager.FindEffectId(m_nResID, index), m_nResID)) {
        effect->SetDependObject(this);
        m_lisAllConcomitantEffect.push_back(std::move(effect));
    }
}

void AnimationObject::ReleaseEvents() {
    m_aniEvent = nullptr;
    m_usd = nullptr;
    DeleteConcomitantEffectsIf([](ConcomitantEffect&) { return true; });
}

}  // namespace LightQz
