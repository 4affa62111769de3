#include "kernel/pool/PoolManager.h"

#include "kernel/core/EngineErrors.h"
#include "kernel/core/SingletonDeclare.h"

namespace LightQz {

PoolManager::PoolManager()
    : Singleton(false, eSingletonInitDeclare::ePoolSingleton, eSingletonDeclare::ePoolSingleton) {}

PoolBase* PoolManager::Find(ePoolObjectType e) const {
    const auto index = static_cast<uint32_t>(e);
    return index < m_vObjectpools.size() ? m_vObjectpools[index].get() : nullptr;
}

void PoolManager::RegObjectPool(ePoolObjectType e, std::unique_ptr<PoolBase> pool) {
    const auto index = static_cast<uint32_t>(e);
    if (index >= m_vObjectpools.size()) {
        throw OutOfRanceError("PoolManager::RegObjectPool ");
    }
    // The old pool is destroyed last, so that records returned during its destruction reach the new pool.
    std::swap(m_vObjectpools[index], pool);
    if (pool != nullptr) {
        pool->Destroy();
    }
}

PoolObject* PoolManager::New(ePoolObjectType e) {
    PoolBase* pool = Find(e);
    return pool != nullptr ? pool->Create() : nullptr;
}

void PoolManager::Delete(PoolObject* obj) {
    if (obj == nullptr) {
        return;
    }
    if (PoolBase* pool = Find(obj->m_type)) {
        pool->Delete(obj);
    } else {
        PoolBase::Release(obj);
    }
}

void PoolManager::ClearCache(ePoolObjectType eType) {
    if (eType == ePoolObjectType::eMaxPoolObject) {
        for (const auto& pool : m_vObjectpools) {
            if (pool != nullptr) {
                pool->Clear();
            }
        }
    } else if (PoolBase* pool = Find(eType)) {
        pool->Clear();
    }
}

void PoolManager::UnInitSingleton() {
    // All pools are destroyed before any is freed, because their records may hold each other.
    for (const auto& pool : m_vObjectpools) {
        if (pool != nullptr) {
            pool->Destroy();
        }
    }
    m_vObjectpools = {};
}

}  // namespace LightQz
