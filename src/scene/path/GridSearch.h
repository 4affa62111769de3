#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "runtime/math/Vectors.h"
#include "scene/core/LogicCheck.h"
#include "scene/path/ASHeap.h"

namespace LightQz {

class TerrainGrid;
struct BlockPackage;

/// The column and row of a cell in a walkability grid.
struct GridCell {
    int32_t x = 0, y = 0;
    bool operator==(const GridCell&) const = default;
};

/// The A* search in eight directions that `AStarSearch` and `AStar2D` share. It ends when it first reaches the end
/// cell, so the path need not be the shortest. A short search allocates nothing, and its cost does not depend on the
/// size of the grid. A long one first finds out whether the end can be reached at all. It is not re-entrant.
class GridSearch {
public:
    // Why a cell is blocked, as bits. The grid has a border of one statically blocked cell.
    static constexpr uint8_t s_bt_none = 0, s_bt_static = 1, s_bt_dynamic = 2;

    /// What the 2D and the 3D search do differently.
    struct Rules {
        /// How many nodes the search may expand.
        int32_t stepLimit = INT32_MAX;
        /// It is asked about every cell that the search tests, blocked ones too.
        LogicCheck veto = nullptr;
        /// The cell's cost level enlarges the estimate of the remaining distance.
        bool useCostLevels = false;
    };
    /// Which cells of a path are stored. The corners include the start and the end, even if they are the same cell.
    enum class Keep { Corners, AllCells };

    /// Copies the blocked cells and drops all dynamic marks and entry costs. Buffers are reused, unless they are far
    /// too large for this grid.
    void Initialization(const TerrainGrid& grid);
    /// Sets the extra cost of entering each cell, by cell index.
    void SetEntryCosts(std::span<const float> costs);

    /// Cells outside the grid read as statically blocked.
    uint8_t BlockAt(GridCell cell) const;
    /// Whether the veto is set and refuses the lower corner of the cell.
    bool IsVetoed(GridCell cell, const LogicCheck& veto) const;
    // These skip the cells of the package that lie outside the grid.
    void Mark(const BlockPackage& package) { SetDynamic(package, true); }
    void Unmark(const BlockPackage& package) { SetDynamic(package, false); }

    GridCell CellAt(float x, float y) const;
    /// The lower corner of the cell in world units.
    runtime::Vec2 Corner(GridCell cell) const;

    /// Stores the path and returns the number of stored cells, or 0 if there is no path. The start may be blocked or
    /// on the border; the end may not.
    int32_t FindPath(GridCell start, GridCell end, const Rules& rules, Keep keep);
    /// The cells that the last search stored, start first.
    std::span<const GridCell> Path() const { return m_path; }

private:
    /// The nodes surround the grid with the border and one more ring. That gives a start on the border all its
    /// neighbours, so the search needs no bounds tests.
    static constexpr int32_t kPadding = 2;

    struct Node {
        float g = 0;          // The cost from the start.
        uint16_t search = 0;  // The node is seen if this equals `m_search`.
        uint8_t dir = 0;      // The direction of the step from its parent.
        uint8_t block = s_bt_static;
    };

    int32_t Stride() const { return m_width + 2 * kPadding; }
    int32_t NodeIndex(GridCell cell) const { return cell.x + kPadding + (cell.y + kPadding) * Stride(); }
    GridCell CellOfIndex(int32_t cellIndex) const { return {cellIndex % m_width, cellIndex / m_width}; }
    bool IsInside(GridCell cell, int32_t margin) const;
    uint8_t StaticBlock(int32_t cellIndex) const;
    void SetDynamic(const BlockPackage& package, bool blocked);

    /// Numbers the regions of connected free cells.
    void NumberRegions();
    /// Whether a path from the start to the end exists, if the veto allows it.
    bool IsConnected(int32_t startIndex, int32_t endIndex);

    template <bool kHasVeto>
    bool Solve(GridCell start, GridCell end, const Rules& rules);
    void TracePath(GridCell start, GridCell end, Keep keep);

    std::shared_ptr<const std::vector<uint8_t>> m_cells;  // The grid's own bytes.
    int32_t m_width = 0, m_height = 0;
    runtime::Vec2 m_cellSize{0.25f, 0.25f}, m_cellsPerUnit{4, 4};

    std::vector<Node> m_nodes;
    std::vector<float> m_entryCosts;  // By node index; empty if there are none.
    uint16_t m_search = 0;            // The number of the current search.
    /// The region of each node, from 1. Regions beyond the last number share it. Empty after a change of the grid.
    std::vector<uint16_t> m_regions;
    ASHeap m_open;
    std::vector<GridCell> m_path;
};

}  // namespace LightQz
