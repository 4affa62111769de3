#pragma once

#include <vector>

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/particles/ParticleSystem.h"

namespace LightQz {

/// Dissolves the particles of the system on its node as they age or fade. Every frame it writes an amount from 0
/// (intact) to 1 (gone) into each particle's custom data, which the renderer passes to the shader. Templates add it.
class ParticleDissolutionBehaviour final : public RuvoBehaviour {
public:
    enum class ControlMode : int32_t { eLifeTime, eAlpha, eLifeTimeMultiAlpha };

    /// An unknown mode leaves the custom data as it is.
    ControlMode mConrtolMode = ControlMode::eLifeTime;

    void Start() override;
    void LateUpdate() override;

    void CloneTo(RuvoBehaviour* other) const override;
    RuvoBehaviour* NewEmpty() const override;
    static void Describe(runtime::TypeInfo<ParticleDissolutionBehaviour>& type);

private:
    runtime::Ref<runtime::ParticleSystem> PS;
    runtime::Ref<runtime::Material> mMaterial;  // Nothing is computed without it.
    std::vector<runtime::Particle> mParticles;  // Sized once, for the system's maximum count.
};

void Describe(runtime::TypeInfo<ParticleDissolutionBehaviour::ControlMode>& type);

}  // namespace LightQz
