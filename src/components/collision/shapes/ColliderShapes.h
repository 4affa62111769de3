#pragma once

#include "components/collision/shapes/ColliderShapeBase.h"
#include "runtime/math/Rotation.h"

namespace LightQz {

/// A circle. It implements the tests against all shapes, and the others pass their tests on to it. Touching counts as
/// overlapping.
class ColliderShapeCircle final : public ColliderShapeBase {
public:
    ColliderShapeCircle(runtime::Vec2 center, float radius)
        : ColliderShapeBase(eColliderShapeType::CST_Circle), m_Center(center), m_Radius(radius) {}

    runtime::Vec2 Center() const { return m_Center; }
    void SetCenter(runtime::Vec2 value) { m_Center = value; }
    float Radius() const { return m_Radius; }
    void SetRadius(float value) { m_Radius = value; }

    /// The radius grows with the largest axis of the node's scale.
    void UpdateParmeters(const ColliderShapeParamsBase* params, const runtime::Transform& node) override;
    bool OverlapOnCircle(const ColliderShapeCircle& circle) const override;
    bool OverlapOnQuad(const ColliderShapeQuad& quad) const override;
    bool OverlapOnLine(const ColliderShapeLine& line) const override;
    bool OverlapOnSector(const ColliderShapeSector& sector) const override;
    bool OverlapOnTriangle(const ColliderShapeTriangle& triangle) const override;
    /// Appends the points at which the segment enters and leaves the circle, and returns whether `result` holds any
    /// point, including earlier ones.
    bool HitByLine(const ColliderShapeLine& line, HitResult& result) const override;
    /// Whether either circle lies inside the other.
    bool CoverOnCircle(const ColliderShapeCircle& circle) const override;
    bool InnerQuad(const ColliderShapeQuad& quad) const override;

private:
    runtime::Vec2 m_Center;
    float m_Radius;
};

/// A rotated rectangle, given by its centre and its full size.
class ColliderShapeQuad final : public ColliderShapeBase {
public:
    ColliderShapeQuad(runtime::Vec2 position, runtime::Vec2 size, runtime::Quat rotation)
        : ColliderShapeBase(eColliderShapeType::CST_Quad), m_Position(position), m_Size(size), m_Rotation(rotation) {}

    runtime::Vec2 Position() const { return m_Position; }
    void SetPosition(runtime::Vec2 value) { m_Position = value; }
    runtime::Vec2 Size() const { return m_Size; }
    void SetSize(runtime::Vec2 value) { m_Size = value; }
    runtime::Quat Rotation() const { return m_Rotation; }
    void SetRotation(runtime::Quat value) { m_Rotation = value; }

    void UpdateParmeters(const ColliderShapeParamsBase* params, const runtime::Transform& node) override;
    bool OverlapOnCircle(const ColliderShapeCircle& circle) const override { return circle.OverlapOnQuad(*this); }
    bool CoverOnCircle(const ColliderShapeCircle& circle) const override { return circle.InnerQuad(*this); }

private:
    runtime::Vec2 m_Position, m_Size;
    runtime::Quat m_Rotation;
};

/// A triangle of either winding.
class ColliderShapeTriangle final : public ColliderShapeBase {
public:
    ColliderShapeTriangle(runtime::Vec2 point0, runtime::Vec2 point1, runtime::Vec2 point2)
        : ColliderShapeBase(eColliderShapeType::CST_Triangle), m_Point0(point0), m_Point1(point1), m_Point2(point2) {}

    runtime::Vec2 Point0() const { return m_Point0; }
    void SetPoint0(runtime::Vec2 value) { m_Point0 = value; }
    runtime::Vec2 Point1() const { return m_Point1; }
    void SetPoint1(runtime::Vec2 value) { m_Point1 = value; }
    runtime::Vec2 Point2() const { return m_Point2; }
    void SetPoint2(runtime::Vec2 value) { m_Point2 = value; }

    void UpdateParmeters(const ColliderShapeParamsBase* params, const runtime::Transform& node) override;
    bool OverlapOnCircle(const ColliderShapeCircle& circle) const override { return circle.OverlapOnTriangle(*this); }
    /// The circle may touch the edges. A triangle without area covers nothing.
    bool CoverOnCircle(const ColliderShapeCircle& circle) const override;
    /// The border counts as inside, and so does the whole line through the first two corners.
    bool ContainPoint(runtime::Vec2 point) const;

private:
    runtime::Vec2 m_Point0, m_Point1, m_Point2;
};

/// A sector of a circle that opens around its local +y axis. The angle is the full opening, in radians.
class ColliderShapeSector final : public ColliderShapeBase {
public:
    ColliderShapeSector(runtime::Vec2 position, float radius, float angle, runtime::Quat rotation)
        : ColliderShapeBase(eColliderShapeType::CST_Sector),
          m_Position(position),
          m_Radius(radius),
          m_Angle(angle),
          m_Rotation(rotation) {}

    /// The apex.
    runtime::Vec2 Position() const { return m_Position; }
    void SetPosition(runtime::Vec2 value) { m_Position = value; }
    float Radius() const { return m_Radius; }
    void SetRadius(float value) { m_Radius = value; }
    float Angle() const { return m_Angle; }
    void SetAngle(float value) { m_Angle = value; }
    runtime::Quat Rotation() const { return m_Rotation; }
    void SetRotation(runtime::Quat value) { m_Rotation = value; }

    bool OverlapOnCircle(const ColliderShapeCircle& circle) const override { return circle.OverlapOnSector(*this); }

private:
    runtime::Vec2 m_Position;
    float m_Radius, m_Angle;
    runtime::Quat m_Rotation;
};

/// A line segment.
class ColliderShapeLine final : public ColliderShapeBase {
public:
    ColliderShapeLine(runtime::Vec2 point0, runtime::Vec2 point1)
        : ColliderShapeBase(eColliderShapeType::CST_Line), m_Point0(point0), m_Point1(point1) {}

    runtime::Vec2 Point0() const { return m_Point0; }
    void SetPoint0(runtime::Vec2 value) { m_Point0 = value; }
    runtime::Vec2 Point1() const { return m_Point1; }
    void SetPoint1(runtime::Vec2 value) { m_Point1 = value; }

    bool OverlapOnCircle(const ColliderShapeCircle& circle) const override { return circle.OverlapOnLine(*this); }
    bool HitByCircle(const ColliderShapeCircle& circle, HitResult& result) const override {
        return circle.HitByLine(*this, result);
    }

private:
    runtime::Vec2 m_Point0, m_Point1;
};

}  // namespace LightQz
