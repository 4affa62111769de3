/*
 * Chooses the player class for the active sound back end and describes the base type to the
 * runtime.
 */
#include "objects/sound/LightQzAudioSourceBase.h"

#include "kernel/config/GlobalConfig.h"
#include "objects/sound/backends/LightQzAudioSource.h"
#include "objects/sound/backends/LightQzAudioSourceMiddleware.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Node.h"

namespace LightQz {

static const runtime::Described<LightQzAudioSourceBase> describedLightQzAudioSourceBase;

// The switch is read at each call, so players that were added before a change keep their kind.
LightQzAudioSourceBase* LightQzAudioSourceBase::AddTo(runtime::Node& node) {
    if (GlobalConfig::s_UseMiddleware) {
        return node.Add<LightQzAudioSourceMiddleware>();
    }
    return node.Add<LightQzAudioSource>();
}

void LightQzAudioSourceBase::Describe(runtime::TypeInfo<LightQzAudioSourceBase>& type) {
    type.Name("LightQz.ObjectSystem.SoundSystem.LightQzAudioSourceBase").Base<RuvoBehaviour>();
}

}  // namespace LightQz
