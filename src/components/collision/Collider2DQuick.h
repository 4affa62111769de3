#pragma once

#include "components/collision/RayCastInfo.h"
#include "kernel/core/RuvoBehaviour.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

/// Base of the colliders that make widgets and areas pickable through `UPhysics`. The tests work in the world's XY
/// plane with the node's current position and scale; its rotation is ignored. The base itself is never hit.
class Collider2DQuick : public RuvoBehaviour {
public:
    /// A click also reaches the hits below this one.
    bool isThrough = false;
    /// This collider wins over others of the same depth.
    bool isPriortyCollider = false;
    /// The result of the last circle test: the squared distance from the circle's centre to the shape, 0 inside the
    /// shape, and -1 for a miss.
    float colliderRadius = 0;

    /// The id of the node, under which `ColliderManager` stores the collider.
    int32_t InstanceID() const;

    virtual bool OverlapPoint(runtime::Vec2 /*point*/) { return false; }
    virtual bool OverlapCycleSqrDistance(runtime::Vec2 /*point*/, float /*radius*/) { return false; }
    /// Tests the point where the line of the ray crosses the node's z, even behind the origin. The distance is in
    /// multiples of the direction's length. A miss leaves `info` unchanged.
    virtual bool RayCastNonAlloc(const runtime::Ray& ray, RayCastInfo& info);
    /// The same, but after a miss `info` holds the node with distance 0.
    virtual bool RayCast(const runtime::Ray& ray, RayCastInfo& info);

    static void Describe(runtime::TypeInfo<Collider2DQuick>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

/// An axis-aligned rectangle, which the UI fits to its widgets. The edges belong to it.
class BoxCollider2DQuick : public Collider2DQuick {
public:
    // In the node's local units.
    runtime::Vec2 offset;
    runtime::Vec2 size{1, 1};

    bool OverlapPoint(runtime::Vec2 point) override;
    bool OverlapCycleSqrDistance(runtime::Vec2 point, float radius) override;

    static void Describe(runtime::TypeInfo<BoxCollider2DQuick>& type);

private:
    struct WorldBox {
        runtime::Vec2 center;
        runtime::Vec2 half;  // negative where the scale or the size is
    };
    WorldBox Placed() const;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::Collider2DQuick>();
extern template const runtime::Type& runtime::TypeOf<LightQz::BoxCollider2DQuick>();
