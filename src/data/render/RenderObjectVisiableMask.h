#pragma once

#include <cstdint>
#include <unordered_map>

namespace LightQz {

/// How many objects of one mask value may be shown at once, and how many were shown since the last reset.
struct RenderObjectVisiableData {
    uint32_t mMaxCount = 0;
    uint32_t mCurCount = 0;
};

/// Hides groups of objects and limits how many objects of a group are shown. Every object has a mask value; 0 is
/// exempt. Scripts open and close masks and set the limits, and the code that shows an object calls `TryShow`.
class RenderObjectVisiableMask {
public:
    /// Hides the objects whose value has any of these bits.
    static void OpenMask(uint32_t val) { s_ROVMask |= val; }
    static void CloseMask(uint32_t val) { s_ROVMask &= ~val; }

    /// Limits the objects of exactly this value. A new limit keeps the count.
    static void SetROVCount(uint32_t rovVal, uint32_t count);
    static void DelROVCount(uint32_t rovVal);
    static void ClearROVCurCount();

    /// Returns whether an object with this value may be shown, and counts it if so. Call it once per object and update.
    static bool TryShow(uint32_t rovVal);

    static inline uint32_t s_ROVMask = 0;
    static inline std::unordered_map<uint32_t, RenderObjectVisiableData> s_ROVCount;
};

}  // namespace LightQz
