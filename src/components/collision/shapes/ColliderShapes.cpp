/*
 * Moves trigger shapes into world space and tests them against each other, with most of the
 * geometry written from the circle's side. `UpdateParmeters` starts from the record's local values
 * each time, so repeated updates do not add up. The tests use the stored positions as they are, so
 * both shapes have to be in the same space and updated after their nodes move. Distances are
 * mostly compared as squares, which avoids square roots.
 */
#include "components/collision/shapes/ColliderShapes.h"

#include <algorithm>

#include "kernel/math/Vector2DProxy.h"
#include "runtime/math/Planar.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

using runtime::Vec2;
using runtime::Vec3;

namespace {

float Squared(float value) {
    return value * value;
}

float SquaredLength(Vec2 v) {
    return Dot(v, v);
}

/// A vector that is too short to be normalised stays as it is.
Vec2 DirectionOf(Vec2 v) {
    Vector2DProxy::Normalize(v);
    return v;
}

/// Measures to the infinite line through `a` and `b`.
float SquaredDistanceToLine(Vec2 point, Vec2 a, Vec2 b) {
    // Pythagoras: the squared distance to `a` less the squared part along the line. For the point
    // (3, 2) and a line from (0, 0) to (4, 0) this is 13 - 9 = 4. If `a` equals `b`, the second
    // part is zero and the distance to `a` remains.
    return SquaredLength(point - a) - Squared(Dot(DirectionOf(b - a), point - a));
}

bool CircleTouchesSegment(Vec2 center, float radius, Vec2 a, Vec2 b) {
    const float pastA = Dot(b - a, center - a);
    const float pastB = Dot(b - a, center - b);
    // Only the signs of the two projections matter, so the segment needs no normalising. Both
    // positive means that the centre lies beyond `b`, which is then the nearest point. From (0, 0)
    // to (4, 0), the centre (6, 1) gives 24 and 8, so a radius of 2 misses: 4 < 5.
    if (pastA >= 0 && pastB >= 0) {
        return Squared(radius) >= SquaredLength(center - b);
    }
    if (pastA <= 0 && pastB <= 0) {
        return Squared(radius) >= SquaredLength(center - a);
    }
    // The centre projects between the ends, so the nearest point of the infinite line is also on
    // the segment.
    return Squared(radius) >= SquaredDistanceToLine(center, a, b);
}

/// The point in the space of a quad or a sector.
template <class Shape>
Vec2 InSpaceOf(const Shape& shape, Vec2 point) {
    // The position becomes the origin, which is the centre of a quad but the apex of a sector. The
    // offset is taken before the rotation is undone, because the shape turns around that point.
    const Vec2 offset = point - shape.Position();
    return XY(Inverse(shape.Rotation()) * Vec3{offset.x, offset.y, 0});
}

Vec2 InWorld(const runtime::Transform& node, Vec2 point) {
    return XY(node.ToWorld({point.x, point.y, 0}));
}

}  // namespace

// ColliderShapeCircle -------------------------------------------------------------------------------------------

void ColliderShapeCircle::UpdateParmeters(const ColliderShapeParamsBase* params, const runtime::Transform& node) {
    if (const auto* circle = dynamic_cast<const ColliderShapeCircleParams*>(params)) {
        const Vec3 scale = node.Scale();
        // The z axis counts as well. A radius of 2 under the scale (1, 1.5, 1) becomes 3.
        m_Radius = circle->Radius() * std::max({scale.x, scale.y, scale.z});
        m_Center = InWorld(node, circle->Position());
    }
}

bool ColliderShapeCircle::OverlapOnCircle(const ColliderShapeCircle& circle) const {
    return SquaredLength(m_Center - circle.m_Center) <= Squared(m_Radius + circle.m_Radius);
}

bool ColliderShapeCircle::OverlapOnQuad(const ColliderShapeQuad& quad) const {
    const Vec2 center = InSpaceOf(quad, m_Center);
    const Vec2 half = quad.Size() * 0.5f;
    // A mirrored node makes the size negative, which does not change the rectangle.
    const auto beyond = [](float value, float extent) { return std::max(std::abs(value) - std::abs(extent), 0.0f); };
    // An axis on which the centre lies within the rectangle adds nothing, so a centre inside gives
    // distance 0. With half sizes (2, 1), the centre (5, 5) is 3 and 4 beyond, and a radius of 5
    // just touches.
    return SquaredLength({beyond(center.x, half.x), beyond(center.y, half.y)}) <= Squared(m_Radius);
}

bool ColliderShapeCircle::InnerQuad(const ColliderShapeQuad& quad) const {
    const Vec2 center = InSpaceOf(quad, m_Center);
    const Vec2 half = quad.Size() * 0.5f;  // negative if the node is mirrored
    // The centre must keep one radius away from each side. If the radius exceeds a half size, the
    // right side is negative and the test fails.
    return std::abs(center.x) <= std::abs(half.x) - m_Radius && std::abs(center.y) <= std::abs(half.y) - m_Radius;
}

bool ColliderShapeCircle::OverlapOnLine(const ColliderShapeLine& line) const {
    return CircleTouchesSegment(m_Center, m_Radius, line.Point0(), line.Point1());
}

