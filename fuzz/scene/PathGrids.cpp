// A 2D or 3D grid and its dynamic blocks, followed by searches, line tests and block switches on them.

#include <cstdlib>

#include "fuzz/Driver.h"
#include "runtime/core/Numbers.h"
#include "tests/support/PathBlocks.h"

using namespace LightQz;

namespace {

/// Mostly a position in or near the grid, and sometimes any float.
float ReadFuzzedPosition(RuvoStream& stream) {
    // 0 gives -3, 24 gives 0 and 254 gives 28.75, in steps of an eighth. 255 is the escape to a
    // raw float, which may be infinite or not a number.
    const uint8_t value = stream.ReadOneByte();
    return value == 255 ? stream.ReadFloat() : static_cast<float>(value) / 8 - 3;
}

/// Every step of a path must lead to a neighbouring cell of the grid that is not blocked.
void CheckFuzzedPath(std::span<const GridCell> path, const TerrainGrid& grid) {
    // Starts at the second cell, so the first may itself be blocked, and a path of no or one cell
    // passes.
    for (std::size_t i = 1; i < path.size(); ++i) {
        const GridCell from = path[i - 1], to = path[i];
        // Contains comes first, so that the block is not looked up outside the grid. Diagonal
        // steps are allowed.
        if (!grid.Contains(to.x, to.y) || grid.GetTerrainBlock(to.x, to.y) || std::abs(to.x - from.x) > 1 ||
            std::abs(to.y - from.y) > 1) {
            __builtin_trap();
        }
    }
}

/// Runs up to six operations. Each receives its number, a byte to use freely, and two positions.
template <class Operation>
void RunFuzzedOperations(RuvoStream& stream, Operation run) {
    for (int i = 0; i < 6 && stream.GetRest() > 0; ++i) {
        const uint8_t operation = stream.ReadOneByte(), argument = stream.ReadOneByte();
        // Braces fix the order of the reads, x before y. As arguments of a plain call they could
        // be read in either order, and an input would not mean the same everywhere.
        const runtime::Vec2 a{ReadFuzzedPosition(stream), ReadFuzzedPosition(stream)};
        const runtime::Vec2 b{ReadFuzzedPosition(stream), ReadFuzzedPosition(stream)};
        run(operation % 6, argument, a, b);
    }
}

// The search and the line test are static and are set up here with local grids, so all operations
// must run before this returns.
void Use3DGrid(RuvoStream& stream, const MAPCSV_STRUCT& row, bool logicCheck) {
    TerrainBlockData grid(row);
    DynamicBlock dynamic;
    ReadBlockBody(grid, 2, stream);
    ReadBlockBody(dynamic, 1, stream);
    AStarSearch::Initialization(grid, dynamic, logicCheck);
    // False only on the diagonal x = y + 2, such as (5, 3), and true everywhere else.
    AStarSearch::s_logicCheck = [](float x, float y) { return x != y + 2; };
    // Line tests ask the search for blocks, whereas the 2D variant asks the grid directly.
    LineTestAlgorithm::Initialization([](int32_t x, int32_t y) { return !AStarSearch::IsBlock(x, y); }, grid);
    // Shared by the operations, so a found path can be extended by a later point and then
    // optimized.
    BetterList<runtime::Vec3> points;
    RunFuzzedOperations(stream, [&](int operation, uint8_t argument, runtime::Vec2 a, runtime::Vec2 b) {
        switch (operation) {
            case 0: AStarSearch::GetAnswer(AStarSearch::FindPath(a.x, a.y, b.x, b.y, argument), points); break;
            case 1:
                AStarSearch::FindPathByBlock(runtime::ToInt(a.x), runtime::ToInt(a.y), runtime::ToInt(b.x),
                                             runtime::ToInt(b.y));
                // The path is kept in static state, so it is checked right after its search. Only
                // this search between whole cells is checked.
                CheckFuzzedPath(AStarSearch::Path(), grid);
                break;
            case 2: AStarSearch::UseDynamicBlock(1, argument); break;
            case 3: AStarSearch::ClearDynamicBlock(); break;
            case 4: LineTestAlgorithm::ConnectedWithBlockLevel(a.x, a.y, b.x, b.y, argument); break;
            default: points.Add({a.x, 0, a.y}); LineTestAlgorithm::OptimizePath(points);
        }
    });
}

// Follows the same steps as the 3D variant, but its grid body is read as version 1 and not 2.
void Use2DGrid(RuvoStream& stream, const MAPCSV_STRUCT& row) {
    TerrainBlock2D grid(row);
    DynamicBlock2D dynamic;
    ReadBlockBody(grid, 1, stream);
    ReadBlockBody(dynamic, 1, stream);
    AStar2D::Initialization(grid, dynamic);
    LineTest2D::Initialization([&grid](int32_t x, int32_t y) { return !grid.GetTerrainBlock(x, y); }, grid);
    BetterList<runtime::Vec3> points;
    RunFuzzedOperations(stream, [&](int operation, uint8_t argument, runtime::Vec2 a, runtime::Vec2 b) {
        switch (operation) {
            case 0: AStar2D::FindPath(a.x, a.y, b.x, b.y); break;
            case 1:
                AStar2D::FindPathByBlock(runtime::ToInt(a.x), runtime::ToInt(a.y), runtime::ToInt(b.x),
                                         runtime::ToInt(b.y));
                CheckFuzzedPath(AStar2D::Path(), grid);
                break;
            // The byte is widened to int first, so 0 gives -1 and 255 gives 254.
            case 2: AStar2D::UseDynamicBlock(argument - 1); break;
            // Makes 0 to 255 equal factors, a number that need not match the cells of the grid.
            case 3: AStar2D::BuildBlockFactorTexture(std::vector<float>(argument, a.x)); break;
            case 4: LineTest2D::Connected(a.x, a.y, b.x, b.y); break;
            default: points.Add({a.x, a.y, 0}); LineTest2D::OptimizePath(points);
        }
    });
}

void ReadPathGrids(std::span<const uint8_t> bytes) {
    // Zero, negative and extreme sizes are included on purpose, since a stored map row can hold
    // any float.
    constexpr float kCellSizes[] = {1, 0.5f, 0.3f, 2, 0, -1, 1e-30f, 1e30f};
    const ScopedPathState state;
    RuvoStream stream(MemoryBuffer({bytes.begin(), bytes.end()}), true);
    const uint8_t how = stream.ReadOneByte(), size = stream.ReadOneByte();
    MAPCSV_STRUCT row;
    // Each half of the byte gives a side from -2 to 13, so empty and negative grids occur. A size
    // of 83 gives 83 % 16 - 2 = 1 wide and 83 / 16 - 2 = 3 high.
    row.iSize_W = size % 16 - 2;
    row.iSize_H = size / 16 - 2;
    // Bit 0 selects 2D, bit 1 the logic check of the 3D search, and three bits each the cell
    // sizes. For 77 that is 2D, with index 19 & 7 = 3 for a width of 2 and index 2 for a height of
    // 0.3.
    row.iBlockSize_X = kCellSizes[how >> 2 & 7];
    row.iBlockSize_Y = kCellSizes[how >> 5];
    if ((how & 1) != 0) {
        Use2DGrid(stream, row);
    } else {
        Use3DGrid(stream, row, (how & 2) != 0);
    }
}

const FuzzTarget fuzzPathGrids("PathGrids", &ReadPathGrids);

}  // namespace
