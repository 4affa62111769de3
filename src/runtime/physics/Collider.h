#pragma once

#include <vector>

#include "runtime/math/Shapes.h"
#include "runtime/scene/Component.h"

namespace runtime {

/// A 3D shape that follows its node and that `Physics` finds while it is active and enabled. Nothing is simulated.
class Collider : public Switchable {
public:
    /// Stored for its users; queries find triggers like any other collider.
    bool isTrigger = false;

    virtual Bounds WorldBounds() const = 0;
    /// The distance at which the ray enters the shape. A ray that starts inside misses it.
    virtual bool Raycast(const Ray& ray, float& distance) const = 0;

    static void Describe(TypeInfo<Collider>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Physics;
    static std::vector<Collider*>& AllActive();

    std::size_t index_ = 0;  // in `AllActive`
};

/// A box in the space of its node. A side may be 0, as it is for widgets.
class BoxCollider final : public Collider {
public:
    Vec3 center;
    Vec3 size{1, 1, 1};

    Bounds WorldBounds() const override;
    bool Raycast(const Ray& ray, float& distance) const override;

    static void Describe(TypeInfo<BoxCollider>& type);

private:
    Vec3 WorldExtents() const;
};

/// A sphere whose radius grows with the largest axis of the node's world scale.
class SphereCollider final : public Collider {
public:
    Vec3 center;
    float radius = 0.5f;

    Bounds WorldBounds() const override;
    bool Raycast(const Ray& ray, float& distance) const override;

    static void Describe(TypeInfo<SphereCollider>& type);

private:
    float WorldRadius() const;
};

extern template const Type& TypeOf<Collider>();
extern template const Type& TypeOf<BoxCollider>();
extern template const Type& TypeOf<SphereCollider>();

}  // namespace runtime
