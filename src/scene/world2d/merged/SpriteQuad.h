#pragma once

#include <array>
#include <cstdint>

#include "kernel/config/RenderConfig.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

/// The four vertices that show a rectangle of a texture, centred on the origin. Merged and single sprites share it.
struct SpriteQuad {
    static constexpr uint32_t kVertices = 4;
    static constexpr std::array<runtime::Vec2, kVertices> kCorners{{{0, 0}, {1, 1}, {1, 0}, {0, 1}}};
    static constexpr std::array<uint32_t, 6> kTriangles{0, 1, 2, 1, 0, 3};
    static constexpr runtime::Vec3 kNormal{0, 0, -1};

    /// The size in world units.
    runtime::Vec2 Size() const {
        return {source.width / RenderConfig::WidthPixel, source.height / RenderConfig::HeightPixel};
    }
    runtime::Vec3 Position(uint32_t vertex) const {
        return {(kCorners[vertex].x - 0.5f) * Size().x, (kCorners[vertex].y - 0.5f) * Size().y, 0};
    }
    runtime::Vec4 Uv(uint32_t vertex, runtime::Vec2 textureSize) const {
        return {(source.x + kCorners[vertex].x * source.width) / textureSize.x,
                (source.y + kCorners[vertex].y * source.height) / textureSize.y, 0, 0};
    }

    runtime::Rect source;  // In pixels, from the lower left of the texture.
};

}  // namespace LightQz
