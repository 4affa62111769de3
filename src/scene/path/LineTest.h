#pragma once

#include "kernel/containers/BetterList.h"
#include "scene/path/GridSearch.h"

namespace LightQz {

class TerrainBlock2D;
class TerrainBlockData;

/// Returns whether a cell is walkable. The line tests keep the delegate until the next `Initialization` or `Reset`, so
/// it must not hold a plain pointer to a map that can be destroyed before then.
using CanArriveInt = runtime::Delegate<bool(int32_t, int32_t)>;

/// Tests whether a straight segment on the active 3D map crosses only walkable cells. Positions are world x and z.
/// A segment that goes more than 1024 cells away from the grid is never walkable.
class LineTestAlgorithm {
public:
    static void Initialization(CanArriveInt canPass, const TerrainBlockData& grid);
    static void Reset();

    static bool Connected(float x0, float z0, float x1, float z1);
    /// Tests the cells with `AStarSearch::IsBlockWithType` instead of the map's delegate.
    static bool ConnectedWithBlockLevel(float x0, float z0, float x1, float z1, uint8_t blockType);
    /// The last walkable cell that the latest test reached.
    static GridCell LastArrival();
    /// Removes every way point that a straight, walkable segment can skip.
    static void OptimizePath(BetterList<runtime::Vec3>& points);
};

/// The same for the active 2D map, whose positions are x and y. It shares the walk with `LineTestAlgorithm`.
class LineTest2D {
public:
    static void Initialization(CanArriveInt canPass, const TerrainBlock2D& grid);
    static void Reset();

    static bool Connected(float x0, float y0, float x1, float y1);
    /// Tests only for the package that `AStar2D` has blocked.
    static bool CrossesDynamicBlock(float x0, float y0, float x1, float y1);
    static GridCell LastArrival();
    static void OptimizePath(BetterList<runtime::Vec3>& points);
};

}  // namespace LightQz
