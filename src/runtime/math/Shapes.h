#pragma once

#include "runtime/math/Matrix.h"

namespace runtime {

/// An axis-aligned rectangle, given by its lower left corner and its size.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    constexpr bool operator==(const Rect&) const = default;
    constexpr float Right() const { return x + width; }
    constexpr float Top() const { return y + height; }
    constexpr Vec2 Center() const { return {x + width * 0.5f, y + height * 0.5f}; }
    /// The left and bottom edges are inside the rectangle; the right and top edges are not.
    constexpr bool Contains(Vec2 p) const { return p.x >= x && p.x < Right() && p.y >= y && p.y < Top(); }
};

/// An axis-aligned box. The default box contains only the origin.
struct Bounds {
    Vec3 center;
    Vec3 extents;  // half the size

    static constexpr Bounds FromMinMax(Vec3 min, Vec3 max) { return {(min + max) * 0.5f, (max - min) * 0.5f}; }
    constexpr bool operator==(const Bounds&) const = default;
    constexpr Vec3 Min() const { return center - extents; }
    constexpr Vec3 Max() const { return center + extents; }
    constexpr Vec3 Size() const { return extents * 2.0f; }
    /// Grows the box to contain the point or box. It never shrinks, so a default box keeps containing the origin.
    constexpr void Include(Vec3 p) { *this = FromMinMax(runtime::Min(Min(), p), runtime::Max(Max(), p)); }
    constexpr void Include(const Bounds& o) {
        Include(o.Min());
        Include(o.Max());
    }
    constexpr bool Contains(Vec3 p) const {
        const Vec3 a = Min(), b = Max();
        return p.x >= a.x && p.x <= b.x && p.y >= a.y && p.y <= b.y && p.z >= a.z && p.z <= b.z;
    }
    constexpr bool Intersects(const Bounds& o) const {
        const Vec3 a = Min(), b = Max(), c = o.Min(), d = o.Max();
        return a.x <= d.x && b.x >= c.x && a.y <= d.y && b.y >= c.y && a.z <= d.z && b.z >= c.z;
    }
};
/// The axis-aligned box that encloses the transformed box.
Bounds Transformed(const Mat4& matrix, const Bounds& bounds);

struct Ray {
    Vec3 origin;
    Vec3 direction;  // unit length
    constexpr Vec3 At(float distance) const { return origin + direction * distance; }
};
/// Returns whether the ray hits the box. `distance` is measured along the ray and is 0 if the ray starts inside.
bool Hit(const Ray& ray, const Bounds& bounds, float& distance);

/// The points p with normal . p + distance = 0.
struct Plane {
    Vec3 normal;
    float distance = 0;

    Plane() = default;
    /// The normal is normalised; the distance is kept as given.
    Plane(Vec3 normal, float distance) : normal(Normalize(normal)), distance(distance) {}
    static Plane Through(Vec3 normal, Vec3 point);
    float DistanceTo(Vec3 p) const { return Dot(normal, p) + distance; }
};
/// Returns false if the ray is parallel to the plane or points away from it.
bool Hit(const Ray& ray, const Plane& plane, float& distance);

std::string ToText(const Rect& r);
std::string ToText(const Bounds& b);
void Describe(TypeInfo<Rect>& type);
void Describe(TypeInfo<Bounds>& type);
extern template const Type& TypeOf<Rect>();
extern template const Type& TypeOf<Bounds>();

}  // namespace runtime
