#include "cutscenes/items/ShakeCutSceneItem.h"

#include <utility>

#include "cutscenes/CutSceneCameras.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

void ShakeCutSceneItem::Start(float time) {
    CutSceneItem::Start(time);
    _Data.ShakeData()._fDuration = EndTime() - BeginTime();
    mShakenWorld = RenderSingleton::Inst->GetCameraWorld(WorldType());
    if (mShakenWorld != nullptr) {
        mShakenWorld->StartShake(_Data.ShakeData(), _Data.updateScaleFactor());
        mShakeNumber = mShakenWorld->ShakeCount();
    }
}

bool ShakeCutSceneItem::UpdateItem(float time) {
    if (!CutSceneItem::UpdateItem(time)) {
        return false;
    }
    if (std::exchange(CutScenesSingleton::Inst->isShake, false)) {
        return true;
    }
    if (const runtime::Camera* camera = RenderSingleton::Inst->GetCamera(WorldType())) {
        runtime::Transform& transform = camera->GetNode().Transform();
        transform.LookAt(transform.Position() + transform.Forward() * CutSceneCameras::kLookDistance +
                         RenderSingleton::Inst->GetCameraEffectPosOffset());
    }
    return true;
}

void ShakeCutSceneItem::Destroy() {
    CutSceneItem::Destroy();
    if (const std::shared_ptr<CameraWorld> world = std::move(mShakenWorld)) {
        world->StopShake(mShakeNumber);
    }
}

}  // namespace LightQz
