#pragma once

namespace runtime {
class ParticleSystem;
}

namespace LightQz {

class RelatedResources;
class RuvoStream;

/// Reads a particle-system record straight into a system. Templates use `ParticleSystemData` instead.
struct ParticleLoader {
    /// The renderer gets a new material of its own, which the caller must destroy. Returns false for an emitter shape
    /// that is not supported and for a record that ends early; the system's node then stays inactive.
    static bool Load(runtime::ParticleSystem& system, RuvoStream& stream, const RelatedResources* resources);
};

}  // namespace LightQz
