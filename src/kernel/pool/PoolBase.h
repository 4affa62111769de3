#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "kernel/core/LeakTracker.h"

namespace LightQz {

/// What a pooled record is.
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
    eOutPoolObject = 64,   // no record of the engine's
    eMaxPoolObject = 256,  // the size of the manager's table; to ClearCache, every pool
};

/// Base of every pooled record. A record class names its type in `static constexpr ePoolObjectType kPoolType`.
class PoolObject : public LeakTracker {
public:
    explicit PoolObject(ePoolObjectType etype) : m_type(etype) {}
    PoolObject(ePoolObjectType etype, std::optional<std::string> strName)
        : LeakTracker(std::move(strName)), m_type(etype) {}

    int TypeValue() const { return static_cast<int>(m_type); }
    /// Resets the record when it is handed out again. Every record class overrides it.
    virtual void Initialize();

    const ePoolObjectType m_type;
};

/// A stack of idle records of one type. The pool owns what is idle; what it hands out belongs to the caller until it
/// comes back. A record that comes back to a full pool is released.
class PoolBase : public LeakTracker {
public:
    explicit PoolBase(int32_t uMaxSize);
    ~PoolBase() override;

    /// Makes a quarter of the capacity ready. Called by `MakePool` once the pool is whole.
    void Fill();

    /// The record that came back last, reset, or a new one.
    virtual PoolObject* Create();
    virtual void Delete(PoolObject* obj);
    virtual void Initialize(PoolObject* obj) { obj->Initialize(); }
    /// Releases the idle records.
    virtual void Clear();
    /// From then on, the pool keeps nothing that comes back.
    void Destroy() override;

    /// Ends a record for good.
    static void Release(PoolObject* obj);

    int32_t IdleCount() const { return m_Nums; }

protected:
    /// One new record of the pool's kind.
    virtual std::unique_ptr<PoolObject> _Create() = 0;

private:
    void Store(PoolObject* obj);
    PoolObject* TakeLast();

    int32_t m_MaxPoolSize;
    int32_t m_Nums = 0;
    std::vector<std::unique_ptr<PoolObject>> m_vObjectPool;  // as long as the capacity; the idle ones come first
};

/// The pool of a record class that is made without arguments.
template <class Record>
class PoolOf final : public PoolBase {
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
