#include "kernel/pool/PoolBase.h"

#include <algorithm>

#include "kernel/core/EngineErrors.h"

namespace LightQz {

void PoolObject::Initialize() {
    throw AbstractMethodError();
}

PoolBase::PoolBase(int32_t uMaxSize) : m_MaxPoolSize(uMaxSize), m_vObjectPool(uMaxSize) {}

PoolBase::~PoolBase() = default;

void PoolBase::Fill() {
    while (m_Nums < m_MaxPoolSize / 4) {
        Store(_Create().release());
    }
}

inline void PoolBase::Store(PoolObject* obj) {
    m_vObjectPool[m_Nums++].reset(obj);
}

inline PoolObject* PoolBase::TakeLast() {
    return m_vObjectPool[--m_Nums].release();
}

PoolObject* PoolBase::Create() {
    if (m_Nums == 0) {
        return _Create().release();
    }
    PoolObject* obj = TakeLast();
    Initialize(obj);
    return obj;
}

void PoolBase::Delete(PoolObject* obj) {
    if (obj == nullptr) {
        return;
    }
    if (m_Nums < m_MaxPoolSize) {
        Store(obj);
    } else {
        Release(obj);
    }
}

void PoolBase::Release(PoolObject* obj) {
    const std::unique_ptr<PoolObject> last(obj);
    last->Destroy();
}

void PoolBase::Clear() {
    // A record may return others to this pool while it is released, so the stack is emptied first.
    while (m_Nums > 0) {
        std::vector<std::unique_ptr<PoolObject>> idle(m_Nums);
        std::swap_ranges(idle.begin(), idle.end(), m_vObjectPool.begin());
        m_Nums = 0;
        for (std::unique_ptr<PoolObject>& record : idle) {
            Release(record.release());
        }
    }
}

void PoolBase::Destroy() {
    LeakTracker::Destroy();
    m_MaxPoolSize = 0;
    Clear();
    m_vObjectPool.clear();
}

}  // namespace LightQz
