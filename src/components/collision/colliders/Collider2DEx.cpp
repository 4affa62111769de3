/*
 * Copies and tears down the state that the 2D colliders share.
 */
#include "components/collision/colliders/Collider2DEx.h"

#include "kernel/core/CloneTarget.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

static const runtime::Described<Collider2DEx> describedCollider2DEx;

void Collider2DEx::Describe(runtime::TypeInfo<Collider2DEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.Collider2DEx")
        .Base<RuvoBehaviour>()
        .Field("m_transform", &Collider2DEx::m_transform)
        .Field("m_id", &Collider2DEx::m_id)
        .Field("m_posChg", &Collider2DEx::m_posChg)
        .Field("m_sclChg", &Collider2DEx::m_sclChg)
        .Field("m_rotChg", &Collider2DEx::m_rotChg);
}

void Collider2DEx::CloneTo(RuvoBehaviour* other) const {
    if (other == nullptr) {
        return;
    }
    RuvoBehaviour::CloneTo(other);
    if (m_bounds != nullptr) {
        // The values go into the bounds object that the target owns, so the two colliders do not
        // share one. The node, the id and the change flags are not assigned here.
        m_bounds->CloneTo(CloneTarget<Collider2DEx>(other).m_bounds.get(), false);
    }
}

void Collider2DEx::Destroy() {
    RuvoBehaviour::Destroy();
    // Frees the bounds, so a pointer obtained from them must not be kept beyond this call.
    m_bounds = nullptr;
    m_transform = nullptr;
}

}  // namespace LightQz
