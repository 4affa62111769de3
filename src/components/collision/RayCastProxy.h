#pragma once

#include "runtime/math/Shapes.h"

namespace LightQz {

/// Ray tests against triangles, with which the 3D world finds the height of the ground.
class RayCastProxy {
public:
    /// The distance to the triangle in multiples of the direction's length, or -1 for a miss. Both sides and the edges
    /// count, and a triangle behind the origin gives a negative distance.
    static float IntersectTriangleV3(runtime::Vec3 origin, runtime::Vec3 direction, runtime::Vec3 a, runtime::Vec3 b,
                                     runtime::Vec3 c);
    static float IntersectTriangle(const runtime::Ray& ray, runtime::Vec3 a, runtime::Vec3 b, runtime::Vec3 c) {
        return IntersectTriangleV3(ray.origin, ray.direction, a, b, c);
    }
    /// Not a distance: the dot product of the ray's direction and the unit normal of the triangle.
    static float IntersectPlane(const runtime::Ray& ray, runtime::Vec3 a, runtime::Vec3 b, runtime::Vec3 c);
};

/// Finds the ground point under a screen point for the engine facade.
class GoundRayCastProxy {
public:
    /// The point of the ray's line at that height. It is not finite for a horizontal ray.
    static runtime::Vec3 Raycast(float heightLevel, const runtime::Ray& ray) {
        return ray.At((heightLevel - ray.origin.y) / ray.direction.y);
    }
};

}  // namespace LightQz
