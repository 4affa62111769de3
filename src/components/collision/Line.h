#pragma once

#include <cstdint>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// One edge of a quick polygon collider. Its tests tell whether a ray from a point towards +x crosses the edge.
class Line {
public:
    // The bits of a test's result.
    static constexpr int32_t kCrosses = 1;
    static constexpr int32_t kSkipNext = 2;  // The crossing is at the end vertex and stands for the next edge, too.
    static constexpr int32_t kAtStart = 4;   // The crossing is at the start vertex.

    /// A crossing counts as one at a vertex when the square of their difference in y is below this.
    static constexpr float s_eps = 0.1f;

    Line(runtime::Vec2 p0, runtime::Vec2 p1);

    bool IsHorizontal() const { return m_y0 == m_y1; }
    /// Whether both edges rise or both fall, so that the vertex between them is not a turning point.
    bool RunsLike(const Line& next) const { return (m_y0 - m_y1) * (next.m_y1 - next.m_y0) < 0; }

    int32_t Crash(float x, float y) const;
    /// `Crash` for the first edge of a polygon, which also reports `kAtStart`.
    int32_t Begin(float x, float y) const;

    /// The result for a crossing at the end vertex. The polygon sets it.
    int32_t m_side = -1;

private:
    bool IsCrossed(float x, float y) const;

    float m_x1, m_y0, m_y1;
    float m_top, m_bottom;  // the least and the greatest y
    float m_left, m_right;
    float m_normalX, m_normalY;  // the unit vector from p1 towards p0
};

}  // namespace LightQz
