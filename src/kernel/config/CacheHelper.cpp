#include "kernel/config/CacheHelper.h"

namespace LightQz {

int32_t CacheHelper::GetValidByteCacheIndex(int32_t cacheSize) {
    if (m_cacheSize < cacheSize) {
        return -1;
    }
    if (!m_bByteCacheLocks) {
        for (int32_t i = 0; i < m_iByteLocks; ++i) {
            m_byteCaches.emplace_back(m_cacheSize);
        }
        m_bByteCacheLocks = Array<bool>(m_iByteLocks);
    }
    for (int32_t i = 0; i < m_bByteCacheLocks.Length(); ++i) {
        if (!m_bByteCacheLocks[i]) {
            m_bByteCacheLocks[i] = true;
            return i;
        }
    }
    return -1;
}

void CacheHelper::UnLockByteCache(int32_t index) {
    if (index >= 0 && index < m_bByteCacheLocks.Length()) {  // the list is empty before the first request
        m_bByteCacheLocks[index] = false;
    }
}

}  // namespace LightQz
