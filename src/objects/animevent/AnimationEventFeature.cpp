/*
 * Forwards events and queries from a display to its body, and keeps a value copy of the last
 * event. `PassEvent` stores the copy and then hands the record to the body, while `UpdateEventTo`
 * replays the stored copy on another feature. `m_ani` is the body seen as an animation object, and
 * it is looked up again when the body changes.
 */
#include "objects/animevent/AnimationEventFeature.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/AnimationObject.h"
#include "objects/tables/DISPLAYCONFIG.h"

namespace LightQz {

bool AnimationEventFeature::InitSelf() {
    m_ani = dynamic_cast<AnimationObject*>(m_object.Get());
    // `AnimLoaded` is also true without an animation object and after a failed request, so neither
    // case holds this condition back.
    if (m_disyplayobject->NeedWaitAnim()) {
        m_con->AddCondition(runtime::Bind<&AnimationEventFeature::AnimLoaded>(this));
    }
    return true;
}

void AnimationEventFeature::ResetFeatureEnd(DynamicObject* body, std::shared_ptr<DISPLAYCONFIG> row) {
    Feature::ResetFeatureEnd(body, std::move(row));
    m_ani = dynamic_cast<AnimationObject*>(body);
    if (!m_ani) {
        LDebug::Warning("effect ", kGenericObjectTypeName, " can not set animationevent!");
        return;
    }
    m_ani->SetUseAnimationEventTree(body->GetObjectBaseInfo()->m_bUseAnimTree, m_display->_nAnimTree);
    m_ani->ResetAnimation();
}

void AnimationEventFeature::WillDestroy() {
    // The body is reset only while its engine object still has a clip player. Otherwise the stored
    // event stays until `Destroy` clears it.
    if (m_object && m_object->GetObject() != nullptr && m_object->GetObject()->Get<runtime::ClipPlayer>() != nullptr) {
        ReSetEvent(0);
    }
}

void AnimationEventFeature::Destroy() {
    _ResetEvent();
    m_ani = nullptr;
    Feature::Destroy();
}

void AnimationEventFeature::PassEvent(Pooled<UseEventData> usd) {
    // The copy must be taken before the move below gives the record away. Without a body the event
    // is still remembered.
    SetUseData(usd.get());
    if (m_object && usd != nullptr) {
        m_object->PassEvent(std::move(usd));
    }
}

void AnimationEventFeature::UpdateEventTo(AnimationEventFeature* other) const {
    if (other == nullptr || !m_bHasEvent) {
        return;
    }
    // The other feature gives its record away to its body, so it needs one of its own and not
    // `m_usd`.
    Pooled<UseEventData> copy = Take<UseEventData>();
    copy->Initialize();
    m_usd.CloneTo(copy.get(), false);
    other->PassEvent(std::move(copy));
}

void AnimationEventFeature::ReSetEvent(float fFadeTime) {
    _ResetEvent();
    if (m_ani) {
        m_ani->ReSetEvent(fFadeTime);
    }
}

void AnimationEventFeature::ResetEventTo(AnimationEventFeature* other, float fFadeTime) {
    if (other != nullptr) {
        other->ReSetEvent(fFadeTime);
    }
}

void AnimationEventFeature::SetUseData(const UseEventData* usd) {
    if (usd != nullptr) {
        usd->_CloneTo(&m_usd);
        m_bHasEvent = true;
    }
}

void AnimationEventFeature::_ResetEvent() {
    m_usd.Initialize();
    m_bHasEvent = false;
}

AnimationObject* AnimationEventFeature::GetAnimationObject() const {
    return m_ani.Get();
}

const AnimationEventLeaf* AnimationEventFeature::GetCurAniEventLeaf() const {
    return m_ani ? m_ani->GetCurAniEventLeaf() : nullptr;
}

int32_t AnimationEventFeature::GetCurGameState() const {
    return m_ani ? m_ani->GetCurGameState() : 0;
}

void AnimationEventFeature::SetCurGameState(int32_t uState) {
    if (m_ani) {
        m_ani->SetCurGameState(uState);
    }
}

int32_t AnimationEventFeature::GetAnimationEventTree() const {
    return m_ani ? m_ani->GetAnimationEventTree() : 0;
}

void AnimationEventFeature::SetUseAnimationEventTree(bool bUse, int32_t uNewId) {
    if (m_ani) {
        m_ani->SetUseAnimationEventTree(bUse, uNewId);
    }
}

float AnimationEventFeature::GetAnimationProcess() const {
    return m_ani ? m_ani->GetAnimationProcess() : 0;
}

bool AnimationEventFeature::IsAnimationProtected() const {
    return m_ani && m_ani->IsAnimationProtected();
}

void AnimationEventFeature::SetDefaultAnimName(int32_t u) {
    if (m_ani) {
        m_ani->SetDefaultAnimName(u);
    }
}

bool AnimationEventFeature::AnimLoaded() const {
    return !m_ani || m_ani->LastAminEventPlayed() || m_ani->HasRequestFailed();
}

bool AnimationEventFeature::IsDefaultAnimationLoaded() const {
    constexpr int32_t kPresent = 2;
    // A tree id of 0 names nothing to load and counts as loaded. For other ids, any answer but 2
    // counts as not loaded.
    return m_ani && (m_display->_nAnimTree == 0 || m_ani->HasAnimationByID(m_display->_nAnimTree) == kPresent);
}

}  // namespace LightQz
