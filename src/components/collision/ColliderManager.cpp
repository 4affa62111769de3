/*
 * Keeps one map for the whole process, from a node's id to its enabled collider.
 */
#include "components/collision/ColliderManager.h"

#include "components/collision/Collider2DQuick.h"

namespace LightQz {

ColliderManager::Colliders& ColliderManager::s_quick2DCld() {
    // Never deleted, so colliders can still unregister while static objects are being destroyed.
    static auto& colliders = *new Colliders;
    return colliders;
}

void ColliderManager::Add(Collider2DQuick& collider) {
    s_quick2DCld().Set(collider.InstanceID(), &collider);
}

void ColliderManager::Remove(const Collider2DQuick& collider) {
    s_quick2DCld().Remove(collider.InstanceID());
}

}  // namespace LightQz
