#pragma once

#include <cstdint>
#include <vector>

#include "kernel/containers/Array.h"

namespace LightQz {

/// A few large byte buffers, lent by index and made when first asked for. Main thread only.
class CacheHelper {
public:
    /// The index of a free buffer in `m_byteCaches`, or -1 when none is free or large enough. Give it back with
    /// `UnLockByteCache`.
    static int32_t GetValidByteCacheIndex(int32_t cacheSize);
    static void UnLockByteCache(int32_t index);

    static inline int32_t m_iByteLocks = 4;       // how many buffers
    static inline int32_t m_cacheSize = 512000;   // bytes of each
    static inline Array<bool> m_bByteCacheLocks;  // true while lent
    static inline std::vector<Array<uint8_t>> m_byteCaches;
};

}  // namespace LightQz
