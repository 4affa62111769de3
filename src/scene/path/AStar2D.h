#pragma once

#include "scene/path/GridSearch.h"

namespace LightQz {

class DynamicBlock2D;
class TerrainBlock2D;

/// The grid path finder of the active 2D map. It has no step limit, veto or cost levels. Main thread only.
class AStar2D {
public:
    static void Initialization(const TerrainBlock2D& grid, const DynamicBlock2D& dynamicBlocks);
    /// Forgets the map and frees the buffers.
    static void Reset();

    /// Stores the start, the corners and the end of the path, and returns their number, or 0 if there is no path.
    static int32_t FindPath(float x, float y, float destX, float destY);
    /// The same between two cells. It stores every cell of the path.
    static int32_t FindPathByBlock(int32_t x, int32_t y, int32_t endX, int32_t endY);
    static std::span<const GridCell> Path();
    /// The lower corner of a cell in world units.
    static runtime::Vec2 Offset(GridCell cell);

    /// Replaces the blocked package by the one at this index of the list. An invalid index leaves none.
    static void UseDynamicBlock(int32_t index);
    static void ClearDynamicBlock();
    /// Whether that package blocks the cell.
    static bool IsDynamicBlock(int32_t x, int32_t y);
    /// Sets the extra cost of entering each cell, by cell index, until the next `Initialization`.
    static void BuildBlockFactorTexture(std::span<const float> values);

private:
    struct State;
    static State& Current();
};

}  // namespace LightQz
