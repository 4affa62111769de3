/*
 * Turns a hit distance into a world point by reading the ray that RayEx::CallBuffer last loaded,
 * so that ray must still be in the buffer when a collider reports its hit.
 */
#include "components/collision/RayEx.h"

#include "components/collision/colliders/ColliderEx.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

void RaycastHitEx::Initialization(float distance, const runtime::Ref<ColliderEx>& collider) {
    m_Point = RayEx::m_ori + RayEx::m_dir * distance;
    m_Collider = collider;
    m_Distance = distance;
}

runtime::Transform* RaycastHitEx::transform() const {
    return m_Collider ? m_Collider->m_transform.Get() : nullptr;
}

void RaycastHitEx::Clear() {
    m_FaceID = 0;
    m_Distance = 0;
    m_UV = {};
    m_Point = {};
    m_Normal = {};
    m_Collider = nullptr;
}

}  // namespace LightQz
