/*
 * Tests points and rays against flat rectangles and polygons that follow the position and scale of
 * a node. A ray test asks RayPlane for the depth of the shape, finds where the ray crosses it and
 * passes the x and y to OverlapPoint, so a shape only has to supply these two. Both refresh the
 * cached placement first if the position or the scale flag is set.
 */
#include "components/collision/colliders/Collider2DQuickEx.h"

#include "components/collision/RayEx.h"
#include "kernel/core/CloneTarget.h"
#include "runtime/math/Planar.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

using runtime::Vec2;
using runtime::Vec3;

static const runtime::Described<Collider2DQuickEx> describedCollider2DQuickEx;
static const runtime::Described<BoxCollider2DQuickEx> describedBoxCollider2DQuickEx;
static const runtime::Described<PolygonCollider2DQuickEx> describedPolygonCollider2DQuickEx;

void Collider2DQuickEx::Describe(runtime::TypeInfo<Collider2DQuickEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.Collider2DQuickEx").Base<Collider2DEx>();
}

bool Collider2DQuickEx::RayCastNonAlloc(const RayEx& ray, RayCastInfo& info) {
    const auto plane = RayPlane();
    if (!plane) {
        return false;
    }
    ray.CallBuffer();
    // A ray parallel to the plane has no single crossing point, and the division below would give
    // infinity or NaN.
    if (ray.direction().z == 0) {
        return false;
    }
    // Solves origin.z + distance * direction.z = depth. Depth 5, origin z 1 and direction z 0.5
    // give 8.
    const float distance = (plane->depth - ray.origin().z) / ray.direction().z;
    const Vec2 point = XY(ray.GetPoint(distance));
    if (!OverlapPoint(point)) {
        return false;
    }
    info._Reset(plane->node, distance, {point.x, point.y, 0});
    return true;
}

bool Collider2DQuickEx::RayCast(const RayEx& ray, std::unique_ptr<RayCastInfo>& info) {
    const auto plane = RayPlane();
    // The record must exist before the test, which fills it in place. RayPlane runs again inside
    // RayCastNonAlloc, but by then the flags are clear and its refresh does nothing.
    info = plane ? std::make_unique<RayCastInfo>(plane->node, 0, Vec3{}) : nullptr;
    return info != nullptr && RayCastNonAlloc(ray, *info);
}

// BoxCollider2DQuickEx ------------------------------------------------------------------------------------------

void BoxCollider2DQuickEx::Describe(runtime::TypeInfo<BoxCollider2DQuickEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.BoxCollider2DQuickEx")
        .Base<Collider2DQuickEx>()
        .Field("m_unit_center", &BoxCollider2DQuickEx::m_unit_center)
        .Field("m_unit_extents", &BoxCollider2DQuickEx::m_unit_extents);
}

void BoxCollider2DQuickEx::CloneTo(RuvoBehaviour* other) const {
    Collider2DQuickEx::CloneTo(other);
    BoxCollider2DQuickEx& copy = CloneTarget<BoxCollider2DQuickEx>(other);
    copy.m_unit_center = m_unit_center;
    copy.m_unit_extents = m_unit_extents;
}

void BoxCollider2DQuickEx::Initialization(Vec2 center, Vec2 size) {
    Setoffset(center);
    Setsize(size);
    // The rectangle stays aligned to the axes, so a turn leaves nothing to refresh.
    m_rotChg = false;
    Refresh();
}

void BoxCollider2DQuickEx::Setoffset(Vec2 value) {
    m_unit_center = value;
    m_posChg = true;
}

void BoxCollider2DQuickEx::Setsize(Vec2 value) {
    m_unit_extents = value * 0.5f;
    m_sclChg = true;
}

void BoxCollider2DQuickEx::Refresh() {
    // Either flag recomputes both values, because the scale moves the centre as well as stretching
    // the extents. With the node at x 10, scale 2, centre 3 and half width 1, the centre lands at
    // 16 and the rectangle spans 14 to 18.
    if (m_posChg || m_sclChg) {
        const Vec3 scale = m_transform->Scale();
        m_wPos = m_transform->Position() + Vec3{m_unit_center.x * scale.x, m_unit_center.y * scale.y, 0};
        m_wExt = Scale(m_unit_extents, XY(scale));
        m_posChg = m_sclChg = false;
    }
}

bool BoxCollider2DQuickEx::OverlapPoint(Vec2 point) {
    Refresh();
    const Vec2 min = XY(m_wPos) - m_wExt;
    const Vec2 max = XY(m_wPos) + m_wExt;
    return min.x <= point.x && point.x <= max.x && min.y <= point.y && point.y <= max.y;
}

bool BoxCollider2DQuickEx::_Physic2DOverlapPoint(Vec2 point, float minDepth, float maxDepth) {
    // OverlapPoint has to come first, because it refreshes m_wPos, whose z the depth checks read.
    return OverlapPoint(point) && minDepth <= m_wPos.z && m_wPos.z <= maxDepth;
}

std::optional<Collider2DQuickEx::ShapePlane> BoxCollider2DQuickEx::RayPlane() {
    Refresh();
    return ShapePlane{&m_transform->GetNode(), m_transform->Position().z};
}

// PolygonCollider2DQuickEx --------------------------------------------------------------------------------------

void PolygonCollider2DQuickEx::Describe(runtime::TypeInfo<PolygonCollider2DQuickEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.PolygonCollider2DQuickEx")
        .Base<Collider2DQuickEx>()
        .Field("m_offset", &PolygonCollider2DQuickEx::m_offset);
}

void PolygonCollider2DQuickEx::Initialization(Vec2 offset, Array<Vec2> points) {
    m_posChg = true;
    m_rotChg = false;
    // Throws if m_transform is null, before the offset or the points have changed.
    Refresh();
    m_offset = offset;
    m_points = std::move(points);
    // Comes last because it reads m_points. A null array throws here, when the new offset is
    // already stored.
    Pack();
}

void PolygonCollider2DQuickEx::Pack() {
    if (!m_points) {
        throw runtime::NullReferenceError();
    }
    m_outline.Build({m_points.begin(), m_points.end()});
}

void PolygonCollider2DQuickEx::Refresh() {
    if (m_posChg || m_sclChg) {
        m_position = m_transform->Position();
        m_scale = XY(m_transform->Scale());
        // The reciprocals are kept so that each point test multiplies instead of dividing.
        m_revSclX = 1 / m_scale.x;
        m_revSclY = 1 / m_scale.y;
        m_posChg = m_sclChg = false;
    }
}

bool PolygonCollider2DQuickEx::OverlapPoint(Vec2 point) {
    Refresh();
    // Moves the point into the space of the outline, so the packed edges stay valid while the node
    // moves or scales. With the node at x 10, scale 2 and offset 1, a world x of 16 becomes 16 -
    // 10 - 2 = 4, and then 4 * 0.5 = 2.
    const Vec2 scaled = point - XY(m_position) - Scale(m_scale, m_offset);
    return m_outline.Contains(m_revSclX * scaled.x, m_revSclY * scaled.y);
}

std::optional<Collider2DQuickEx::ShapePlane> PolygonCollider2DQuickEx::RayPlane() {
    Refresh();
    // The depth is the z of the last refresh, so a node that moved counts only once a flag is set.
    return ShapePlane{&GetNode(), m_position.z};
}

}  // namespace LightQz
