#pragma once

#include <cstdint>

#include "kernel/core/LeakTracker.h"
#include "runtime/core/Delegate.h"

namespace LightQz {

enum class eEngineQuality : int32_t { eLowQuality, eMidQuality, eHighQuality };

/// The quality level (0 low, 1 middle, 2 high) and the limits derived from it. To adapt the level to the frame rate,
/// create an instance and call `CheckEngineState` every frame.
class EngineQualitySet : public LeakTracker {
public:
    using LeakTracker::LeakTracker;

    static int32_t QLevel() { return s_QLevel; }
    /// Levels above 2 count as 2. A negative value sets level 0 and tightens the limits further for each step below 0.
    static void SetQLevel(int32_t value);
    static void SetPostEffectQuality();
    static bool EnableAutoQLevel() { return m_bEnableAutoQLevel; }
    static void SetEnableAutoQLevel(bool value);

    /// Returns true if this call lowered the level because the frame rate stayed low.
    virtual bool CheckEngineState(float fDTime);

    /// Allows or forbids one post effect of the main world. Installed by the post-effect service.
    static inline runtime::Delegate<void(int32_t, bool)> SetAllowPostEffect;

    static inline bool s_OpenUnderClipY = true;
    // Limits per frame.
    static inline int32_t s_LoadSpeed = 8, s_InitObjectSpeed = 4, s_InstObjectSpeed = 1, s_DisplayDestroySpeed = 4;
    // Limits on simultaneous objects.
    static inline int32_t s_MaxTheSameTimeElementCombineNums = 40, s_MaxShowComplexObjectNums = 120;
    static inline int32_t s_MaxDistortionObjectNums = 16;
    static inline float s_RayMaxDis = 40;
    static inline float s_MaxAStarDis = 225;  // squared
    static inline bool s_OpenRunTimerShadow = true, s_AllowShadow = false;
    static inline bool s_OpenSkeletonSmooth = true;
    static inline bool s_OpenRunTimerDistortion = false, s_OpenRunTimerDissolve = true;
    /// The level drops after this many seconds below this frame rate.
    static inline float s_QLevelDownTime = 20, s_QLevelDownFPS = 24;
    static inline float s_QLevelDownLastCheckTime = 0;
    static inline int32_t s_QLevel = 2;
    static inline eEngineQuality s_CurQuality = eEngineQuality::eMidQuality;
    static inline bool m_bEnableAutoQLevel = false;
};

}  // namespace LightQz
