#include "components/collision/PolygonCollider2DQuick.h"

#include <algorithm>
#include <limits>

#include "runtime/scene/Transform.h"

namespace LightQz {

static const runtime::Described<PolygonCollider2DQuick> describedPolygonCollider2DQuick;

void PolygonCollider2DQuick::Describe(runtime::TypeInfo<PolygonCollider2DQuick>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.PolygonCollider2DQuick")
        .Base<Collider2DQuick>()
        .Field("m_offset", &PolygonCollider2DQuick::m_offset)
        .Field("m_points", &PolygonCollider2DQuick::m_points);
}

void PolygonCollider2DQuick::OnEnable() {
    Pack();
    Collider2DQuick::OnEnable();
}

void PolygonCollider2DQuick::Pack() {
    m_packed = true;
    _BuildLines();
    _MakeSideData();
    _MakeBounds();
}

void PolygonCollider2DQuick::_BuildLines() {
    m_lines.clear();
    for (std::size_t i = 0; i < m_points.size(); ++i) {
        const Line line(m_points[i], m_points[(i + 1) % m_points.size()]);
        if (!line.IsHorizontal()) {
            m_lines.push_back(line);
        }
    }
}

void PolygonCollider2DQuick::_MakeSideData() {
    for (std::size_t i = 0; i < m_lines.size(); ++i) {
        m_lastSide = m_lines[i].RunsLike(m_lines[(i + 1) % m_lines.size()]) ? Line::kCrosses : 0;
        m_lines[i].m_side = Line::kSkipNext | m_lastSide;
    }
}

void PolygonCollider2DQuick::_MakeBounds() {
    m_left = m_top = std::numeric_limits<float>::max();
    m_right = m_bottom = std::numeric_limits<float>::lowest();
    for (const runtime::Vec2 point : m_points) {
        m_left = std::min(m_left, point.x);
        m_right = std::max(m_right, point.x);
        m_top = std::min(m_top, point.y);
        m_bottom = std::max(m_bottom, point.y);
    }
}

bool PolygonCollider2DQuick::ContainsLocal(float x, float y) const {
    // This form also rejects the NaN that a world scale of 0 gives.
    if (m_lines.empty() || !(x >= m_left && x <= m_right && y >= m_top && y <= m_bottom)) {
        return false;
    }
    const auto step = [](int32_t result) { return (result & Line::kSkipNext) != 0 ? 2 : 1; };
    const int32_t first = m_lines.front().Begin(x, y);
    const bool atStart = (first & Line::kAtStart) != 0;
    int32_t crossings = atStart ? m_lastSide : first & Line::kCrosses;
    const std::size_t limit = m_lines.size() - (atStart ? 1 : 0);
    for (std::size_t i = step(first); i < limit;) {
        const int32_t result = m_lines[i].Crash(x, y);
        crossings += result & Line::kCrosses;
        i += step(result);
    }
    return crossings % 2 == 1;
}

bool PolygonCollider2DQuick::OverlapPoint(runtime::Vec2 point) {
    const runtime::Vec3 position = Transform().Position();
    const runtime::Vec3 scale = Transform().Scale();
    return ContainsLocal((point.x - position.x - scale.x * m_offset.x) / scale.x,
                         (point.y - position.y - scale.y * m_offset.y) / scale.y);
}

bool PolygonCollider2DQuick::OverlapCycleSqrDistance(runtime::Vec2 point, float /*radius*/) {
    const bool hit = OverlapPoint(point);
    colliderRadius = hit ? 0 : -1;
    return hit;
}

}  // namespace LightQz
