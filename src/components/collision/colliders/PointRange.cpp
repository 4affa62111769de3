/*
 * Finds the range of points given as vectors or as packed floats. Both overloads wrap their data
 * in a lambda from index to point and share one loop.
 */
#include "components/collision/colliders/PointRange.h"

namespace LightQz {
namespace {

template <class PointAt>
std::optional<PointRange> RangeOfPoints(std::size_t count, const runtime::Mat4* matrix, PointAt pointAt) {
    // Without this exit, the result would be the inverted starting range, with min above max.
    if (count == 0) {
        return std::nullopt;
    }
    PointRange range;
    for (std::size_t i = 0; i < count; ++i) {
        range.Include(matrix != nullptr ? matrix->AffinePoint(pointAt(i)) : pointAt(i));
    }
    return range;
}

}  // namespace

std::optional<PointRange> PointRange::Of(std::span<const runtime::Vec3> points, const runtime::Mat4* matrix) {
    return RangeOfPoints(points.size(), matrix, [points](std::size_t i) { return points[i]; });
}

std::optional<PointRange> PointRange::Of(std::span<const float> triples, const runtime::Mat4* matrix) {
    // Integer division drops an incomplete triple, so 8 floats give 2 points.
    return RangeOfPoints(triples.size() / 3, matrix, [triples](std::size_t i) {
        return runtime::Vec3{triples[3 * i], triples[3 * i + 1], triples[3 * i + 2]};
    });
}

}  // namespace LightQz
