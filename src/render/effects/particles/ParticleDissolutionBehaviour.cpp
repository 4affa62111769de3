/*
 * Computes a dissolve amount for each live particle from its remaining life, its alpha or both.
 * `Start` finds the particle system and its material, turns on the custom data stream and sizes
 * the buffer. `LateUpdate` then reads the particles into that buffer and writes one vector for
 * each. If `Start` finds no system or no material, it logs an error and `LateUpdate` does nothing.
 */
#include "render/effects/particles/ParticleDissolutionBehaviour.h"

#include <algorithm>

#include "kernel/core/CloneTarget.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"

namespace LightQz {
namespace {

float RemainingLifeFraction(const runtime::Particle& particle) {
    // A particle with 3 of 4 seconds left gives 0.75. The comparison also avoids a division by
    // zero, because a lifetime of 0 with 0 remaining gives 1.
    return particle.remainingLifetime < particle.startLifetime ? particle.remainingLifetime / particle.startLifetime
                                                               : 1;
}

/// The particle's alpha, rounded to the 8 bits that a stored colour has.
float RoundedAlpha(const runtime::Particle& particle) {
    // An alpha of 0.25 becomes 63.75, is rounded to 64 and comes back as about 0.251. Values
    // outside 0 to 1 are clamped first.
    return static_cast<float>(std::clamp(runtime::RoundToInt(particle.color.a * 255), 0, 255)) * 0.00392156f;
}

}  // namespace

static const runtime::Described<ParticleDissolutionBehaviour> describedParticleDissolutionBehaviour;

void ParticleDissolutionBehaviour::Describe(runtime::TypeInfo<ParticleDissolutionBehaviour>& type) {
    type.Name("LightQz.RenderSystem.SpeEffect.ParticleDissolutionBehaviour")
        .Base<RuvoBehaviour>()
        .Field("mConrtolMode", &ParticleDissolutionBehaviour::mConrtolMode);
}

void Describe(runtime::TypeInfo<ParticleDissolutionBehaviour::ControlMode>& type) {
    using enum ParticleDissolutionBehaviour::ControlMode;
    type.Name("LightQz.RenderSystem.SpeEffect.ControlMode")
        .Value("eLifeTime", eLifeTime)
        .Value("eAlpha", eAlpha)
        .Value("eLifeTimeMultiAlpha", eLifeTimeMultiAlpha);
}

void ParticleDissolutionBehaviour::Start() {
    PS = GetNode().Get<runtime::ParticleSystem>();
    if (!PS) {
        LDebug::Error("ParticleDissolution Behaviour 找不到 ParticleSystem！");
        return;
    }
    if (runtime::ParticleRenderer* renderer = PS->GetRenderer()) {
        mMaterial = renderer->SharedMaterial();
        // The shader receives the amounts through this stream, so without it the work of
        // `LateUpdate` would not show.
        renderer->streamsCustomData = true;
    }
    if (!mMaterial) {
        LDebug::Error("ParticleDissolution Behaviour ParticleSystem 还没有设置材质！");
    }
    // A negative maximum would turn into a huge unsigned size, so it counts as 0.
    mParticles.resize(std::max(PS->Settings().main.maxParticles, 0));
}

void ParticleDissolutionBehaviour::LateUpdate() {
    using enum ControlMode;
    // The combined mode sets both flags. A factor that the mode does not use stays at 1 and drops
    // out of the product below.
    const bool byLife = mConrtolMode == eLifeTime || mConrtolMode == eLifeTimeMultiAlpha;
    const bool byAlpha = mConrtolMode == eAlpha || mConrtolMode == eLifeTimeMultiAlpha;
    if (!mMaterial || !PS || (!byLife && !byAlpha)) {
        return;
    }
    const int32_t count = PS->GetParticles(mParticles);
    const std::span<runtime::Vec4> customData = PS->CustomData();
    // The buffer has the size of the maximum, so only its first `count` entries belong to this
    // frame.
    for (int32_t i = 0; i < count; ++i) {
        const float alpha = byAlpha ? RoundedAlpha(mParticles[i]) : 1;
        const float life = byLife ? RemainingLifeFraction(mParticles[i]) : 1;
        // An alpha of 0.8 with 0.75 of the life left gives 1 - 0.6, so 0.4 is dissolved. The
        // amount is in x, and the other components are overwritten with 0.
        customData[i] = {1 - alpha * life, 0, 0, 0};
    }
}

void ParticleDissolutionBehaviour::CloneTo(RuvoBehaviour* other) const {
    RuvoBehaviour::CloneTo(other);
    // Only the mode is copied. The system, the material and the buffer belong to this node, and
    // the clone finds its own in `Start`.
    CloneTarget<ParticleDissolutionBehaviour>(other).mConrtolMode = mConrtolMode;
}

RuvoBehaviour* ParticleDissolutionBehaviour::NewEmpty() const {
    return runtime::Make<ParticleDissolutionBehaviour>();
}

}  // namespace LightQz
