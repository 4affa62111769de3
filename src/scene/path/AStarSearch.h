#pragma once

#include "kernel/containers/BetterList.h"
#include "scene/path/GridSearch.h"

namespace LightQz {

class DynamicBlock;
class TerrainBlockData;

/// The grid path finder of the active 3D map. Positions are world x and z. Main thread only; the veto must not start a
/// search.
class AStarSearch {
public:
    /// With `logicCheck`, all cell tests ask the veto. Without it, only the searches do, and only on a map whose file
    /// has no dynamic blocks.
    static void Initialization(const TerrainBlockData& grid, const DynamicBlock& dynamicBlocks, bool logicCheck);
    /// Forgets the map and the veto, and frees the buffers.
    static void Reset();

    /// Stores the start, the corners and the end of the path, and returns their number, or 0 if there is no path.
    static int32_t FindPath(float x, float z, float destX, float destZ, int32_t stepLimit);
    /// The same between two cells, without a step limit. It stores every cell of the path.
    static int32_t FindPathByBlock(int32_t x, int32_t y, int32_t endX, int32_t endY);
    static std::span<const GridCell> Path();
    /// Appends the lower corners of the first `count` stored cells. Returns false for fewer than two.
    static bool GetAnswer(int32_t count, BetterList<runtime::Vec3>& points);

    static bool IsBlock(int32_t x, int32_t y);
    /// `blockType` is a mask of `GridSearch::s_bt_static` and `s_bt_dynamic`.
    static bool IsBlockWithType(int32_t x, int32_t y, uint8_t blockType);

    /// Blocks the cells of one more package. The map id only appears in the error for an unknown package.
    static void UseDynamicBlock(int32_t mapId, int32_t packageId);
    static void ClearDynamicBlock();

    /// The veto, or an empty delegate. The 3D map replaces it at every load.
    static inline LogicCheck s_logicCheck;

private:
    struct State;
    static State& Current();
};

}  // namespace LightQz
