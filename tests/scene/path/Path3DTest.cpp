/*
 * Sends walkers over a straight road of five points on an open field and compares the points of
 * the path they get. Walk loads the fixture's grid into the static search and then asks Path3D for
 * a road path, so a test edits grid, road or point map first and walks afterwards. The map answers
 * whether a cell can be entered from that same search, not from the grid, which ties the two
 * together. The last tests check the classification of points and the nearest walkable point by
 * themselves.
 */
#include "scene/path/Path3D.h"

#include <gmock/gmock.h>

#include "scene/core/Map.h"
#include "scene/path/PathPointMap.h"
#include "scene/path/RoadPointData.h"
#include "tests/support/PathBlocks.h"

namespace {

using namespace LightQz;
using runtime::Vec3;

/// An open field of 100 by 100 cells, without a scene.
class FieldMap : public Map {
public:
    FieldMap() { m_mapCsv = std::make_shared<MAPCSV_STRUCT>(MapRowOfCells(100, 100)); }

    // A change to the grid has no effect here until AStarSearch is initialized with it again.
    bool CanArriveInt(int32_t x, int32_t y) const override { return !AStarSearch::IsBlock(x, y); }
    bool CanArriveFloat(float x, float y) const override {
        return CanArriveInt(_TransPositionToGridX(x), _TransPositionToGridY(y));
    }

private:
    // The remaining overrides do nothing; the tests get their paths from Path3D directly.
    bool LoadScene(MapRow, std::shared_ptr<LoadProcess>, Vec3, LogicCheck) override { return false; }
    bool RayMap(float, float, Vec3&, runtime::Rect&) override { return false; }
    bool FindPath(float, float, float, float, Path&, int32_t) override { return false; }
    bool FindRoadPath(float, float, float, float, Path&) override { return false; }
    void SetDynamicBlock(int32_t) override {}
    void ClearDynamicBlock() override {}
    void _CalLoadProcess() override {}
};

/// A road of five points along z = 50, from x = 10 to x = 90.
class Path3DTest : public testing::Test {
protected:
    Path3DTest() {
        roads.m_roadPoint.resize(5);
        for (int i = 0; i < 5; ++i) {
            PathNode& point = roads.m_roadPoint[i];
            point.m_key = std::to_string(i);
            point.m_mapIndex = i;
            point.m_x = 10 + 20 * static_cast<float>(i);
            point.m_y = 50;
            // Links run both ways, lower neighbour first. An inner point thus has its next point
            // at m_child[1], which a test below relies on, while the two ends have one link each.
            for (const int neighbour : {i - 1, i + 1}) {
                if (neighbour >= 0 && neighbour < 5) {
                    point.m_child.emplace_back().m_mapIndex = neighbour;
                }
            }
        }
    }

    /// Returns whether the road was found, and the path.
    std::pair<bool, std::vector<Vec3>> Walk(Vec3 from, Vec3 to) {
        // Repeated for each walk, so that changes to the grid since the last one count.
        AStarSearch::Initialization(grid, DynamicBlock(), false);
        Path3D::Path path;
        const bool found = Path3D(map, grid, roads, &pointMap).FindRoadPath(from.x, from.z, to.x, to.z, path);
        return {found, path.ToList()};
    }
    static std::pair<bool, std::vector<Vec3>> Result(bool found, std::vector<Vec3> points) { return {found, points}; }
    static Vec3 Road(float x) { return {x, 0, 50}; }

