#pragma once

#include "runtime/math/Shapes.h"
#include "runtime/particles/EmitterPose.h"
#include "runtime/particles/EmitterShape.h"
#include "runtime/particles/LifeTable.h"

namespace runtime::particles {

/// The live particles of one `ParticleSystem`, which steps them; the mesh builder reads them. They are stored in the
/// order of their birth, so that overlapping particles do not change places when others die.
class Simulation {
public:
    /// A larger `maxParticles` is reduced to this.
    static constexpr int32_t kMostParticles = 100000;

    /// What changes in every step. The life is the fourth value of the position, so that moving a particle also ages
    /// it.
    struct Motion {
        Float4 position;
        Float4 velocity;  // Without the velocity over lifetime.

        /// The fraction of the lifetime that has passed. It is below 1.
        float Life() const { return position[3]; }
    };
    /// The start values, apart from the rotation, which is the current one.
    struct Look {
        Color color;
        Vec3 size;
        float lifetime = 0;
        Vec3 rotation;
        uint32_t seed = 0;
    };

    explicit Simulation(const ParticleSettings& settings);

    const ParticleSettings& Settings() const { return settings_; }
    void SettingsChanged() { baked_ = false; }
    /// Starts emitting from time 0. The start delay and the prewarming are left to the next step, because callers
    /// usually place the node and change settings after they have enabled it.
    void Start() { starting_ = true; }
    void StopEmitting();
    bool Emitting() const { return starting_ || emission_.Running(); }
    void Clear() { Resize(0); }
    void Advance(float seconds, const EmitterPose& pose);

    // These arrays have one entry for each live particle.
    std::span<const Motion> Motions() const { return motions_; }
    std::span<const Look> Looks() const { return looks_; }
    std::span<Vec4> CustomData() { return customData_; }
    std::span<const Vec4> CustomData() const { return customData_; }

    // The current values of a particle, with the modules over lifetime applied.
    Vec3 VelocityOf(const Motion& motion, const Look& look) const {
        return Xyz(velocity_.Empty() ? motion.velocity : motion.velocity + AddedVelocity(motion.Life(), look.seed));
    }
    Color ColorOf(const Motion& motion, const Look& look) const {
        const Float4 start = Wide(look.color);
        return std::bit_cast<Color>(color_.Empty() ? start : start * color_.At(motion.Life(), look.seed));
    }
    Float4 SizeOf(const Motion& motion, const Look& look) const {
        return size_.Empty() ? Wide(look.size) : Wide(look.size) * size_.At(motion.Life(), look.seed);
    }

    /// The box around the positions of all particles, in the simulation space.
    Bounds PositionBounds() const;

private:
    void Bake();
    void Begin();
    /// Runs `seconds` in at most `mostSteps` steps, while the emitter moves in a straight line to its current position.
    void Run(float seconds, int32_t mostSteps);
    void UpdateGravity();
    void MoveAll(float seconds);
    /// Returns false if the particle has died.
    bool Move(Motion& motion, Look& look, float seconds, float damping) const;
    Float4 AddedVelocity(float life, uint32_t seed) const;
    /// The part of the velocity that exceeds the limit.
    Vec3 ExcessVelocity(Vec3 velocity, float life, uint32_t seed) const;
    /// The fraction of the excess velocity that a particle loses in this time.
    float Damping(float seconds) const;
    /// `offset` leads from the emitter's current position to its position at the time of birth.
    void Spawn(const Birth& birth, Vec3 offset);
    Vec3 StartValues(const AxisCurves& curves, float cycleTime);
    void Resize(std::size_t count);

    const ParticleSettings& settings_;
    Emission emission_;
    EmitterShape shape_;
    RandomStream random_;
    bool starting_ = false;

    EmitterPose pose_;
    Vec3 lastPosition_;
    Float4 leastGravity_{}, gravityRange_{};  // Each particle adds a random part of the range.
    bool gravityVaries_ = false;
    Float4 lowestPosition_{}, highestPosition_{};

    // The tables of disabled modules are empty.
    bool baked_ = false;
    LifeTable velocity_{Trait::Velocity}, speedLimit_{Trait::Limit};
    LifeTable color_{Trait::Color}, size_{Trait::Size}, spin_{Trait::Spin};

    std::vector<Motion> motions_;
    std::vector<Look> looks_;
    std::vector<Vec4> customData_;
};

}  // namespace runtime::particles
