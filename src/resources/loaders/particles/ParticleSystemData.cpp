/*
 * Turns a stored particle record into a working system in two stages. `Load` reads the modules,
 * the renderer and the material in the order in which they are stored. `Instantiate` then copies
 * the modules and sets a material, which `SetRelativeResource` takes back from the renderer to
 * give it its texture and colours.
 */
#include "resources/loaders/particles/ParticleSystemData.h"

#include "kernel/core/LDebug.h"

namespace LightQz {
namespace {

void LogUnsupportedShape(UnsupportedEmitShape shape) {
    if (shape.IsMesh()) {
        LDebug::Error("ParticleSystemData.LoadEmitShape 目前不支持 Mesh 类型！");
    } else if (shape.IsDeprecated()) {
        LDebug::Warning(
            "ParticleSystemData.LoadEmitShape， 使用了 Native2017 "
            "已经废弃的类型，请检查效果是否符合预期，并重新保存Template！",
            shape.type, {}, 2);
    } else if (shape.type == UnsupportedEmitShape::kDonut) {
        LDebug::Warning(
            "ParticleSystemData.LoadEmitShape，粒子发射器 暂未支持 ParticleSystemShapeType.Donut 形状，请检查！", {},
            {}, 2);
    } else {
        LDebug::Warning("ParticleSystemData.LoadEmitShape Undef Type，请检查效果是否符合预期，并重新保存Template！",
                        shape.type, {}, 2);
    }
}

}  // namespace

bool ParticleSystemData::Load(RuvoStream& stream) {
    // The renderer's part cannot be located behind a shape of unknown length, so both later parts
    // stay unread. `m_settings` may be partly filled by then.
    if (const auto unsupported = ReadParticleModules(stream, m_settings)) {
        LogUnsupportedShape(*unsupported);
        return false;
    }
    m_renderer.Read(stream);
    m_material.Read(stream);
    m_material.FindShader();  // This loads the shader before the first instance needs it, or reports it missing.
    return true;
}

void ParticleSystemData::Instantiate(runtime::ParticleSystem& system) {
    // Activating the node afterwards starts the system with its new settings.
    runtime::Node& node = system.GetNode();
    const bool wasActive = node.Active();
    node.SetActive(false);
    system.EditSettings() = m_settings;
    // The material is made on the first call and kept, so a later call shares it instead of
    // creating another.
    if (!m_sharedMat) {
        m_sharedMat = m_material.NewMaterial();
    }
    system.GetRenderer()->SetSharedMaterial(m_sharedMat.Get());
    node.SetActive(wasActive);
}

void ParticleSystemData::SetRelativeResource(runtime::ParticleSystem& system, const RelatedResources& resources,
                                             const GetMeshFunc& getMesh) const {
    constexpr int32_t kPrimitiveMesh = -1;
    runtime::ParticleRenderer& renderer = *system.GetRenderer();
    m_renderer.Apply(renderer);
    // An id of -1 picks a built-in mesh by name, while any other id, such as 4, goes to `getMesh`.
    // A disabled renderer skips both and logs nothing.
    if (m_renderer.NeedsMesh()) {
        if (m_renderer.shootModelResID == kPrimitiveMesh) {
            renderer.SetParticleMesh(m_renderer.FindPrimitive(system));
        } else if (getMesh) {
            renderer.SetParticleMesh(getMesh(m_renderer.shootModelResID));
        } else {
            m_renderer.LogMissingMesh(system);
        }
    }
    // These changes go into the shared material and not into a copy, so they reach every renderer
    // that uses it.
    if (runtime::Material* material = renderer.SharedMaterial()) {
        m_material.Apply(*material, &resources);
    }
}

void ParticleSystemData::Destroy() {
    runtime::Destroy(m_sharedMat.Get());
}

}  // namespace LightQz
