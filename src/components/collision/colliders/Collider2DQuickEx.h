#pragma once

#include <optional>

#include "components/collision/PolygonOutline.h"
#include "components/collision/RayCastInfo.h"
#include "components/collision/colliders/Collider2DEx.h"
#include "kernel/containers/Array.h"

namespace LightQz {

class RayEx;

/// Base of the cached counterparts of the quick 2D colliders. They do not register for picking; their owner calls the
/// tests. Rotation is ignored, and either of `m_posChg` and `m_sclChg` refreshes both the position and the scale.
class Collider2DQuickEx : public Collider2DEx {
public:
    Collider2DQuickEx() { m_bounds = BoundsEx::Empty(); }

    /// Tests the point where the line of the ray crosses the node's z, even behind the origin. The point of a hit has z
    /// 0. A miss leaves `info` unchanged.
    bool RayCastNonAlloc(const RayEx& ray, RayCastInfo& info);
    /// After a miss, `info` holds the node with distance 0, or is null if the collider has no shape.
    bool RayCast(const RayEx& ray, std::unique_ptr<RayCastInfo>& info);

    static void Describe(runtime::TypeInfo<Collider2DQuickEx>& type);

protected:
    struct ShapePlane {
        runtime::Node* node;  // the node that a hit names
        float depth;
    };
    /// The plane with which rays are cut, or nothing if the collider has no shape.
    virtual std::optional<ShapePlane> RayPlane() { return std::nullopt; }
};

/// An axis-aligned rectangle. The edges belong to it.
class BoxCollider2DQuickEx : public Collider2DQuickEx {
public:
    void CloneTo(RuvoBehaviour* other) const override;

    /// Sets the rectangle in the node's space and refreshes it.
    void Initialization(runtime::Vec2 center, runtime::Vec2 size);
    runtime::Vec2 offset() const override { return m_unit_center; }
    void Setoffset(runtime::Vec2 value) override;
    runtime::Vec2 size() const { return m_unit_extents * 2; }
    void Setsize(runtime::Vec2 value);

    bool OverlapPoint(runtime::Vec2 point) override;
    bool _Physic2DOverlapPoint(runtime::Vec2 point, float minDepth, float maxDepth) override;

    static void Describe(runtime::TypeInfo<BoxCollider2DQuickEx>& type);

private:
    /// Uses the node's current depth, not the cached one.
    std::optional<ShapePlane> RayPlane() override;
    void Refresh();

    runtime::Vec2 m_unit_center, m_unit_extents;
    runtime::Vec3 m_wPos;  // x and y of the centre, z of the node
    runtime::Vec2 m_wExt;
};

/// A polygon that gives the same answers as `PolygonCollider2DQuick`. Until its first refresh, every point maps to its
/// local origin.
class PolygonCollider2DQuickEx : public Collider2DQuickEx {
public:
    PolygonCollider2DQuickEx() { Pack(); }

    /// Refreshes and packs the polygon. It shares the array with the caller.
    void Initialization(runtime::Vec2 offset, Array<runtime::Vec2> points);
    /// Builds the edges and the bounds from `m_points`. Throws NullReferenceError if that is null.
    void Pack();
    /// Always true, because the constructor packs the initial pentagon.
    bool Packed() const { return true; }

    bool OverlapPoint(runtime::Vec2 point) override;

    static void Describe(runtime::TypeInfo<PolygonCollider2DQuickEx>& type);

    /// The origin of `m_points`, in the node's local units.
    runtime::Vec2 m_offset;
    /// Changes take effect at the next `Pack`.
    Array<runtime::Vec2> m_points = PolygonOutline::kPentagon;

private:
    std::optional<ShapePlane> RayPlane() override;
    void Refresh();

    PolygonOutline m_outline;
    // The node's world placement at the last refresh.
    runtime::Vec3 m_position;
    runtime::Vec2 m_scale;
    float m_revSclX = 0, m_revSclY = 0;
};

}  // namespace LightQz
