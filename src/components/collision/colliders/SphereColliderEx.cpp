/*
 * Tests rays against a sphere whose world centre and radius are cached separately. The setters
 * store a local value and raise a flag, and worldPosition and WorldRadius each recompute their own
 * value when its flag is set and clear only that flag. bounds() looks at the same flags to decide
 * what to rewrite.
 */
#include "components/collision/colliders/SphereColliderEx.h"

#include <algorithm>

#include "components/collision/colliders/PointRange.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

using runtime::Vec3;

static const runtime::Described<SphereColliderEx> describedSphereColliderEx;

void SphereColliderEx::Describe(runtime::TypeInfo<SphereColliderEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.SphereColliderEx")
        .Base<ColliderEx>()
        .Field("m_unit_center", &SphereColliderEx::m_unit_center)
        .Field("m_unit_radius", &SphereColliderEx::m_unit_radius);
}

void SphereColliderEx::Initialization(Vec3 center, float radius) {
    Setcenter(center);
    Setradius(radius);
    // A turned sphere keeps its form, and nothing in this class reads the rotation flag.
    m_rotChg = false;
    bounds();
}

void SphereColliderEx::Setcenter(Vec3 value) {
    m_unit_center = value;
    m_posChg = true;
}

void SphereColliderEx::Setradius(float value) {
    m_unit_radius = value;
    m_sclChg = true;
}

Vec3 SphereColliderEx::worldPosition() {
    if (m_posChg) {
        m_wPos = m_transform->ToWorld(m_unit_center);
        m_posChg = false;
    }
    return m_wPos;
}

float SphereColliderEx::WorldRadius() {
    if (m_sclChg) {
        const Vec3 scale = m_transform->Scale();
        // A radius of 2 under scale (1, 3, 2) becomes 6.
        m_wRds = m_unit_radius * std::max({scale.x, scale.y, scale.z});
        m_sclChg = false;
    }
    return m_wRds;
}

Vec3 SphereColliderEx::worldSize() {
    const float diameter = 2 * WorldRadius();
    return {diameter, diameter, diameter};
}

BoundsEx* SphereColliderEx::bounds() {
    // Each flag is tested before its getter runs, because the getter clears it.
    if (m_sclChg) {
        StoredBounds().Setsize(worldSize());
    }
    if (m_posChg) {
        StoredBounds().Setcenter(worldPosition());
    }
    return m_bounds.get();
}

bool SphereColliderEx::_RaycastNonAlloc(RaycastHitEx& hitInfo, float maxDistance) {
    // For a direction of unit length, along is the distance to the point of the ray nearest the
    // centre, and halfChordSquared follows from Pythagoras. A centre 10 ahead and 3 aside with
    // radius 5 gives 25 - 109 + 100 = 16, so the ray enters at 10 - 4 = 6.
    const Vec3 toCenter = worldPosition() - RayEx::m_ori;
    const float radius = WorldRadius();
    const float along = Dot(toCenter, RayEx::m_dir);
    const float halfChordSquared = radius * radius - Dot(toCenter, toCenter) + along * along;
    // This form also rejects NaN.
    if (!(halfChordSquared >= 0)) {
        return false;
    }
    // Subtracting picks the nearer crossing. A ray that just touches has a root of 0 and hits at
    // along itself.
    const float distance = along - std::sqrt(halfChordSquared);
    if (distance > maxDistance) {
        return false;
    }
    hitInfo.Initialization(distance, this);
    return true;
}

void SphereColliderEx::GetDisplayCollider(Vec3 min, Vec3 max) {
    const Vec3 half = (max - min) * 0.5f;
    Initialization(min + half, half.x);
}

void SphereColliderEx::FitTo(const PointRange& range) {
    const Vec3 half = range.Size() * 0.5f;
    // Spans of 2, 4 and 6 give radius 3, which reaches the farthest faces of the range but not its
    // corners.
    Initialization(range.Center(), std::max({half.x, half.y, half.z}));
}

}  // namespace LightQz
