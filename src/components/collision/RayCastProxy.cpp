/*
 * Intersects rays with triangles, and measures how squarely a ray meets a triangle's plane.
 */
#include "components/collision/RayCastProxy.h"

namespace LightQz {

using runtime::Vec3;

// The Möller-Trumbore test, with the barycentric coordinates left multiplied by the determinant.
float RayCastProxy::IntersectTriangleV3(Vec3 origin, Vec3 direction, Vec3 a, Vec3 b, Vec3 c) {
    const Vec3 edge1 = b - a;
    const Vec3 edge2 = c - a;
    const Vec3 p = Cross(direction, edge2);
    const float signedDeterminant = Dot(edge1, p);
    const float determinant = std::abs(signedDeterminant);
    if (determinant < 1e-4f) {
        return -1;
    }
    // For a negative determinant t is turned round, which flips u, v and the final dot product
    // together. They can then be compared with the positive determinant, so one set of tests
    // serves both faces.
    const Vec3 t = signedDeterminant > 0 ? origin - a : a - origin;
    const float u = Dot(t, p);
    if (u < 0 || u > determinant) {
        return -1;
    }
    const Vec3 q = Cross(t, edge1);
    const float v = Dot(direction, q);
    if (v < 0 || u + v > determinant) {
        return -1;
    }
    return 1 / determinant * Dot(edge2, q);
}

float RayCastProxy::IntersectPlane(const runtime::Ray& ray, Vec3 a, Vec3 b, Vec3 c) {
    const Vec3 normal = Cross(b - a, c - a);
    const float length = Length(normal);
    // A triangle without area keeps its near-zero normal, which avoids a division by zero.
    return Dot(ray.direction, length > runtime::kNoLength ? normal / length : normal);
}

}  // namespace LightQz
