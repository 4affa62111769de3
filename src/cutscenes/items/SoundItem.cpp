#include "cutscenes/items/SoundItem.h"

#include <utility>

#include "cutscenes/data/CutSceneData.h"
#include "cutscenes/data/CutSceneItemData.h"
#include "kernel/pool/PoolManager.h"
#include "objects/sound/EngineSound.h"
#include "objects/sound/SoundSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

bool SoundItem::UpdateItem(float time) {
    const bool alive = CutSceneItem::UpdateItem(time);
    if (_mHandle > 0 && !static_cast<const SoundCutSceneData&>(ItemData()).mb2D) {
        FollowCamera();
    }
    return alive;
}

void SoundItem::Start(float time) {
    CutSceneItem::Start(time);
    const auto& data = static_cast<const SoundCutSceneData&>(ItemData());
    SoundSingleton& sounds = *SoundSingleton::Inst;
    const int32_t bank = sounds.GetBankResIdByName(data.SoundName());
    if (!ResourceSingleton::Inst->HasResource(bank)) {
        return;
    }

    const Pooled<SoundParam> param = Take<SoundParam>();
    param->soundName = param->uResName = data.SoundName();
    param->group = mCut->bCutSceneSoundOnly() ? eSoundGroup::eSG_Group8 : eSoundGroup::eSG_Group1;
    param->fVolumeOrigin = data.SoundVolume();
    param->loop = data.bLoop();
    param->autoDestroy = true;
    if (data.mb2D) {
        param->fFadeIn = data.FadeInTime();
        _mHandle = sounds.Play2DSound(*param);
    } else if (auto event = sounds.GetEvent(runtime::text::ToLower(data.SoundName()))) {
        const std::shared_ptr<EngineSound> sound = sounds.Create3DSound(*param);
        _mHandle = sound->Handle();
        sound->BindSound(std::move(event), bank);
    }
}

void SoundItem::FollowCamera() const {
    const std::shared_ptr<EngineSound> sound = SoundSingleton::Inst->_TryGetSound(_mHandle, false);
    const runtime::Camera* camera = RenderSingleton::Inst->GetCamera(WorldType());
    if (sound != nullptr && sound->sceneNode() != nullptr && camera != nullptr) {
        sound->SetSoundVector(camera->GetNode().Transform().Position());
    }
}

void SoundItem::Destroy() {
    CutSceneItem::Destroy();
    const auto& data = static_cast<const SoundCutSceneData&>(ItemData());
    const int32_t handle = std::exchange(_mHandle, 0);
    if (!data.bForcePlayOnceIgnoreEndTime() && SoundSingleton::Inst->_TryGetSound(handle, false) != nullptr) {
        SoundSingleton::Inst->Stop(handle, data.FadeOutTime(), true);
    }
}

}  // namespace LightQz
