#pragma once

#include <string>

#include "runtime/math/Shapes.h"

namespace LightQz {

/// Helpers for the runtime's plane type. `PlanePlus` is the engine's own plane.
class PlaneProxy {
public:
    /// Returns a copy, because the runtime's planes are already normalised.
    static runtime::Plane Normalize(const runtime::Plane& a) { return a; }
    /// Finds hits in front of the ray's origin only. A miss leaves `vOut` unchanged.
    static bool GetRayCastPoint(const runtime::Plane& p, const runtime::Ray& ray, runtime::Vec3& vOut);
    /// Formats only the normal, as "Plane [a : 0, b : 1, c : 0]."
    static std::string ToString(const runtime::Plane& a);
};

}  // namespace LightQz