    const ScopedPathState state;
    FieldMap map;
    // Built from the map's row, so map has to be declared before it.
    TerrainBlockData grid{*map.GetMapCsv()};
    RoadPointData roads;
    PathPointMap pointMap;
};

TEST_F(Path3DTest, JoinsTheRoadAndCutsTheCornersThatLieAhead) {
    const Vec3 behindEnd{95, 0, 55}, aheadOfEnd{86, 0, 53};
    EXPECT_EQ(Walk({5, 0, 45}, behindEnd),
              Result(true, {Road(10), Road(30), Road(50), Road(70), Road(90), Road(90), behindEnd}));
    // From x = 14 the point at 10 lies behind, and the target at 86 comes before the point at 90,
    // so both are left out. The walk above starts and ends beyond the road and keeps them.
    EXPECT_EQ(Walk({14, 0, 47}, aheadOfEnd), Result(true, {Road(30), Road(50), Road(70), aheadOfEnd}));
    EXPECT_EQ(Walk({14, 0, 47}, {27, 0, 53}), Result(true, {Road(20), {27, 0, 53}})) << "over the middle of one link";
    // The start is 31 away from the nearest road point.
    EXPECT_EQ(Walk({10, 0, 19}, behindEnd), Result(false, {})) << "out of range of the road";

    // The link from x = 50 to x = 70 gets way points stored from far to near. With m_ordered false
    // they are walked in reverse, 55 before 65.
    roads.m_roadPoint[2].m_child[1].m_path =
        std::make_shared<std::vector<runtime::Vec2>>(std::vector<runtime::Vec2>{{65, 55}, {55, 55}});
    roads.m_roadPoint[2].m_child[1].m_ordered = false;
    EXPECT_EQ(Walk({14, 0, 47}, aheadOfEnd),
              Result(true, {Road(30), Road(50), {55, 0, 55}, {65, 0, 55}, Road(70), aheadOfEnd}));
}

TEST_F(Path3DTest, GoesAroundTheWallsThatSeparateTheEndsFromTheRoad) {
    std::vector<uint8_t>& cells = *grid.m_data;
    // Cells 5 to 32 and 68 to 95 of row 47 become walls, between the ends at z = 44 and the road
    // at z = 50. The row between them stays open from 33 to 67.
    std::fill_n(cells.begin() + 5 + 47 * 100, 28, TerrainGrid::kBlocked);
    std::fill_n(cells.begin() + 68 + 47 * 100, 28, TerrainGrid::kBlocked);
    const auto isWalkable = [&](const std::vector<Vec3>& path) {
        for (std::size_t i = 1; i < path.size(); ++i) {
            for (float share = 0; share <= 1; share += 0.01f) {
                // Path points are lower corners of cells, so half a cell is added to sample the
                // line between cell centres.
                const Vec3 at = runtime::Lerp(path[i - 1], path[i], share) + Vec3{0.5f, 0, 0.5f};
                if (grid.GetTerrainBlock(static_cast<int32_t>(at.x), static_cast<int32_t>(at.z))) {
                    return false;
                }
            }
        }
        return true;
    };
    // Alongside the road, and beyond its ends.
    for (const auto& [from, to] : {std::pair(Vec3{20, 0, 44}, Vec3{81, 0, 44}), {{8, 0, 44}, {92, 0, 44}}}) {
        const auto [found, path] = Walk(from, to);
        EXPECT_TRUE(found);
        EXPECT_EQ(std::pair(path.front(), path.back()), std::pair(from, to));
        EXPECT_THAT(path, testing::IsSupersetOf({Road(30), Road(50), Road(70)}));
        EXPECT_TRUE(isWalkable(path)) << from.x;
    }
    // The target lies inside the second wall. The path still counts as found and ends at (76, 48),
    // in the row beside the wall.
    EXPECT_EQ(Walk(Road(45), {80, 0, 47}), Result(true, {Road(50), Road(70), Road(70), {76, 0, 48}}))
        << "as near as the straight line leads";
}

TEST_F(Path3DTest, ABlockedRoadLeadsUpToTheObstacleAndPointsWithoutKeysGiveAGridPath) {
    (*grid.m_data)[60 + 50 * 100] = TerrainGrid::kBlocked;
    // The link from 50 to 70 crosses the blocked cell at 60. The path is kept up to 59, the last
    // free cell, but reported as not found.
    EXPECT_EQ(Walk({5, 0, 45}, {95, 0, 55}), Result(false, {Road(10), Road(30), Road(50), Road(59)}));

    for (PathNode& point : roads.m_roadPoint) {
        point.m_key.clear();
    }
    // Row 45 is free, so the grid path is a straight line with two corners. The cell blocked above
    // is not in its way.
    EXPECT_EQ(Walk({5, 0, 45}, {95, 0, 45}), Result(true, {{5, 0, 45}, {95, 0, 45}}));
}

TEST_F(Path3DTest, APathPointMapChoosesTheRoadPoints) {
    // Each entry gives a road point and a range of cell indexes. Cell (30, 50) is 5030, so x = 2
    // belongs to point 0, x = 40 to point 77 and x = 98 to point 4.
    pointMap.BuildInternalData(std::vector<PathMapNode>{{0, 0, 5030}, {77, 5030, 5060}, {4, 5060, 10000}});
    pointMap.Initialization(grid);
    EXPECT_EQ(Walk(Road(2), Road(98)), Result(true, {Road(2), Road(30), Road(50), Road(70), Road(98)}));
    // Both ends belong to point 0, so the road is not used and the path is direct.
    EXPECT_EQ(Walk(Road(2), Road(20)), Result(true, {Road(2), Road(20)}));
    EXPECT_EQ(Walk(Road(2), Road(40)), Result(false, {})) << "a road point that does not exist";
}

TEST_F(Path3DTest, ClassifiesAPointBesideTheRoad) {
    Vec3 entry;
    // The results tell a point before the link (0) from one close to its far end (1) and one in
    // between (2). For the last, entry receives the point at which to join: 14, a little ahead of
    // the walker at 13.
    EXPECT_EQ(Path3D::CalcRepairNode({0, 0, 0}, {10, 0, 0}, {20, 0, 0}, entry), 0);
    EXPECT_EQ(Path3D::CalcRepairNode({19, 0, 0}, {10, 0, 0}, {20, 0, 0}, entry), 1);
    EXPECT_EQ(Path3D::CalcRepairNode({13, 0, 1}, {10, 0, 0}, {30, 0, 0}, entry), 2);
    EXPECT_EQ(entry, (Vec3{14, 0, 0}));
}

TEST_F(Path3DTest, TheNearestWalkablePointMayLieBesideTheLine) {
    for (int x = 40; x <= 50; ++x) {
        (*grid.m_data)[x + 50 * 100] = TerrainGrid::kBlocked;
    }
    // The map asks the search, so the wall must be loaded before the calls below.
    AStarSearch::Initialization(grid, DynamicBlock(), false);
    // The target is inside the wall. The free cell next to it, one row down, is nearer than 39.5,
    // where the line from the start meets the wall.
    EXPECT_LT(runtime::Length(map.GetNearGrid(map, 32.5f, 50.5f, 48.5f, 50.5f) - Vec3{48.5f, 0, 49.5f}), 0.001f);
    // Without a distance to walk, the position comes back unchanged although it is blocked.
    EXPECT_EQ(map.GetNearGrid(map, 45, 50, 45, 50), Road(45));
    // A target far outside the number range of cells leaves the walker at the start.
    EXPECT_EQ(map.GetNearGrid(map, 5, 50, -1e30f, 50), Road(5));
}

}  // namespace
