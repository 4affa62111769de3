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

    /// What changes in every step.
    struct Motion {
        Vec3 position;
        Vec3 velocity;   // Without the velocity over lifetime.
        float life = 0;  // The fraction of the lifetime that has passed. It is below 1.
        float lifetime = 0;
    };
    /// The start values, apart from the rotation, which is the current one.
    struct Look {
        Color color;
        Vec3 size;
        uint32_t seed = 0;
        Vec3 rotation;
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
        return velocity_.enabled ? motion.velocity + AddedVelocity(motion.life, look.seed) : motion.velocity;
    }
    Color ColorOf(const Motion& motion, const Look& look) const {
        return hasColor_ ? look.color * color_.At(motion.life, look.seed, Trait::Color) : look.color;
    }
    Vec3 SizeOf(const Motion& motion, const Look& look) const {
        return size_.enabled ? Scale(look.size, size_.At(motion.life, look.seed, Trait::Size)) : look.size;
    }

    /// The box around the positions of all particles, in the simulation space.
    Bounds PositionBounds() const;

private:
    /// The tables of a module that has one curve for all axes or one for each.
    struct AxisTables {
        void Bake(const AxisModule& module);
        Vec3 At(float life, uint32_t seed, Trait trait) const {
            const float first = x.At(life, seed, trait);
            return separate ? Vec3{first, y.At(life, seed, trait), z.At(life, seed, trait)} : Vec3{first, first, first};
        }

        bool enabled = false;
        bool separate = false;
        LifeTable<float> x, y, z;
    };

    void Bake();
    void Begin();
    /// Runs `seconds` in at most `mostSteps` steps, while the emitter moves in a straight line to its current position.
    void Run(float seconds, int32_t mostSteps);
    void MoveAll(float seconds);
    /// Returns false if the particle has died.
    bool Move(Motion& motion, Look& look, float seconds, float damping) const;
    Vec3 AddedVelocity(float life, uint32_t seed) const;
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
    Vec3 leastGravity_, mostGravity_;  // Each particle has a value between these.
    Vec3 lowestPosition_, highestPosition_;

    bool baked_ = false;
    AxisTables velocity_, size_, spin_;
    bool hasColor_ = false;
    LifeTable<Color> color_;
    LifeTable<float> speedLimit_;

    std::vector<Motion> motions_;
    std::vector<Look> looks_;
    std::vector<Vec4> customData_;
};

}  // namespace runtime::particles
