#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class TerrainGrid;
struct BlockPackage;

/// The walkability veto of the game logic. It receives a world position and returns false to block it.
using LogicCheck = runtime::Delegate<bool(float, float)>;

struct GridCell {
    int32_t x = 0, y = 0;
    bool operator==(const GridCell&) const = default;
};

/// The A* search in eight directions that `AStarSearch` and `AStar2D` share. It ends when it first reaches the end
/// cell, so the path need not be the shortest. A search allocates nothing, and its cost does not depend on the size of
/// the grid. It is not re-entrant.
class GridSearch {
public:
    // Why a cell is blocked, as bits. The grid has a border of one statically blocked cell.
    static constexpr uint8_t s_bt_none = 0, s_bt_static = 1, s_bt_dynamic = 2;

    /// What the 2D and the 3D search do differently.
    struct Rules {
        int32_t stepLimit = INT32_MAX;
        const LogicCheck* veto = nullptr;
        /// The cell's cost level enlarges the estimate of the remaining distance.
        bool useCostLevels = false;
    };

    /// Copies the blocked cells and drops all dynamic marks.
    void Initialization(const TerrainGrid& grid);
    /// Sets the extra cost of entering each cell, by cell index.
    void SetEntryCosts(std::span<const float> costs);

    /// Cells beyond the border read as statically blocked.
    uint8_t BlockAt(GridCell cell) const;
    void Mark(const BlockPackage& package);
    void Unmark(const BlockPackage& package);

    GridCell CellAt(float x, float y) const;
    /// The lower corner of the cell in world units.
    runtime::Vec2 Corner(GridCell cell) const;

    /// The start may be blocked; the end may not.
    bool Solve(GridCell start, GridCell end, const Rules& rules);
    // These read the path of the last successful `Solve`, start first. The result is valid until the next call.
    std::span<const GridCell> Corners();
    std::span<const GridCell> AllCells();
};

}  // namespace LightQz
