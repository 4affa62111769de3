#pragma once

#include <string_view>

#include "components/collision/colliders/PhysicsEx.h"
#include "components/collision/physics2d/Physics2DRecords.h"

namespace LightQz {

// Defines `name()`, which returns the value, and its setter.
#define PHYSICS2D_SETTING(Type, name, value) \
    static Type name() {                     \
        ReportRead(#name);                   \
        return value;                        \
    }                                        \
    static void Set##name(Type) {            \
        ReportWrite(#name);                  \
    }

// Defines a function that accepts any arguments and returns the value, if one is given.
#define PHYSICS2D_FUNCTION(Type, name, ...) \
    static Type name(auto&&...) {           \
        ReportCall(#name);                  \
        return __VA_ARGS__;                 \
    }

// Defines the three forms of a query: for one result, for all results, and into the caller's array.
#define PHYSICS2D_QUERY(Result, name)                      \
    PHYSICS2D_FUNCTION(Result*, name, nullptr)             \
    PHYSICS2D_FUNCTION(Array<Result*>, name##All, nullptr) \
    PHYSICS2D_FUNCTION(int32_t, name##NonAlloc, -1)

/// The names of a full 2D physics interface, which the engine does not support. Every member ignores its arguments,
/// logs an error that names it, and returns a fixed value. `UPhysics2D` has the queries that work.
class Physics2DEx : public PhysicsEx {
public:
    PHYSICS2D_SETTING(runtime::Vec2, gravity, {})
    PHYSICS2D_SETTING(int32_t, positionIterations, -1)
    PHYSICS2D_SETTING(int32_t, velocityIterations, -1)
    PHYSICS2D_SETTING(float, maxLinearCorrection, -1)
    PHYSICS2D_SETTING(float, velocityThreshold, -1)
    PHYSICS2D_SETTING(float, maxAngularCorrection, -1)
    PHYSICS2D_SETTING(float, maxTranslationSpeed, -1)
    PHYSICS2D_SETTING(float, maxRotationSpeed, -1)
    PHYSICS2D_SETTING(float, defaultContactOffset, -1)
    PHYSICS2D_SETTING(float, baumgarteScale, -1)
    PHYSICS2D_SETTING(float, baumgarteTOIScale, -1)
    PHYSICS2D_SETTING(float, timeToSleep, -1)
    PHYSICS2D_SETTING(float, linearSleepTolerance, -1)
    PHYSICS2D_SETTING(float, angularSleepTolerance, -1)
    PHYSICS2D_SETTING(float, contactArrowScale, -1)
    PHYSICS2D_SETTING(bool, changeStopsCallbacks, false)
    PHYSICS2D_SETTING(bool, queriesStartInColliders, false)
    PHYSICS2D_SETTING(bool, queriesHitTriggers, false)
    PHYSICS2D_SETTING(bool, raycastsHitTriggers, false)
    PHYSICS2D_SETTING(bool, alwaysShowColliders, false)
    PHYSICS2D_SETTING(bool, showColliderSleep, false)
    PHYSICS2D_SETTING(bool, showColliderContacts, false)
    PHYSICS2D_SETTING(bool, showColliderAABB, false)
    PHYSICS2D_SETTING(runtime::Color, colliderAwakeColor, {})
    PHYSICS2D_SETTING(runtime::Color, colliderAsleepColor, {})
    PHYSICS2D_SETTING(runtime::Color, colliderContactColor, {})
    PHYSICS2D_SETTING(runtime::Color, colliderAABBColor, {})

    PHYSICS2D_QUERY(RaycastHit2DEx, BoxCast)
    PHYSICS2D_QUERY(RaycastHit2DEx, CapsuleCast)
    PHYSICS2D_QUERY(RaycastHit2DEx, CircleCast)
    PHYSICS2D_QUERY(RaycastHit2DEx, GetRayIntersection)
    PHYSICS2D_QUERY(RaycastHit2DEx, Linecast)
    PHYSICS2D_QUERY(RaycastHit2DEx, Raycast)
    PHYSICS2D_QUERY(Collider2DEx, OverlapArea)
    PHYSICS2D_QUERY(Collider2DEx, OverlapBox)
    PHYSICS2D_QUERY(Collider2DEx, OverlapCapsule)
    PHYSICS2D_QUERY(Collider2DEx, OverlapCircle)

    PHYSICS2D_FUNCTION(Array<Collider2DEx*>, OverlapPointAll, nullptr)
    PHYSICS2D_FUNCTION(ColliderDistance2DEx*, Distance, nullptr)
    PHYSICS2D_FUNCTION(int32_t, GetContacts, -1)
    PHYSICS2D_FUNCTION(int32_t, OverlapCollider, -1)
    PHYSICS2D_FUNCTION(int32_t, GetLayerCollisionMask, -1)
    PHYSICS2D_FUNCTION(bool, GetIgnoreCollision, false)
    PHYSICS2D_FUNCTION(bool, GetIgnoreLayerCollision, false)
    PHYSICS2D_FUNCTION(bool, IsTouching, false)
    PHYSICS2D_FUNCTION(bool, IsTouchingLayers, false)
    PHYSICS2D_FUNCTION(void, IgnoreCollision)
    PHYSICS2D_FUNCTION(void, IgnoreLayerCollision)
    PHYSICS2D_FUNCTION(void, SetLayerCollisionMask)

private:
    static void ReportRead(std::string_view name);
    static void ReportWrite(std::string_view name);
    static void ReportCall(std::string_view name);
};

#undef PHYSICS2D_QUERY
#undef PHYSICS2D_FUNCTION
#undef PHYSICS2D_SETTING

}  // namespace LightQz
