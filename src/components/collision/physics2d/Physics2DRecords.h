#pragma once

// The record types in the interfaces of `Physics2DEx` and `Collider2DEx`. The engine has no 2D physics of its own, so
// their properties have fixed neutral values and ignore writes.

#include <span>

#include "kernel/containers/Array.h"
#include "kernel/core/LeakTracker.h"
#include "kernel/core/RuvoComponent.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class Collider2DEx;
class CompositeCollider2DEx;

/// The rigid body of a 2D collider.
class Rigidbody2DEx : public RuvoComponent {
public:
    static void Describe(runtime::TypeInfo<Rigidbody2DEx>& type);
};

/// The filter of a query. Its functions leave the fields unchanged.
struct ContactFilter2DEx {
    bool useTriggers = false, useLayerMask = false, useDepth = false, useNormalAngle = false;
    int32_t layerMask = 0;
    float minDepth = 0, maxDepth = 0;
    float minNormalAngle = 0, maxNormalAngle = 0;

    void ClearDepth() {}
    void ClearLayerMask() {}
    void ClearNormalAngle() {}
    void SetDepth(float /*minDepth*/, float /*maxDepth*/) {}
    void SetLayerMask(int32_t /*layerMask*/) {}
    void SetNormalAngle(float /*minNormalAngle*/, float /*maxNormalAngle*/) {}
    ContactFilter2DEx* NoFilter() const { return nullptr; }
};

/// A contact between two colliders.
struct ContactPoint2DEx {
    runtime::Vec2 point() const { return {}; }
    runtime::Vec2 normal() const { return {}; }
    runtime::Vec2 relativeVelocity() const { return {}; }
    float separation() const { return 0; }
    float normalImpulse() const { return 0; }
    float tangentImpulse() const { return 0; }
    Collider2DEx* collider() const { return nullptr; }
    Collider2DEx* otherCollider() const { return nullptr; }
    Rigidbody2DEx* rigidbody() const { return nullptr; }
    Rigidbody2DEx* otherRigidbody() const { return nullptr; }
    bool enabled() const { return false; }
};

/// The distance between two colliders.
struct ColliderDistance2DEx {
    runtime::Vec2 pointA() const { return {}; }
    void SetpointA(runtime::Vec2) {}
    runtime::Vec2 pointB() const { return {}; }
    void SetpointB(runtime::Vec2) {}
    runtime::Vec2 normal() const { return {}; }
    void Setnormal(runtime::Vec2) {}
    float distance() const { return 0; }
    void Setdistance(float) {}
    bool isOverlapped() const { return false; }
    bool isValid() const { return false; }
    void SetisValid(bool) {}
};

/// The hit of a cast.
class RaycastHit2DEx : public LeakTracker {
public:
    runtime::Vec2 centroid() const { return {}; }
    runtime::Vec2 point() const { return {}; }
    runtime::Vec2 normal() const { return {}; }
    float distance() const { return 0; }
    float fraction() const { return 0; }
    Collider2DEx* collider() const { return nullptr; }
    Rigidbody2DEx* rigidbody() const { return nullptr; }
    runtime::Transform* transform() const { return nullptr; }
    int32_t CompareTo(const RaycastHit2DEx& /*other*/) const { return 0; }
};

/// The material of a 2D collider.
class PhysicsMaterial2DEx : public LeakTracker {
public:
    explicit PhysicsMaterial2DEx(std::string name) : LeakTracker(std::move(name)) {}

    float bounciness() const { return 0; }
    float friction() const { return 0; }
};

/// Stores the points of a polygon. It is not a collider.
class PolygonCollider2DEx {
public:
    /// The stored array itself, which is null at first.
    Array<runtime::Vec2> points() const { return mPoints; }
    /// Copies the points into the stored array, or into a new one if the length differs.
    void Setpoints(std::span<const runtime::Vec2> value);

    int32_t pathCount() const { return 1; }
    void SetpathCount(int32_t) {}
    bool autoTiling() const { return true; }
    void SetautoTiling(bool) {}

private:
    Array<runtime::Vec2> mPoints;
};

}  // namespace LightQz
