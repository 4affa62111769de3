/*
 * Passes ray casts against a runtime plane on to `MathEx` and turns a plane's normal into text,
 * without its distance.
 */
#include "kernel/math/PlaneProxy.h"

#include "kernel/math/MathEx.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

bool PlaneProxy::GetRayCastPoint(const runtime::Plane& p, const runtime::Ray& ray, runtime::Vec3& vOut) {
    return MathEx::GetRayCastPoint(p, ray, vOut);
}

std::string PlaneProxy::ToString(const runtime::Plane& a) {
    using runtime::ToText;
    return "Plane [a : " + ToText(a.normal.x) + ", b : " + ToText(a.normal.y) + ", c : " + ToText(a.normal.z) + "].";
}

}  // namespace LightQz
