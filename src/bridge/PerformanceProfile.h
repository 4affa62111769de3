#pragma once

#include <cstdint>

#include "kernel/core/LeakTracker.h"

namespace LightQz {

/// Counters for a profiler. The engine neither writes nor resets them; a profiler calls `OnFrameBegin` itself.
class PerformanceProfile : public LeakTracker {
public:
    using LeakTracker::LeakTracker;

    /// Zeroes the counts of one frame.
    static void OnFrameBegin() {
        CurFrameDrawParticlesNums = CurFrameDrawParticlesAnimatorNums = CurSkeletonNum = CurSkeletonObjectNum = 0;
        CurAnimationObjectNum = CurFrameDrawTrisNum = CurFrameDrawCallNum = CurFrameRenderStateChangeNum = 0;
    }

    // Counts of one frame.
    static inline int32_t CurFrameDrawParticlesNums = 0, CurFrameDrawParticlesAnimatorNums = 0, CurSkeletonNum = 0,
                          CurSkeletonObjectNum = 0, CurAnimationObjectNum = 0, CurFrameDrawTrisNum = 0,
                          CurFrameDrawCallNum = 0, CurFrameRenderStateChangeNum = 0;
    // Running counts.
    static inline int32_t CurFrameRenderObjectNodeNums = 0, CurFloatStringObjectNodeNums = 0,
                          CurFrameObjectWrapperNums = 0, CurFrameObjectCacheNums = 0, CurFrameDisplayObjectQzNums = 0,
                          CurResourceNums = 0;
    static inline uint32_t CurResourceInternalMemory = 0, CurResourceVideoMemory = 0;  // In bytes.

    static constexpr uint32_t s_128MB = 1u << 27, s_256MB = 1u << 28, s_512MB = 1u << 29, s_1G = 1u << 30,
                              s_2G = 1u << 31;
};

}  // namespace LightQz
