#pragma once

#include "components/collision/colliders/ColliderEx.h"

namespace LightQz {

/// A sphere that grows with the largest axis of its node's scale. Its owner calls `SetSceneNode` and then
/// `Initialization` or a fitting, which takes the largest half extent of the vertices as the radius.
class SphereColliderEx : public ColliderEx {
public:
    SphereColliderEx() { m_bounds = BoundsEx::Empty(); }

    /// Sets the sphere in the node's space and refreshes everything.
    void Initialization(runtime::Vec3 center, float radius);

    runtime::Vec3 center() const { return m_unit_center; }
    void Setcenter(runtime::Vec3 value);
    float radius() const { return m_unit_radius; }
    void Setradius(float value);
    // Like the ray tests, these refresh a change without passing it on to the bounds.
    runtime::Vec3 worldPosition();
    runtime::Vec3 worldSize();

    BoundsEx* bounds() override;
    /// Tests the whole line of the ray, so a sphere around or behind the origin is hit at a negative distance.
    bool _RaycastNonAlloc(RaycastHitEx& hitInfo, float maxDistance) override;
    /// Only the span in x determines the radius.
    void GetDisplayCollider(runtime::Vec3 min, runtime::Vec3 max) override;

    static void Describe(runtime::TypeInfo<SphereColliderEx>& type);

private:
    void FitTo(const PointRange& range) override;
    float WorldRadius();

    runtime::Vec3 m_unit_center;
    float m_unit_radius = 0;
    runtime::Vec3 m_wPos;
    float m_wRds = 0;
};

}  // namespace LightQz
