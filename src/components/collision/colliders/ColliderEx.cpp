/*
 * Gives the 3D colliders their common setup, ray entry point and vertex fitting, and leaves the
 * shape to subclasses. Raycast loads the ray into the shared buffer of RayEx and calls
 * _RaycastNonAlloc, while the AutoCalculate methods reduce vertices to a PointRange for FitTo.
 * SetSceneNode has to come before a refresh, since it assigns m_transform. A null m_bounds stands
 * for a collider without a shape, which is also the state after Destroy.
 */
#include "components/collision/colliders/ColliderEx.h"

#include "components/collision/colliders/PointRange.h"
#include "kernel/core/CloneTarget.h"
#include "runtime/core/Required.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

static const runtime::Described<ColliderBase> describedColliderBase;
static const runtime::Described<ColliderEx> describedColliderEx;

void ColliderBase::Describe(runtime::TypeInfo<ColliderBase>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.ColliderBase")
        .Base<RuvoComponent>()
        .Field("m_transform", &ColliderBase::m_transform)
        .Field("m_id", &ColliderBase::m_id)
        .Field("m_posChg", &ColliderBase::m_posChg)
        .Field("m_sclChg", &ColliderBase::m_sclChg)
        .Field("m_rotChg", &ColliderBase::m_rotChg);
}

void ColliderEx::Describe(runtime::TypeInfo<ColliderEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.ColliderEx")
        .Base<ColliderBase>()
        .Field("m_contactOffset", &ColliderEx::m_contactOffset)
        .Field("m_isTrigger", &ColliderEx::m_isTrigger);
}

void ColliderEx::SetSceneNode(runtime::Node* value, int eType, const std::string& name, const runtime::Value& exr) {
    ColliderBase::SetSceneNode(value, eType, name, exr);
    // Follows the base call so that Transform() already belongs to the new node.
    m_transform = &Transform();
}

void ColliderEx::CloneTo(runtime::Component* other) const {
    if (other == nullptr) {
        return;
    }
    ColliderBase::CloneTo(other);
    ColliderEx& copy = CloneTarget<ColliderEx>(other);
    if (m_bounds != nullptr) {
        m_bounds->CloneTo(copy.m_bounds.get(), false);
    }
    copy.m_contactOffset = m_contactOffset;
    copy.m_isTrigger = m_isTrigger;
}

void ColliderEx::Destroy() {
    ColliderBase::Destroy();
    m_bounds = nullptr;
    m_transform = nullptr;
}

bool ColliderEx::Raycast(const RayEx& ray, std::unique_ptr<RaycastHitEx>& hitInfo, float maxDistance) {
    if (m_bounds == nullptr) {
        hitInfo = nullptr;
        return false;
    }
    // Replacing the pointer frees the record of an earlier call, so raw pointers to that record
    // end here.
    hitInfo = std::make_unique<RaycastHitEx>();
    // Must precede the test, which takes no ray argument and reads the buffer instead.
    ray.CallBuffer();
    return _RaycastNonAlloc(*hitInfo, maxDistance);
}

void ColliderEx::AutoCalculateVector3D(std::span<const runtime::Vec3> vertex) {
    if (const auto range = PointRange::Of(vertex)) {
        FitTo(*range);
    }
}

void ColliderEx::AutoCalculate(std::span<const float> vertex) {
    // Fewer than three floats hold no complete vertex, so the shape then stays as it was.
    if (const auto range = PointRange::Of(vertex)) {
        FitTo(*range);
    }
}

BoundsEx& ColliderEx::StoredBounds() const {
    return runtime::Required(m_bounds.get());
}

}  // namespace LightQz
