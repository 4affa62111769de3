/*
 * Compares the 3D and 2D grid searches with a reference search and a flood fill on random maps,
 * then pins down single rules on small drawn maps. A test builds a grid, passes it to
 * Initialization, and only then chooses dynamic blocks and searches. The 3D and 2D searches are
 * static, so map, dynamic blocks and last path are shared between calls, and the helpers copy a
 * path out before the next search. Two tests use a GridSearch object of their own instead.
 */
#include <gmock/gmock.h>

#include <limits>
#include <random>

#include "runtime/core/Log.h"
#include "tests/scene/path/ReferenceSearch.h"
#include "tests/support/Allocations.h"
#include "tests/support/PathBlocks.h"

namespace LightQz {

void PrintTo(const GridCell& cell, std::ostream* out) {
    *out << cell.x << "," << cell.y;
}

namespace {

using Cells = std::vector<GridCell>;

class GridSearchTest : public testing::Test {
protected:
    // Both ends are included, so Random(0, 7) == 0 holds about once in eight calls.
    int Random(int low, int high) { return low + static_cast<int>(random() % static_cast<unsigned>(high - low + 1)); }
    /// A cell of the grid, or now and then one on the border or beyond it.
    GridCell RandomCell(const TerrainGrid& grid) {
        // With the margin of 2, a grid of width 5 yields columns from -2 to 6.
        const int margin = Random(0, 7) == 0 ? 2 : 0;
        return {Random(-margin, grid.m_nW - 1 + margin), Random(-margin, grid.m_nH - 1 + margin)};
    }
    template <class Grid>
    std::unique_ptr<Grid> RandomGrid(int maxSide, bool costLevels) {
        const int width = Random(1, maxSide), height = Random(1, maxSide), blockedPercent = Random(0, 40);
        auto grid = std::make_unique<Grid>(MapRowOfCells(width, height));
        for (uint8_t& cell : *grid->m_data) {
            // Only 255 is a wall. Values from 0 to 254 stay walkable and serve as cost levels for
            // the 3D search; without levels, free cells are 0.
            cell = Random(0, 99) < blockedPercent ? 255 : costLevels ? Random(0, 254) : 0;
        }
        return grid;
    }
    static ReferenceSearch ReferenceFor(const TerrainGrid& grid) {
        ReferenceSearch reference;
        reference.width = grid.m_nW;
        reference.height = grid.m_nH;
        reference.cells = *grid.m_data;
        return reference;
    }

    /// The position that lies in this cell of size 1. Positions are truncated towards zero.
    static float Middle(int32_t cell) { return static_cast<float>(cell) + (cell < 0 ? -0.5f : 0.5f); }
    // The count returned by the search must agree with the path it stored. The cells are copied
    // because the span refers to storage that belongs to the search.
    static Cells Stored(int32_t count, std::span<const GridCell> path) {
        EXPECT_EQ(count, std::ssize(path));
        return {path.begin(), path.end()};
    }
    static Cells Corners3D(GridCell from, GridCell to, int32_t stepLimit = INT32_MAX) {
        const int32_t count =
            AStarSearch::FindPath(Middle(from.x), Middle(from.y), Middle(to.x), Middle(to.y), stepLimit);
        return Stored(count, AStarSearch::Path());
    }
    static Cells AllCells3D(GridCell from, GridCell to) {
        const int32_t count = AStarSearch::FindPathByBlock(from.x, from.y, to.x, to.y);
        return Stored(count, AStarSearch::Path());
    }
    static Cells Corners2D(GridCell from, GridCell to) {
        const int32_t count = AStar2D::FindPath(Middle(from.x), Middle(from.y), Middle(to.x), Middle(to.y));
        return Stored(count, AStar2D::Path());
    }
    static Cells AllCells2D(GridCell from, GridCell to) {
        const int32_t count = AStar2D::FindPathByBlock(from.x, from.y, to.x, to.y);
        return Stored(count, AStar2D::Path());
    }

