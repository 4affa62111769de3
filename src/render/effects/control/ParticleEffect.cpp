#include "render/effects/control/ParticleEffect.h"

#include "runtime/particles/ParticleSystem.h"

namespace LightQz {
namespace {

using runtime::MinMaxCurve;

bool UsesCurves(const MinMaxCurve& value) {
    return value.mode == MinMaxCurve::Mode::Curve || value.mode == MinMaxCurve::Mode::TwoCurves;
}

/// The one number that scales the value in its mode.
float MagnitudeOf(const MinMaxCurve& value) {
    return UsesCurves(value) ? value.multiplier : value.constantMax;
}

/// A range between two constants keeps its proportions.
void SetMagnitude(MinMaxCurve& value, float magnitude) {
    if (UsesCurves(value)) {
        value.multiplier = magnitude;
        return;
    }
    if (value.constantMax != 0) {
        value.constantMin = value.constantMin / value.constantMax * magnitude;
    }
    value.constantMax = magnitude;
}

}  // namespace

static const runtime::Described<ParticleEffect> describedParticleEffect;

void ParticleEffect::Describe(runtime::TypeInfo<ParticleEffect>& type) {
    type.Name("Talo.EffectMake.ParticleEffect")
        .Base<BaseEffect>()
        .Field("m_Particle", &ParticleEffect::m_Particle)
        .Field("m_StartDelay", &ParticleEffect::m_StartDelay)
        .Field("m_StartLifeTime", &ParticleEffect::m_StartLifeTime)
        .Field("m_StartSpeed", &ParticleEffect::m_StartSpeed);
}

void ParticleEffect::F_Init() {
    m_Particle = GetNode().Get<runtime::ParticleSystem>();
    if (m_Particle) {
        const runtime::MainModule& main = m_Particle->Settings().main;
        m_StartDelay = MagnitudeOf(main.startDelay);
        m_StartLifeTime = MagnitudeOf(main.startLifetime);
        m_StartSpeed = MagnitudeOf(main.startSpeed);
    }
}

void ParticleEffect::F_SetSpeedZoom(float fZoom) {
    BaseEffect::F_SetSpeedZoom(fZoom);
    if (m_Particle) {
        runtime::MainModule& main = m_Particle->EditSettings().main;
        SetMagnitude(main.startDelay, m_StartDelay / m_fSpeedZoom);
        SetMagnitude(main.startLifetime, m_StartLifeTime / m_fSpeedZoom);
        SetMagnitude(main.startSpeed, m_StartSpeed * m_fSpeedZoom);
    }
}

void ParticleEffect::F_Play() {
    if (m_Particle) {
        m_Particle->Play();
    }
}

}  // namespace LightQz
