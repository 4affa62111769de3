#pragma once

#include <string>

#include "runtime/math/Shapes.h"

namespace LightQz {

/// What the engine asks of the runtime's planes. PlanePlus is the engine's own plane.
class PlaneProxy {
public:
    /// A copy: the runtime's planes are normalised already.
    static runtime::Plane Normalize(const runtime::Plane& a) { return a; }
    /// Only in front of the ray's origin; on a miss `vOut` stays as it was.
    static bool GetRayCastPoint(const runtime::Plane& p, const runtime::Ray& ray, runtime::Vec3& vOut);
    /// The normal only: "Plane [a : 0, b : 1, c : 0]."
    static std::string ToString(const runtime::Plane& a);
};

}  // namespace LightQz
