#pragma once

#include <array>
#include <memory>

#include "kernel/core/Singleton.h"
#include "kernel/pool/PoolBase.h"

namespace LightQz {

/// Holds one pool per record type. A record from `Take` returns to its pool by itself. One from `New` must be returned
/// exactly once with `Delete`. Records are reset when they are reused. Main thread only.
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

/// Returns a record to its pool. It also works after the pools have been shut down.
struct ReturnToPool {
    void operator()(PoolObject* record) const {
        if (PoolManager::Inst != nullptr) {
            PoolManager::Inst->Delete(record);
        } else {
            PoolBase::Release(record);
        }
    }
};

/// Owns a pooled record and returns it to its pool. A function that takes over a record receives it by value.
template <class Record>
using Pooled = std::unique_ptr<Record, ReturnToPool>;

/// Returns a record from the class's pool, or a new one if there is no pool.
template <class Record>
Pooled<Record> Take() {
    PoolObject* record = PoolManager::Inst != nullptr ? PoolManager::Inst->New(Record::kPoolType) : nullptr;
    return Pooled<Record>(record != nullptr ? static_cast<Record*>(record) : new Record());
}

}  // namespace LightQz
