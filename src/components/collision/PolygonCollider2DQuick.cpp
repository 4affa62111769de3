/*
 * Hit-tests points against a scaled and offset polygon by moving the point into the polygon's own
 * units. Until Pack has run, the outline is empty and no point hits.
 */
#include "components/collision/PolygonCollider2DQuick.h"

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
    // Packing comes first, so that the base class enables a collider whose outline is current.
    Pack();
    Collider2DQuick::OnEnable();
}

void PolygonCollider2DQuick::Pack() {
    m_packed = true;
    m_outline.Build(m_points);
}

bool PolygonCollider2DQuick::OverlapPoint(runtime::Vec2 point) {
    const runtime::Vec3 position = Transform().Position();
    const runtime::Vec3 scale = Transform().Scale();
    // Undoes the position, the offset and the scale, but no rotation. With position 10, scale 2
    // and offset 1, a point at x 14 becomes (14 - 10 - 2) / 2 = 1.
    return m_outline.Contains((point.x - position.x - scale.x * m_offset.x) / scale.x,
                              (point.y - position.y - scale.y * m_offset.y) / scale.y);
}

bool PolygonCollider2DQuick::OverlapCycleSqrDistance(runtime::Vec2 point, float /*radius*/) {
    const bool hit = OverlapPoint(point);
    colliderRadius = hit ? 0 : -1;
    return hit;
}

}  // namespace LightQz
