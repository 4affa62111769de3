/*
 * Adds and removes post effects per world, and keeps the global distortion switch in step with the
 * distortion effect.
 */
#include "bridge/EngineBridge.h"
#include "kernel/config/EngineQualitySet.h"
#include "render/post/PostEffectSingleton.h"

namespace LightQz {

void EngineBridge::OpenPostEffect(ePostEffectType type, eWorldType world) {
    PostEffectSingleton::Inst->AddPostEffect(world, type);
    // Only level 2 turns the switch on, but ClosePostEffect turns it off at any level.
    if (type == ePostEffectType::eDistortion && EngineQualitySet::QLevel() == 2) {
        EngineQualitySet::s_OpenRunTimerDistortion = true;
    }
}

void EngineBridge::ClosePostEffect(ePostEffectType type, eWorldType world) {
    PostEffectSingleton::Inst->RemovePostEffect(world, type);
    if (type == ePostEffectType::eDistortion) {
        EngineQualitySet::s_OpenRunTimerDistortion = false;
    }
}

}  // namespace LightQz
