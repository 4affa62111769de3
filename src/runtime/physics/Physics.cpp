#include "runtime/physics/Physics.h"

#include "runtime/scene/Node.h"

namespace runtime {
namespace {

bool IsOnLayers(const Component& collider, int32_t layerMask) {
    return (static_cast<uint32_t>(layerMask) >> collider.GetNode().Layer() & 1) != 0;
}

/// Fills `hit` when the ray, whose direction has unit length or is zero, reaches the collider.
bool Raycast2D(Collider2D& collider, Vec2 origin, Vec2 direction, RaycastHit2D& hit) {
    float distance = 0;
    if (!IsOnLayers(collider, kDefaultQueryLayers) || !collider.Raycast(origin, direction, distance)) {
        return false;
    }
    hit = {&collider, distance, origin + direction * distance};
    return true;
}

}  // namespace

int32_t Physics::Raycast(const Ray& ray, std::span<RaycastHit> hits, float maxDistance, int32_t layerMask) {
    const Ray unit{ray.origin, Normalize(ray.direction)};
    int32_t count = 0;
    for (Collider* collider : Collider::AllActive()) {
        if (count == std::ssize(hits)) {
            break;
        }
        float distance = 0;
        if (IsOnLayers(*collider, layerMask) && collider->Raycast(unit, distance) && distance <= maxDistance) {
            hits[count++] = {collider, distance, unit.At(distance)};
        }
    }
    return count;
}

std::vector<RaycastHit> Physics::RaycastAll(const Ray& ray, float maxDistance, int32_t layerMask) {
    std::vector<RaycastHit> hits(Collider::AllActive().size());
    hits.resize(Raycast(ray, hits, maxDistance, layerMask));
    return hits;
}

RaycastHit2D Physics2D::Raycast(Vec2 origin, Vec2 direction) {
    const Vec2 unit = Normalize(direction);
    RaycastHit2D nearest;
    for (Collider2D* collider : Collider2D::AllActive()) {
        RaycastHit2D hit;
        if (Raycast2D(*collider, origin, unit, hit) && (!nearest.collider || hit.distance < nearest.distance)) {
            nearest = hit;
        }
    }
    return nearest;
}

int32_t Physics2D::Raycast(Vec2 origin, Vec2 direction, std::span<RaycastHit2D> hits) {
    const Vec2 unit = Normalize(direction);
    int32_t count = 0;
    for (Collider2D* collider : Collider2D::AllActive()) {
        if (count == std::ssize(hits)) {
            break;
        }
        if (Raycast2D(*collider, origin, unit, hits[count])) {
            ++count;
        }
    }
    return count;
}

std::vector<Collider2D*> Physics2D::OverlapCircleAll(Vec2 point, float radius) {
    std::vector<Collider2D*> found;
    for (Collider2D* collider : Collider2D::AllActive()) {
        if (IsOnLayers(*collider, kDefaultQueryLayers) && collider->OverlapsCircle(point, radius)) {
            found.push_back(collider);
        }
    }
    return found;
}

}  // namespace runtime
