/*
 * Answers picking queries by walking the registered quick colliders and writing the hits into the
 * caller's span. One helper does the walking and counting for all three queries, and each query
 * supplies its test as a lambda. The ray query first lets the runtime's physics fill the span and
 * gives the quick colliders what is left.
 */
#include "components/collision/UPhysics.h"

#include <algorithm>
#include <array>

#include "components/collision/Collider2DQuick.h"
#include "components/collision/ColliderManager.h"
#include "kernel/core/LDebug.h"
#include "runtime/physics/Physics.h"

namespace LightQz {
namespace {

/// Offers the next free slot to each quick collider through `fill(collider, slot)`, which returns whether it used it.
template <class Slot, class Fill>
int32_t CollectQuickHits(std::span<Slot> results, Fill fill) {
    int32_t count = 0;
    for (const auto& [id, collider] : ColliderManager::s_quick2DCld()) {
        // The check comes before the slot is touched, so an empty span ends the walk at once and
        // results[count] stays in range.
        if (count == std::ssize(results)) {
            break;
        }
        // A collider that misses leaves count alone, so the next one is offered the same slot.
        if (fill(*collider, results[count])) {
            ++count;
        }
    }
    return count;
}

template <class Test>
int32_t CollectQuickColliders(std::span<Collider2DQuick*> results, Test test) {
    return CollectQuickHits(results, [test](Collider2DQuick& collider, Collider2DQuick*& slot) {
        const bool hit = test(collider);
        if (hit) {
            slot = &collider;
        }
        return hit;
    });
}

}  // namespace

int32_t UPhysics::RaycastNonAlloc(const runtime::Ray& ray, std::span<RayCastInfo> results, float maxDistance,
                                  int32_t layerMask) {
    std::array<runtime::RaycastHit, s_maxRayCastHit> hits;
    // The limit keeps the runtime within both the local buffer and the caller's span. For 60 slots
    // it may return 50 hits, which leaves 10 for the quick colliders; for 8 slots, 8 hits leave
    // none.
    const int32_t count = runtime::Physics::Raycast(ray, std::span(hits).first(std::min(hits.size(), results.size())),
                                                    maxDistance, layerMask);
    for (int32_t i = 0; i < count; ++i) {
        results[i]._ResetFromRayCastHit(hits[i]);
    }
    return count + CollectQuickHits(results.subspan(count), [&ray](Collider2DQuick& collider, RayCastInfo& slot) {
               return collider.RayCastNonAlloc(ray, slot);
           });
}

int32_t UPhysics::OverlapPointNonAlloc(runtime::Vec2 position, std::span<Collider2DQuick*> results,
                                       int32_t /*layerMask*/) {
    return CollectQuickColliders(results,
                                 [position](Collider2DQuick& collider) { return collider.OverlapPoint(position); });
}

int32_t UPhysics::OverlapCycleSqrDistance(runtime::Vec2 position, float radius, std::span<Collider2DQuick*> results,
                                          int32_t /*layerMask*/) {
    const int32_t count = CollectQuickColliders(
        results, [=](Collider2DQuick& collider) { return collider.OverlapCycleSqrDistance(position, radius); });
    // The count cannot exceed results.size(), so a span of fewer than 49 slots never brings up
    // this warning.
    if (count >= s_maxRayCastHit - 1) {
        LDebug::Warning("UI拾取包围盒过多，请适当缩小包围盒大小或者拾取半径！！！", {}, {}, 2);
    }
    return count;
}

}  // namespace LightQz
