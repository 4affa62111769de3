#include "cutscenes/player/CutSceneGameState.h"

#include "cutscenes/CutSceneCameras.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sound/SoundSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Log.h"

namespace LightQz {

CutSceneGameState CutSceneGameState::BackupGameState() {
    CutSceneGameState state;
    ObjectSingleton::Inst->SetEnableLookAndPick(false);
    RenderSingleton::Inst->LendMainCamera();
    for (std::size_t i = 0; i < kGameGroups.size(); ++i) {
        state.mIsSoundGroupMute[i] = SoundSingleton::Inst->GetGroupMute(kGameGroups[i]);
    }
    return state;
}

void CutSceneGameState::ResetGameState() const {
    ObjectSingleton::Inst->SetEnableLookAndPick(true);
    ResetSoundState();
    RenderSingleton::Inst->ReturnMainCamera();
    CutSceneCameras::ShowMainCamera();
}

void CutSceneGameState::MuteGameSounds() {
    for (const eSoundGroup group : kGameGroups) {
        SetGroupMute(group, true);
    }
}

void CutSceneGameState::ResetSoundState() const {
    for (std::size_t i = 0; i < kGameGroups.size(); ++i) {
        const eSoundGroup group = kGameGroups[i];
        SetGroupMute(group, mIsSoundGroupMute[i] && SoundSingleton::Inst->GetGroupMute(group));
    }
}

void CutSceneGameState::SetGroupMute(eSoundGroup group, bool mute) {
    try {
        SoundSingleton::Inst->SetGroupMute(group, mute);
    } catch (...) {  // A group may name a volume control that no bank has. The cut must still start and end.
        runtime::Log::Caught("Muting a sound group");
    }
}

}  // namespace LightQz
