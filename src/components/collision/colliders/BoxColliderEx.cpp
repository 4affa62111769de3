/*
 * Keeps a turned box in world space for ray tests and drawing, derived from a centre and half
 * extents in the node's space. The setters store a local value and raise a change flag, and
 * Refresh rereads the flagged parts from the node and clears the flags. bounds() also carries the
 * change into the axis-aligned bounds.
 */
#include "components/collision/colliders/BoxColliderEx.h"

#include "components/collision/colliders/PointRange.h"
#include "runtime/scene/Transform.h"
#include "runtime/screen/DebugDraw.h"

namespace LightQz {

using runtime::Vec3;

static const runtime::Described<BoxColliderEx> describedBoxColliderEx;

void BoxColliderEx::Describe(runtime::TypeInfo<BoxColliderEx>& type) {
    type.Name("LightQz.CommonSystem.Proxy.UPhysics.BoxColliderEx")
        .Base<ColliderEx>()
        .Field("m_unit_center", &BoxColliderEx::m_unit_center)
        .Field("m_unit_extents", &BoxColliderEx::m_unit_extents);
}

void BoxColliderEx::Initialization(Vec3 center, Vec3 size) {
    Setcenter(center);
    Setsize(size);
    // The setters raise only the position and size flags, so this one is added to make bounds()
    // read the whole placement.
    m_rotChg = true;
    bounds();
}

void BoxColliderEx::Setcenter(Vec3 value) {
    m_unit_center = value;
    m_posChg = true;
}

void BoxColliderEx::Setextents(Vec3 value) {
    m_unit_extents = value;
    m_sclChg = true;
}

Vec3 BoxColliderEx::worldPosition() const {
    return m_transform->ToWorld(m_unit_center);
}

Vec3 BoxColliderEx::worldSize() const {
    return Scale(size(), m_transform->Scale());
}

void BoxColliderEx::Refresh() {
    if (m_posChg) {
        m_box.center = worldPosition();
    }
    if (m_sclChg) {
        m_box.extents = Scale(m_unit_extents, m_transform->Scale());
    }
    if (m_rotChg) {
        m_box.SetRotation(m_transform->Rotation());
    }
    m_posChg = m_sclChg = m_rotChg = false;
}

BoundsEx* BoxColliderEx::bounds() {
    // The flags are copied first because Refresh clears them.
    const bool moved = m_posChg;
    const bool reshaped = m_sclChg || m_rotChg;
    Refresh();
    if (moved) {
        StoredBounds().Setcenter(m_box.center);
    }
    if (reshaped) {
        // Max(v, -v) takes absolute values, and the sum over the three half axes gives the half
        // size of the upright box around the turned one. Half extents 2, 1, 1 after a quarter turn
        // about z give (0, 2, 0) + (1, 0, 0) + (0, 0, 1) = (1, 2, 1).
        const auto reach = [](Vec3 halfAxis) { return Max(halfAxis, -halfAxis); };
        const auto& [center, half, axes] = m_box;
        StoredBounds().Setextents(reach(axes[0] * half.x) + reach(axes[1] * half.y) + reach(axes[2] * half.z));
    }
    return m_bounds.get();
}

bool BoxColliderEx::_RaycastNonAlloc(RaycastHitEx& hitInfo, float /*maxDistance*/) {
    Refresh();
    const auto distance = m_box.EntryDistance(RayEx::m_ori, RayEx::m_dir);
    if (distance) {
        hitInfo.Initialization(*distance, this);
    }
    return distance.has_value();
}

void BoxColliderEx::GetDisplayCollider(Vec3 min, Vec3 max) {
    const Vec3 half = (max - min) * 0.5f;
    Initialization(min + half, half);
}

void BoxColliderEx::DebugDrawOut(runtime::Color color) {
    Refresh();
    const auto& [center, half, axes] = m_box;
    runtime::DebugDraw::WireBox(center, axes[0] * half.x, axes[1] * half.y, axes[2] * half.z, color);
}

void BoxColliderEx::FitTo(const PointRange& range) {
    Initialization(range.Center(), range.Size());
}

}  // namespace LightQz
