#pragma once

#include <array>
#include <memory>

#include "kernel/core/Singleton.h"
#include "kernel/pool/PoolBase.h"

namespace LightQz {

/// Holds one pool per record type. Get a record with `New` or `Take` and return it exactly once with `Delete` or
/// `GiveBack`; it is reset when it is reused. Main thread only.
class PoolManager : public Singleton {
public:
    /// Set by the frame driver between start-up and shutdown.
    static inline PoolManager* Inst = nullptr;

    PoolManager();
    void InitSingleton() override {}
    void UnInitSingleton() override;

    /// Replaces the pool of this type. The old pool and its idle records are destroyed.
    virtual void RegObjectPool(ePoolObjectType e, std::unique_ptr<PoolBase> pool);
    /// Returns null if the type has no pool.
    virtual PoolObject* New(ePoolObjectType e);
    /// Null is ignored. A record whose type has no pool is released.
    virtual void Delete(PoolObject* obj);
    /// `eMaxPoolObject` means every pool.
    virtual void ClearCache(ePoolObjectType eType);

private:
    PoolBase* Find(ePoolObjectType e) const;

    std::array<std::unique_ptr<PoolBase>, static_cast<int>(ePoolObjectType::eMaxPoolObject)> m_vObjectpools;
};

/// Returns a record from the class's pool, or a new one if there is no pool.
template <class Record>
Record* Take() {
    PoolObject* record = PoolManager::Inst != nullptr ? PoolManager::Inst->New(Record::kPoolType) : nullptr;
    return record != nullptr ? static_cast<Record*>(record) : new Record();
}

/// Returns a record obtained from `Take`. It also works after the pools have been shut down.
inline void GiveBack(PoolObject* record) {
    if (PoolManager::Inst != nullptr) {
        PoolManager::Inst->Delete(record);
    } else if (record != nullptr) {
        PoolBase::Release(record);
    }
}

}  // namespace LightQz
