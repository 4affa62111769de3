#pragma once

#include "components/collision/colliders/Collider2DEx.h"

namespace LightQz {

/// The circle collider of the `Physics2DEx` interface. It stores a radius and is never hit.
class CircleCollider2DEx : public Collider2DEx {
public:
    void CloneTo(RuvoBehaviour* other) const override;

    float radius() const { return m_Radius; }
    void Setradius(float value) { m_Radius = value; }

    static void Describe(runtime::TypeInfo<CircleCollider2DEx>& type);

private:
    float m_Radius = 0;
};

/// The composite collider of the `Physics2DEx` interface. It has no geometry and is never hit.
class CompositeCollider2DEx : public Collider2DEx {
public:
    float vertexDistance() const { return 0; }
    void SetvertexDistance(float) {}
    float edgeRadius() const { return 0; }
    void SetedgeRadius(float) {}
    int32_t pathCount() const { return 0; }
    int32_t pointCount() const { return 0; }
    void GenerateGeometry() {}
    int32_t GetPath(int32_t /*index*/, std::span<runtime::Vec2> /*points*/) const { return 0; }
    int32_t GetPathPointCount(int32_t /*index*/) const { return 0; }

    static void Describe(runtime::TypeInfo<CompositeCollider2DEx>& type);
};

}  // namespace LightQz
