/*
 * Applies the engine quality level and passes changes on to the systems. SetGameQuality records
 * the choice and goes through SetEnegineQuality, which updates the settings before OnQLevelChange
 * notifies the systems.
 */
#include <algorithm>

#include "bridge/EngineBridge.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/SingletonManager.h"
#include "kernel/parallel/ThreadPoolSingleton.h"

namespace LightQz {

void EngineBridge::SetGameQuality(eEngineQuality quality) {
    EngineQualitySet::s_CurQuality = quality;
    SetEnegineQuality(static_cast<int32_t>(quality));
}

void EngineBridge::SetEnegineQuality(int32_t level) {
    // Levels outside 0 to 2 are pulled in, so 5 becomes 2 and -1 becomes 0.
    level = std::clamp(level, 0, 2);
    EngineQualitySet::SetQLevel(level);
    // Levels 0 and 1 both give shadow type 1, and level 2 gives 2.
    RenderConfig::s_nShadowType = std::max(level, 1);
    OnQLevelChange(level);
}

void EngineBridge::OnQLevelChange(int32_t level) {
    Systems().OnEngineQualityLevelChange(level);
}

int32_t EngineBridge::GetDeviceLevel() const {
    return GlobalConfig::GetDeviceLevel();
}

void EngineBridge::SetThreadPoolPriority(eWorkerThreadType pool, ThreadPriority priority) {
    ThreadPoolSingleton::Inst->SetThreadPoolPriority(pool, priority);
}

}  // namespace LightQz
