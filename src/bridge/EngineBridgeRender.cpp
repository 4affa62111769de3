/*
 * Controls what is rendered and how, mostly through RenderSingleton. It covers the main camera,
 * the viewport scale, switching rendering on and off, textures, interface nodes and shadows.
 * Interface and shadow calls are fixed to the true world, while GetRenderTexture lets the caller
 * choose.
 */
#include "bridge/EngineBridge.h"
#include "components/effects/Stage3DProxy.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/data/ColorEx.h"
#include "objects/registry/ObjectSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "scene/core/SceneSingleton.h"

namespace LightQz {

runtime::Camera* EngineBridge::GetMainCamera() const {
    return RenderSingleton::Inst->GetMainCamera();
}

void EngineBridge::ScaleViewPort(float mapScale, float objectScale) {
    // Scaling applies to the orthographic camera only; otherwise the call does nothing.
    if (RenderConfig::UseOrtho) {
        RenderConfigProxy::ScaleViewPort(mapScale, objectScale);
        // The configuration is scaled first, so that the scene, the renderer and the objects, told
        // in that order, work from the new values.
        SceneSingleton::Inst->OnReSize(static_cast<float>(RenderConfig::Width),
                                       static_cast<float>(RenderConfig::Height));
        RenderSingleton::Inst->UpdateConfig();
        ObjectSingleton::Inst->OnMapScaleChange();
    }
}

void EngineBridge::DisableMonsterRendering() {
    RenderSingleton::Inst->OnlyRenderScene();
}

// Makes the same call as OpenRender, so it also undoes CloseRender.
void EngineBridge::EnableMonsterRendering() {
    RenderSingleton::Inst->OpenRender();
}

void EngineBridge::CloseRender() {
    RenderSingleton::Inst->CloseRender();
}

void EngineBridge::OpenRender() {
    RenderSingleton::Inst->OpenRender();
}

runtime::RenderTexture* EngineBridge::GetRenderTexture(eWorldType world) {
    return RenderSingleton::Inst->GetRenderTexture(world);
}

void EngineBridge::BlurTexture(runtime::RenderTexture& texture, int32_t times) {
    RenderSingleton::Inst->BlurTexture(texture, times);
}

void EngineBridge::Add3DUIObject(runtime::Node* node) {
    RenderSingleton::Inst->AppendRenderObject(node, eWorldType::eTrueWorld, eLayerDefine::eUI);
}

void EngineBridge::SetTrueWorldUIRoot(runtime::Node* node) {
    RenderSingleton::Inst->SetWorldUIRoot(eWorldType::eTrueWorld, node);
}

void EngineBridge::SetDefaultShadowHeight(float height) {
    GlobalConfig::s_DefaultShadowHeight = height;
}

void EngineBridge::SetShadow(bool on, uint32_t color, float angle) {
    // The request only counts where shadows are allowed: with s_AllowShadow false, on = true still
    // leaves them off. Colour and angle are set below in either case.
    EngineQualitySet::s_OpenRunTimerShadow = EngineQualitySet::s_AllowShadow && on;
    RenderSingleton::Inst->SetShadowColor(eWorldType::eTrueWorld, ColorEx::Vector4DToColor(ColorEx::ToVector4D(color)),
                                          angle);
}

void EngineBridge::Set2DShadowSize(float size) {
    RenderSingleton::Inst->SetShadowSize(eWorldType::eTrueWorld, size);
}

}  // namespace LightQz