    /// The blocks are destroyed when this returns, as they are when a map is unloaded.
    static void Load3D(const std::vector<std::string>& rows, const Bytes& packages = {}, bool logicCheck = false) {
        DynamicBlock dynamic;
        // Without packages the dynamic block is not read at all, which differs from reading a body
        // with a count of 0. A failed ASSERT leaves only this helper, not the calling test.
        ASSERT_TRUE(packages.all.empty() || ReadBlockBody(dynamic, 1, packages));
        const auto grid = DrawnGrid<TerrainBlockData>(rows);
        AStarSearch::Initialization(*grid, dynamic, logicCheck);
        grid->Destroy();
        dynamic.Destroy();
    }
    /// The block types of a row of the 3D grid, as digits.
    static std::string BlockTypes(int32_t y, int32_t width) {
        std::string types;
        for (int32_t x = 0; x < width; ++x) {
            // Type 1 is a wall of the map and type 2 a dynamic block. A cell that is both shows up
            // as 2 in the tests below, so it cannot match type 1 at the same time.
            types += AStarSearch::IsBlockWithType(x, y, 1) ? '1' : AStarSearch::IsBlockWithType(x, y, 2) ? '2' : '0';
        }
        return types;
    }

    // The fixed seed makes a failing round repeatable. Adding or removing a call to Random changes
    // the maps of the rounds that follow.
    std::mt19937 random{12};
    ScopedPathState state;
};

// Cycles through independent variations: each tenth round allows sides up to 48 instead of 14, odd
// rounds have cost levels, and each third round installs a veto. Comparing the lists of questions
// as well as the paths fixes the order in which cells are examined, not just the result.
TEST_F(GridSearchTest, Finds3DPathsAndAsksTheVetoExactlyAsTheReferenceDoes) {
    for (int round = 0; round < 300; ++round) {
        const auto grid = RandomGrid<TerrainBlockData>(round % 10 == 0 ? 48 : 14, round % 2 == 1);
        AStarSearch::Initialization(*grid, DynamicBlock(), true);
        ReferenceSearch reference = ReferenceFor(*grid);
        Cells asked, expectedAsked;
        // The veto of an earlier round refers to lists that no longer exist, so it has to be gone
        // before this round searches.
        AStarSearch::s_logicCheck = nullptr;
        if (round % 3 == 1) {
            const auto veto = [](Cells& questions, int x, int y) {
                questions.push_back({x, y});
                // False refuses a cell. For example, (1, 5) gives 7 + 15 = 22, a multiple of 11,
                // and is refused.
                return (x * 7 + y * 3) % 11 != 0;
            };
            reference.veto = [&, veto](int x, int y) { return veto(expectedAsked, x, y); };
            AStarSearch::s_logicCheck = [&, veto](float x, float y) { return veto(asked, int(x), int(y)); };
        }
        for (int search = 0; search < 4; ++search) {
            const GridCell from = RandomCell(*grid), to = Random(0, 15) == 0 ? from : RandomCell(*grid);
            reference.stepLimit = INT32_MAX;
            ASSERT_EQ(AllCells3D(from, to), reference.Find(from, to, false)) << "round " << round;
            // The range includes -1 and 0, so limits that leave no room for a step are compared
            // too. The reference needs the same limit before its Find.
            reference.stepLimit = Random(-1, 40);
            ASSERT_EQ(Corners3D(from, to, reference.stepLimit), reference.Find(from, to, true)) << "round " << round;
        }
        ASSERT_EQ(asked, expectedAsked) << "round " << round;
    }
}

TEST_F(GridSearchTest, Finds2DPathsExactlyAsTheReferenceDoes) {
    AStarSearch::s_logicCheck = [](float, float) { return false; };  // The 2D search does not ask it.
    for (int round = 0; round < 300; ++round) {
        const auto grid = RandomGrid<TerrainBlock2D>(round % 10 == 0 ? 48 : 14, false);
        AStar2D::Initialization(*grid, DynamicBlock2D());
        ReferenceSearch reference = ReferenceFor(*grid);
        // Odd rounds add entry costs from 0 to 0.5. The even round that follows has a reference
        // without costs, so Initialization must drop those of the round before.
        if (round % 2 == 1) {
            for (std::size_t i = 0; i < reference.cells.size(); ++i) {
                reference.entryCosts.push_back(static_cast<float>(Random(0, 5)) * 0.1f);
            }
            AStar2D::BuildBlockFactorTexture(reference.entryCosts);
        }
        for (int search = 0; search < 4; ++search) {
            const GridCell from = RandomCell(*grid), to = RandomCell(*grid);
            ASSERT_EQ(Corners2D(from, to), reference.Find(from, to, true)) << "round " << round;
            ASSERT_EQ(AllCells2D(from, to), reference.Find(from, to, false)) << "round " << round;
        }
    }
}

/// Whether `to` can be entered from `from`. A diagonal step needs both cells beside it, so straight steps suffice.
bool FloodReaches(const ReferenceSearch& grid, GridCell from, GridCell to) {
    std::vector<bool> reached(grid.cells.size());
    for (Cells pending{from}; !pending.empty();) {
        const GridCell cell = pending.back();
        pending.pop_back();
        for (const GridCell step : {GridCell{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
            const GridCell next{cell.x + step.x, cell.y + step.y};
            // The wall test comes first because it also rejects cells outside the grid, for which
            // the index would be invalid. Marking a cell when it is queued keeps it from being
            // queued twice, so the loop ends.
            if (!grid.IsWall(next.x, next.y) && !reached[next.x + next.y * grid.width]) {
                reached[next.x + next.y * grid.width] = true;
                pending.push_back(next);
            }
        }
    }
    return !grid.IsWall(to.x, to.y) && reached[to.x + to.y * grid.width];
}

TEST_F(GridSearchTest, FindsAWalkablePathWheneverAFloodFillDoes) {
    int found = 0;
    for (int round = 0; round < 4000; ++round) {
        const bool is2D = round % 2 == 0;
        ReferenceSearch walls;
        GridCell from, to;
        const auto load = [&](const TerrainGrid& grid, DynamicBlock& dynamic) {
            walls = ReferenceFor(grid);
            from = RandomCell(grid);
            to = RandomCell(grid);
            // The run may begin before the first cell, reach past the last one, or be empty when
            // right is left - 1. From -3 to 2 it covers cells 0 to 2, which the loop below enters
            // as walls.
            const int left = Random(-3, grid.m_nW * grid.m_nH), right = left + Random(-1, 5);
            // One package with id 0 and one run. Being the only package, it is both index 0 for
            // the 2D search and id 0 for the 3D search.
            ReadBlockBody(dynamic, 1, Bytes().Int(1, 0, 1, left, right));
            for (int i = std::max(left, 0); i <= right && i < std::ssize(walls.cells); ++i) {
                walls.cells[i] = 255;
            }
        };
        if (is2D) {
            const auto grid = RandomGrid<TerrainBlock2D>(20, false);
            DynamicBlock2D dynamic;
            // The dynamic block must be filled before Initialization receives it.
            load(*grid, dynamic);
            AStar2D::Initialization(*grid, dynamic);
            AStar2D::UseDynamicBlock(0);
        } else {
            const auto grid = RandomGrid<TerrainBlockData>(20, true);
            DynamicBlock dynamic;
            load(*grid, dynamic);
            AStarSearch::Initialization(*grid, dynamic, false);
            AStarSearch::UseDynamicBlock(1, 0);
        }

        const Cells path = is2D ? AllCells2D(from, to) : AllCells3D(from, to);
        ASSERT_EQ(!path.empty(), FloodReaches(walls, from, to)) << "round " << round;
        if (path.empty()) {
            continue;
        }
        ++found;
        ASSERT_EQ(path.front(), from);
        ASSERT_EQ(path.back(), to);
        // The first cell is exempt from the wall test, since a path may start on a wall. Later
        // cells must be free, exactly one step from the previous one, and a diagonal step must not
        // cut a wall's corner.
        for (std::size_t i = 1; i < path.size(); ++i) {
            const GridCell a = path[i - 1], b = path[i];
            ASSERT_EQ(std::max(std::abs(a.x - b.x), std::abs(a.y - b.y)), 1) << "round " << round;
            ASSERT_FALSE(walls.IsWall(b.x, b.y)) << "round " << round;
            ASSERT_FALSE(a.x != b.x && a.y != b.y && (walls.IsWall(a.x, b.y) || walls.IsWall(b.x, a.y)));
        }
    }
    // Guards against random maps that so rarely have a path that the checks above would prove
    // little.
    EXPECT_GT(found, 1500);
}

TEST_F(GridSearchTest, StoresTheCornersOfAPath) {
    Load3D({"....",  //
            "###.",  //
            ".##."});
    EXPECT_EQ(Corners3D({0, 0}, {3, 0}), (Cells{{0, 0}, {3, 0}}));
    EXPECT_EQ(Corners3D({0, 0}, {3, 2}), (Cells{{0, 0}, {3, 0}, {3, 2}}));
    // Going nowhere still gives two corners, because the search steps to a neighbour and back.
    EXPECT_EQ(Corners3D({1, 0}, {1, 0}), (Cells{{1, 0}, {1, 0}}));
    EXPECT_EQ(Corners3D({0, 2}, {0, 2}), Cells{});  // There is no neighbour to come back from.
    // A blocked start can be left, but the next line shows that a blocked target cannot be
    // entered.
    EXPECT_EQ(Corners3D({0, 1}, {0, 2}), (Cells{{0, 1}, {0, 2}}));
    EXPECT_EQ(Corners3D({0, 0}, {0, 1}), Cells{});
    // One step is enough for the neighbouring cell and too few for the one after it.
    EXPECT_EQ(Corners3D({0, 0}, {1, 0}, 1).size(), 2u);
    EXPECT_EQ(Corners3D({0, 0}, {2, 0}, 1), Cells{});
}

TEST_F(GridSearchTest, ALongSearchNoticesWhenADoorIsClosedOrOpened) {
    constexpr int kSide = 256, kWall = 128;
    const TerrainBlockData grid(MapRowOfCells(kSide, kSide));
    // The wall fills column 128 except for row 0, so (128, 0) is the only way across. It has to be
    // drawn before Initialization.
    for (int y = 1; y < kSide; ++y) {
        (*grid.m_data)[kWall + y * kSide] = TerrainGrid::kBlocked;
    }
    GridSearch search;
    search.Initialization(grid);
    const auto find = [&search] {
        search.FindPath({0, kSide - 1}, {kSide - 1, kSide - 1}, {}, GridSearch::Keep::AllCells);
        return Cells(search.Path().begin(), search.Path().end());
    };
    const Cells open = find();
    EXPECT_THAT(open, testing::Contains(GridCell{kWall, 0}));
    BlockPackage door;
    // Runs hold cell indexes, x + y * width, so (128, 0) is 128. Both ends belong to the run,
    // which closes exactly that gap.
    door.m_runs = {{kWall, kWall}};
    search.Mark(door);
    EXPECT_EQ(find(), Cells{});
    search.Unmark(door);
    EXPECT_EQ(find(), open);
}

TEST_F(GridSearchTest, PositionsOutsideTheGrid) {
    EXPECT_EQ(AStarSearch::FindPath(0, 0, 0, 0, 10), 0);  // No map has been loaded.
    // Choosing a block without a map must be harmless.
    AStar2D::UseDynamicBlock(0);
    Load3D({"...", "..."});
    // A start one cell outside works because its neighbour (0, 0) is in the grid. From -2 no
    // neighbour is, and a target outside is refused.
    EXPECT_EQ(Corners3D({-1, 0}, {2, 0}), (Cells{{-1, 0}, {2, 0}}));
    EXPECT_EQ(Corners3D({-2, 0}, {2, 0}), Cells{});
    EXPECT_EQ(Corners3D({0, 0}, {3, 0}), Cells{});
    // 1e9 still fits an int32_t, but -1e30 and infinity do not, and converting those to an integer
    // would be undefined behaviour.
    for (const float far : {1e9f, -1e30f, std::numeric_limits<float>::infinity()}) {
        EXPECT_EQ(AStarSearch::FindPath(far, 0, 1, 1, 10), 0);
        EXPECT_EQ(AStarSearch::FindPath(0, 0, 1, far, 10), 0);
    }
    // Outside the grid a cell counts as blocked, yet it does not have the dynamic type.
    EXPECT_TRUE(AStarSearch::IsBlock(INT32_MAX, INT32_MIN));
    EXPECT_FALSE(AStarSearch::IsBlockWithType(-5, 0, GridSearch::s_bt_dynamic));
}

TEST_F(GridSearchTest, AnswersAreLowerCornersInWorldUnits) {
    AStarSearch::Initialization(TerrainBlockData(MapRowOfCells(8, 4, 0.25f, 0.5f)), DynamicBlock(), false);
    BetterList<runtime::Vec3> points;
    EXPECT_FALSE(AStarSearch::GetAnswer(AStarSearch::FindPath(0, 0, 9, 9, 100), points));
    // Cells are 0.25 wide and 0.5 deep. 0.3 / 0.25 gives column 1, 1.9 / 0.25 column 7, and both
    // depths fall into row 2, so the answers are x = 0.25 and 1.75 at z = 1.
    EXPECT_TRUE(AStarSearch::GetAnswer(AStarSearch::FindPath(0.3f, 1.2f, 1.9f, 1.4f, 100), points));
    EXPECT_EQ(points.ToList(), (std::vector<runtime::Vec3>{{0.25f, 0, 1}, {1.75f, 0, 1}}));
    // The last search stored two points, so asking for three must throw rather than read beyond
    // them.
    EXPECT_THROW(AStarSearch::GetAnswer(3, points), runtime::IndexError);

    AStar2D::Initialization(TerrainBlock2D(MapRowOfCells(8, 4, 0.25f, 0.5f)), DynamicBlock2D());
    ASSERT_EQ(AStar2D::FindPath(0.3f, 1.2f, 1.9f, 1.4f), 2);
    EXPECT_EQ(AStar2D::Offset(AStar2D::Path()[1]), (runtime::Vec2{1.75f, 1}));
}

TEST_F(GridSearchTest, WhoAsksTheVeto) {
    // Refuses column 1, the only way through a map of one row, so an empty path shows that the
    // search asked.
    AStarSearch::s_logicCheck = [](float x, float) { return x != 1; };
    const struct {
        bool logicCheck, hasDynamicBlocks, searchAsks;
    } cases[] = {{true, true, true}, {true, false, true}, {false, false, true}, {false, true, false}};
    for (const auto& c : cases) {
        Load3D({"..."}, c.hasDynamicBlocks ? Bytes().Int(0) : Bytes(), c.logicCheck);
        EXPECT_EQ(Corners3D({0, 0}, {2, 0}).empty(), c.searchAsks);
        EXPECT_EQ(AStarSearch::IsBlock(1, 0), c.logicCheck);
        EXPECT_EQ(AStarSearch::IsBlockWithType(1, 0, 0), c.logicCheck);
    }
}

TEST_F(GridSearchTest, DynamicBlocksOf3DMapsAddUpUntilTheyAreCleared) {
    const runtime::Log::Capture log;
    // The second package 5 replaces the first. Its run continues in the next row.
    const Bytes packages = Bytes().Int(3).Int(5, 1, 0, 0).Int(5, 1, 2, 3).Int(6, 2, INT32_MIN, 0, 5, INT32_MAX);
    Load3D({"..#", "..."}, packages);
    AStarSearch::UseDynamicBlock(12, 4);
    EXPECT_TRUE(log.Contains("地图 12 找不到id为4的动态阻挡"));
    AStarSearch::UseDynamicBlock(12, 5);
    // Cells 2 and 3 are marked. Cell 2 is also a wall and changes from 1 to 2 until clearing
    // brings the wall back.
    EXPECT_EQ(BlockTypes(0, 3) + BlockTypes(1, 3), "002200");
    // The runs are clipped to cells 0 to 5, so INT32_MIN to 0 marks cell 0 and 5 to INT32_MAX
    // marks cell 5. The marks of package 5 remain.
    AStarSearch::UseDynamicBlock(12, 6);
    EXPECT_EQ(BlockTypes(0, 3) + BlockTypes(1, 3), "202202");
    AStarSearch::ClearDynamicBlock();
    EXPECT_EQ(BlockTypes(0, 3) + BlockTypes(1, 3), "001000");

    AStarSearch::UseDynamicBlock(12, 6);
    // Loading a map while a block is active must forget the old marks, or clearing would apply
    // them to the new grid.
    Load3D({"..."});
    AStarSearch::ClearDynamicBlock();
    EXPECT_EQ(BlockTypes(0, 3), "000");
}

TEST_F(GridSearchTest, A2DMapHasOneDynamicBlockAtATimeChosenByIndex) {
    DynamicBlock2D dynamic;
    // The ids run against the order: index 0 has id 1 and blocks cell 0, while index 1 has id 0
    // and blocks cell 2. A choice by id would swap the results below.
    ASSERT_TRUE(ReadBlockBody(dynamic, 1, Bytes().Int(2).Int(1, 1, 0, 0).Int(0, 1, 2, 2)));
    AStar2D::Initialization(*DrawnGrid<TerrainBlock2D>({"..."}), dynamic);
    // An index without a package, such as 2 or -1, removes the active block and sets no new one.
    const struct {
        int32_t index;
        bool leftFree, rightFree;
    } steps[] = {{1, true, false}, {0, false, true}, {2, true, true}, {0, false, true}, {-1, true, true}};
    for (const auto& step : steps) {
        AStar2D::UseDynamicBlock(step.index);
        EXPECT_EQ(!Corners2D({1, 0}, {0, 0}).empty(), step.leftFree) << step.index;
        EXPECT_EQ(!Corners2D({1, 0}, {2, 0}).empty(), step.rightFree) << step.index;
    }
}

TEST_F(GridSearchTest, NegativeEntryCostsCannotMakeAPathEndless) {
    AStar2D::Initialization(*DrawnGrid<TerrainBlock2D>({"......"}), DynamicBlock2D());
    // At -5 for each entry, walking back and forth would keep getting cheaper. The search has to
    // end and report no path.
    AStar2D::BuildBlockFactorTexture(std::vector<float>(50, -5));
    EXPECT_EQ(AllCells2D({0, 0}, {5, 0}), Cells{});
}

TEST_F(GridSearchTest, OldSearchesLeaveNoTraceWhenTheSearchNumberWrapsAround) {
    GridSearch search;
    search.Initialization(*DrawnGrid<TerrainBlockData>({"..#..."}));
    const auto find = [&](int32_t from, int32_t to) {
        return search.FindPath({from, 0}, {to, 0}, {}, GridSearch::Keep::AllCells);
    };
    ASSERT_EQ(find(3, 5), 3);
    // With the search above this makes 65535 searches, so the next one is where a 16-bit number
    // starts over. These stay left of the wall at 2 and leave the marks of the first search in
    // cells 3 to 5 untouched.
    for (int i = 0; i < UINT16_MAX - 1; ++i) {
        find(0, 1);
    }
    EXPECT_EQ(find(3, 5), 3);
    EXPECT_EQ(find(5, 3), 3);
}

TEST_F(GridSearchTest, SearchesAndLineTestsDoNotAllocate) {
    // One corridor winds through the whole grid.
    std::vector<std::string> rows(63, std::string(64, '.'));
    for (int y = 1; y < 63; y += 2) {
        // The gap alternates between the right and the left end, so each open row is walked in
        // full.
        rows[y] = y % 4 == 1 ? std::string(63, '#') + "." : "." + std::string(63, '#');
    }
    const auto grid = DrawnGrid<TerrainBlockData>(rows);
    AStarSearch::Initialization(*grid, DynamicBlock(), true);
    AStarSearch::s_logicCheck = [limit = 100.0f](float x, float) { return x < limit; };
    LineTestAlgorithm::Initialization([](int32_t x, int32_t y) { return !AStarSearch::IsBlock(x, y); }, *grid);
    AStar2D::Initialization(TerrainBlock2D(MapRowOfCells(64, 64)), DynamicBlock2D());

    // Counting starts once the maps and callbacks are set up. The results go into plain variables
    // and are checked after the count has been read.
    const Allocations allocations;
    const int32_t cells = AStarSearch::FindPathByBlock(0, 0, 0, 62);
    const int32_t corners = AStarSearch::FindPath(0, 0, 0, 62, INT32_MAX);
    const int32_t corners2D = AStar2D::FindPath(0, 0, 63, 63);
    const bool connected = LineTestAlgorithm::Connected(0, 0, 63, 0.5f);
    EXPECT_EQ(allocations.Count(), 0);
    // 32 open rows of 64 cells plus one gap in each of the 31 wall rows make 2079.
    EXPECT_EQ(cells, 32 * 64 + 31);
    // Two corners at each of the 31 gaps plus both ends make 64.
    EXPECT_EQ(corners, 64);
    EXPECT_EQ(corners2D, 2);
    EXPECT_TRUE(connected);
}

}  // namespace
}  // namespace LightQz
