#pragma once

#include <initializer_list>
#include <span>
#include <vector>

#include "components/collision/Line.h"

namespace LightQz {

/// The edges and bounds of a polygon in local units, with the point test that the quick polygon colliders share. A
/// polygon that has only horizontal edges contains no point.
class PolygonOutline {
public:
    /// The vertices of a new polygon collider.
    static constexpr std::initializer_list<runtime::Vec2> kPentagon{{0, 1},
                                                                    {-0.9510565f, 0.309017f},
                                                                    {-0.5877852f, -0.8090171f},
                                                                    {0.5877854f, -0.8090169f},
                                                                    {0.9510565f, 0.3090171f}};

    void Build(std::span<const runtime::Vec2> points);
    /// Counts the edges that a ray from the point towards +x crosses.
    bool Contains(float x, float y) const;

private:
    void _BuildLines(std::span<const runtime::Vec2> points);
    void _MakeSideData();
    void _MakeBounds(std::span<const runtime::Vec2> points);

    std::vector<Line> m_lines;  // without the horizontal edges
    float m_left = 0, m_right = 0;
    float m_top = 0, m_bottom = 0;  // the least and the greatest y
    int32_t m_lastSide = 0;         // how many crossings the vertex between the last and the first edge counts for
};

}  // namespace LightQz
