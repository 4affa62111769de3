#pragma once

#include <memory>
#include <vector>

#include "components/collision/shapes/ColliderShapeParams.h"

namespace runtime {
class Transform;
}

namespace LightQz {

class ColliderShapeCircle;
class ColliderShapeLine;
class ColliderShapeQuad;
class ColliderShapeSector;
class ColliderShapeTriangle;

/// The points that hit tests have found. A test appends to them.
class HitResult {
public:
    const std::vector<runtime::Vec2>& Points() const { return mHitBuffer; }
    int32_t Num() const { return static_cast<int32_t>(mHitBuffer.size()); }
    void Add(runtime::Vec2 point) { mHitBuffer.push_back(point); }

private:
    std::vector<runtime::Vec2> mHitBuffer;
};

/// Base of the 2D shapes of trigger areas. Almost every real test involves a circle; a pair of shapes for which no test
/// exists counts as touching.
class ColliderShapeBase {
public:
    virtual ~ColliderShapeBase() = default;
    /// Returns a shape in the node's space, or null unless the record is a circle, quad or triangle whose type matches
    /// its class.
    static std::unique_ptr<ColliderShapeBase> CreateColliderShape(const ColliderShapeParamsBase& params);

    eColliderShapeType Type() const { return m_Type; }
    /// Moves the shape into world space. A null record or one of another class changes nothing.
    virtual void UpdateParmeters(const ColliderShapeParamsBase* /*params*/, const runtime::Transform& /*node*/) {}

    virtual bool OverlapOnCircle(const ColliderShapeCircle&) const { return true; }
    virtual bool OverlapOnQuad(const ColliderShapeQuad&) const { return true; }
    virtual bool OverlapOnLine(const ColliderShapeLine&) const { return true; }
    virtual bool OverlapOnSector(const ColliderShapeSector&) const { return true; }
    virtual bool OverlapOnTriangle(const ColliderShapeTriangle&) const { return true; }
    virtual bool HitByLine(const ColliderShapeLine&, HitResult&) const { return true; }
    virtual bool HitByQuad(const ColliderShapeQuad&, HitResult&) const { return true; }
    virtual bool HitByCircle(const ColliderShapeCircle&, HitResult&) const { return true; }
    virtual bool CoverOnCircle(const ColliderShapeCircle&) const { return true; }
    /// Whether this shape lies inside the quad.
    virtual bool InnerQuad(const ColliderShapeQuad&) const { return true; }

protected:
    explicit ColliderShapeBase(eColliderShapeType type) : m_Type(type) {}

private:
    eColliderShapeType m_Type;
};

}  // namespace LightQz
