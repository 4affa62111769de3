#pragma once

namespace runtime {
class ParticleSystem;
}

namespace LightQz {

/// Checked changes to a particle system. The weather uses it to scale the strength of its particles.
struct ParticleSystemProxy {
    /// Sets the emission rate over time, from 0 to 110 particles per second. Logs and returns false without a system,
    /// for another value, or if the rate is not a constant.
    static bool SetROTConst(runtime::ParticleSystem* system, float val);
};

}  // namespace LightQz
