/*
 * Keeps a plane as a normal, a distance and an alignment derived from the normal.
 * `FromNormalAndPoint` sets all three together, and `Distance` relies on the alignment to skip
 * products with zero components. Code that writes the normal directly must keep the alignment in
 * step.
 */
#include "kernel/math/PlanePlus.h"

#include "kernel/math/NumberProxy.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

using runtime::Vec3;

PlanePlus::PlanePlus(const Vec3& normal, const Vec3& point, bool bNew) : LeakTracker("") {
    if (bNew) {
        PlanePlus::FromNormalAndPoint(normal, point);
    }
}

std::string PlanePlus::ToString() const {
    using runtime::ToText;
    return "Plane3D [a : " + ToText(normal.x) + ", b : " + ToText(normal.y) + ", c : " + ToText(normal.z) +
           ", d : " + ToText(distance) + "].";
}

void PlanePlus::FromPoints(const Vec3& p0, const Vec3& p1, const Vec3& p2) {
    PlanePlus::FromNormalAndPoint(runtime::Cross(p1 - p0, p2 - p0), p0);
}

void PlanePlus::FromNormalAndPoint(const Vec3& normal, const Vec3& point) {
    this->normal = normal;
    distance = runtime::Dot(normal, point);
    const bool noX = normal.x == 0, noY = normal.y == 0, noZ = normal.z == 0;
    // A normal of (0, 2, 0) through (5, 3, 1) has distance 6 and ALIGN_XZ_AXIS.
    _alignment = noX && noY ? ALIGN_XY_AXIS : noY && noZ ? ALIGN_YZ_AXIS : noX && noZ ? ALIGN_XZ_AXIS : ALIGN_ANY;
}

runtime::Plane PlanePlus::Normalize() {
    const float length = runtime::Length(normal);
    normal = normal / length;
    // Shrinks with the normal: 6 becomes 3 for length 2. Zero components stay zero, so the
    // alignment still holds.
    distance /= length;
    return {normal, -distance};
}

float PlanePlus::Distance(const Vec3& p) const {
    switch (_alignment) {
        case ALIGN_XY_AXIS: return normal.z * p.z - distance;
        case ALIGN_YZ_AXIS: return normal.x * p.x - distance;
        case ALIGN_XZ_AXIS: return normal.y * p.y - distance;
        default: return runtime::Dot(normal, p) - distance;
    }
}

bool PlanePlus::GetSide(const Vec3& p) const {
    // Comparisons with NaN are false, hence the separate test.
    return NumberProxy::IsNaN(distance) || PlanePlus::Distance(p) > 0;
}

}  // namespace LightQz
