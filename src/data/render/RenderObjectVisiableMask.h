#pragma once

#include <cstdint>
#include <unordered_map>

namespace LightQz {

/// How many objects of one mask value may be shown at once, and how many were shown since the last reset.
struct RenderObjectVisiableData {
    uint32_t mMaxCount = 0;
    uint32_t mCurCount = 0;
};

/// Hides whole groups of objects, and limits how many of a group are shown. Every object carries a mask value; 0 takes
/// no part. Scripts open and close masks and set the limits; who shows an object asks `TryShow`.
class RenderObjectVisiableMask {
public:
    /// Hides the objects whose value has any of these bits.
    static void OpenMask(uint32_t val) { s_ROVMask |= val; }
    static void CloseMask(uint32_t val) { s_ROVMask &= ~val; }

    /// Limits the objects of exactly this value. A new limit keeps the count.
    static void SetROVCount(uint32_t rovVal, uint32_t count);
    static void DelROVCount(uint32_t rovVal);
    static void ClearROVCurCount();

    /// Whether an object that wants to be seen may be. Counts it, so ask once per object and update.
    static bool TryShow(uint32_t rovVal);

    static inline uint32_t s_ROVMask = 0;
    static inline std::unordered_map<uint32_t, RenderObjectVisiableData> s_ROVCount;
};

}  // namespace LightQz
