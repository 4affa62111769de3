/*
 * Registers both collider types with the runtime's type information under their full names and
 * carries the circle's radius over to clones.
 */
#include "components/collision/physics2d/InertColliders2D.h"

#include "kernel/core/CloneTarget.h"

namespace LightQz {

static const runtime::Described<CircleCollider2DEx> describedCircleCollider2DEx;
static const runtime::Described<CompositeCollider2DEx> describedCompositeCollider2DEx;

void CircleCollider2DEx::Describe(runtime::TypeInfo<CircleCollider2DEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.CircleCollider2DEx")
        .Base<Collider2DEx>()
        .Field("m_Radius", &CircleCollider2DEx::m_Radius);
}

void CircleCollider2DEx::CloneTo(RuvoBehaviour* other) const {
    Collider2DEx::CloneTo(other);
    // Each field this class gains needs a line here too, or a clone keeps its own value for it,
    // such as the default radius of 0.
    CloneTarget<CircleCollider2DEx>(other).m_Radius = m_Radius;
}

void CompositeCollider2DEx::Describe(runtime::TypeInfo<CompositeCollider2DEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.CompositeCollider2DEx").Base<Collider2DEx>();
}

}  // namespace LightQz
