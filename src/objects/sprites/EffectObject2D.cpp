/*
 * Replays an effect's animations when it wakes and passes its update scale on to its animators.
 */
#include "objects/sprites/EffectObject2D.h"

#include "components/option/SceneNodeOption.h"
#include "objects/engine/EffectObject.h"

namespace LightQz {

void EffectObject2D::SetDeepSleep(bool sleep) {
    // The state is tested before the base call, so an effect that was not asleep does not restart.
    if (!sleep && m_nObjectState == eObjectState::eAsleep && m_voz) {
        m_voz->ResetAnimator();
        m_voz->ReplayCustom();
    }
    AnimationObject2D::SetDeepSleep(sleep);
}

void EffectObject2D::ApplyUpdateScale() {
    if (m_voz) {
        EffectObject::UpdateAnimatorSpeed(*m_voz, UpdateScale());
    }
}

}  // namespace LightQz
