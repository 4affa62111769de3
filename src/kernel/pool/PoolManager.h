#pragma once

#include <array>
#include <memory>

#include "kernel/core/Singleton.h"
#include "kernel/pool/PoolBase.h"

namespace LightQz {

/// The pools by record type. Records are taken with `New` or `Take`, given back once with `Delete`, and reset when they
/// are taken out again. Main thread only.
class PoolManager : public Singleton {
public:
    /// Set by the frame driver for as long as the services live.
    static inline PoolManager* Inst = nullptr;

    PoolManager();
    void InitSingleton() override {}
    void UnInitSingleton() override;

    /// Replaces the pool of that type, which goes with its idle records.
    virtual void RegObjectPool(ePoolObjectType e, std::unique_ptr<PoolBase> pool);
    /// Null when the type has no pool.
    virtual PoolObject* New(ePoolObjectType e);
    /// Null is ignored. A record whose type has no pool is released.
    virtual void Delete(PoolObject* obj);
    /// `eMaxPoolObject` means every pool.
    virtual void ClearCache(ePoolObjectType eType);

private:
    PoolBase* Find(ePoolObjectType e) const;

    std::array<std::unique_ptr<PoolBase>, static_cast<int>(ePoolObjectType::eMaxPoolObject)> m_vObjectpools;
};

/// A record of the class, from its pool if there is one.
template <class Record>
Record* Take() {
    PoolObject* record = PoolManager::Inst != nullptr ? PoolManager::Inst->New(Record::kPoolType) : nullptr;
    return record != nullptr ? static_cast<Record*>(record) : new Record();
}

/// The end of every `Take`, also when the pools are gone by then.
inline void GiveBack(PoolObject* record) {
    if (PoolManager::Inst != nullptr) {
        PoolManager::Inst->Delete(record);
    } else if (record != nullptr) {
        PoolBase::Release(record);
    }
}

}  // namespace LightQz
