/*
 * Reads hand-built byte bodies into the terrain grids and dynamic blocks, checks the cells, sizes
 * and indexes that result, and writes them back for a byte comparison. A grid first takes its size
 * from a map row; a body then fills it, and a 2D body also replaces that size. Refused input is
 * judged by the returned flag and, for grids, by what the grid still holds.
 */
#include <gmock/gmock.h>

#include "runtime/core/Log.h"
#include "tests/support/PathBlocks.h"

namespace LightQz {
namespace {

TEST(TerrainGridTest, TheMapRowGivesTheSize) {
    const struct {
        int32_t width, height;
        float cell;
        int32_t columns, rows;
    } cases[] = {{64, 32, 0.25f, 256, 128},
                 {100, 3, 0.3f, 333, 10},
                 {8, 8, 0, 0, 0},
                 {-8, -8, 1, 0, 0},
                 {60000, 60000, 1, 0, 0}};
    // A side is divided by the cell size and truncated: 100 / 0.3 gives 333. A zero cell size,
    // negative sides and 60000 * 60000 cells, more than an int32_t holds, give an empty grid and a
    // log entry.
    for (const auto& c : cases) {
        const runtime::Log::Capture log;
        MAPCSV_STRUCT row = MapRowOfCells(c.width, c.height);
        row.iBlockSize_X = row.iBlockSize_Y = c.cell;
        const TerrainBlockData grid(row);
        EXPECT_EQ(grid.m_nW, c.columns);
        EXPECT_EQ(grid.m_nH, c.rows);
        EXPECT_EQ(std::ssize(*grid.m_data), c.columns * c.rows);
        EXPECT_EQ(log.Contains("no valid path grid"), c.columns == 0);
    }
}

TEST(TerrainGridTest, A3DBodyHasOneByteForEachCell) {
    const runtime::Log::Capture log;
    const Bytes body = Bytes().Byte(0).Byte(254).Byte(255).Byte(255).Byte(7).Byte(0);
    TerrainBlockData grid(MapRowOfCells(3, 2));
    // Neither call may change a cell: 1 is refused, and 3 is accepted without loading the body.
    EXPECT_FALSE(ReadBlockBody(grid, 1, body));
    EXPECT_TRUE(ReadBlockBody(grid, 3, body));
    EXPECT_THAT(*grid.m_data, testing::Each(0));
    EXPECT_FALSE(ReadBlockBody(grid, 2, Bytes().Byte(0).Byte(254)));

    ASSERT_TRUE(ReadBlockBody(grid, 2, body));
    EXPECT_TRUE(grid.GetTerrainBlock(2, 0));
    EXPECT_TRUE(grid.GetTerrainBlock(0, 1));
    for (const GridCell cell : {GridCell{1, 0}, {-1, 1}, {3, 0}, {0, 2}}) {
        EXPECT_FALSE(grid.GetTerrainBlock(cell.x, cell.y));
    }
    EXPECT_EQ(WrittenBlockBody(grid), body.all);
}

TEST(TerrainGridTest, A2DBodyHasItsOwnSizeAndOnlyWholeBytes) {
    // Bits count from the lowest: 0x21 sets cells 0 and 5, and 0x80 sets cell 15. Cells 16 to 19
    // do not fill a byte, so the body omits them and they end up free.
    const Bytes body = Bytes().Int(5, 4).Byte(0x21).Byte(0x80);
    TerrainBlock2D grid(MapRowOfCells(20, 1));
    grid.SetTerrainBlock(19, 0, true);
    ASSERT_TRUE(ReadBlockBody(grid, 1, body));
    EXPECT_EQ(*grid.m_data, *DrawnGrid<TerrainBlock2D>({"#....", "#....", ".....", "#...."})->m_data);
    // Column 5 is outside the row, so this must not free (0, 1), which has the same index.
    grid.SetTerrainBlock(5, 0, false);
    EXPECT_EQ(WrittenBlockBody(grid), body.all);

    // Products hide two of these sizes: -1 * -1 is 1, and 65536 * 65536 wraps to 0 in 32 bits.
    for (const Bytes& damaged :
         {Bytes().Int(5), Bytes().Int(5, 4).Byte(0), Bytes().Int(-1, -1), Bytes().Int(65536, 65536)}) {
        EXPECT_FALSE(ReadBlockBody(grid, 1, damaged));
        EXPECT_EQ(grid.m_nW, 5);
    }
}

TEST(DynamicBlockTest, ReadsWritesAndIndexesItsPackages) {
    const Bytes body = Bytes().Int(3).Int(7, 2, 1, 4, 9, 9).Int(8, 0).Int(7, 1, 5, 6);
    DynamicBlock block;
    EXPECT_EQ(WrittenBlockBody(block), Bytes().Int(0).all);
    ASSERT_TRUE(ReadBlockBody(block, 1, body));
    EXPECT_TRUE(block.m_enable);
    EXPECT_EQ(WrittenBlockBody(block), body.all);
    // Id 7 occurs at 0 and 2, and the later package wins.
    block.CreateIndexMap();
    EXPECT_EQ(block.GetIndex(7), 2);
    EXPECT_EQ(block.GetIndex(8), 1);
    EXPECT_EQ(block.GetIndex(0), -1);

    for (Bytes cut = body; !cut.all.empty();) {
        cut.all.pop_back();
        EXPECT_FALSE(ReadBlockBody(block, 1, cut)) << cut.all.size();
    }
}

TEST(DynamicBlockTest, CountsThatMeanNoneAndCountsThatAreRefused) {
    const struct {
        Bytes body;
        bool valid3D, valid2D;
    } cases[] = {{Bytes().Int(-1), false, true},
                 {Bytes().Int(1, 7, -3), true, true},
                 {Bytes().Int(INT32_MAX, 7, 0), false, false},
                 {Bytes().Int(1, 7, INT32_MAX, 0, 0), false, false}};
    for (const auto& c : cases) {
        DynamicBlock block;
        DynamicBlock2D block2D;
        EXPECT_EQ(ReadBlockBody(block, 1, c.body), c.valid3D);
        EXPECT_EQ(ReadBlockBody(block2D, 1, c.body), c.valid2D);
    }
}

}  // namespace
}  // namespace LightQz
