#pragma once

#include <vector>

#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace runtime {

/// A shape in the world's XY plane that follows its node and that `Physics2D` finds while it is active and enabled.
class Collider2D : public Switchable {
public:
    /// The centre of the shape in the space of the node.
    Vec2 offset;
    /// Stored for its users; queries find triggers like any other collider.
    bool isTrigger = false;

    /// The distance at which a ray with a unit direction reaches the shape; 0 when it starts inside.
    virtual bool Raycast(Vec2 origin, Vec2 direction, float& distance) const = 0;
    /// Touching counts as overlapping.
    virtual bool OverlapsCircle(Vec2 point, float radius) const = 0;

    static void Describe(TypeInfo<Collider2D>& type);

protected:
    /// The world position of a point that is given relative to `offset`.
    Vec2 ToWorld(Vec2 point) const;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Physics2D;
    static std::vector<Collider2D*>& AllActive();

    std::size_t index_ = 0;  // in `AllActive`
};

/// A rectangle that rotates and scales with its node.
class BoxCollider2D final : public Collider2D {
public:
    Vec2 size{1, 1};

    bool Raycast(Vec2 origin, Vec2 direction, float& distance) const override;
    bool OverlapsCircle(Vec2 point, float radius) const override;

    static void Describe(TypeInfo<BoxCollider2D>& type);

private:
    Vec2 WorldCorner(std::size_t index) const;
};

/// A circle whose radius grows with the larger of the node's world scales in x and y.
class CircleCollider2D final : public Collider2D {
public:
    float radius = 0.5f;

    bool Raycast(Vec2 origin, Vec2 direction, float& distance) const override;
    bool OverlapsCircle(Vec2 point, float otherRadius) const override;

    static void Describe(TypeInfo<CircleCollider2D>& type);

private:
    float WorldRadius() const;
};

/// A closed outline, convex or not, that rotates and scales with its node.
class PolygonCollider2D final : public Collider2D {
public:
    std::vector<Vec2> points;

    bool Raycast(Vec2 origin, Vec2 direction, float& distance) const override;
    bool OverlapsCircle(Vec2 point, float radius) const override;

    static void Describe(TypeInfo<PolygonCollider2D>& type);
};

/// Marks a node as a 2D body. Bodies are not simulated and raise no contacts.
class Rigidbody2D final : public Component {
public:
    static void Describe(TypeInfo<Rigidbody2D>& type);
};

extern template const Type& TypeOf<Collider2D>();
extern template const Type& TypeOf<BoxCollider2D>();
extern template const Type& TypeOf<CircleCollider2D>();
extern template const Type& TypeOf<PolygonCollider2D>();
extern template const Type& TypeOf<Rigidbody2D>();

}  // namespace runtime
