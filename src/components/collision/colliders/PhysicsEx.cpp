/*
 * Describes the rigid body type to the runtime by name and base, without fields.
 */
#include "components/collision/colliders/PhysicsEx.h"

namespace LightQz {

static const runtime::Described<RigidbodyEx> describedRigidbodyEx;

void RigidbodyEx::Describe(runtime::TypeInfo<RigidbodyEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.RigidbodyEx").Base<RuvoComponent>();
}

}  // namespace LightQz
