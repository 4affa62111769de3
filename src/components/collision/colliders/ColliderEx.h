#pragma once

#include <span>

#include "components/collision/RayEx.h"
#include "components/collision/colliders/BoundsEx.h"
#include "kernel/core/RuvoComponent.h"

namespace LightQz {

class PhysicMaterialEx;
class RigidbodyEx;
struct PointRange;

/// Base of the engine's own 3D colliders. They cache their world placement and refresh a part of it only when its
/// change flag is set, so they do not follow a moving node by themselves.
class ColliderBase : public RuvoComponent {
public:
    static void Describe(runtime::TypeInfo<ColliderBase>& type);

    /// A refresh throws NullReferenceError while this is null.
    runtime::Ref<runtime::Transform> m_transform;
    int32_t m_id = -1;
    bool m_posChg = false, m_sclChg = false, m_rotChg = false;
};

/// A collider with world bounds and ray tests. `BoxColliderEx` and `SphereColliderEx` give it a shape.
class ColliderEx : public ColliderBase {
public:
    /// Makes the collider follow its own node.
    void SetSceneNode(runtime::Node* value, int eType, const std::string& name, const runtime::Value& exr) override;
    /// Copies the bounds, the contact offset and the trigger flag, but not the shape.
    void CloneTo(runtime::Component* other) const override;
    void Destroy() override;

    bool isTrigger() const { return m_isTrigger; }
    void SetisTrigger(bool value) { m_isTrigger = value; }
    float contactOffset() const { return m_contactOffset; }
    void SetcontactOffset(float value) { m_contactOffset = value; }

    /// The world bounds, or null without a shape and after `Destroy`. They take over the changes that this call
    /// refreshes, but not those that a ray test has refreshed before.
    virtual BoundsEx* bounds() { return m_bounds.get(); }
    /// Uses the bounds as they are, without a refresh.
    runtime::Vec3 ClosestPointOnBounds(runtime::Vec3 position) const { return StoredBounds().ClosestPoint(position); }
    /// Tests the ray in the shared buffer of `RayEx`. A miss leaves `hitInfo` unchanged.
    virtual bool _RaycastNonAlloc(RaycastHitEx& /*hitInfo*/, float /*maxDistance*/) { return false; }
    /// After a miss, `hitInfo` is an empty record, or null if the collider has no shape.
    bool Raycast(const RayEx& ray, std::unique_ptr<RaycastHitEx>& hitInfo, float maxDistance);

    // These fit the shape to vertices in the node's space. An empty list changes nothing.
    void AutoCalculateVector3D(std::span<const runtime::Vec3> vertex);
    /// Reads x, y, z triples.
    void AutoCalculate(std::span<const float> vertex);
    /// Sets the shape from the box of a display object, in the node's space.
    virtual void GetDisplayCollider(runtime::Vec3 /*min*/, runtime::Vec3 /*max*/) {}
    /// Draws the shape with debug lines for one frame. Only the box does.
    virtual void DebugDrawOut(runtime::Color /*color*/) {}

    // These colliders have no bodies, no materials and no closest-point query.
    RigidbodyEx* attachedRigidbody() const { return nullptr; }
    PhysicMaterialEx* material() const { return nullptr; }
    void Setmaterial(PhysicMaterialEx*) {}
    PhysicMaterialEx* sharedMaterial() const { return nullptr; }
    void SetsharedMaterial(PhysicMaterialEx*) {}
    runtime::Vec3 ClosestPoint(runtime::Vec3 /*position*/) const { return {}; }

    static void Describe(runtime::TypeInfo<ColliderEx>& type);

protected:
    virtual void FitTo(const PointRange&) {}
    /// Throws NullReferenceError if there are no bounds.
    BoundsEx& StoredBounds() const;

    /// A subclass with a shape creates them.
    std::unique_ptr<BoundsEx> m_bounds;

private:
    float m_contactOffset = 0.01f;
    bool m_isTrigger = false;
};

}  // namespace LightQz
