#pragma once

#include "render/effects/control/BaseEffect.h"

namespace runtime {
class ParticleSystem;
}

namespace LightQz {

/// Plays a particle system at the speed of its `EffectControl`, by scaling the start values of new particles.
class ParticleEffect final : public BaseEffect {
public:
    /// Takes the node's particle system and stores its start values as those of speed 1. Only `EffectControl::F_Init`
    /// calls it; a template carries the stored values.
    void F_Init();
    void F_SetSpeedZoom(float fZoom) override;
    void F_Play() override;

    static void Describe(runtime::TypeInfo<ParticleEffect>& type);

private:
    runtime::Ref<runtime::ParticleSystem> m_Particle;
    float m_StartDelay = 0;
    float m_StartLifeTime = 0;
    float m_StartSpeed = 0;
};

}  // namespace LightQz
