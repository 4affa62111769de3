#include "render/effects/trails/EffectMaterilBehaviour.h"

#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

static const runtime::Described<EffectMaterilBehaviour> describedEffectMaterilBehaviour;

void EffectMaterilBehaviour::Describe(runtime::TypeInfo<EffectMaterilBehaviour>& type) {
    type.Name("LightQz.RenderSystem.SpeEffect.EffectMaterilBehaviour")
        .Base<RuvoBehaviour>()
        .Field("material", &EffectMaterilBehaviour::material);
}

bool EffectMaterilBehaviour::GetCamera() {
    const runtime::Camera* camera = runtime::Camera::Main();
    if (camera == nullptr && GlobalConfig::s_EngineInited && RenderSingleton::Inst != nullptr) {
        camera = RenderSingleton::Inst->GetMainCamera();
    }
    if (camera != nullptr) {
        m_cameraTf = &camera->Transform();
    }
    return m_cameraTf != nullptr;
}

void EffectMaterilBehaviour::InitRenderer() {
    if (!m_meshRenderer) {
        runtime::Destroy(m_meshMateril.Get());
        m_meshRenderer = GetNode().GetOrAdd<runtime::MeshRenderer>();
        SceneNodeOption::AddEffectRenderer(*m_meshRenderer);
        // The copy is the renderer's own material, so code that tints or clips the effect changes this same copy.
        m_meshRenderer->SetSharedMaterial(material.Get());
        m_meshMateril = m_meshRenderer->OwnMaterial();
    } else if (GlobalConfig::s_EngineIsRuning) {
        m_meshRenderer->SetSharedMaterial(m_meshMateril.Get());
    }
}

void EffectMaterilBehaviour::CreateMesh(runtime::VertexPlacement placement) {
    m_mesh = runtime::Make<runtime::Mesh>();
    m_mesh->SetPlacement(placement);
    m_mesh->SetBounds({});  // The stored positions are indexes, so cameras sort the effect by its node's position.
    GetNode().GetOrAdd<runtime::MeshFilter>()->SetSharedMesh(m_mesh.Get());
}

void EffectMaterilBehaviour::AddStripTriangles(std::vector<uint32_t>& triangles, std::size_t firstVertex,
                                               int32_t segments) {
    for (int32_t segment = 0; segment < segments; ++segment) {
        const auto v = static_cast<uint32_t>(firstVertex + 2 * segment);
        triangles.insert(triangles.end(), {v, v + 1, v + 2, v + 2, v + 1, v + 3});
    }
}

void EffectMaterilBehaviour::OnNodeDestroyed() {
    runtime::Destroy(m_meshMateril.Get());
    runtime::Destroy(m_mesh.Get());
}

}  // namespace LightQz
