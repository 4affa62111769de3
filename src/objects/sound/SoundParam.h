#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "kernel/data/SoundGroup.h"
#include "kernel/pool/PoolManager.h"
#include "runtime/core/Delegate.h"
#include "script/callbacks/CallbackId.h"

namespace LightQz {

/// Receives the handle and the use id of a sound that has ended or is being destroyed. It is called at most once.
using OnEngineSoundPlayEnd = runtime::Delegate<void(int32_t, luaBridge::CallbackId)>;
/// Called once when the playback of a voice message ends or is stopped.
using StopPlayVoice = runtime::Delegate<void()>;
/// The parameters of a middleware event, by name.
using MiddlewareParamTable = std::map<std::string, float>;

/// A request to play a sound. Callers get one with `Take<SoundParam>()` and pass it to the sound service, which copies
/// what it needs, but shares the parameter table.
class SoundParam : public PoolObject {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eSoundParam;

    SoundParam();
    /// Unlike a new record, a recycled one has `autoDestroy` set and belongs to group 3.
    void Initialize() override;

    std::string soundName;  // A label for the caller.
    std::string uResName;   // The name of the event.
    int32_t uResId = 0;
    luaBridge::CallbackId useID;  // Passed to `onPlayEnd`.
    float fVolumeOrigin = 1;      // The sound's own volume factor.
    float fVolumeScale = 0;       // The service replaces it with the volume of the group.
    float fRealVolume = 0;
    float fFadeOut = 0;
    float fFadeIn = 0;  // In seconds. The middleware ignores it.
    bool bAutoPlay = true;
    bool loop = false;  // Under the middleware the bank decides instead.
    OnEngineSoundPlayEnd onPlayEnd;
    bool autoDestroy = false;  // Whether the sound is destroyed when it has played to its end.
    int32_t spatalBlend = 1;   // Set by the service: 0 for 2D, 1 for 3D.
    eSoundGroup group = eSoundGroup::eSG_Group0;
    int32_t iLoopCount = 0;
    std::shared_ptr<MiddlewareParamTable> MiddlewareParams;  // Null unless the middleware is in use.
};

using SoundParamPool = PoolOf<SoundParam>;

}  // namespace LightQz
