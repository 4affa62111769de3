#pragma once

#include <memory>
#include <span>

#include "runtime/animation/Animated.h"
#include "runtime/particles/ParticleModules.h"
#include "runtime/particles/ParticleRenderer.h"

namespace runtime {
namespace particles {
class Simulation;
}

/// A copy of the state of one live particle.
struct Particle {
    Vec3 position, velocity;  // In the simulation space.
    float remainingLifetime = 0, startLifetime = 0;
    Color color;  // With the colour over lifetime applied.
};

/// Emits and simulates particles on the CPU; the `ParticleRenderer` on its node draws them. It starts playing when it
/// is enabled, if `playOnAwake` is set, and disabling stops and clears it. Cloning copies the settings but not the
/// particles. Settings may hold any value: those that make no sense are limited to a usable range.
class ParticleSystem final : public Animated {
public:
    ParticleSystem();
    ~ParticleSystem() override;

    /// Adds a system together with its renderer.
    static ParticleSystem& AddTo(Node& node);
    ParticleRenderer* GetRenderer() const;

    const ParticleSettings& Settings() const { return settings_; }
    /// Changes take effect in the next step. Do not keep the reference.
    ParticleSettings& EditSettings();

    // These four also apply to the systems on the nodes below.
    /// Resumes a paused system and restarts one that has stopped emitting.
    void Play();
    void Pause();
    /// Stops emitting; the live particles go on.
    void Stop();
    void Clear();
    /// True while it emits or has live particles, unless it is paused.
    bool IsPlaying() const;
    bool IsPaused() const { return paused_; }

    int32_t ParticleCount() const;
    /// Copies as many live particles as fit, the oldest first, and returns their number.
    int32_t GetParticles(std::span<Particle> particles) const;
    /// One value for each live particle, in the order of `GetParticles`. It is zero at birth and stays with its
    /// particle. The renderer can pass it to the shader.
    std::span<Vec4> CustomData();

    static void Describe(TypeInfo<ParticleSystem>& type);

protected:
    void Step(float seconds) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class ParticleRenderer;

    void PlayAlone();

    ParticleSettings settings_;
    const std::unique_ptr<particles::Simulation> simulation_;
    bool paused_ = false;
};

extern template const Type& TypeOf<ParticleSystem>();

}  // namespace runtime
