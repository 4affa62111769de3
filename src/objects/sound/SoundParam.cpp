/*
 * Prepares play requests: the constructor gives a new record its parameter table under the
 * middleware, and `Initialize` resets a recycled one before its next use.
 */
#include "objects/sound/SoundParam.h"

#include "kernel/config/GlobalConfig.h"

namespace LightQz {

SoundParam::SoundParam() : PoolObject(kPoolType) {
    if (GlobalConfig::s_UseMiddleware) {
        MiddlewareParams = std::make_shared<MiddlewareParamTable>();
    }
}

void SoundParam::Initialize() {
    soundName.clear();
    uResName.clear();
    uResId = 0;
    useID = {};
    fVolumeOrigin = 1;
    fVolumeScale = fRealVolume = fFadeOut = fFadeIn = 0;
    bAutoPlay = true;
    loop = false;
    // Otherwise the next sound could report its end to the previous caller.
    onPlayEnd = nullptr;
    autoDestroy = true;
    spatalBlend = 1;
    group = eSoundGroup::eSG_Group3;
    if (GlobalConfig::s_UseMiddleware) {  // The sound of the previous request still uses the old table.
        MiddlewareParams = std::make_shared<MiddlewareParamTable>();
    }
}

}  // namespace LightQz
