#pragma once

#include <vector>

#include "components/collision/Collider2DQuick.h"
#include "components/collision/Line.h"

namespace LightQz {

/// A polygon that object templates put on their pickable areas. Points within about 0.3 local units of the height of a
/// turning vertex count as outside, so the polygon should be much larger than that.
class PolygonCollider2DQuick : public Collider2DQuick {
public:
    /// The origin of `m_points`, in the node's local units.
    runtime::Vec2 m_offset;
    /// Changes take effect at the next `Pack` or when the collider is next enabled.
    std::vector<runtime::Vec2> m_points{{0, 1},
                                        {-0.9510565f, 0.309017f},
                                        {-0.5877852f, -0.8090171f},
                                        {0.5877854f, -0.8090169f},
                                        {0.9510565f, 0.3090171f}};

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
    void _BuildLines();
    void _MakeSideData();
    void _MakeBounds();
    bool ContainsLocal(float x, float y) const;

    std::vector<Line> m_lines;  // without the horizontal edges
    float m_left = 0, m_right = 0;
    float m_top = 0, m_bottom = 0;  // the least and the greatest y
    bool m_packed = false;
    int32_t m_lastSide = 0;  // how many crossings the vertex between the last and the first edge counts for
};

}  // namespace LightQz
