#pragma once

#include <cstdint>
#include <limits>

#include "kernel/data/WorldType.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

/// A candidate of a pick. Every engine object has one.
struct PickResult {
    runtime::Value _oCustom;  // what the pick reports if this candidate wins
    uint32_t _Ext1 = 0;
    int32_t _PickWeight = 20;
    int32_t _EngineHandle = 0;
};

/// The ray of one pick and its best candidate so far. The highest weight wins, and among equal weights the first
/// candidate; distance plays no part.
struct PickResultCollection {
    void Reset(eWorldType world, const runtime::Ray& ray) { *this = {ray.origin, ray.direction, world}; }
    /// The candidate must stay alive until the pick has ended.
    void Add(const PickResult& candidate) {
        if (m_result == nullptr || candidate._PickWeight > m_currentWeight) {
            m_result = &candidate;
            m_currentWeight = candidate._PickWeight;
        }
    }

    runtime::Vec3 m_rayOrigin, m_rayDirection;
    eWorldType m_worldType = eWorldType::eTrueWorld;
    const PickResult* m_result = nullptr;
    int32_t m_currentWeight = std::numeric_limits<int32_t>::max();
};

/// A pick extension. It tests its own candidates against the collection's ray and adds those that are hit.
using AddPickResult = runtime::Delegate<void(PickResultCollection&)>;

}  // namespace LightQz
