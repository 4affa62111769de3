#include "objects/sprites/EffectObject2D.h"

#include "components/option/SceneNodeOption.h"
#include "objects/engine/EffectObject.h"

namespace LightQz {

void EffectObject2D::SetUpdateScale(float scale) {
    AnimationObject2D::SetUpdateScale(scale);
    if (IsInited() && m_bUpdateScaleChanged) {
        UpdateAnimatorSpeed();
    }
}

void EffectObject2D::SetDeepSleep(bool sleep) {
    if (!sleep && m_nObjectState == eObjectState::eAsleep && m_voz) {
        m_voz->ResetAnimator();
        m_voz->ReplayCustom();
    }
    AnimationObject2D::SetDeepSleep(sleep);
}

void EffectObject2D::_UpdateObjectInfo(Resource& resource) {
    AnimationObject2D::_UpdateObjectInfo(resource);
    UpdateAnimatorSpeed();
}

void EffectObject2D::_ReSetResInfo(Resource& resource) {
    AnimationObject2D::_ReSetResInfo(resource);
    UpdateAnimatorSpeed();
}

void EffectObject2D::_SetColor() {
    if (IsInited()) {
        AnimationObject2D::_SetColor();
    }
}

void EffectObject2D::UpdateAnimatorSpeed() {
    if (m_voz) {
        EffectObject::UpdateAnimatorSpeed(*m_voz, m_fUpdateScale);
    }
    m_bUpdateScaleChanged = false;
}

}  // namespace LightQz
