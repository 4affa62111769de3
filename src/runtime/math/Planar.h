#pragma once

#include "runtime/math/Vectors.h"

namespace runtime {

/// Projects onto the XY plane.
constexpr Vec2 XY(Vec3 v) {
    return {v.x, v.y};
}
/// The signed area of the parallelogram that the vectors span. It is positive if `b` points to the left of `a`.
constexpr float Cross2D(Vec2 a, Vec2 b) {
    return a.x * b.y - a.y * b.x;
}

}  // namespace runtime
