/*
 * Drives the camera that shows a cut. Two cameras are created on first use and kept in static
 * storage; `CutCameraWorld` activates the one for the cut's world and makes it the target of the
 * key previews. An update rebuilds the item if the cut has changed worlds, and otherwise switches
 * the camera by the item's time window and applies the keys. `ProhibitSceneCams` takes the screen
 * from the other cameras and does nothing until the item has a node.
 */
#include "cutscenes/preview/CameraPreview.h"

#include <algorithm>

#include "cutscenes/CutSceneCameras.h"
#include "cutscenes/data/CameraCutSceneData.h"
#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/preview/CutScenePreview.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {
namespace {

struct PreviewCameras {
    runtime::Ref<runtime::Camera> trueWorld, cutSceneWorld;
};

PreviewCameras& SharedPreviewCameras() {
    static PreviewCameras cameras;
    return cameras;
}

void CreatePreviewCameras() {
    PreviewCameras& cameras = SharedPreviewCameras();
    if (!cameras.trueWorld) {
        MainCameraWorld world;
        world.Init();
        cameras.trueWorld = world.GetCamera();
    }
    // The true-world camera is created first because this one copies its HDR and multisampling
    // settings.
    if (!cameras.cutSceneWorld) {
        cameras.cutSceneWorld = CutSceneCameras::NewCutSceneWorld()->GetCamera();
        cameras.cutSceneWorld->hdr = cameras.trueWorld->hdr;
        cameras.cutSceneWorld->multisampling = cameras.trueWorld->multisampling;
        CutSceneCameras::SetActive(CutSceneCameras::SharedCutSceneWorld()->GetCamera(), false);
    }
}

}  // namespace

void CameraPreview::Reset() {
    PreviewCameras& cameras = SharedPreviewCameras();
    // The references are cleared as well, so that the next `CreatePreviewCameras` makes new
    // cameras.
    for (runtime::Ref<runtime::Camera>* camera : {&cameras.trueWorld, &cameras.cutSceneWorld}) {
        runtime::Destroy(*camera ? &(*camera)->GetNode() : nullptr);
        *camera = nullptr;
    }
}

void CameraPreview::InitItem() {
    isInTrueWorld = csData->IsTrueWold();
    CutCameraWorld();
    static_cast<const CameraCutSceneData*>(itemData)->ApplyProperties(*CurCamera());
}

void CameraPreview::CutCameraWorld() {
    CreatePreviewCameras();
    const PreviewCameras& cameras = SharedPreviewCameras();
    CutSceneCameras::SetActive(cameras.trueWorld.Get(), isInTrueWorld);
    CutSceneCameras::SetActive(cameras.cutSceneWorld.Get(), !isInTrueWorld);
    CreateKeyList();
    SetInnerObj(&(isInTrueWorld ? cameras.trueWorld : cameras.cutSceneWorld)->GetNode());
    ApplySceneCamera();
}

void CameraPreview::ApplySceneCamera() {
    isOnlyCutScene = csData->bOnlyCutScene();
    // The map's entities are culled by the active scene camera, which must not be this one if the map is hidden.
    const bool hidesMap = !isInTrueWorld && isOnlyCutScene;
    RenderSingleton::Inst->SetCurActiveSceneCamera(hidesMap ? CutSceneCameras::SharedCutSceneWorld()->GetCamera()
                                                            : CurCamera());
    // The mask is derived from the cut's settings, so `UpDate` comes back here when
    // `bOnlyCutScene` changes.
    if (!isInTrueWorld) {
        CurCamera()->cullingMask = CutSceneCameras::CullingMask(*csData);
    }
}

void CameraPreview::UpDate(float currentTime) {
    if (IsSuspended() || CurCamera() == nullptr) {
        return;
    }
    // `Destroy` switches off the camera of the old world before `InitItem` picks the other one.
    // The keys are applied from the next update on.
    if (csData->IsTrueWold() != isInTrueWorld) {
        Destroy();
        InitItem();
        return;
    }
    if (csData->bOnlyCutScene() != isOnlyCutScene) {
        ApplySceneCamera();
    }
    // Both ends of the window count as inside: for an item from 2 to 5 seconds the node is active
    // at 5 and inactive at 5.1.
    InnerObj()->SetActive(IsInWindow(currentTime));
    if (IsInWindow(currentTime)) {
        MainpulateKeys(currentTime);
    }
}

void CameraPreview::Destroy() {
    // This must precede the base method, which drops the node that `CurCamera` reads. The camera
    // itself lives on for the other previews.
    CutSceneCameras::SetActive(CurCamera(), false);
    BaseItemPreview::Destroy();
}

void CameraPreview::SetItemActive(bool isActive, float /*curTime*/) {
    CutSceneCameras::SetActive(CurCamera(), isActive);
}

void CameraPreview::ProhibitSceneCams() {
    if (CurCamera() == nullptr) {
        return;
    }
    // The UI camera is the topmost one, and the preview draws between it and the camera below it.
    float highest = -1, second = -1;
    for (runtime::Camera* camera : runtime::Camera::All()) {
        second = std::max(second, highest);
        highest = std::max(highest, camera->depth);
        CutSceneCameras::SetActive(camera, false);
    }
    // The loop also switches off these two if it meets them, so they are switched on after it.
    CutSceneCameras::SetActive(commanderPreview.GetUICam(), true);
    CutSceneCameras::SetActive(CurCamera(), true);
    CurCamera()->depth = (highest + second) * 0.5f;
    ApplySceneCamera();
}

runtime::Camera* CameraPreview::CurCamera() const {
    return InnerObj() != nullptr ? InnerObj()->Get<runtime::Camera>() : nullptr;
}

}  // namespace LightQz
