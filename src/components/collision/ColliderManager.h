#pragma once

#include <cstdint>

#include "runtime/core/Object.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {

class Collider2DQuick;

/// The enabled quick 2D colliders, which register themselves and which `UPhysics` tests in the order of registration.
/// A node has at most one entry.
class ColliderManager {
public:
    using Colliders = runtime::OrderedMap<int32_t, runtime::Ref<Collider2DQuick>>;

    /// Replaces another collider of the same node.
    static void Add(Collider2DQuick& collider);
    /// Removes the entry of the collider's node, whichever collider it holds.
    static void Remove(const Collider2DQuick& collider);
    static void Recount() {}

    /// By the id of the node.
    static Colliders& s_quick2DCld();
};

}  // namespace LightQz
