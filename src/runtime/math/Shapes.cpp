/*
 * Encloses transformed boxes, intersects rays with boxes and planes, and gives rectangles and
 * boxes their text form and field descriptions. Both ray tests write `distance` only when they
 * return true, so a caller's earlier value survives a miss.
 */
#include "runtime/math/Shapes.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "runtime/core/Numbers.h"
#include "runtime/core/Types.h"

namespace runtime {

template const Type& TypeOf<Rect>();
template const Type& TypeOf<Bounds>();
static const Described<Rect> describedRect;
static const Described<Bounds> describedBounds;

Bounds Transformed(const Mat4& matrix, const Bounds& bounds) {
    const Vec3 e = bounds.extents;
    // Absolute values let the three half sizes add up instead of cancelling, which covers the
    // farthest corner: a row of (0, -2, 0) with extents (1, 3, 1) reaches 6.
    const auto reach = [&](int row) {
        return std::abs(matrix.At(row, 0)) * e.x + std::abs(matrix.At(row, 1)) * e.y +
               std::abs(matrix.At(row, 2)) * e.z;
    };
    return {matrix.AffinePoint(bounds.center), {reach(0), reach(1), reach(2)}};
}

bool Hit(const Ray& ray, const Bounds& bounds, float& distance) {
    const Vec3 min = bounds.Min(), max = bounds.Max();
    float enter = 0, leave = std::numeric_limits<float>::infinity();
    const auto slab = [&](float origin, float direction, float low, float high) {
        // Dividing by zero could give NaN for an origin on a face. A parallel ray is between the
        // two faces everywhere or nowhere, so the interval stays as it is.
        if (direction == 0) {
            return origin >= low && origin <= high;
        }
        const float a = (low - origin) / direction, b = (high - origin) / direction;
        // From origin 0, faces at 2 and 4 give 2..4 for direction 1. Direction -1 gives -4..-2, so
        // `leave` falls below the initial 0 of `enter` and the box behind is missed.
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
        return enter <= leave;
    };
    if (!slab(ray.origin.x, ray.direction.x, min.x, max.x) || !slab(ray.origin.y, ray.direction.y, min.y, max.y) ||
        !slab(ray.origin.z, ray.direction.z, min.z, max.z)) {
        return false;
    }
    distance = enter;
    return true;
}

Plane Plane::Through(Vec3 normal, Vec3 point) {
    Plane plane(normal, 0);
    // Needs the stored normal, which the constructor has normalised: (0, 2, 0) through (0, 3, 0)
    // gives -3, not -6.
    plane.distance = -Dot(plane.normal, point);
    return plane;
}

bool Hit(const Ray& ray, const Plane& plane, float& distance) {
    const float slope = Dot(ray.direction, plane.normal);
    if (slope == 0) {
        return false;
    }
    const float at = -plane.DistanceTo(ray.origin) / slope;
    // Written as a negation so that NaN fails too. A ray starting on the plane gets 0 and does not
    // hit.
    if (!(at > 0)) {
        return false;
    }
    distance = at;
    return true;
}

std::string ToText(const Rect& r) {
    return ToText(Vec4{r.x, r.y, r.width, r.height});
}

std::string ToText(const Bounds& b) {
    return ToText(b.center) + ", " + ToText(b.extents);
}

void Describe(TypeInfo<Rect>& type) {
    type.Name("NativeEngine.Rect")
        .Field("x", &Rect::x)
        .Field("y", &Rect::y)
        .Field("width", &Rect::width)
        .Field("height", &Rect::height);
}

void Describe(TypeInfo<Bounds>& type) {
    type.Name("NativeEngine.Bounds").Field("center", &Bounds::center).Field("extents", &Bounds::extents);
}

}  // namespace runtime
