/*
 * Checks which cells the 3D and 2D line tests visit between two positions, where they stop, and
 * how path optimizing uses them. The fixture installs a callback that records each cell it is
 * asked about and refuses those in a list, so a test sets that list, calls Connected, and reads
 * the recorded walk. Random walks are compared with a separate reference. Both line tests are
 * static and keep their last arrival between calls, which is why it can be read after a walk.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <limits>
#include <random>

#include "tests/support/PathBlocks.h"

namespace LightQz {
namespace {

using Walked = std::vector<GridCell>;

class LineTestTest : public testing::Test {
protected:
    LineTestTest() { UseCellSize(1); }

    /// Every cell passes except those in `blocked`, also outside the grid.
    void UseCellSize(float size) {
        // The callback refers to the fixture's own lists, so a test can change the blocked cells
        // without another Initialization.
        const CanArriveInt canPass = [this](int32_t x, int32_t y) {
            walked.push_back({x, y});
            return std::find(blocked.begin(), blocked.end(), walked.back()) == blocked.end();
        };
        LineTestAlgorithm::Initialization(canPass, TerrainBlockData(MapRowOfCells(20, 20, size, size)));
        LineTest2D::Initialization(canPass, TerrainBlock2D(MapRowOfCells(20, 20, size, size)));
    }
    bool Connected(bool is2D, runtime::Vec2 from, runtime::Vec2 to) {
        // The record holds one walk only; without this, comparisons would include the cells of
        // earlier ones.
        walked.clear();
        return (is2D ? LineTest2D::Connected : LineTestAlgorithm::Connected)(from.x, from.y, to.x, to.y);
    }
    static GridCell LastArrival(bool is2D) {
        return is2D ? LineTest2D::LastArrival() : LineTestAlgorithm::LastArrival();
    }

    Walked walked, blocked;
    ScopedPathState state;
};

/// The cells of a walk, written down case by case.
Walked ReferenceWalk(bool is2D, float size, runtime::Vec2 a, runtime::Vec2 b) {
    // Cells come from multiplying by the rounded reciprocal, not from dividing. For a size such as
    // 0.3 the two can differ at a cell edge, and the walks are compared exactly.
    const float rev = 1 / size;
    const int cx0 = int(a.x * rev), cy0 = int(a.y * rev), cx1 = int(b.x * rev), cy1 = int(b.y * rev);
    const int sx = cx0 < cx1 ? 1 : -1, sy = cy0 < cy1 ? 1 : -1;
    Walked cells;
    const auto row = [&](int y, int first, int last) {
        // If first already lies beyond last in the walking direction, the loop does nothing and
        // the row consists of last alone.
        for (int x = first; (last - x) * sx > 0; x += sx) {
            cells.push_back({x, y});
        }
        cells.push_back({last, y});
    };
    if (cx0 == cx1) {
        // With equal rows sy is -1, so the loop still visits one cell: from 1 it stops at 0.
        for (int y = cy0; y != cy1 + sy; y += sy) {
            cells.push_back({cx0, y});
        }
        return cells;
    }
    if (cy0 == cy1) {
        row(cy0, cx0, cx1);
        return cells;
    }
    const float k = std::abs((a.y - b.y) / (a.x - b.x));
    const float toEdge = sy > 0 ? float(cy0 + 1) * size - a.y : a.y - float(cy0) * size;
    // The x at which the segment leaves the first row. From (0.5, 0.5) to (3.5, 1.5) the slope is
    // 1/3 and the edge 0.5 away, so it leaves at 0.5 + 1.5 = 2 and row 0 covers columns 0 to 2.
    float crossing = a.x + float(sx) * toEdge / k;
    int column = cx0, xb = int(crossing * rev), y = cy0;
    do {
        // In the first row, a crossing that rounds to a column behind the start is replaced by the
        // start column.
        row(y, column, y == cy0 && (xb - cx0) * sx < 0 ? cx0 : xb);
        column = xb;
        crossing += float(sx) * (size / k);
        xb = int(crossing * rev);
        // The 3D walk limits the next crossing to the target column. In the example it would be 5
        // and becomes 3, the last column.
        if (!is2D && (sx > 0 ? xb > cx1 : xb <= cx1)) {
            xb = cx1;
        }
        y += sy;
    } while (y != cy1);
    // The 2D walk has no such limit. It finds the column where it enters the last row by going
    // back from the target: 3.5 - 3 * 0.5 = 2 in the example.
    if (is2D) {
        const float back = sy > 0 ? b.y - float(cy1) * size : float(cy1 + 1) * size - b.y;
        column = int((b.x - float(sx) * std::abs((b.x - a.x) / (b.y - a.y)) * back) * rev);
    }
    row(cy1, column, cx1);
    return cells;
}

TEST_F(LineTestTest, WalksTheCellsOfASegmentUpToTheFirstBlockedOne) {
    const struct {
        runtime::Vec2 from, to;
        Walked cells;
    } cases[] = {
        {{1.2f, 1.2f}, {1.8f, 1.1f}, {{1, 1}}},
        {{1.2f, 0.2f}, {1.2f, 3.9f}, {{1, 0}, {1, 1}, {1, 2}, {1, 3}}},
        {{3.5f, 2.1f}, {1.5f, 2.9f}, {{3, 2}, {2, 2}, {1, 2}}},
        {{0.5f, 0.5f}, {2.5f, 2.5f}, {{0, 0}, {1, 0}, {1, 1}, {2, 1}, {2, 2}}},
        {{0.5f, 0.5f}, {3.5f, 1.5f}, {{0, 0}, {1, 0}, {2, 0}, {2, 1}, {3, 1}}},
    };
    for (const bool is2D : {false, true}) {
        // No walk of this kind has run yet. The 2D value must still be untouched after the 3D
        // walks of the first pass.
        EXPECT_EQ(LastArrival(is2D), (GridCell{-1, -1}));
        for (const auto& c : cases) {
            blocked = {};
            EXPECT_TRUE(Connected(is2D, c.from, c.to));
            EXPECT_EQ(walked, c.cells);
            for (std::size_t i = 0; i < c.cells.size(); ++i) {
                blocked = {c.cells[i]};
                EXPECT_FALSE(Connected(is2D, c.from, c.to));
                EXPECT_EQ(walked.size(), i + 1);
                // The last arrival is the cell before the blocked one. If the very first cell is
                // blocked, it is that cell itself.
                EXPECT_EQ(LastArrival(is2D), c.cells[i > 0 ? i - 1 : 0]);
            }
        }
    }
}

TEST_F(LineTestTest, WalksExactlyTheCellsThatTheReferenceDoesAndAlwaysTestsBothEnds) {
    std::mt19937 random(3);
    for (const float size : {1.0f, 0.25f, 0.3f}) {
        UseCellSize(size);
        for (int round = 0; round < 4000; ++round) {
            // Way points are cell corners, where rounding matters most.
            const auto coordinate = [&] {
                // Two of each four rounds use exact corners. As 2D and 3D alternate, both kinds
                // get corners as well as positions inside cells.
                const float inCell = round % 4 < 2 ? 0 : static_cast<float>(random() % 1000) / 1000;
                return size * (static_cast<float>(random() % 20) + inCell);
            };
            const bool is2D = round % 2 == 0;
            const runtime::Vec2 from{coordinate(), coordinate()}, to{coordinate(), coordinate()};
            ASSERT_TRUE(Connected(is2D, from, to));
            ASSERT_EQ(walked, ReferenceWalk(is2D, size, from, to)) << "size " << size << ", round " << round;
            ASSERT_EQ(walked.front(), (GridCell{int(from.x * (1 / size)), int(from.y * (1 / size))}));
            ASSERT_EQ(LastArrival(is2D), (GridCell{int(to.x * (1 / size)), int(to.y * (1 / size))}));
        }
    }
}

TEST_F(LineTestTest, EndsForHugeInfiniteAndNanCoordinates) {
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    constexpr float kValues[] = {2.5f, 7.25f, 3e9f, -1e30f, kInfinity, std::numeric_limits<float>::quiet_NaN()};
    int steps = 0;
    const CanArriveInt passAll = [&steps](int32_t, int32_t) { return ++steps > 0; };
    LineTestAlgorithm::Initialization(passAll, TerrainBlockData(MapRowOfCells(20, 20)));
    LineTest2D::Initialization(passAll, TerrainBlock2D(MapRowOfCells(20, 20)));
    // Counts through all combinations: the lowest digit chooses 2D or 3D, and the other four, in
    // base 6, choose the coordinates.
    for (int i = 0; i < 2 * 6 * 6 * 6 * 6; ++i) {
        const float v[] = {kValues[i / 2 % 6], kValues[i / 12 % 6], kValues[i / 72 % 6], kValues[i / 432]};
        steps = 0;
        const bool connected = Connected(i % 2 == 0, {v[0], v[1]}, {v[2], v[3]});
        ASSERT_LT(steps, 5000);
        // A comparison with NaN is false, so NaN only has to let the walk end. Huge and infinite
        // values must also never count as connected.
        ASSERT_FALSE(connected && std::any_of(v, v + 4, [](float value) { return std::abs(value) > 1e9f; }));
    }
}

TEST_F(LineTestTest, TestsAgainstChosenBlockTypes) {
    DynamicBlock dynamic;
    ASSERT_TRUE(ReadBlockBody(dynamic, 1, Bytes().Int(1, 9, 1, 4, 4)));
    AStarSearch::Initialization(*DrawnGrid<TerrainBlockData>({"..#..."}), dynamic, false);
    AStarSearch::UseDynamicBlock(1, 9);
    // The type works as a set of bits: 0 stops at nothing, 1 at the wall in column 2, 2 at the
    // dynamic block in column 4, and 3 at both, so column 2 comes first.
    const int32_t lastColumnByType[] = {5, 1, 3, 1};
    for (uint8_t type = 0; type < 4; ++type) {
        EXPECT_EQ(LineTestAlgorithm::ConnectedWithBlockLevel(0, 0, 5, 0, type), type == 0);
        EXPECT_EQ(LineTestAlgorithm::LastArrival().x, lastColumnByType[type]);
    }
    // The line test by type looks at the search grid and must not ask the installed callback.
    EXPECT_EQ(walked, Walked{});
}

TEST_F(LineTestTest, OptimizingJoinsEachPointToTheFarthestOneThatItSees) {
    using Points = std::vector<runtime::Vec2>;
    // The points run along two sides of a square, so the diagonal between the ends is the shortcut
    // that the blocked cells allow or prevent.
    const Points around = {{0.5f, 0.5f}, {0.5f, 2.5f}, {0.5f, 4.5f}, {2.5f, 4.5f}, {4.5f, 4.5f}};
    const struct {
        Points points;
        Walked blocked;
        Points kept;
    } cases[] = {
        {around, {}, {around[0], around[4]}},
        {around, {{1, 1}, {1, 2}, {1, 3}}, {around[0], around[2], around[4]}},
        {around, {{0, 1}}, {around[0], around[4]}},  // The start does not see the next point, but the last one.
        {around, {{0, 0}}, {around[0], around[1], around[4]}},
        {{around[0], around[1]}, {}, {around[0], around[1]}},
    };
    for (const bool is2D : {false, true}) {
        for (const auto& c : cases) {
            blocked = c.blocked;
            BetterList<runtime::Vec3> list;
            for (const runtime::Vec2 point : c.points) {
                // The 9 stands in the coordinate that the line test has to ignore: z in 2D and y
                // in 3D.
                list.Add(is2D ? runtime::Vec3{point.x, point.y, 9} : runtime::Vec3{point.x, 9, point.y});
            }
            (is2D ? LineTest2D::OptimizePath : LineTestAlgorithm::OptimizePath)(list);
            Points kept;
            for (const runtime::Vec3 point : list) {
                kept.push_back({point.x, is2D ? point.y : point.z});
            }
            EXPECT_EQ(kept, c.kept);
        }
    }
}

}  // namespace
}  // namespace LightQz
