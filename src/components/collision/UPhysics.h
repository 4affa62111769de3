#pragma once

#include <cstdint>
#include <span>

#include "components/collision/RayCastInfo.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

class Collider2DQuick;

/// The picking queries of the UI event camera and of the world. Each fills the leading slots of the caller's array,
/// stops when that is full, returns the number of hits and allocates nothing. Quick colliders come in the order of
/// `ColliderManager` and are not filtered by layer.
class UPhysics {
public:
    static constexpr int32_t s_maxRayCastHit = 50;

    /// First the runtime's 3D colliders, triggers included, then the quick colliders. The distance and the mask apply
    /// only to the former. The hits are not sorted.
    static int32_t RaycastNonAlloc(const runtime::Ray& ray, std::span<RayCastInfo> results, float maxDistance,
                                   int32_t layerMask);
    static int32_t OverlapPointNonAlloc(runtime::Vec2 position, std::span<Collider2DQuick*> results, int32_t layerMask);
    /// Each tested collider keeps its distance in `colliderRadius`. Logs a warning from 49 hits on.
    static int32_t OverlapCycleSqrDistance(runtime::Vec2 position, float radius, std::span<Collider2DQuick*> results,
                                           int32_t layerMask);
};

}  // namespace LightQz
