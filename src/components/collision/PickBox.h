#pragma once

#include <array>
#include <optional>

#include "runtime/math/Rotation.h"

namespace LightQz {

/// An oriented box in world space, with the ray test that the pick volumes, the box colliders and the bounds share.
/// With its initial zero axes it is never hit.
struct PickBox {
    runtime::Vec3 center;
    runtime::Vec3 extents;
    std::array<runtime::Vec3, 3> axes{};

    static constexpr PickBox AxisAligned(runtime::Vec3 center, runtime::Vec3 extents) {
        return {center, extents, {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}};
    }

    void SetRotation(runtime::Quat rotation);
    runtime::Vec3 Rotate(runtime::Vec3 offset) const;
    /// The distance at which the ray enters the box, in multiples of the direction's length. Only the faces that look
    /// towards the ray are tried, so a ray that starts inside misses. Edges count as hits.
    std::optional<float> EntryDistance(runtime::Vec3 origin, runtime::Vec3 direction) const;
    bool IsRayCast(runtime::Vec3 origin, runtime::Vec3 direction) const {
        return EntryDistance(origin, direction).has_value();
    }
};

}  // namespace LightQz
