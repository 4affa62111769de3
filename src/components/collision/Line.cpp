#include "components/collision/Line.h"

#include <algorithm>

namespace LightQz {

Line::Line(runtime::Vec2 p0, runtime::Vec2 p1)
    : m_x1(p1.x),
      m_y0(p0.y),
      m_y1(p1.y),
      m_top(std::min(p0.y, p1.y)),
      m_bottom(std::max(p0.y, p1.y)),
      m_left(std::min(p0.x, p1.x)),
      m_right(std::max(p0.x, p1.x)),
      m_normalX((p0.x - p1.x) / Length(p0 - p1)),
      m_normalY((p0.y - p1.y) / Length(p0 - p1)) {}

bool Line::IsCrossed(float x, float y) const {
    if (y < m_top || y > m_bottom || x > m_right) {
        return false;
    }
    // The foot of the perpendicular from the point lies on the same side of it as the crossing.
    const float a = x - m_x1;
    const float b = y - m_y1;
    return x < m_left || m_normalX * (a * m_normalX + b * m_normalY) - a >= 0;
}

int32_t Line::Crash(float x, float y) const {
    if (!IsCrossed(x, y)) {
        return 0;
    }
    return (y - m_y1) * (y - m_y1) < s_eps ? m_side : kCrosses;
}

int32_t Line::Begin(float x, float y) const {
    return IsCrossed(x, y) && (y - m_y0) * (y - m_y0) < s_eps ? kAtStart : Crash(x, y);
}

}  // namespace LightQz
