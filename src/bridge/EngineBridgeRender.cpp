#include "bridge/EngineBridge.h"
#include "components/effects/Stage3DProxy.h"
#include "kernel/config/RenderConfig.h"
#include "render/camera/RenderSingleton.h"

namespace LightQz {

runtime::Camera* EngineBridge::GetMainCamera() const {
    return RenderSingleton::Inst->GetMainCamera();
}

void EngineBridge::ScaleViewPort(float mapScale, float objectScale) {
    if (RenderConfig::UseOrtho) {
        RenderConfigProxy::ScaleViewPort(mapScale, objectScale);
        RenderSingleton::Inst->UpdateConfig();
    }
}

void EngineBridge::DisableMonsterRendering() {
    RenderSingleton::Inst->OnlyRenderScene();
}

void EngineBridge::EnableMonsterRendering() {
    RenderSingleton::Inst->OpenRender();
}

}  // namespace LightQz
