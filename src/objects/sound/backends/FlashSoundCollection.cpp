/*
 * Adds an audio listener to the given node, which passes through `runtime::Required` instead of a
 * null check.
 */
#include "objects/sound/backends/FlashSoundCollection.h"

#include "runtime/core/Required.h"
#include "runtime/scene/Node.h"
#include "runtime/sound/AudioSource.h"

namespace LightQz {

void FlashSoundCollection::Initialization(runtime::Node* goCam) {
    runtime::Required(goCam).Add<runtime::AudioListener>();
}

}  // namespace LightQz
