/*
 * Picks the tile of a texture sheet that a particle shows. The choice follows from the settings,
 * the life and the seed alone, so nothing has to be stored for each particle.
 */
#include "runtime/particles/TextureSheet.h"

#include <algorithm>

#include "runtime/particles/ParticleMath.h"

namespace runtime::particles {

Vec2 TileCounts(const TextureSheetModule& sheet) {
    static constexpr int32_t kMostTiles = 1024;
    const auto count = [](int32_t tiles) { return static_cast<float>(std::clamp(tiles, 1, kMostTiles)); };
    return sheet.enabled ? Vec2{count(sheet.tilesX), count(sheet.tilesY)} : Vec2{1, 1};
}

Rect TileOf(const TextureSheetModule& sheet, float life, uint32_t seed) {
    const Vec2 tiles = TileCounts(sheet);
    const auto columns = static_cast<int32_t>(tiles.x);
    const auto rows = static_cast<int32_t>(tiles.y);
    const int32_t frames = sheet.singleRow ? columns : columns * rows;
    // The curves are evaluated exactly, because a sampled step would show the frames in between. The small offset keeps
    // a fraction such as 5/12 from being rounded down to the previous frame.
    const auto frameAt = [&](const MinMaxCurve& curve, float time, Trait trait) {
        const float frame = curve.At(time, RandomOf(seed, trait)) * static_cast<float>(frames) + 0.0001f;
        // A curve value of 1 would give frame 12 of 12, so the result is limited to the last
        // frame, 11.
        return static_cast<int32_t>(Within(frame, 0, static_cast<float>(frames - 1)));
    };
    // With 3 cycles, a life of 0.4 gives 1.2, so the curve is read at 0.2.
    const float cycles = life * static_cast<float>(std::max(sheet.cycleCount, 1));
    const int32_t frame = (frameAt(sheet.startFrame, 0, Trait::StartFrame) +
                           frameAt(sheet.frameOverTime, cycles - std::floor(cycles), Trait::Frame)) %
                          frames;

    int32_t row = frame / columns;
    if (sheet.singleRow) {
        row = sheet.useRandomRow ? static_cast<int32_t>(RandomOf(seed, Trait::Row) * tiles.y) : sheet.rowIndex;
        // The row index comes from the settings and may lie outside the sheet.
        row = std::clamp(row, 0, rows - 1);
    }
    // Rows count from the top but y from the bottom: in a sheet of 4 by 2, frame 5 is in row 1 and
    // column 1, at x = 0.25 and y = 0.
    Rect tile{static_cast<float>(frame % columns) / tiles.x, static_cast<float>(rows - 1 - row) / tiles.y, 1 / tiles.x,
              1 / tiles.y};
    if (RandomOf(seed, Trait::FlipU) < sheet.flipU) {
        // Starting at the opposite edge with a negative width covers the same area in reverse.
        tile = {tile.Right(), tile.y, -tile.width, tile.height};
    }
    if (RandomOf(seed, Trait::FlipV) < sheet.flipV) {
        tile = {tile.x, tile.Top(), tile.width, -tile.height};
    }
    return tile;
}

}  // namespace runtime::particles
