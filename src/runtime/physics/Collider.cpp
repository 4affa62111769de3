/*
 * Keeps a global list of the enabled 3D colliders and computes world bounds and ray hits for boxes
 * and spheres. Enabling adds a collider to the list and disabling takes it out, with its stored
 * index leading straight to its entry. The shapes store local values and read the transform in
 * each query, so there is no cached geometry to update when a node moves.
 */
#include "runtime/physics/Collider.h"

#include <algorithm>

#include "runtime/scene/Transform.h"

namespace runtime {

template const Type& TypeOf<Collider>();
template const Type& TypeOf<BoxCollider>();
template const Type& TypeOf<SphereCollider>();
static const Described<Collider> describedCollider;
static const Described<BoxCollider> describedBoxCollider;
static const Described<SphereCollider> describedSphereCollider;

std::vector<Collider*>& Collider::AllActive() {
    // Never destroyed, so the list can still be used while static objects are torn down at exit.
    static auto& colliders = *new std::vector<Collider*>;
    return colliders;
}

void Collider::OnEnable() {
    index_ = AllActive().size();
    AllActive().push_back(this);
}

void Collider::OnDisable() {
    std::vector<Collider*>& all = AllActive();
    // The last entry fills the gap, so removal takes constant time but changes the order. Of 5
    // colliders, removing index 1 moves the one at 4 there, and its index must follow. This also
    // works if the collider is itself the last.
    all[index_] = all.back();
    all[index_]->index_ = index_;
    all.pop_back();
}

void Collider::Describe(TypeInfo<Collider>& type) {
    type.Name("NativeEngine.Collider").Base<Switchable>().Field("isTrigger", &Collider::isTrigger);
}

// BoxCollider ---------------------------------------------------------------------------------------------------

Vec3 BoxCollider::WorldExtents() const {
    const Vec3 half = Scale(size, Transform().Scale()) * 0.5f;
    // A negative scale or size would give negative extents, so this takes the absolute values.
    return Max(half, -half);
}

Bounds BoxCollider::WorldBounds() const {
    // The scale is 1 here because the extents already contain it.
    return Transformed(Trs(Transform().ToWorld(center), Transform().Rotation(), {1, 1, 1}), {{}, WorldExtents()});
}

bool BoxCollider::Raycast(const Ray& ray, float& distance) const {
    // The ray is only rotated into the box, so that distances stay the same and a scale of 0 needs no inverse.
    const Quat toBox = Inverse(Transform().Rotation());
    const Ray local{toBox * (ray.origin - Transform().ToWorld(center)), toBox * ray.direction};
    return Hit(local, Bounds{{}, WorldExtents()}, distance) && distance > 0;
}

void BoxCollider::Describe(TypeInfo<BoxCollider>& type) {
    type.Name("NativeEngine.BoxCollider")
        .Base<Collider>()
        .Field("center", &BoxCollider::center)
        .Field("size", &BoxCollider::size);
}

// SphereCollider ------------------------------------------------------------------------------------------------

float SphereCollider::WorldRadius() const {
    const Vec3 scale = Transform().Scale();
    // A scale of (1, -3, 2) turns a radius of 0.5 into 1.5.
    return std::abs(radius) * std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
}

Bounds SphereCollider::WorldBounds() const {
    return {Transform().ToWorld(center), Vec3{1, 1, 1} * WorldRadius()};
}

bool SphereCollider::Raycast(const Ray& ray, float& distance) const {
    const Vec3 toCenter = Transform().ToWorld(center) - ray.origin;
    // The distance along the ray to the point nearest the center, which requires a direction of
    // length 1.
    const float closest = Dot(toCenter, ray.direction);
    const Vec3 miss = toCenter - ray.direction * closest;
    const float worldRadius = WorldRadius();
    const float halfChordSquared = worldRadius * worldRadius - Dot(miss, miss);
    if (halfChordSquared < 0) {
        return false;
    }
    // The nearer of the two crossings. With the center 5 ahead on the ray and a radius of 1 it is
    // 4; from inside the sphere it is negative, which counts as a miss.
    distance = closest - std::sqrt(halfChordSquared);
    return distance > 0;
}

void SphereCollider::Describe(TypeInfo<SphereCollider>& type) {
    type.Name("NativeEngine.SphereCollider")
        .Base<Collider>()
        .Field("center", &SphereCollider::center)
        .Field("radius", &SphereCollider::radius);
}

}  // namespace runtime
