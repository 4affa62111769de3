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
    virtual PoolObject* New(ePoolObjectType e);
    virtual void Delete(PoolObject* obj);
    /// `eMaxPoolObject` means every pool.
    virtual void ClearCache(ePoolObjectType eType);

private:
    std::array<std::unique_ptr<PoolBase>, static_cast<int>(ePoolObjectType::eMaxPoolObject)> m_vObjectpools;
};

/// A record of the class's own pool.
template <class Record>
Record* Take() {
    return static_cast<Record*>(PoolManager::Inst->New(Record::kPoolType));
}

}  // namespace LightQz
