/*
 * Fills a live particle system from a record in a fixed order: modules, then renderer, then
 * material. Modules go straight into the system's settings, while renderer and material are first
 * read into records and applied only once the whole record has proved complete.
 */
#include "resources/loaders/particles/ParticleLoader.h"

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/WorldType.h"
#include "resources/core/Resource.h"
#include "resources/loaders/RelatedResources.h"
#include "resources/loaders/particles/ParticleRecord.h"

namespace LightQz {
namespace {

void LogUnsupportedShapeOf(const runtime::ParticleSystem& system, UnsupportedEmitShape shape) {
    if (shape.IsMesh()) {
        LDebug::Error(GetPSPath(system) + "，ParticleLoader.LoadEmitShape 目前不支持 Mesh 类型！");
    } else {
        LDebug::Warning(GetPSPath(system),
                        " ，ParticleLoader.LoadEmitShape Undef Type，请检查效果是否符合预期，并重新保存Template！",
                        shape.Name(), 2);
    }
}

/// Here the id is that of a resource, and 0 selects a built-in mesh.
runtime::Mesh* FindParticleMesh(const runtime::ParticleSystem& system, const ParticleRendererRecord& record,
                                const RelatedResources* resources) {
    if (record.shootModelResID == 0) {
        return record.FindPrimitive(system);
    }
    const auto resource = resources != nullptr ? resources->Find(record.shootModelResID) : nullptr;
    if (resource == nullptr) {
        record.LogMissingMesh(system);
        return nullptr;
    }
    return dynamic_cast<runtime::Mesh*>(SharedContentOf(*resource));
}

}  // namespace

bool ParticleLoader::Load(runtime::ParticleSystem& system, RuvoStream& stream, const RelatedResources* resources) {
    runtime::Node& node = system.GetNode();
    const bool wasActive = node.Active();
    // The settings change in place below, so the node stays inactive until they are complete.
    node.SetActive(false);

    // `ShortReads` is a running count, so only its growth matters: if it was 2 before and is 3
    // after, a read in this record ran past the end. Earlier short reads don't fail this record.
    const uint32_t shortReads = stream.ShortReads();
    if (const auto unsupported = ReadParticleModules(stream, system.EditSettings())) {
        LogUnsupportedShapeOf(system, *unsupported);
        return false;
    }
    ParticleRendererRecord rendererRecord;
    rendererRecord.Read(stream);
    ParticleMaterialRecord materialRecord;
    materialRecord.Read(stream);
    if (stream.ShortReads() != shortReads) {
        return false;
    }

    runtime::ParticleRenderer& renderer = *system.GetRenderer();
    rendererRecord.Apply(renderer);
    if (rendererRecord.NeedsMesh()) {
        renderer.SetParticleMesh(FindParticleMesh(system, rendererRecord, resources));
    }
    // `OwnMaterial` gives the renderer a material of its own in place of the shared one, so the
    // original is needed only until then. The values go into the renderer's material, and the
    // original is destroyed last.
    runtime::Material* original = materialRecord.NewMaterial();
    renderer.SetSharedMaterial(original);
    materialRecord.Apply(*renderer.OwnMaterial(), resources);
    runtime::Destroy(original);

    // Restores the earlier state, so a node that was inactive before the call is not switched on.
    node.SetActive(wasActive);
    return true;
}

}  // namespace LightQz
