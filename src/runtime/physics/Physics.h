#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "runtime/physics/Collider.h"
#include "runtime/physics/Collider2D.h"

namespace runtime {

constexpr float kAnyDistance = std::numeric_limits<float>::infinity();
/// Bit n of a layer mask stands for layer n. The default leaves out layer 2, which is for nodes that rays ignore.
constexpr int32_t kDefaultQueryLayers = ~(1 << 2);

struct RaycastHit {
    Ref<Collider> collider;
    float distance = 0;
    Vec3 point;
};

struct RaycastHit2D {
    Ref<Collider2D> collider;  // null when nothing was hit
    float distance = 0;
    Vec2 point;
};

/// Ray queries over the active 3D colliders, triggers included, for picking. Hits come in no particular order, and
/// distances are in world units whatever the length of the ray's direction.
class Physics {
public:
    /// Writes hits until the buffer is full and returns their number. It allocates nothing.
    static int32_t Raycast(const Ray& ray, std::span<RaycastHit> hits, float maxDistance = kAnyDistance,
                           int32_t layerMask = kDefaultQueryLayers);
    static std::vector<RaycastHit> RaycastAll(const Ray& ray, float maxDistance = kAnyDistance,
                                              int32_t layerMask = kDefaultQueryLayers);
};

/// Queries over the active 2D colliders on the default layers, triggers included.
class Physics2D {
public:
    /// The nearest hit.
    static RaycastHit2D Raycast(Vec2 origin, Vec2 direction);
    /// Writes hits in no particular order until the buffer is full and returns their number. It allocates nothing.
    static int32_t Raycast(Vec2 origin, Vec2 direction, std::span<RaycastHit2D> hits);
    static std::vector<Collider2D*> OverlapCircleAll(Vec2 point, float radius);

    /// Stored for its users; nothing falls.
    static inline Vec2 gravity{0, -9.81f};
};

}  // namespace runtime
