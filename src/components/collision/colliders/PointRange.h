#pragma once

#include <limits>
#include <optional>
#include <span>

#include "runtime/math/Matrix.h"

namespace LightQz {

/// The least and the greatest coordinates of a set of points, to which the bounds and the colliders fit themselves.
/// Coordinates that are NaN are ignored.
struct PointRange {
    static constexpr float kLargest = std::numeric_limits<float>::max();

    runtime::Vec3 min{kLargest, kLargest, kLargest};
    runtime::Vec3 max{-kLargest, -kLargest, -kLargest};

    // These return nothing if there is no point. A matrix, if given, transforms each point first.
    static std::optional<PointRange> Of(std::span<const runtime::Vec3> points, const runtime::Mat4* matrix = nullptr);
    /// Reads x, y, z triples and ignores an incomplete one at the end.
    static std::optional<PointRange> Of(std::span<const float> triples, const runtime::Mat4* matrix = nullptr);

    void Include(runtime::Vec3 point) {
        min = Min(point, min);
        max = Max(point, max);
    }
    runtime::Vec3 Center() const { return (min + max) * 0.5f; }
    runtime::Vec3 Size() const { return max - min; }
};

}  // namespace LightQz
