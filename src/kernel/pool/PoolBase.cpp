#include "kernel/pool/PoolBase.h"

#include "kernel/core/EngineErrors.h"

namespace LightQz {

void PoolObject::Initialize() {
    throw AbstractMethodError();
}

PoolBase::PoolBase(int32_t uMaxSize) : m_MaxPoolSize(uMaxSize) {
    m_vObjectPool.reserve(uMaxSize);
}

PoolBase::~PoolBase() = default;

void PoolBase::Fill() {
    for (int32_t i = 0; i < m_MaxPoolSize / 4; ++i) {
        Store(_Create().release());
    }
}

void PoolBase::Store(PoolObject* obj) {
    obj->_idx = IdleCount();
    m_vObjectPool.emplace_back(obj);
}

PoolObject* PoolBase::Create() {
    if (m_vObjectPool.empty()) {
        return _Create().release();
    }
    PoolObject* obj = m_vObjectPool.back().release();
    m_vObjectPool.pop_back();
    Initialize(obj);
    return obj;
}

void PoolBase::Delete(PoolObject* obj) {
    if (obj == nullptr) {
        return;
    }
    if (IdleCount() < m_MaxPoolSize) {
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
    // One by one: a record may give back others while it is released.
    while (!m_vObjectPool.empty()) {
        PoolObject* obj = m_vObjectPool.back().release();
        m_vObjectPool.pop_back();
        Release(obj);
    }
}

void PoolBase::Destroy() {
    LeakTracker::Destroy();
    m_MaxPoolSize = 0;
    Clear();
    m_vObjectPool.shrink_to_fit();
}

}  // namespace LightQz
