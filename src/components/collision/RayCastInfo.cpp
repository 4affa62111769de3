/*
 * Fills a reusable hit record from separate values or from a physics hit, overwriting every field
 * so that nothing of an earlier query remains.
 */
#include "components/collision/RayCastInfo.h"

#include "runtime/physics/Physics.h"
#include "runtime/scene/Node.h"

namespace LightQz {

void RayCastInfo::_Reset(runtime::Node* node, float distance, runtime::Vec3 point) {
    m_scenenode = node;
    m_distance = distance;
    m_point = point;
}

void RayCastInfo::_ResetFromRayCastHit(const runtime::RaycastHit& hit) {
    // The hit must have a collider, because it is dereferenced here.
    _Reset(&hit.collider->GetNode(), hit.distance, hit.point);
}

runtime::Node* RayCastInfo::scenenode() const {
    return m_scenenode.Get();
}

}  // namespace LightQz
