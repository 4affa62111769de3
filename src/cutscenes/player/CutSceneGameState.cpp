#include "cutscenes/player/CutSceneGameState.h"

#include "cutscenes/CutSceneCameras.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sound/SoundSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

CutSceneGameState CutSceneGameState::BackupGameState() {
    CutSceneGameState state;
    ObjectSingleton::Inst->SetEnableLookAndPick(false);
    state.BackUpMainCamInfo();
    for (std::size_t i = 0; i < kGameGroups.size(); ++i) {
        state.mIsSoundGroupMute[i] = SoundSingleton::Inst->GetGroupMute(kGameGroups[i]);
    }
    return state;
}

void CutSceneGameState::ResetGameState() const {
    ObjectSingleton::Inst->SetEnableLookAndPick(true);
    ResetSoundState();
    ResetMainCamInfo();
    CutSceneCameras::ShowMainCamera();
}

void CutSceneGameState::MuteGameSounds() {
    for (const eSoundGroup group : kGameGroups) {
        SoundSingleton::Inst->SetGroupMute(group, true);
    }
}

void CutSceneGameState::ResetSoundState() const {
    for (std::size_t i = 0; i < kGameGroups.size(); ++i) {
        SoundSingleton::Inst->SetGroupMute(kGameGroups[i], mIsSoundGroupMute[i]);
    }
}

void CutSceneGameState::BackUpMainCamInfo() {
    const runtime::Camera& camera = runtime::Required(RenderSingleton::Inst->GetMainCamera());
    mBakPos = camera.GetNode().Transform().Position();
    mBakRot = camera.GetNode().Transform().Rotation();
    mBakOrthographic = camera.orthographic;
    mBakFov = camera.fieldOfView;
    mBakOrthSize = camera.orthographicSize;
    mBakFarClip = camera.farClip;
    mBakNearClip = camera.nearClip;
    mBakColor = camera.background;
}

void CutSceneGameState::ResetMainCamInfo() const {
    runtime::Camera& camera = runtime::Required(RenderSingleton::Inst->GetMainCamera());
    camera.GetNode().Transform().SetPosition(mBakPos);
    camera.GetNode().Transform().SetRotation(mBakRot);
    camera.orthographic = mBakOrthographic;
    camera.fieldOfView = mBakFov;
    camera.orthographicSize = mBakOrthSize;
    camera.farClip = mBakFarClip;
    camera.nearClip = mBakNearClip;
    camera.background = mBakColor;
}

}  // namespace LightQz
