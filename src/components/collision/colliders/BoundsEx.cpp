/*
 * Keeps an axis-aligned box as a centre and half sizes, and fits, grows and tests it. Growing and
 * fitting to points go through SetMinMax, while ReBoundApproximate derives the box from a base box
 * that it leaves untouched. Ray tests are handed to PickBox, and those of BoundsEx also load the
 * shared ray buffer as a side effect.
 */
#include "components/collision/colliders/BoundsEx.h"

#include "components/collision/PickBox.h"
#include "components/collision/RayEx.h"
#include "components/collision/colliders/PointRange.h"
#include "kernel/core/CloneTarget.h"

namespace LightQz {

using runtime::Mat4;
using runtime::Vec3;

BoundsEx::BoundsEx(Vec3 center, Vec3 size) : PoolObject(kPoolType) {
    SetBaseData(center, size);
}

std::unique_ptr<BoundsEx> BoundsEx::GetBounds(Vec3 center, Vec3 size) {
    return std::make_unique<BoundsEx>(center, size);
}

std::unique_ptr<BoundsEx> BoundsEx::Clone(const BoundsEx& bounds) {
    std::unique_ptr<BoundsEx> copy = Empty();
    bounds.CloneTo(copy.get(), false);
    // CloneTo leaves out the base box, so it is copied here. Without it, ReBoundApproximate would
    // collapse the copy to a single point.
    copy->m_unit_center = bounds.m_unit_center;
    copy->m_unit_extents = bounds.m_unit_extents;
    return copy;
}

void BoundsEx::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    if (other == nullptr || bShallowCopy) {
        return;
    }
    BoundsEx& copy = CloneTarget<BoundsEx>(other);
    copy.m_Center = m_Center;
    copy.m_Extents = m_Extents;
}

void BoundsEx::SetBaseData(Vec3 unitCenter, Vec3 unitSize) {
    m_Center = m_unit_center = unitCenter;
    m_Extents = m_unit_extents = unitSize * 0.5f;
}

void BoundsEx::SetMinMax(Vec3 min, Vec3 max) {
    // The extents come first because the centre is built on them: min 2 and max 6 give extent 2,
    // then centre 4. A min above the max gives a negative extent.
    m_Extents = (max - min) * 0.5f;
    m_Center = min + m_Extents;
}

void BoundsEx::EncapsulateVector3D(Vec3 point) {
    // A box without size still counts as a point to include. Adding x 5 to the zero box of Empty
    // gives 0 to 5, not a box at 5.
    SetMinMax(Min(point, min()), Max(point, max()));
}

void BoundsEx::EncapsulateBounds(const BoundsEx& bounds) {
    // Two opposite corners are enough, since the box is aligned to the axes.
    EncapsulateVector3D(bounds.min());
    EncapsulateVector3D(bounds.max());
}

bool BoundsEx::Contains(Vec3 point) const {
    const Vec3 offset = point - m_Center;
    // A negative extent fails its comparison for any point, as an absolute value is never below
    // zero.
    return std::abs(offset.x) <= m_Extents.x && std::abs(offset.y) <= m_Extents.y && std::abs(offset.z) <= m_Extents.z;
}

Vec3 BoundsEx::ClosestPoint(Vec3 point) const {
    const auto clamp = [](float value, float center, float extent) {
        const float offset = value - center;
        // Each axis is clamped on its own. With centre 4 and extent 2, a value of 9 becomes 6,
        // while 5 stays 5.
        return offset < -extent ? center - extent : offset > extent ? center + extent : value;
    };
    return {clamp(point.x, m_Center.x, m_Extents.x), clamp(point.y, m_Center.y, m_Extents.y),
            clamp(point.z, m_Center.z, m_Extents.z)};
}

float BoundsEx::SqrDistance(Vec3 point) const {
    const Vec3 outside = point - ClosestPoint(point);
    return Dot(outside, outside);
}

bool BoundsEx::IntersectRayFast(const RayEx& ray) const {
    float distance;
    return IntersectRay(ray, distance);
}

bool BoundsEx::IntersectRay(const RayEx& ray, float& distance) const {
    ray.CallBuffer();
    const auto entry = PickBox::AxisAligned(m_Center, m_Extents).EntryDistance(ray.origin(), ray.direction());
    // The distance alone cannot tell a miss from an entry at 0, so callers must go by the returned
    // flag.
    distance = entry.value_or(0);
    return entry.has_value();
}

void BoundsEx::ReBound(BoundsEx& bounds, const Mat4& matrix, std::span<const float> vertex, Vec3& unitCenter) {
    if (const auto range = PointRange::Of(vertex, &matrix)) {
        bounds.SetMinMax(range->min, range->max);
        // For a translation of 10 and a fitted range of 11 to 15, the centre is 13 and unitCenter
        // becomes 3.
        unitCenter = bounds.m_Center - Vec3{matrix.At(0, 3), matrix.At(1, 3), matrix.At(2, 3)};
    }
}

void BoundsEx::ReBoundApproximate(BoundsEx& bounds, const Mat4& matrix) {
    // Takes the absolute value of each component, so that negative base extents still describe a
    // proper box.
    const Vec3 half = Max(bounds.m_unit_extents, -bounds.m_unit_extents);
    // Starting from the base box each time keeps repeated calls from inflating the result. Half
    // sizes of 1 by 1 turned by 45 degrees become about 1.41, and turning that box again would
    // give 2.
    const runtime::Bounds box = Transformed(matrix, runtime::Bounds{bounds.m_unit_center, half});
    bounds.m_Center = box.center;
    bounds.m_Extents = box.extents;
}

void BoundsEx::ReBoundMesh(BoundsEx& bounds, std::span<const float> vertex) {
    if (const auto range = PointRange::Of(vertex)) {
        bounds.SetMinMax(range->min, range->max);
    }
}

void BoundsEx::CalculateNewBounds(BoundsEx& target, const Mat4& transform, std::span<const Vec3> points) {
    if (const auto range = PointRange::Of(points, &transform)) {
        target.SetMinMax(range->min, range->max);
    }
}

std::unique_ptr<BoundsEx> BoundsEx::CalculateBounds(const Mat4& transform, std::span<const Vec3> points) {
    // Without this check an empty list would yield the zero box, which looks like a fit to the
    // origin.
    if (points.empty()) {
        return nullptr;
    }
    std::unique_ptr<BoundsEx> bounds = Empty();
    CalculateNewBounds(*bounds, transform, points);
    return bounds;
}

float BoundProxy::IntersectRay(const runtime::Ray& ray, Vec3 center, Vec3 extend, float distance) {
    const auto entry = PickBox::AxisAligned(center, extend).EntryDistance(ray.origin, ray.direction);
    // An entry exactly at the limit still counts. Unlike BoundsEx::IntersectRay, this leaves the
    // shared ray buffer alone.
    return entry && *entry <= distance ? *entry : -1;
}

}  // namespace LightQz
