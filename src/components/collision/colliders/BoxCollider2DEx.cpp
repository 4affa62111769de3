/*
 * Tests points against a node's rectangle projected onto the XY plane, using a cached world
 * centre, half size and axes. The setters only raise change flags; Refresh recomputes the flagged
 * parts from the node, and the queries call it before they read the cache. Fitting to vertices
 * ends in Initialization, which raises all three flags and refreshes at once. The transform must
 * therefore be set before a fit or a query.
 */
#include "components/collision/colliders/BoxCollider2DEx.h"

#include "components/collision/colliders/PointRange.h"
#include "kernel/core/CloneTarget.h"
#include "runtime/math/Planar.h"
#include "runtime/scene/Transform.h"
#include "runtime/screen/DebugDraw.h"

namespace LightQz {

using runtime::Vec2;
using runtime::Vec3;

static const runtime::Described<BoxCollider2DEx> describedBoxCollider2DEx;

void BoxCollider2DEx::Describe(runtime::TypeInfo<BoxCollider2DEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.BoxCollider2DEx")
        .Base<Collider2DEx>()
        .Field("m_unit_center", &BoxCollider2DEx::m_unit_center)
        .Field("m_unit_extents", &BoxCollider2DEx::m_unit_extents);
}

void BoxCollider2DEx::CloneTo(RuvoBehaviour* other) const {
    Collider2DEx::CloneTo(other);
    BoxCollider2DEx& copy = CloneTarget<BoxCollider2DEx>(other);
    copy.m_unit_center = m_unit_center;
    copy.m_unit_extents = m_unit_extents;
}

void BoxCollider2DEx::Initialization(Vec2 center, Vec2 size) {
    Setcenter(center);
    Setsize(size);
    // The two setters raise the position and scale flags but not this one. Without it the axes
    // could stay zero, and then no point would hit.
    m_rotChg = true;
    Refresh();
}

void BoxCollider2DEx::Setcenter(Vec2 value) {
    m_unit_center = value;
    m_posChg = true;
}

void BoxCollider2DEx::Setsize(Vec2 value) {
    m_unit_extents = value * 0.5f;
    m_sclChg = true;
}

void BoxCollider2DEx::DebugDrawOut() {
    Refresh();
    const runtime::Vec3 x = runtime::Vec3{m_axis[0].x, m_axis[0].y, 0} * m_wExt.x;
    const runtime::Vec3 y = runtime::Vec3{m_axis[1].x, m_axis[1].y, 0} * m_wExt.y;
    // The corners follow the outline in order, so joining each to the next, and the last to the
    // first, draws the sides and not the diagonals.
    const runtime::Vec3 corners[] = {m_wPos - x + y, m_wPos + x + y, m_wPos + x - y, m_wPos - x - y};
    for (int i = 0; i < 4; ++i) {
        runtime::DebugDraw::Line(corners[i], corners[(i + 1) % 4], {0, 1, 0, 1});
    }
}

void BoxCollider2DEx::Refresh() {
    if (m_posChg) {
        m_wPos = m_transform->ToWorld({m_unit_center.x, m_unit_center.y, 0});
        // Replaces the z of the transformed centre with the node's own depth, which
        // _Physic2DOverlapPoint compares with its limits.
        m_wPos.z = m_transform->Position().z;
    }
    if (m_sclChg) {
        m_wExt = Scale(m_unit_extents, XY(m_transform->Scale()));
    }
    if (m_rotChg) {
        m_axis[0] = XY(m_transform->Right());
        m_axis[1] = XY(m_transform->Up());
    }
    m_posChg = m_sclChg = m_rotChg = false;
}

bool BoxCollider2DEx::OverlapPoint(Vec2 point) {
    Refresh();
    // The projection is a parallelogram. By Cramer's rule, each cross product divided by the area is the coordinate of
    // the point along one half axis.
    const Vec2 halfX = m_axis[0] * m_wExt.x;
    const Vec2 halfY = m_axis[1] * m_wExt.y;
    const Vec2 fromCenter = point - XY(m_wPos);
    // The absolute value lets a node mirrored by a negative scale pass the same comparisons.
    const float area = std::abs(Cross2D(halfX, halfY));
    // Comparing with the area avoids the division. For half axes (2, 0) and (0, 1) the area is 2:
    // an offset of (1.5, 0.5) gives 1.5 and 1 and is inside, while (3, 0) gives 3 and is outside.
    return area > 0 && std::abs(Cross2D(fromCenter, halfY)) <= area && std::abs(Cross2D(halfX, fromCenter)) <= area;
}

bool BoxCollider2DEx::_Physic2DOverlapPoint(Vec2 point, float minDepth, float maxDepth) {
    // OverlapPoint must stay first, because its Refresh brings m_wPos.z up to date for the depth
    // comparison. Both depth limits are inclusive.
    return OverlapPoint(point) && minDepth <= m_wPos.z && m_wPos.z <= maxDepth;
}

void BoxCollider2DEx::AutoCalculateVector3D(std::span<const Vec3> vertex) {
    if (const auto range = PointRange::Of(vertex)) {
        FitTo(*range);
    }
}

void BoxCollider2DEx::AutoCalculate(std::span<const float> vertex) {
    // One pair of x and y is the least that can be fitted. Anything shorter leaves the rectangle
    // and its flags as they were.
    if (vertex.size() < 2) {
        return;
    }
    // The last vertex counts even without its z.
    PointRange range;
    // Five floats give two points, from indices 0 and 1 and from 3 and 4, whereas four floats give
    // only the first.
    for (std::size_t i = 0; i + 1 < vertex.size(); i += 3) {
        range.Include({vertex[i], vertex[i + 1], 0});
    }
    FitTo(range);
}

void BoxCollider2DEx::FitTo(const PointRange& range) {
    Initialization(XY(range.Center()), XY(range.Size()));
}

}  // namespace LightQz
