#pragma once

#include "kernel/core/LeakTracker.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

/// Where something lies against a plane.
struct PlaneClassification {
    static constexpr int32_t BACK = 0, FRONT = 1;
    static constexpr int32_t IN = 0, OUT = 1, INTERSECT = 2;
};

/// The points p with normal . p = distance. The normal may have any length, and scales the distances that the plane
/// gives; planes across an axis are quicker. Mind the sign: the runtime's plane holds normal . p + distance = 0.
class PlanePlus : public LeakTracker, public PlaneClassification {
public:
    using Vec3 = runtime::Vec3;

    /// What the normal is parallel to: z for XY, x for YZ, y for XZ.
    static constexpr int32_t ALIGN_ANY = 0, ALIGN_XY_AXIS = 1, ALIGN_YZ_AXIS = 2, ALIGN_XZ_AXIS = 3;

    /// Set from normal and point only if `bNew`.
    PlanePlus(const Vec3& normal, const Vec3& point, bool bNew);

    virtual std::string ToString() const;
    virtual void FromPoints(const Vec3& p0, const Vec3& p1, const Vec3& p2);
    virtual void FromNormalAndPoint(const Vec3& normal, const Vec3& point);
    /// Brings the normal to unit length, and gives the same plane as the runtime's.
    virtual runtime::Plane Normalize();
    virtual float Distance(const Vec3& p) const;
    /// True in front; also when the plane's distance is not a number.
    virtual bool GetSide(const Vec3& p) const;

    Vec3 normal;
    float distance = 0;
    int32_t _alignment = ALIGN_ANY;
};

}  // namespace LightQz
