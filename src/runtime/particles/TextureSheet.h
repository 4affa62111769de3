#pragma once

#include "runtime/math/Shapes.h"
#include "runtime/particles/ParticleModules.h"

namespace runtime::particles {

/// The columns and rows of the sheet, each at least 1. A disabled sheet has one tile.
Vec2 TileCounts(const TextureSheetModule& sheet);

/// The area of the texture that a particle shows at this fraction of its life. Mirroring gives a negative size.
Rect TileOf(const TextureSheetModule& sheet, float life, uint32_t seed);

}  // namespace runtime::particles
