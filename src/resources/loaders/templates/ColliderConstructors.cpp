/*
 * Adds quick 2D box and polygon colliders to the master copy's nodes and copies the stored shape
 * into them, with nothing left to complete on the instances.
 */
#include "resources/loaders/templates/ColliderConstructors.h"

#include "components/collision/PolygonCollider2DQuick.h"
#include "runtime/scene/Node.h"

namespace LightQz {

runtime::Object* BoxCollider2DConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                       const InstantiatedObjects& /*master*/) {
    auto* collider = node.Add<BoxCollider2DQuick>();
    collider->offset = offset;
    collider->size = size;
    return collider;
}

runtime::Object* PolygonCollider2DConstructor::Instantiate(runtime::Node& node, eCullLayerDefine /*layer*/,
                                                           const InstantiatedObjects& /*master*/) {
    auto* collider = node.Add<PolygonCollider2DQuick>();
    collider->m_offset = m_offset;
    // The fixed array of five is copied into the collider's own container, replacing any points it
    // had, so the collider does not depend on this constructor.
    collider->m_points.assign(m_vPoints.begin(), m_vPoints.end());
    return collider;
}

}  // namespace LightQz
