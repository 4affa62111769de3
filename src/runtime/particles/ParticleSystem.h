#pragma once

#include <span>

#include "runtime/animation/Animated.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/particles/ParticleModules.h"

namespace runtime {

class ParticleRenderer;

/// A copy of the state of one live particle.
struct Particle {
    Vec3 position, velocity;  // In the simulation space.
    float remainingLifetime = 0, startLifetime = 0;
    Color color;  // With the colour over lifetime applied.
};

/// Emits and simulates particles on the CPU; the `ParticleRenderer` on its node draws them. It starts playing when it
/// is enabled, if `playOnAwake` is set. Cloning copies the settings but not the particles.
class ParticleSystem final : public Animated {
public:
    /// Adds a system together with its renderer.
    static ParticleSystem& AddTo(Node& node);
    ParticleRenderer* GetRenderer() const;

    const ParticleSettings& Settings() const;
    /// Changes take effect in the next step. Do not keep the reference.
    ParticleSettings& EditSettings();

    // These also apply to the systems on the nodes below.
    /// Resumes a paused system and restarts one that has stopped emitting.
    void Play();
    void Pause();
    /// Stops emitting; the live particles go on.
    void Stop();
    void Clear();
    bool IsPlaying() const;
    bool IsPaused() const;

    int32_t ParticleCount() const;
    /// Copies as many live particles as fit, and returns their number.
    int32_t GetParticles(std::span<Particle> particles) const;
    /// One value for each live particle, in the order of `GetParticles`. The renderer can pass it to the shader.
    std::span<Vec4> CustomData();

    static void Describe(TypeInfo<ParticleSystem>& type);

protected:
    void Step(float seconds) override;
};

/// Draws all particles of the system on its node in one draw call, facing the camera that is rendering.
class ParticleRenderer final : public Renderer {
public:
    enum class Mode : int32_t { Billboard, Stretch, HorizontalBillboard, VerticalBillboard, Mesh, None };
    enum class Alignment : int32_t { View, World, Local, Facing, Velocity };
    enum class Sort : int32_t { None, Distance, OldestInFront, YoungestInFront };

    Mode renderMode = Mode::Billboard;
    Alignment alignment = Alignment::View;
    Ref<runtime::Mesh> mesh;
    float normalDirection = 1;
    float minParticleSize = 0, maxParticleSize = 0.5f;  // Fractions of the viewport.
    float cameraVelocityScale = 0, lengthScale = 2, velocityScale = 0;
    Sort sortMode = Sort::None;
    float sortingFudge = 0;  // Added to the distance by which the camera sorts this renderer.
    Vec3 pivot;
    /// Passes the x of the custom data to the shader, as the z of the first uv set.
    bool streamsCustomData = false;

    runtime::Mesh* MeshToDraw() override;
    static void Describe(TypeInfo<ParticleRenderer>& type);
};

}  // namespace runtime
