#pragma once

#include "kernel/core/LeakTracker.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

/// The position of an object relative to a plane.
struct PlaneClassification {
    static constexpr int32_t BACK = 0, FRONT = 1;
    static constexpr int32_t IN = 0, OUT = 1, INTERSECT = 2;
};

/// The plane of the points p with dot(normal, p) = distance. The normal may have any length, which scales the distances
/// returned; axis-aligned planes take a faster path. The sign differs from the runtime's plane, which uses dot(normal,
/// p) + distance = 0.
class PlanePlus : public LeakTracker, public PlaneClassification {
public:
    using Vec3 = runtime::Vec3;

    /// The axis that the normal is parallel to: z for XY, x for YZ, y for XZ.
    static constexpr int32_t ALIGN_ANY = 0, ALIGN_XY_AXIS = 1, ALIGN_YZ_AXIS = 2, ALIGN_XZ_AXIS = 3;

    /// `normal` and `point` are used only if `bNew` is set.
    PlanePlus(const Vec3& normal, const Vec3& point, bool bNew);

    virtual std::string ToString() const;
    virtual void FromPoints(const Vec3& p0, const Vec3& p1, const Vec3& p2);
    virtual void FromNormalAndPoint(const Vec3& normal, const Vec3& point);
    /// Normalises the normal and returns the equivalent runtime plane.
    virtual runtime::Plane Normalize();
    virtual float Distance(const Vec3& p) const;
    /// Returns true for a point in front of the plane, and also if the plane's distance is NaN.
    virtual bool GetSide(const Vec3& p) const;

    Vec3 normal;
    float distance = 0;
    int32_t _alignment = ALIGN_ANY;
};

}  // namespace LightQz
