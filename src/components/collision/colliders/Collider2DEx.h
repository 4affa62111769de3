#pragma once

#include <span>

#include "components/collision/colliders/BoundsEx.h"
#include "components/collision/physics2d/Physics2DRecords.h"
#include "kernel/core/RuvoBehaviour.h"

namespace LightQz {

/// Base of the 2D colliders that cache their node's world placement. When the node moves, scales or turns, the owner
/// sets the matching change flag, and the next test reads that part again. The base itself is never hit.
class Collider2DEx : public RuvoBehaviour {
public:
    void CloneTo(RuvoBehaviour* other) const override;
    void Destroy() override;

    virtual runtime::Vec2 offset() const { return {}; }
    virtual void Setoffset(runtime::Vec2) {}
    virtual bool OverlapPoint(runtime::Vec2 /*point*/) { return false; }
    /// The same, but only if the node's world z lies in the range.
    virtual bool _Physic2DOverlapPoint(runtime::Vec2 /*point*/, float /*minDepth*/, float /*maxDepth*/) {
        return false;
    }
    // These fit the shape to the x and y of vertices in the node's space. An empty list changes nothing.
    virtual void AutoCalculateVector3D(std::span<const runtime::Vec3> /*vertex*/) {}
    /// Reads x, y, z triples.
    virtual void AutoCalculate(std::span<const float> /*vertex*/) {}

    // The rest of a 2D collider's interface. These colliders take no part in physics, so the answers are neutral.
    using Filter = const ContactFilter2DEx&;
    using Hits = std::span<RaycastHit2DEx*>;
    BoundsEx* bounds() const { return nullptr; }
    int32_t Cast(runtime::Vec2 /*direction*/, Hits, float /*distance*/, bool /*ignoreSiblings*/) const { return 0; }
    int32_t Cast2(runtime::Vec2 /*direction*/, Filter, Hits, float /*distance*/, bool /*ignoreSiblings*/) const {
        return 0;
    }
    int32_t Raycast(runtime::Vec2 /*direction*/, Filter, Hits, float /*distance*/) const { return 0; }
    ColliderDistance2DEx Distance(Collider2DEx*) const { return {}; }
    int32_t GetContacts(Filter, std::span<ContactPoint2DEx>) const { return 0; }
    int32_t GetContacts2(Filter, std::span<Collider2DEx*>) const { return 0; }
    int32_t OverlapCollider(Filter, std::span<Collider2DEx*>) const { return 0; }
    bool IsTouching(Collider2DEx*, Filter) const { return false; }
    bool IsTouchingLayers(int32_t /*layerMask*/) const { return false; }
    int32_t shapeCount() const { return 0; }
    Rigidbody2DEx* attachedRigidbody() const { return nullptr; }
    CompositeCollider2DEx* composite() const { return nullptr; }
    PhysicsMaterial2DEx* sharedMaterial() const { return nullptr; }
    void SetsharedMaterial(PhysicsMaterial2DEx*) {}
    bool usedByComposite() const { return false; }
    void SetusedByComposite(bool) {}
    bool usedByEffector() const { return false; }
    void SetusedByEffector(bool) {}
    bool isTrigger() const { return false; }
    void SetisTrigger(bool) {}
    float density() const { return 0; }
    void Setdensity(float) {}
    float friction() const { return 0; }
    float bounciness() const { return 0; }

    static void Describe(runtime::TypeInfo<Collider2DEx>& type);

    /// The node to follow, which the owner assigns. A refresh throws NullReferenceError while it is null.
    runtime::Ref<runtime::Transform> m_transform;
    int32_t m_id = -1;
    bool m_posChg = false, m_sclChg = false, m_rotChg = false;

protected:
    std::unique_ptr<BoundsEx> m_bounds;
};

}  // namespace LightQz
