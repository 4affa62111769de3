/*
 * Places pick volumes in the world and tests rays against them. For volumes with a node, the
 * setters only raise the transform's changed flag, and the next `IsRayCast` takes the flag and
 * works out the placement; `Reset` does so at once. The static box has no transform to watch and
 * is placed only by `ResetBox`.
 */
#include "components/collision/ECCollider.h"

#include <algorithm>

#include "runtime/scene/Transform.h"

namespace LightQz {

using runtime::Vec3;

ECCollider::ECCollider(runtime::Transform* transform) : m_transform(transform) {}

void ECCollider::SetunitCenter(Vec3 value) {
    m_unit_center = value;
    // Borrows the transform's own flag, so that a new offset leads to a refresh just as a moved
    // node does.
    m_transform->SetChanged(true);
}

bool ECCollider::TakeChanged() {
    const bool changed = m_transform->Changed();
    // The flag lives in the transform, so other readers of it no longer see this change either.
    m_transform->SetChanged(false);
    return changed;
}

// ECBoxCollider -------------------------------------------------------------------------------------------------

void ECBoxCollider::SetunitExtends(Vec3 value) {
    m_unit_extends = value;
    m_transform->SetChanged(true);
}

void ECBoxCollider::Reset(Vec3 center, Vec3 ext) {
    m_unit_center = center;
    m_unit_extends = ext;
    Refresh();
}

void ECBoxCollider::ResetMinMax(Vec3 min, Vec3 max) {
    // Corners (0, 0, 0) and (4, 2, 6) give the half extents (2, 1, 3) and, with the lower corner
    // at 0, the same values as centre.
    const Vec3 half = (max - min) * 0.5f;
    Reset(min + half, half);
}

void ECBoxCollider::Refresh() {
    // Comes first, as `Rotate` on the next line uses the axes set here.
    m_box.SetRotation(m_transform->Rotation());
    m_box.center = m_transform->Position() + m_box.Rotate(m_unit_center);
    m_box.extents = Scale(m_transform->Scale(), m_unit_extends);
}

bool ECBoxCollider::IsRayCast(Vec3 origin, Vec3 direction) {
    if (TakeChanged()) {
        Refresh();
    }
    return m_box.IsRayCast(origin, direction);
}

// ECSphereCollider ----------------------------------------------------------------------------------------------

void ECSphereCollider::SetunitRadius(float value) {
    m_unit_radius = value;
    m_transform->SetChanged(true);
}

void ECSphereCollider::Reset(Vec3 center, float radius) {
    m_unit_center = center;
    m_unit_radius = radius;
    Refresh();
}

void ECSphereCollider::ResetMinMax(Vec3 min, Vec3 max) {
    const Vec3 half = (max - min) * 0.5f;
    // Half extents of (2, 1, 3) give a radius of 3, so the sphere reaches the farthest faces but
    // not the corners of the box.
    Reset(min + half, std::max({half.x, half.y, half.z}));
}

void ECSphereCollider::Refresh() {
    const Vec3 scale = m_transform->Scale();
    m_worldCenter = m_transform->Position() + m_transform->Rotation() * m_unit_center;
    // A sphere cannot stretch, so the largest axis decides: scale (1, 2, 1) and radius 0.5 give 1.
    m_wRds = std::max({scale.x, scale.y, scale.z}) * m_unit_radius;
}

bool ECSphereCollider::IsRayCast(Vec3 origin, Vec3 direction) {
    if (TakeChanged()) {
        Refresh();
    }
    const Vec3 toCenter = m_worldCenter - origin;
    const float along = Dot(toCenter, direction);
    // By Pythagoras, the squared distance from the centre to the line is the squared length of
    // `toCenter` less the square of `along`. With `toCenter` (3, 0, 4) and direction (0, 0, 1)
    // that is 25 - 16 = 9, so a radius of 3 just touches, which counts as a hit.
    return m_wRds * m_wRds - Dot(toCenter, toCenter) + along * along >= 0;
}

// StaticECBoxCollider -------------------------------------------------------------------------------------------

StaticECBoxCollider::StaticECBoxCollider(Vec3 position, Vec3 scale, runtime::Quat rotation) {
    ResetTRS(position, scale, rotation);
    // `ResetTRS` places nothing yet. This does, with the initial extents of 0.5, which makes the
    // sides as long as the scale.
    Frush();
}

void StaticECBoxCollider::ResetTRS(Vec3 position, Vec3 scale, runtime::Quat rotation) {
    m_position = position;
    m_scale = scale;
    m_box.SetRotation(rotation);
}

void StaticECBoxCollider::ResetBox(Vec3 unitCenter, Vec3 unitExtends) {
    m_unit_center = unitCenter;
    m_unit_extends = unitExtends;
    // An axis with a scale of 0 makes the box flat and has no offset.
    const auto divide = [](float value, float scale) { return scale != 0 ? value / scale : 0; };
    // Needs the position, scale and axes from `ResetTRS`. On an axis with scale 2, a centre of 4
    // becomes an offset of 2, and an extent of 1 becomes 2.
    m_box.center = m_position + m_box.Rotate({divide(unitCenter.x, m_scale.x), divide(unitCenter.y, m_scale.y),
                                              divide(unitCenter.z, m_scale.z)});
    m_box.extents = Scale(unitExtends, m_scale);
}

}  // namespace LightQz
