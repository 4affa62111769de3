#include "render/effects/control/AniEffect.h"

#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/scene/Node.h"

namespace LightQz {

static const runtime::Described<AniEffect> describedAniEffect;

void AniEffect::Describe(runtime::TypeInfo<AniEffect>& type) {
    type.Name("Talo.EffectMake.AniEffect")
        .Base<BaseEffect>()
        .Field("m_Ani", &AniEffect::m_Ani)
        .Field("m_Anim", &AniEffect::m_Anim)
        .Field("m_AniName", &AniEffect::m_AniName);
}

runtime::Animator* AniEffect::V_Ani() const {
    return m_Ani.Get();
}

runtime::ClipPlayer* AniEffect::V_Anim() const {
    return m_Anim.Get();
}

const std::string& AniEffect::ClipName() const {
    return m_AniName.empty() ? m_Anim->clip->Name() : m_AniName;
}

void AniEffect::F_Init() {
    m_Anim = GetNode().Get<runtime::ClipPlayer>();
    if (!m_Anim) {
        m_Ani = GetNode().Get<runtime::Animator>();
    }
    F_SetSpeedZoom(m_fSpeedZoom);
}

void AniEffect::F_SetAnimation(runtime::ClipPlayer* player) {
    m_Anim = player;
    m_Ani = nullptr;
    F_SetSpeedZoom(m_fSpeedZoom);
}

void AniEffect::F_SetSpeedZoom(float fZoom) {
    m_fSpeedZoom = fZoom;
    if (m_Anim) {
        if (runtime::ClipPlayer::State* state = m_Anim->clip ? m_Anim->Find(ClipName()) : nullptr) {
            state->speed = fZoom;
        }
    } else if (m_Ani) {
        m_Ani->speed = fZoom;
    }
}

void AniEffect::F_Play() {
    if (!m_Anim) {
        F_Init();
    }
    if (m_Anim && m_Anim->clip) {
        m_Anim->Play(ClipName());
    } else if (m_Ani) {
        if (!m_AniName.empty()) {
            m_Ani->Play(m_AniName);
        }
        m_Ani->Step(0);
    }
}

}  // namespace LightQz
