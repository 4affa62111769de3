#pragma once

#include <array>

#include "runtime/physics/Physics.h"

namespace LightQz {

/// The engine's 2D queries and its 2D gravity, passed through to the runtime's 2D physics. The engine facade sets the
/// gravity when it starts. Main thread only.
class UPhysics2D {
public:
    static constexpr int32_t s_maxRayCastHit = 50;
    static inline std::array<runtime::RaycastHit2D, s_maxRayCastHit> s_rayCastHitBuffer;

    /// The nearest hit. Its collider is null after a miss.
    static runtime::RaycastHit2D Raycast(runtime::Vec2 origin, runtime::Vec2 direction) {
        return runtime::Physics2D::Raycast(origin, direction);
    }
    /// Overwrites the leading records of `s_rayCastHitBuffer` and returns their number.
    static int32_t RaycastNonAlloc(runtime::Vec2 origin, runtime::Vec2 direction) {
        return runtime::Physics2D::Raycast(origin, direction, s_rayCastHitBuffer);
    }
    static std::vector<runtime::Collider2D*> OverlapCircleAll(runtime::Vec2 point, float radius) {
        return runtime::Physics2D::OverlapCircleAll(point, radius);
    }

    static runtime::Vec2 gravity() { return runtime::Physics2D::gravity; }
    static void Setgravity(runtime::Vec2 value) { runtime::Physics2D::gravity = value; }
};

}  // namespace LightQz
