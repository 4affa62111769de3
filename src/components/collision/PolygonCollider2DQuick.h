#pragma once

#include <vector>

#include "components/collision/Collider2DQuick.h"
#include "components/collision/PolygonOutline.h"

namespace LightQz {

/// A polygon that object templates put on their pickable areas. Points within about 0.3 local units of the height of a
/// turning vertex count as outside, so the polygon should be much larger than that.
class PolygonCollider2DQuick : public Collider2DQuick {
public:
    /// The origin of `m_points`, in the node's local units.
    runtime::Vec2 m_offset;
    /// Changes take effect at the next `Pack` or when the collider is next enabled.
    std::vector<runtime::Vec2> m_points = PolygonOutline::kPentagon;

    /// Builds the edges and the bounds from `m_points`.
    void Pack();
    bool Packed() const { return m_packed; }

    bool OverlapPoint(runtime::Vec2 point) override;
    /// Tests only the centre of the circle.
    bool OverlapCycleSqrDistance(runtime::Vec2 point, float radius) override;

    static void Describe(runtime::TypeInfo<PolygonCollider2DQuick>& type);

protected:
    void OnEnable() override;

private:
    PolygonOutline m_outline;
    bool m_packed = false;
};

}  // namespace LightQz
