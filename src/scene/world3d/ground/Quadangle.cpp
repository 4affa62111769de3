/*
 * Decides whether a ground position lies in a parallelogram, by comparing sums of triangle areas.
 * `Crashed` needs the corners and area from `LoadVertex` and the rectangle from `LoadCrashBuffer`,
 * or all of them from `Fields`.
 */
#include "scene/world3d/ground/Quadangle.h"

#include <cmath>

#include "kernel/math/MathConsts.h"

namespace LightQz {

using runtime::Vec2;

float Quadangle::CrossAreaDouble(Vec2 p1, Vec2 p2, Vec2 p3) {
    return std::abs(p1.x * p2.y - p1.y * p2.x + p2.x * p3.y - p2.y * p3.x + p1.y * p3.x - p1.x * p3.y);
}

void Quadangle::LoadVertex(Vec2 ul, Vec2 ur, Vec2 bl, Vec2 br) {
    upperLeft = ul;
    upperRight = ur;
    bottomLeft = bl;
    bottomRight = br;
    _area = CrossAreaDouble(ul, bl, br);
}

bool Quadangle::Crashed(runtime::Vec3 position) const {
    const Vec2 p{position.x, position.z};
    const auto inTriangleWith = [&](Vec2 corner) {
        // From inside, the parts add up to the triangle; from outside, they exceed it. With
        // corners (0, 0), (0, 2) and (2, 2), `_area` is 4: (0.5, 1) gives 1 + 1 + 2 = 4, but (1.5,
        // 1) gives 1 + 3 + 2 = 6.
        const float parts = CrossAreaDouble(p, upperLeft, bottomRight) + CrossAreaDouble(p, upperLeft, corner) +
                            CrossAreaDouble(p, corner, bottomRight);
        return MathConsts::NumberEqual(parts, _area);
    };
    return p.x >= _edges.x && p.x <= _edges.y && p.y >= _edges.z && p.y <= _edges.w &&
           (inTriangleWith(bottomLeft) || inTriangleWith(upperRight));
}

}  // namespace LightQz
