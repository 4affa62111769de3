#pragma once

#include <array>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// The positions and texture coordinates of a quad's corners: bottom left, top left, top right and bottom right.
struct QuadCorners {
    /// Both arguments are left, bottom, right and top.
    QuadCorners(runtime::Vec4 rect, runtime::Vec4 uv) : xy(CornersOf(rect)), uvs(CornersOf(uv)) {}

    static std::array<runtime::Vec2, 4> CornersOf(runtime::Vec4 r) {
        return {{{r.x, r.y}, {r.x, r.w}, {r.z, r.w}, {r.z, r.y}}};
    }

    std::array<runtime::Vec2, 4> xy, uvs;
};

/// Cuts the quad to a wedge that starts at the corner with this index and covers `fill` times a right angle. `invert`
/// sweeps from the other side. Returns false if nothing is left. The radial fills of `UIBasicSprite` call it.
bool RadialCut(QuadCorners& quad, float fill, bool invert, int corner);

}  // namespace LightQz