bool ColliderShapeCircle::OverlapOnSector(const ColliderShapeSector& sector) const {
    const float squaredDistance = SquaredLength(m_Center - sector.Position());
    if (squaredDistance > Squared(m_Radius + sector.Radius())) {
        return false;
    }
    const Vec2 center = InSpaceOf(sector, m_Center);
    const float halfAngle = sector.Angle() * 0.5f;
    // In the sector's space, y of the unit direction is the cosine of the angle to the axis.
    // Inside the opening, the range check above has already settled the answer. A centre within
    // 0.01 of the apex has no reliable direction and counts as a hit.
    if (squaredDistance < 1e-4f || DirectionOf(center).y >= std::cos(halfAngle)) {
        return true;
    }
    // Outside the opening, the nearest part is the straight edge on the centre's side. For a
    // right-angled sector of radius 10, the right edge runs from the apex to about (7.07, 7.07).
    const float side = center.x > 0 ? 1 : -1;
    const Vec2 edge = Vec2{side * std::sin(halfAngle), std::cos(halfAngle)} * sector.Radius();
    return CircleTouchesSegment(center, m_Radius, {}, edge);
}

bool ColliderShapeCircle::OverlapOnTriangle(const ColliderShapeTriangle& triangle) const {
    const Vec2 a = triangle.Point0(), b = triangle.Point1(), c = triangle.Point2();
    const float winding = Cross2D(b - a, c - a);
    // Multiplying by the winding gives the same sign for both corner orders. Without area the
    // product is zero, so only the edge tests decide.
    const auto inside = [&](Vec2 from, Vec2 to) { return Cross2D(to - from, m_Center - from) * winding > 0; };
    const auto touches = [&](Vec2 from, Vec2 to) { return CircleTouchesSegment(m_Center, m_Radius, from, to); };
    // The inside test is needed for a small circle that lies within the triangle and reaches no
    // edge.
    return (inside(a, b) && inside(b, c) && inside(c, a)) || touches(a, b) || touches(b, c) || touches(c, a);
}

bool ColliderShapeCircle::HitByLine(const ColliderShapeLine& line, HitResult& result) const {
    const Vec2 segment = line.Point1() - line.Point0();
    const Vec2 direction = DirectionOf(segment);
    // A negative value means that even the infinite line misses the circle. For the segment (0, 0)
    // to (10, 0), the centre (4, 3) and radius 5, it is 25 - 9 = 16, so the crossings lie at 4 - 4
    // = 0 and 4 + 4 = 8.
    const float halfChordSquared = Squared(m_Radius) - SquaredDistanceToLine(m_Center, line.Point0(), line.Point1());
    if (halfChordSquared >= 0) {
        const float middle = Dot(direction, m_Center - line.Point0());
        const float halfChord = std::sqrt(halfChordSquared);
        for (const float distance : {middle - halfChord, middle + halfChord}) {
            // Crossings beyond the ends are dropped, so a segment wholly inside the circle adds no
            // point. A tangent adds its one point twice.
            if (distance >= 0 && distance <= Length(segment)) {
                result.Add(line.Point0() + direction * distance);
            }
        }
    }
    return result.Num() > 0;
}

bool ColliderShapeCircle::CoverOnCircle(const ColliderShapeCircle& circle) const {
    // Squaring drops the sign of the difference, so it does not matter which circle is larger.
    // Radii 5 and 2 allow centres up to 3 apart.
    return SquaredLength(circle.m_Center - m_Center) <= Squared(circle.m_Radius - m_Radius);
}

// ColliderShapeQuad ---------------------------------------------------------------------------------------------

void ColliderShapeQuad::UpdateParmeters(const ColliderShapeParamsBase* params, const runtime::Transform& node) {
    if (const auto* quad = dynamic_cast<const ColliderShapeQuadParams*>(params)) {
        // The size stays in the quad's own axes, as the rotation is stored separately. A negative
        // scale is kept, and the circle tests take absolute values.
        m_Size = Scale(XY(node.Scale()), quad->size());
        m_Position = InWorld(node, quad->offset());
        m_Rotation = node.Rotation();
    }
}

// ColliderShapeTriangle -----------------------------------------------------------------------------------------

void ColliderShapeTriangle::UpdateParmeters(const ColliderShapeParamsBase* params, const runtime::Transform& node) {
    if (const auto* triangle = dynamic_cast<const ColliderShapeTriangleParams*>(params)) {
        m_Point0 = InWorld(node, triangle->Point0());
        m_Point1 = InWorld(node, triangle->Point1());
        m_Point2 = InWorld(node, triangle->Point2());
    }
}

bool ColliderShapeTriangle::ContainPoint(Vec2 point) const {
    const auto side = [point](Vec2 from, Vec2 to) { return Cross2D(to - from, point - from); };
    const float first = side(m_Point0, m_Point1);
    // The point is inside if it is on the same side of all three edges, whichever way the corners
    // wind.
    return first * side(m_Point1, m_Point2) >= 0 && first * side(m_Point2, m_Point0) >= 0;
}

bool ColliderShapeTriangle::CoverOnCircle(const ColliderShapeCircle& circle) const {
    const auto crosses = [&circle](Vec2 from, Vec2 to) {
        return SquaredDistanceToLine(circle.Center(), from, to) < Squared(circle.Radius());
    };
    // Three equal corners would otherwise pass `ContainPoint` for any centre and seem to cover
    // every circle that does not reach them.
    const bool hasArea = Cross2D(m_Point1 - m_Point0, m_Point2 - m_Point0) != 0;
    // Distances to the infinite lines suffice once the centre is inside. They also reject a circle
    // of positive radius whose centre is outside but on the line through the first two corners,
    // which `ContainPoint` accepts.
    return hasArea && ContainPoint(circle.Center()) && !crosses(m_Point0, m_Point1) && !crosses(m_Point1, m_Point2) &&
           !crosses(m_Point2, m_Point0);
}

}  // namespace LightQz
