#pragma once

#include <string>

#include "resources/loaders/templates/IEngineObjectConstructor.h"
#include "runtime/particles/ParticleSystem.h"

namespace LightQz {

/// The stored form of a particle system. Its constructor class reads it once, applies it to the template's master copy
/// and completes each instance from it.
class ParticleSystemData {
public:
    /// Logs and returns false for an emitter shape that is not supported.
    bool Load(RuvoStream& stream);
    /// Applies the modules and creates the material that all instances share.
    void Instantiate(runtime::ParticleSystem& system);
    /// Applies the renderer's settings, the mesh and the texture. A missing mesh or texture is logged and left out.
    void SetRelativeResource(runtime::ParticleSystem& system, const RelatedResources& resources,
                             const GetMeshFunc& getMesh) const;
    void Destroy();
};

/// Reads a particle-system record straight into a system, with a material of its own.
struct ParticleLoader {
    /// After a failure the system's node stays inactive.
    static bool Load(runtime::ParticleSystem& system, RuvoStream& stream, const RelatedResources* resources);
};

}  // namespace LightQz
