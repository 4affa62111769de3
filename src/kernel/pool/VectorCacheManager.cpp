#include "kernel/pool/VectorCacheManager.h"

#include "kernel/core/SingletonDeclare.h"

namespace LightQz {

VectorCacheManager::VectorCacheManager()
    : Singleton(true, eSingletonInitDeclare::eVectorCacheManager, eSingletonDeclare::eVectorCacheManager) {}

VectorCacheManager::~VectorCacheManager() = default;

void VectorCacheManager::InitSingleton() {
    for (const int32_t size : {500, 5000}) {
        m_intCache.PreMakeList(size);
    }
    for (const int32_t size : {500, 500, 1000, 1000, 2000}) {
        m_vec2Cache.PreMakeList(size);
        m_vec3Cache.PreMakeList(size);
    }
    m_weightCache.PreMakeList(500);
    m_matrixCache.PreMakeList(100);
}

void VectorCacheManager::SingletonUpdate(double /*fTime*/, float fDTime) {
    m_fDeltaTime += fDTime;
    if (m_fDeltaTime >= m_fDurationTime) {
        m_fDeltaTime -= m_fDurationTime;
        m_matrixCache.CheckGC();
        m_floatCache.CheckGC();
        m_weightCache.CheckGC();
    }
}

}  // namespace LightQz
