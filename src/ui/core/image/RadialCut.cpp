#include "ui/core/image/RadialCut.h"

#include <cmath>

#include "kernel/math/MathEx.h"

namespace LightQz {
namespace {

/// Moves corners onto the line that leaves `corner` in the direction (cos, sin), measured in fractions of the quad.
void RadialCutCosSin(std::array<runtime::Vec2, 4>& points, float cos, float sin, bool invert, int corner) {
    const runtime::Vec2 origin = points[corner];
    runtime::Vec2& opposite = points[(corner + 2) % 4];
    // One neighbour of the origin lies above or below it, and the other one beside it.
    const bool odd = corner % 2 != 0;
    runtime::Vec2& vertical = points[(corner + (odd ? 3 : 1)) % 4];
    runtime::Vec2& horizontal = points[(corner + (odd ? 1 : 3)) % 4];

    // This is where the line leaves the quad.
    const runtime::Vec2 exit{MathEx::LerpNumber(origin.x, opposite.x, sin > cos ? cos / sin : 1),
                             MathEx::LerpNumber(origin.y, opposite.y, cos > sin ? sin / cos : 1)};
    if (invert) {
        horizontal = exit;
        if (sin > cos) {
            opposite.x = exit.x;
        }
    } else {
        vertical = exit;
        if (cos > sin) {
            opposite.y = exit.y;
        }
    }
}

}  // namespace

bool RadialCut(QuadCorners& quad, float fill, bool invert, int corner) {
    if (fill < 0.001f) {
        return false;
    }
    if (corner % 2 != 0) {
        invert = !invert;
    }
    if (!invert && fill > 0.999f) {
        return true;
    }
    fill = MathEx::Clamp01(fill);
    const float angle = (invert ? 1 - fill : fill) * 1.5707964f;
    const float cos = std::cos(angle), sin = std::sin(angle);
    RadialCutCosSin(quad.xy, cos, sin, invert, corner);
    RadialCutCosSin(quad.uvs, cos, sin, invert, corner);
    return true;
}

}  // namespace LightQz
