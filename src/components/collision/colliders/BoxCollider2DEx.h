#pragma once

#include "components/collision/colliders/Collider2DEx.h"

namespace LightQz {

struct PointRange;

/// A rectangle that rotates and scales with its node, projected onto the world's XY plane. The edges belong to it, but
/// a rectangle without area contains no point; nor does one whose rotation has never been read.
class BoxCollider2DEx : public Collider2DEx {
public:
    BoxCollider2DEx() { m_bounds = BoundsEx::Empty(); }
    /// Copies the rectangle, but neither its world placement nor the change flags.
    void CloneTo(RuvoBehaviour* other) const override;

    /// Sets the rectangle in the node's space and refreshes everything.
    void Initialization(runtime::Vec2 center, runtime::Vec2 size);
    runtime::Vec2 center() const { return m_unit_center; }
    void Setcenter(runtime::Vec2 value);
    runtime::Vec2 size() const { return m_unit_extents * 2; }
    void Setsize(runtime::Vec2 value);

    bool OverlapPoint(runtime::Vec2 point) override;
    bool _Physic2DOverlapPoint(runtime::Vec2 point, float minDepth, float maxDepth) override;
    void AutoCalculateVector3D(std::span<const runtime::Vec3> vertex) override;
    void AutoCalculate(std::span<const float> vertex) override;
    /// Draws the outline with green debug lines for one frame.
    void DebugDrawOut();

    // The corners are never rounded, and the rectangle is never tiled.
    float edgeRadius() const { return 0; }
    void SetedgeRadius(float) {}
    bool autoTiling() const { return false; }
    void SetautoTiling(bool) {}

    static void Describe(runtime::TypeInfo<BoxCollider2DEx>& type);

private:
    void FitTo(const PointRange& range);
    void Refresh();

    runtime::Vec2 m_unit_center, m_unit_extents;
    runtime::Vec3 m_wPos;  // x and y of the centre, z of the node
    runtime::Vec2 m_wExt;
    runtime::Vec2 m_axis[2];
};

}  // namespace LightQz
