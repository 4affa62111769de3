#pragma once

#include <cstdint>
#include <vector>

#include "kernel/containers/Array.h"

namespace LightQz {

/// A few large byte buffers that callers borrow by index. They are allocated on first use. Main thread only.
class CacheHelper {
public:
    /// Locks a free buffer and returns its index in `m_byteCaches`, or -1 if none is free or large enough. Release it
    /// with `UnLockByteCache`.
    static int32_t GetValidByteCacheIndex(int32_t cacheSize);
    static void UnLockByteCache(int32_t index);

    static inline int32_t m_iByteLocks = 4;       // number of buffers
    static inline int32_t m_cacheSize = 512000;   // size of each, in bytes
    static inline Array<bool> m_bByteCacheLocks;  // true while in use
    static inline std::vector<Array<uint8_t>> m_byteCaches;
};

}  // namespace LightQz
