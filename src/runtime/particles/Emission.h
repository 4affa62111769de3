#pragma once

#include <span>
#include <vector>

#include "runtime/particles/ParticleMath.h"
#include "runtime/particles/ParticleModules.h"

namespace runtime::particles {

/// A particle that is born during a step.
struct Birth {
    float age = 0;        // Seconds from its birth to the end of the step.
    float cycleTime = 0;  // When it is born, as a fraction of the duration.
    int32_t burstIndex = 0;
    int32_t burstSize = 0;  // 0 if it does not belong to a burst.
};

/// The clock of a particle system: it runs through the start delay and the cycles, and tells the simulation when
/// particles are born. The work of a step is limited by the room for new particles, whatever the rates are.
class Emission {
public:
    explicit Emission(const ParticleSettings& settings) : settings_(settings) {}

    /// The duration of the settings, limited to a usable range.
    float Duration() const;
    /// The current time as a fraction of the duration.
    float CycleTime() const;

    void Start(float delay);
    void Stop() { running_ = false; }
    /// False after `Stop` and after the only cycle of a system that does not loop.
    bool Running() const { return running_; }

    /// Advances by `seconds`, in which the emitter has moved by `distance`. Returns at most `room` births, which are
    /// valid until the next call.
    std::span<const Birth> Advance(float seconds, float distance, int32_t room, RandomStream& random);

private:
    /// The part of a step that lies within one cycle. It includes its start but not its end.
    struct Window {
        double from, to;
        double stepEnd;  // It may lie beyond the end of the cycle.
    };

    void EmitBurst(const EmissionModule::Burst& burst, const Window& window, RandomStream& random);
    void EmitEvenly(double count, double& carry, const Window& window);
    void Add(double time, const Window& window, int32_t burstIndex, int32_t burstSize);

    const ParticleSettings& settings_;
    bool running_ = false;
    double time_ = 0;  // Seconds into the current cycle. It is negative during the start delay.
    // The fractions of a particle that the two rates have accumulated.
    double timeCarry_ = 0;
    double distanceCarry_ = 0;
    int32_t room_ = 0;
    std::vector<Birth> births_;
};

}  // namespace runtime::particles
