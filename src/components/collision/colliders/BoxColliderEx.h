#pragma once

#include "components/collision/PickBox.h"
#include "components/collision/colliders/ColliderEx.h"

namespace LightQz {

/// A box that rotates and scales with its node. Its owner calls `SetSceneNode` and then `Initialization` or a fitting.
class BoxColliderEx : public ColliderEx {
public:
    BoxColliderEx() { m_bounds = BoundsEx::Empty(); }

    /// Sets the box in the node's space and refreshes everything.
    void Initialization(runtime::Vec3 center, runtime::Vec3 size);

    runtime::Vec3 unitCenter() const { return m_unit_center; }
    runtime::Vec3 unitExtents() const { return m_unit_extents; }
    runtime::Vec3 center() const { return m_unit_center; }
    void Setcenter(runtime::Vec3 value);
    runtime::Vec3 extents() const { return m_unit_extents; }
    void Setextents(runtime::Vec3 value);
    runtime::Vec3 size() const { return m_unit_extents * 2; }
    void Setsize(runtime::Vec3 value) { Setextents(value * 0.5f); }
    // These read the node at each call and leave the change flags alone.
    runtime::Vec3 worldPosition() const;
    runtime::Vec3 worldSize() const;

    BoundsEx* bounds() override;
    /// A ray that starts inside misses, and `maxDistance` is not applied.
    bool _RaycastNonAlloc(RaycastHitEx& hitInfo, float maxDistance) override;
    /// The box gets half of the given span on each axis.
    void GetDisplayCollider(runtime::Vec3 min, runtime::Vec3 max) override;
    void DebugDrawOut(runtime::Color color) override;

    static void Describe(runtime::TypeInfo<BoxColliderEx>& type);

private:
    void FitTo(const PointRange& range) override;
    void Refresh();

    runtime::Vec3 m_unit_center, m_unit_extents;
    PickBox m_box;
};

}  // namespace LightQz
