#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "kernel/core/LeakTracker.h"

namespace LightQz {

/// The types of pooled records.
enum class ePoolObjectType : int32_t {
    eRenderState = 0,
    eObjectBaseInfo,
    eDisplayInfo,
    eVector3D,
    eStaticMat,
    eDynamicMat,
    eBitAny,
    eBit32,
    eBit64,
    eBit128,
    eLong,
    eBounds,
    eParticleMinMaxCurve,
    eParticleInstData,
    eSaveFileTask,
    eElementLocation,
    eEventData,
    eSceneNodeOpS,
    eObjectCacheNode,
    eUIMergerDrawNode,
    eSoundParam,
    eThreadWorkItem,
    eOutPoolObject = 64,   // not an engine record
    eMaxPoolObject = 256,  // the size of the manager's table; for ClearCache it means every pool
};

/// Base of every pooled record. A record class names its type in `static constexpr ePoolObjectType kPoolType`.
class PoolObject : public LeakTracker {
public:
    explicit PoolObject(ePoolObjectType etype) : m_type(etype) {}
    PoolObject(ePoolObjectType etype, std::optional<std::string> strName)
        : LeakTracker(std::move(strName)), m_type(etype) {}

    int TypeValue() const { return static_cast<int>(m_type); }
    /// Resets the record when the pool reuses it. Every record class must override it.
    virtual void Initialize();

    const ePoolObjectType m_type;
};

/// A stack of idle records of one type. The pool owns the idle records; a record in use belongs to the caller until it
/// is returned. A record returned to a full pool is destroyed.
class PoolBase : public LeakTracker {
public:
    explicit PoolBase(int32_t uMaxSize);
    ~PoolBase() override;

    /// Pre-creates a quarter of the capacity. `MakePool` calls it once the pool is fully constructed.
    void Fill();

    /// Returns the most recently returned record after resetting it, or a new one.
    virtual PoolObject* Create();
    virtual void Delete(PoolObject* obj);
    virtual void Initialize(PoolObject* obj) { obj->Initialize(); }
    /// Destroys the idle records, from the bottom of the stack up.
    virtual void Clear();
    /// Clears the pool. Records returned afterwards are destroyed.
    void Destroy() override;

    /// Calls the record's `Destroy` and deletes it.
    static void Release(PoolObject* obj);

    int32_t IdleCount() const { return m_Nums; }

protected:
    /// Creates a new record of the pool's type.
    virtual std::unique_ptr<PoolObject> _Create() = 0;

private:
    void Store(PoolObject* obj);
    PoolObject* TakeLast();

    int32_t m_MaxPoolSize;
    int32_t m_Nums = 0;
    std::vector<std::unique_ptr<PoolObject>> m_vObjectPool;  // sized to the capacity; idle records come first
};

/// The pool of a default-constructible record class.
template <class Record>
class PoolOf : public PoolBase {
public:
    using PoolBase::PoolBase;

private:
    std::unique_ptr<PoolObject> _Create() override { return std::make_unique<Record>(); }
};

template <class Pool, class... Arguments>
std::unique_ptr<Pool> MakePool(Arguments&&... arguments) {
    auto pool = std::make_unique<Pool>(std::forward<Arguments>(arguments)...);
    pool->Fill();
    return pool;
}

}  // namespace LightQz
