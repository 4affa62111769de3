#pragma once

#include "resources/loaders/particles/ParticleRecord.h"
#include "resources/loaders/templates/IEngineObjectConstructor.h"

namespace LightQz {

/// The stored form of a particle system. `ParticleSystemConstructor` reads it once, applies it to the template's master
/// copy and completes each instance from it.
class ParticleSystemData {
public:
    /// Logs and returns false for an emitter shape that is not supported.
    bool Load(RuvoStream& stream);
    /// Applies the modules and creates the material that the instances start from.
    void Instantiate(runtime::ParticleSystem& system);
    /// Applies the renderer's settings, the mesh and the texture. A missing mesh or texture is logged and left out.
    void SetRelativeResource(runtime::ParticleSystem& system, const RelatedResources& resources,
                             const GetMeshFunc& getMesh) const;
    void Destroy();

private:
    runtime::ParticleSettings m_settings;
    ParticleRendererRecord m_renderer;
    ParticleMaterialRecord m_material;
    runtime::Ref<runtime::Material> m_sharedMat;
};

}  // namespace LightQz
