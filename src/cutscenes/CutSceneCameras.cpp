/*
 * Sets up the cameras with which cuts are drawn and hands the screen back to the main camera
 * afterwards. One camera world for cuts lives in the render service and is added there on first
 * use, while separate ones can be made that are not registered.
 */
#include "cutscenes/CutSceneCameras.h"

#include "cutscenes/data/CutSceneData.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

std::shared_ptr<CameraWorld> CutSceneCameras::NewCutSceneWorld() {
    auto world = std::make_shared<CameraWorld>(eWorldType::eCutSceneWorld);
    world->Init();
    world->GetCamera()->depth = 0;
    // The node stays off until a caller activates it, so creating a world does not yet change the
    // picture.
    SetActive(world->GetCamera(), false);
    return world;
}

std::shared_ptr<CameraWorld> CutSceneCameras::SharedCutSceneWorld() {
    RenderSingleton& render = *RenderSingleton::Inst;
    if (render.GetCamera(eWorldType::eCutSceneWorld) == nullptr) {
        render.AddCameraWorld(NewCutSceneWorld());
    }
    return render.GetCameraWorld(eWorldType::eCutSceneWorld);
}

uint32_t CutSceneCameras::CullingMask(const CutSceneData& cut) {
    return WorldMask::GetWorldCullMask(cut.bOnlyCutScene() ? eWorldType::eOnlyCutScene : eWorldType::eCutSceneWorld);
}

void CutSceneCameras::SetActive(runtime::Camera* camera, bool active) {
    if (camera != nullptr) {
        camera->GetNode().SetActive(active);
    }
}

void CutSceneCameras::ShowMainCamera() {
    RenderSingleton& render = *RenderSingleton::Inst;
    // The cut camera is switched off even if there is no main camera to take over.
    SetActive(render.GetCamera(eWorldType::eCutSceneWorld), false);
    if (runtime::Camera* main = render.GetMainCamera()) {  // The render service shuts down before the cut scenes.
        SetActive(main, true);
        render.SetCurActiveSceneCamera(main);
    }
}

}  // namespace LightQz
