/*
 * Drives the camera of a cut: Init picks the camera's world, Start switches the screen to that
 * camera, and Destroy hands the screen back. The camera comes from a world that is shared with
 * code outside the item, so it outlives the item. EnterCameraBase and LeaveCameraBase move its
 * node under a base node of the item's own and back to the parent that Init recorded.
 */
#include "cutscenes/items/CameraSceneItem.h"

#include "cutscenes/CutSceneCameras.h"
#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/player/CutScenes.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "objects/sound/SoundSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {
namespace {

/// Between two cuts of a chain the camera waits here, where it shows nothing.
constexpr runtime::Vec3 kParkingPosition{0, 1000000, 0};

}  // namespace

void CameraSceneItem::Init() {
    // After the last key of a track, the callback still gets Interpolate with a coefficient of 0,
    // where the base class would otherwise stop calling it.
    mbNeedInterpolateAfterLastKey = true;
    _camWorld = mCut->IsTrueWold() ? RenderSingleton::Inst->GetCameraWorld(eWorldType::eTrueWorld)
                                   : CutSceneCameras::SharedCutSceneWorld();
    runtime::Camera& camera = runtime::Required(runtime::Required(_camWorld.get()).GetCamera());
    runtime::Node& node = camera.GetNode();
    mOldCamParent = node.Parent();
    if (!mCut->IsTrueWold()) {
        camera.cullingMask = CutSceneCameras::CullingMask(*mCut);
        SoundSingleton::Inst->SetupAudioListener(&node);
    }
    if (Timeline().IsCurrent() && CutScenesSingleton::Inst->IsCutting()) {
        node.Transform().SetPosition(kParkingPosition);
        node.SetActive(true);
    }
    CutSceneItem::Init();
}

void CameraSceneItem::Start(float time) {
    CutSceneItem::Start(time);
    RenderSingleton& render = *RenderSingleton::Inst;
    runtime::Camera& camera = runtime::Required(CutSceneCamera());
    if (mCut->IsTrueWold()) {
        CutSceneCameras::SetActive(render.GetCamera(eWorldType::eCutSceneWorld), false);
    } else if (runtime::Camera* main = render.GetMainCamera()) {
        // The cut-scene camera takes over the main camera's hdr and multisampling settings, so
        // both render alike in these respects.
        CutSceneCameras::SetActive(main, false);
        camera.hdr = main->hdr;
        camera.multisampling = main->multisampling;
    }
    CutSceneCameras::SetActive(&camera, true);
    if (mCut->IsTrueWold() || !mCut->bOnlyCutScene()) {
        render.SetCurActiveSceneCamera(&camera);
    }
    Data().ApplyProperties(camera);
}

void CameraSceneItem::Destroy() {
    CutSceneItem::Destroy();
    if (Timeline().IsCurrent() && !Timeline().IsPlaying(eCutSceneItemsType::eCSI_Camera) &&
        !CutScenesSingleton::Inst->bHaveSucceedingCut()) {
        if (const runtime::Node* node = ItemSceneNode()) {
            runtime::Destroy(node->Get<runtime::ClipPlayer>());
        }
        if (!mCut->IsTrueWold()) {
            CutSceneCameras::ShowMainCamera();
        }
    }
    // If a key callback has entered the base, the camera's node is still its child and has to
    // leave before the base is destroyed.
    LeaveCameraBase();
    runtime::Destroy(mCameraBase.Get());
}

runtime::Node* CameraSceneItem::ItemSceneNode() const {
    return _camWorld->GetRoot();
}

runtime::Camera* CameraSceneItem::CutSceneCamera() const {
    return _camWorld->GetCamera();
}

void CameraSceneItem::EnterCameraBase(runtime::Vec3 position, float yAngle) {
    if (!mCameraBase) {
        mCameraBase = runtime::Node::Create("CutSceneCamBase");
    }
    mCameraBase->SetActive(true);
    mCameraBase->Transform().SetLocalEuler({0, yAngle, 0});
    mCameraBase->Transform().SetLocalPosition(position);
    // The node joins after the base has its placement. In the reverse order, moving the base would
    // drag the camera along.
    ItemSceneNode()->SetParent(mCameraBase.Get(), runtime::Keep::World);
}

void CameraSceneItem::LeaveCameraBase() {
    if (!mCameraBase) {
        return;
    }
    // The parent check leaves the node alone if it is no longer under this item's base, for
    // example because another camera item has put it under its own.
    if (runtime::Node* node = ItemSceneNode(); node != nullptr && mCameraBase == node->Parent()) {
        node->SetParent(mOldCamParent.Get(), runtime::Keep::World);
    }
    mCameraBase->SetActive(false);
}

}  // namespace LightQz
