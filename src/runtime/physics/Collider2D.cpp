/*
 * Answers ray and circle queries against 2D shapes in the world's xy plane and keeps the list of
 * enabled 2D colliders. Boxes and polygons share two functions for closed outlines, which ask a
 * callback for each corner in world space, while circles are solved directly. A ray that starts
 * inside a shape or on its edge hits at distance 0. Ray directions must have length 1 for the
 * distances to be in world units.
 */
#include "runtime/physics/Collider2D.h"

#include <algorithm>
#include <limits>

#include "runtime/math/Planar.h"
#include "runtime/scene/Transform.h"

namespace runtime {

template const Type& TypeOf<Collider2D>();
template const Type& TypeOf<BoxCollider2D>();
template const Type& TypeOf<CircleCollider2D>();
template const Type& TypeOf<PolygonCollider2D>();
template const Type& TypeOf<Rigidbody2D>();
static const Described<Collider2D> describedCollider2D;
static const Described<BoxCollider2D> describedBoxCollider2D;
static const Described<CircleCollider2D> describedCircleCollider2D;
static const Described<PolygonCollider2D> describedPolygonCollider2D;
static const Described<Rigidbody2D> describedRigidbody2D;

namespace {

/// Calls `visit(from, to)` for each edge of the closed outline whose vertices `corner(index)` gives.
template <class Corner, class Visit>
void ForEachEdge(std::size_t count, Corner corner, Visit visit) {
    // Starting from the last corner makes the closing edge the first one visited. An empty outline
    // has no edges.
    Vec2 from = count > 0 ? corner(count - 1) : Vec2{};
    for (std::size_t i = 0; i < count; ++i) {
        const Vec2 to = corner(i);
        visit(from, to);
        from = to;
    }
}

// Counts the edges that lie to the right of the point at its height: an odd number means that it
// is inside. The direction in which the corners run therefore does not matter, and concave
// outlines work as well. A circle whose center is outside still overlaps if an edge comes within
// its radius. An empty outline overlaps nothing.
template <class Corner>
bool OutlineOverlapsCircle(std::size_t count, Corner corner, Vec2 point, float radius) {
    bool inside = false;
    bool touches = false;
    ForEachEdge(count, corner, [&](Vec2 from, Vec2 to) {
        const Vec2 edge = to - from;
        // Comparing with > on both ends counts a corner at exactly the point's height as below it,
        // so two edges that pass through that height there count once. Level edges fail the first
        // test, which keeps `edge.y` from being 0 in the division.
        if ((from.y > point.y) != (to.y > point.y) && point.x < from.x + edge.x * (point.y - from.y) / edge.y) {
            inside = !inside;
        }
        const float lengthSquared = Dot(edge, edge);
        // An edge of length 0, as between two equal points, is treated as its starting point to
        // avoid a division by 0.
        const Vec2 nearest = Lerp(from, to, lengthSquared > 0 ? Dot(point - from, edge) / lengthSquared : 0);
        touches = touches || Length(point - nearest) <= radius;
    });
    return inside || touches;
}

// Finds the nearest crossing of the ray with an edge. When it returns false, `distance` is
// infinity.
template <class Corner>
bool RaycastOutline(std::size_t count, Corner corner, Vec2 origin, Vec2 direction, float& distance) {
    if (OutlineOverlapsCircle(count, corner, origin, 0)) {
        distance = 0;
        return true;
    }
    distance = std::numeric_limits<float>::infinity();
    ForEachEdge(count, corner, [&](Vec2 from, Vec2 to) {
        // Both edges at a vertex compute the same side for it, so no ray slips through between them.
        const float fromSide = Cross2D(direction, from - origin);
        const float toSide = Cross2D(direction, to - origin);
        // The ends must lie on different sides of the ray's line, or one of them on it. Equal
        // sides mean a parallel edge, which would divide by 0 below. With sides of -1 and 3 the
        // crossing is at -1 / -4 = 0.25 of the edge.
        if (fromSide != toSide && std::min(fromSide, toSide) <= 0 && std::max(fromSide, toSide) >= 0) {
            const float along = Dot(Lerp(from, to, fromSide / (fromSide - toSide)) - origin, direction);
            // The test above covers the whole line, so crossings behind the origin are dropped
            // here.
            if (along >= 0) {
                distance = std::min(distance, along);
            }
        }
    });
    return std::isfinite(distance);
}

}  // namespace

std::vector<Collider2D*>& Collider2D::AllActive() {
    // Never destroyed, so it outlives other static objects.
    static auto& colliders = *new std::vector<Collider2D*>;
    return colliders;
}

void Collider2D::OnEnable() {
    index_ = AllActive().size();
    AllActive().push_back(this);
}

void Collider2D::OnDisable() {
    std::vector<Collider2D*>& all = AllActive();
    // The last entry takes the freed place and the index of the removed one, so the order of the
    // list is not stable.
    all[index_] = all.back();
    all[index_]->index_ = index_;
    all.pop_back();
}

Vec2 Collider2D::ToWorld(Vec2 point) const {
    // The offset is added before the transform, so it turns and scales with the node. The world z
    // is dropped, and colliders at different depths share one plane.
    const Vec3 world = Transform().ToWorld({offset.x + point.x, offset.y + point.y, 0});
    return {world.x, world.y};
}

void Collider2D::Describe(TypeInfo<Collider2D>& type) {
    type.Name("NativeEngine.Collider2D")
        .Base<Switchable>()
        .Field("offset", &Collider2D::offset)
        .Field("isTrigger", &Collider2D::isTrigger);
}

// BoxCollider2D -------------------------------------------------------------------------------------------------

Vec2 BoxCollider2D::WorldCorner(std::size_t index) const {
    // The corners must go around the box, since neighbors in this list are joined by edges. For a
    // size of (2, 1), corner 2 is at (1, 0.5) before the offset.
    constexpr Vec2 kCorners[] = {{-0.5f, -0.5f}, {0.5f, -0.5f}, {0.5f, 0.5f}, {-0.5f, 0.5f}};
    return ToWorld(Scale(kCorners[index], size));
}

bool BoxCollider2D::Raycast(Vec2 origin, Vec2 direction, float& distance) const {
    const auto corner = [this](std::size_t index) { return WorldCorner(index); };
    return RaycastOutline(4, corner, origin, direction, distance);
}

bool BoxCollider2D::OverlapsCircle(Vec2 point, float radius) const {
    const auto corner = [this](std::size_t index) { return WorldCorner(index); };
    return OutlineOverlapsCircle(4, corner, point, radius);
}

void BoxCollider2D::Describe(TypeInfo<BoxCollider2D>& type) {
    type.Name("NativeEngine.BoxCollider2D").Base<Collider2D>().Field("size", &BoxCollider2D::size);
}

// CircleCollider2D ----------------------------------------------------------------------------------------------

float CircleCollider2D::WorldRadius() const {
    const Vec3 scale = Transform().Scale();
    // The z scale has no effect on a circle, and the larger of the other two keeps it round when
    // they differ.
    return std::abs(radius) * std::max(std::abs(scale.x), std::abs(scale.y));
}

bool CircleCollider2D::Raycast(Vec2 origin, Vec2 direction, float& distance) const {
    if (OverlapsCircle(origin, 0)) {
        distance = 0;
        return true;
    }
    const Vec2 toCenter = ToWorld({}) - origin;
    // The distance of the center from the ray's line, with a sign that the squaring below removes.
    const float miss = Cross2D(direction, toCenter);
    const float worldRadius = WorldRadius();
    const float halfChordSquared = worldRadius * worldRadius - miss * miss;
    if (halfChordSquared < 0) {
        return false;
    }
    // With the center 5 along and 3 across and a radius of 5, half the chord is 4 and the ray
    // enters at 1.
    distance = Dot(toCenter, direction) - std::sqrt(halfChordSquared);
    // Starts inside were handled above, so a negative distance means that the circle lies behind
    // the origin.
    return distance >= 0;
}

bool CircleCollider2D::OverlapsCircle(Vec2 point, float otherRadius) const {
    // Touching counts as overlapping. A radius of 0 tests a single point, as `Raycast` does.
    return Length(ToWorld({}) - point) <= WorldRadius() + otherRadius;
}

void CircleCollider2D::Describe(TypeInfo<CircleCollider2D>& type) {
    type.Name("NativeEngine.CircleCollider2D").Base<Collider2D>().Field("radius", &CircleCollider2D::radius);
}

// PolygonCollider2D ---------------------------------------------------------------------------------------------

bool PolygonCollider2D::Raycast(Vec2 origin, Vec2 direction, float& distance) const {
    // The points are read and transformed during the query, so changes to them count from the next
    // one. Without points there is no hit.
    const auto corner = [this](std::size_t index) { return ToWorld(points[index]); };
    return RaycastOutline(points.size(), corner, origin, direction, distance);
}

bool PolygonCollider2D::OverlapsCircle(Vec2 point, float radius) const {
    const auto corner = [this](std::size_t index) { return ToWorld(points[index]); };
    return OutlineOverlapsCircle(points.size(), corner, point, radius);
}

void PolygonCollider2D::Describe(TypeInfo<PolygonCollider2D>& type) {
    type.Name("NativeEngine.PolygonCollider2D").Base<Collider2D>().Field("points", &PolygonCollider2D::points);
}

void Rigidbody2D::Describe(TypeInfo<Rigidbody2D>& type) {
    type.Name("NativeEngine.Rigidbody2D").Base<Component>();
}

}  // namespace runtime
