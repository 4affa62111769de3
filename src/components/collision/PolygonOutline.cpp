/*
 * Decides whether a point lies in a polygon by counting edge crossings, where an odd count means
 * inside. Build drops the horizontal edges, works out how the vertex after each remaining edge
 * counts, and takes the bounds from all the points. Contains reads only this prepared data, so
 * changed points need another Build.
 */
#include "components/collision/PolygonOutline.h"

#include <algorithm>
#include <limits>

namespace LightQz {

void PolygonOutline::Build(std::span<const runtime::Vec2> points) {
    _BuildLines(points);
    _MakeSideData();
    _MakeBounds(points);
}

void PolygonOutline::_BuildLines(std::span<const runtime::Vec2> points) {
    m_lines.clear();
    for (std::size_t i = 0; i < points.size(); ++i) {
        // The remainder closes the outline: of 5 points, the last edge runs from point 4 to point
        // 0.
        const Line line(points[i], points[(i + 1) % points.size()]);
        if (!line.IsHorizontal()) {
            m_lines.push_back(line);
        }
    }
}

void PolygonOutline::_MakeSideData() {
    for (std::size_t i = 0; i < m_lines.size(); ++i) {
        // A vertex belongs to two edges but must count once or not at all, which RunsLike decides.
        // After the loop m_lastSide holds the value for the vertex that joins the last edge to the
        // first.
        m_lastSide = m_lines[i].RunsLike(m_lines[(i + 1) % m_lines.size()]) ? Line::kCrosses : 0;
        m_lines[i].m_side = Line::kSkipNext | m_lastSide;
    }
}

void PolygonOutline::_MakeBounds(std::span<const runtime::Vec2> points) {
    m_left = m_top = std::numeric_limits<float>::max();
    m_right = m_bottom = std::numeric_limits<float>::lowest();
    for (const runtime::Vec2 point : points) {
        m_left = std::min(m_left, point.x);
        m_right = std::max(m_right, point.x);
        m_top = std::min(m_top, point.y);
        m_bottom = std::max(m_bottom, point.y);
    }
}

bool PolygonOutline::Contains(float x, float y) const {
    // This form also rejects the NaN that a world scale of 0 gives.
    if (m_lines.empty() || !(x >= m_left && x <= m_right && y >= m_top && y <= m_bottom)) {
        return false;
    }
    const auto step = [](int32_t result) { return (result & Line::kSkipNext) != 0 ? 2 : 1; };
    const int32_t first = m_lines.front().Begin(x, y);
    const bool atStart = (first & Line::kAtStart) != 0;
    int32_t crossings = atStart ? m_lastSide : first & Line::kCrosses;
    // With kAtStart, m_lastSide has already counted the vertex shared with the last edge, so that
    // edge is left out. Of 5 edges, the loop then ends at index 3.
    const std::size_t limit = m_lines.size() - (atStart ? 1 : 0);
    for (std::size_t i = step(first); i < limit;) {
        const int32_t result = m_lines[i].Crash(x, y);
        crossings += result & Line::kCrosses;
        i += step(result);
    }
    return crossings % 2 == 1;
}

}  // namespace LightQz
