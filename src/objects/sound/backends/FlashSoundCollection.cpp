#include "objects/sound/backends/FlashSoundCollection.h"

#include "resources/core/Resource.h"
#include "runtime/core/Required.h"
#include "runtime/scene/Node.h"
#include "runtime/sound/AudioSource.h"

namespace LightQz {

void FlashSoundData::Destroy() {
    if (m_soundDataLoaded && !m_resource->IsDestroyed()) {
        m_resource->DestroySceneNode(m_ac.Get());
    }
    NativeSoundData::Destroy();
}

void FlashSoundCollection::Initialization(runtime::Node* goCam) {
    runtime::Required(goCam).Add<runtime::AudioListener>();
}

}  // namespace LightQz
