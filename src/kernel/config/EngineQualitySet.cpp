#include "kernel/config/EngineQualitySet.h"

#include <algorithm>

#include "kernel/config/GlobalConfig.h"
#include "runtime/platform/Device.h"

namespace LightQz {

void EngineQualitySet::SetQLevel(int32_t value) {
    s_AllowShadow = true;
    s_QLevel = value;
    if (value > 1) {
        s_QLevel = 2;
        s_OpenRunTimerShadow = s_OpenRunTimerDistortion = true;
        s_MaxTheSameTimeElementCombineNums = 40;
        s_MaxShowComplexObjectNums = 80;
        s_MaxDistortionObjectNums = 16;
        s_CurQuality = eEngineQuality::eHighQuality;
    } else {
        s_MaxShowComplexObjectNums = 50;
        s_OpenRunTimerShadow = s_OpenRunTimerDistortion = false;
        s_CurQuality = eEngineQuality::eMidQuality;
    }
    if (value == 0) {
        s_MaxShowComplexObjectNums = 30;
    } else if (value < 0) {
        s_QLevel = 0;
        s_MaxTheSameTimeElementCombineNums = std::max(s_MaxTheSameTimeElementCombineNums - 5, 5);
        s_MaxShowComplexObjectNums = std::max(s_MaxShowComplexObjectNums - 5, 5);
        s_MaxDistortionObjectNums = std::max(s_MaxDistortionObjectNums - 2, 2);
    }
    if (value <= 0) {
        s_OpenSkeletonSmooth = value == 0;
        s_CurQuality = eEngineQuality::eLowQuality;
    }
    SetPostEffectQuality();
    runtime::Device::Current().qualityLevel = s_QLevel;
}

void EngineQualitySet::SetPostEffectQuality() {
    if (!SetAllowPostEffect) {
        return;
    }
    struct Effect {
        int32_t type;
        bool inMiddle;
    };
    static constexpr Effect kEffects[] = {
        {1, true},    // bloom
        {2, false},   // motion blur
        {3, false},   // distortion
        {7, false},   // depth of field
        {9, true},    // bloom plus
        {11, true},   // glow
        {10, false},  // scene distortion
        {12, false},  // depth distortion
    };
    for (const Effect& effect : kEffects) {
        SetAllowPostEffect(effect.type, s_CurQuality == eEngineQuality::eHighQuality ||
                                            (s_CurQuality == eEngineQuality::eMidQuality && effect.inMiddle));
    }
}

void EngineQualitySet::SetEnableAutoQLevel(bool value) {
    m_bEnableAutoQLevel = value;
    s_QLevelDownLastCheckTime = 0;
}

bool EngineQualitySet::CheckEngineState(float fDTime) {
    if (!m_bEnableAutoQLevel || GlobalConfig::GetAvgFps() >= s_QLevelDownFPS) {
        s_QLevelDownLastCheckTime = 0;
        return false;
    }
    // A compositor may let a covered window draw only once a second. Such frames wait for the display, which a lower
    // level does not change.
    constexpr float kWaitsForDisplay = 0.5f;
    if (GlobalConfig::unscaledDeltaTime() > kWaitsForDisplay) {
        return false;
    }
    s_QLevelDownLastCheckTime += fDTime;
    if (s_QLevelDownLastCheckTime <= s_QLevelDownTime) {
        return false;
    }
    s_QLevelDownLastCheckTime = 0;
    SetQLevel(s_QLevel - 1);
    return true;
}

}  // namespace LightQz
