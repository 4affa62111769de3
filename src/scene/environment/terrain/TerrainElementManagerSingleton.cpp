/*
 * Creates terrain elements from a table of definitions, stores them under handles, and renders a
 * mask for them. The table is requested when the first element is created. `PrepareRender` makes a
 * private camera copy the main one, draws one layer into a half-size texture and passes that to
 * the fog elements. `InitSingleton` has to run before it, since it creates the camera and the
 * texture.
 */
#include "scene/environment/terrain/TerrainElementManagerSingleton.h"

#include <algorithm>
#include <utility>

#include "kernel/config/DataConfig.h"
#include "kernel/core/SingletonDeclare.h"
#include "render/camera/RenderSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/platform/Device.h"

namespace LightQz {

TerrainElementManagerSingleton::TerrainElementManagerSingleton()
    : Singleton(true, eSingletonInitDeclare::eTerrainElementSingleton, eSingletonDeclare::eTerrainElementSingleton) {}

void TerrainElementManagerSingleton::InitSingleton() {
    ResourceSingleton::Inst->RegManager(eResType::eTerrainElement, std::make_unique<TerrainElementResourceManager>());
    m_Camera = runtime::Node::Create("viewCamera")->Add<runtime::Camera>();
    m_Camera->SetEnabled(false);
    CreateMaskTexture();
}

void TerrainElementManagerSingleton::UnInitSingleton() {
    m_TerrainElementResource.Release();
    ClearAllElement();
    if (m_Camera) {
        runtime::Destroy(&m_Camera->GetNode());
    }
    runtime::Destroy(m_RenderTarget.Get());
}

void TerrainElementManagerSingleton::CreateMaskTexture() {
    const runtime::Ref<runtime::RenderTexture> old = m_RenderTarget;
    // A screen of 1920 by 1080 gives 960 by 540. The lower bound keeps a side of one pixel from
    // becoming 0.
    m_RenderTarget = runtime::Make<runtime::RenderTexture>(std::max(runtime::Screen::Width() / 2, 1),
                                                           std::max(runtime::Screen::Height() / 2, 1), false);
    m_Camera->SetTarget(m_RenderTarget.Get());
    // The old texture goes only after the camera has switched to the new one.
    runtime::Destroy(old.Get());
}

void TerrainElementManagerSingleton::OnReSize(float /*w*/, float /*h*/) {
    if (m_Camera) {
        CreateMaskTexture();
    }
}

void TerrainElementManagerSingleton::PrepareRender() {
    const runtime::Camera& mainCamera = runtime::Required(RenderSingleton::Inst->GetMainCamera());
    runtime::Camera& camera = *m_Camera;
    // The copy comes first, because the settings below replace some of the copied values. The node
    // was created without a parent, so world values can be set as local ones.
    camera.CopyFrom(mainCamera);
    camera.Transform().SetLocalPosition(mainCamera.Transform().Position());
    camera.Transform().SetLocalRotation(mainCamera.Transform().Rotation());
    camera.clearFlags = runtime::ClearFlags::Color;
    camera.background = runtime::kWhite;
    camera.cullingMask = 1U << static_cast<uint32_t>(eCullLayerDefine::eCL_CustomWorld1);
    camera.SetTarget(m_RenderTarget.Get());
    camera.Render();

    // The texture is passed on every frame, because a resize replaces it and an element ignores it
    // until its object is initialised.
    for (const auto& entry : m_MapAllTerrainElementObject) {
        if (entry.second.Type() == eTerrainElementType::eTET_Fog) {
            entry.second.setViewMaskTexture(m_RenderTarget.Get());
        }
    }
}

uint32_t TerrainElementManagerSingleton::CreateTerrainElementObject(const TerrainElementRuntimeConfig& config) {
    if (!m_TerrainElementResource) {
        m_TerrainElementResource.Request(DataConfig::s_TerrainElementID);
    }
    const auto* table = dynamic_cast<const TerrainElementResource*>(m_TerrainElementResource.Get().get());
    const TerrainElementResource::Definition definition =
        table != nullptr ? table->GetTerrainElementData(config.m_TerrainElementId) : nullptr;
    // A table that is not available ends here too, like an unknown id.
    if (definition == nullptr) {
        runtime::Log::Error("找不到对应ID的TerrainElement数据");
        return 0;
    }
    // The first handle is 1, which leaves 0 free to report a failure.
    const uint32_t handle = ++m_CurrentTerrainElementID;
    m_MapAllTerrainElementObject.emplace(handle, TerrainElementObject(handle, *definition, config));
    return handle;
}

TerrainElementObject* TerrainElementManagerSingleton::GetTerrainElementObject(uint32_t handle) {
    const auto found = m_MapAllTerrainElementObject.find(handle);
    return found != m_MapAllTerrainElementObject.end() ? &found->second : nullptr;
}

void TerrainElementManagerSingleton::DeleteTerrainElementObject(uint32_t handle) {
    // The entry leaves the map before `Destroy` runs, so nothing called from there can still find
    // it.
    if (auto element = m_MapAllTerrainElementObject.extract(handle)) {
        element.mapped().Destroy();
    }
}

void TerrainElementManagerSingleton::ClearAllElement() {
    // The map is emptied first, so changes made to it during the loop cannot disturb the
    // iteration.
    for (auto& entry : std::exchange(m_MapAllTerrainElementObject, {})) {
        entry.second.Destroy();
    }
}

}  // namespace LightQz
