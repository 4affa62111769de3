#include <gmock/gmock.h>

#include "runtime/core/Log.h"
#include "scene/path/DAGSearch.h"
#include "scene/path/PathPointMap.h"
#include "scene/path/RoadPointData.h"
#include "tests/support/PathBlocks.h"

namespace LightQz {
namespace {

/// One short cut of weight 7.9 through two points, from road point 0 to road point 1.
Bytes OneShortCut() {
    return Bytes().Int(1).Float(7.9).Int(2, 100, 200, 300, 400).Int(1, 0, 1);
}

void ExpectTwoPointsWithALinkAndAShortCut(const RoadNetwork& roads) {
    ASSERT_EQ(roads.m_roadPoint.size(), 2u);
    const PathNode &first = roads.m_roadPoint[0], &second = roads.m_roadPoint[1];
    EXPECT_EQ(first.m_x, 12.34f);
    EXPECT_EQ(first.m_value, 3);
    ASSERT_EQ(first.m_child.size(), 2u);
    ASSERT_EQ(second.m_child.size(), 1u);
    const PathNodeChild &plain = first.m_child[0], &forth = first.m_child[1], &back = second.m_child[0];
    EXPECT_EQ(std::tuple(plain.m_x, plain.m_y, plain.m_w, plain.m_value), std::tuple(5.0f, -6.0f, 20, 4));
    EXPECT_EQ(plain.m_path, nullptr);
    EXPECT_EQ(std::tuple(forth.m_x, forth.m_w, forth.m_ordered), std::tuple(5.0f, 7, true));
    EXPECT_EQ(std::tuple(back.m_x, back.m_w, back.m_ordered), std::tuple(12.34f, 7, false));
    EXPECT_EQ(*forth.m_path, (std::vector<runtime::Vec2>{{1, 2}, {3, 4}}));
    EXPECT_EQ(back.m_path, forth.m_path);
}

TEST(RoadNetworkTest, ReadsAndWritesThe3DForm) {
    RoadPointData roads;
    const Bytes body =
        Bytes().Int(2).Int(10, 1234, 0, 3, 1).Int(11, 1, 20, 4).Int(11, 500, -600, 0, 0).Add(OneShortCut());
    ASSERT_TRUE(ReadBlockBody(roads, 3, body));
    ExpectTwoPointsWithALinkAndAShortCut(roads);
    EXPECT_EQ(roads.m_roadPoint[1].m_mapIndex, 1);
    EXPECT_EQ(roads.m_roadPoint[1].m_key, "");

    RoadPointData copy;
    roads.CloneTo(&copy, false);
    ExpectTwoPointsWithALinkAndAShortCut(copy);

    roads.m_roadPoint[0].m_x = 12.349f;
    const Bytes first = Bytes().Int(10, 1234, 0, 3, 2).Int(11, 1, 20, 4).Int(0, 1, 7, 0);
    const Bytes second = Bytes().Int(11, 500, -600, 0, 1).Int(0, 0, 7, 0);
    EXPECT_EQ(WrittenBlockBody(roads), Bytes().Int(2).Add(first).Add(second).Add(OneShortCut()).all);

    for (Bytes cut = body; !cut.all.empty();) {
        cut.all.pop_back();
        EXPECT_FALSE(ReadBlockBody(roads, 3, cut)) << cut.all.size();
        EXPECT_TRUE(roads.m_roadPoint.empty());
    }
}

TEST(RoadNetworkTest, ReadsTheOld3DFormsWithKeysInsteadOfIndexes) {
    const runtime::Log::Capture log;
    const Bytes points = Bytes().Int(2).Int(10, 1234, 0, 3, 1).Int(11, 500, -600, 20, 4).Int(11, 500, -600, 0, 0);
    RoadPointData roads;
    ASSERT_TRUE(ReadBlockBody(roads, 2, Bytes(points).Add(OneShortCut())));
    ExpectTwoPointsWithALinkAndAShortCut(roads);
    for (const int32_t version : {1, 0, 4}) {
        ASSERT_TRUE(ReadBlockBody(roads, version, points));
        EXPECT_EQ(roads.m_roadPoint[0].m_key, "12.34_0");
        EXPECT_EQ(roads.m_roadPoint[0].m_child[0].m_key, "5_-6");
        EXPECT_EQ(roads.m_roadPoint[1].m_mapIndex, 0);
    }
}

TEST(RoadNetworkTest, The2DFormHasNoNumbers) {
    const runtime::Log::Capture log;
    const Bytes points = Bytes().Int(2).Int(1234, 0, 3, 1).Int(1, 20, 4).Int(500, -600, 0, 0);
    PathPointData2D roads;
    for (const int32_t version : {1, 2}) {
        ASSERT_TRUE(ReadBlockBody(roads, version, Bytes(points).Add(OneShortCut())));
        ExpectTwoPointsWithALinkAndAShortCut(roads);
    }
    ASSERT_TRUE(ReadBlockBody(roads, 1, Bytes(points).Int(0, 0)));
    EXPECT_EQ(WrittenBlockBody(roads), Bytes(points).Int(0, 0).all);
}

TEST(RoadNetworkTest, WarnsAboutLinksToMissingPointsAndRefusesBadPairs) {
    const runtime::Log::Capture log;
    PathPointData2D roads;
    ASSERT_TRUE(ReadBlockBody(roads, 1, Bytes().Int(1).Int(100, 100, 0, 2).Int(5, 1, 0).Int(-2, 1, 0).Int(0, 0)));
    EXPECT_TRUE(log.Contains("路点没有该索引, 数据是否损坏了? 索引:5"));
    EXPECT_TRUE(log.Contains("索引:-2"));
    EXPECT_EQ(roads.m_roadPoint[0].m_child[0].m_x, 0);

    EXPECT_TRUE(ReadBlockBody(roads, 1, Bytes().Int(-1, 0, 0)));
    const Bytes onePoint = Bytes().Int(1).Int(0, 0, 0, 0);
    for (const Bytes& rest :
         {OneShortCut(), Bytes().Int(0).Int(1, 0, 0), Bytes().Int(-1, 0), Bytes().Int(INT32_MAX, 0)}) {
        EXPECT_FALSE(ReadBlockBody(roads, 1, Bytes(onePoint).Add(rest)));
    }
}

TEST(RoadNetworkTest, Routes) {
    struct Link {
        int32_t from, to, weight;
    };
    const struct {
        const char* what;
        std::vector<Link> links;
        int32_t end;
        std::vector<int32_t> route;
        int64_t weight;
    } cases[] = {
        {"start is end", {{0, 1, 1}, {1, 0, 1}}, 0, {0}, 0},
        {"links have a direction", {{1, 0, 1}}, 1, {}, 0},
        {"the first of equal routes", {{0, 2, 4}, {0, 1, 1}, {1, 3, 4}, {2, 3, 1}}, 3, {0, 2, 3}, 5},
        {"improved while queued", {{0, 1, 1}, {0, 2, 9}, {1, 2, 1}, {2, 3, 1}}, 3, {0, 1, 2, 3}, 3},
        {"improved after expansion", {{0, 1, 9}, {0, 2, 2}, {1, 3, 1}, {2, 1, 2}}, 3, {0, 2, 1, 3}, 10},
        {"missing targets", {{0, 4, 1}, {0, -2, 1}, {0, 1, 1}}, 1, {0, 1}, 1},
        {"large sums", {{0, 1, INT32_MAX}, {1, 0, INT32_MAX}, {1, 2, 1}}, 2, {0, 1, 2}, int64_t{INT32_MAX} + 1},
        {"negative cycle through the start", {{0, 1, 1}, {1, 0, -5}}, 1, {0, 1}, 1},
        {"negative cycle on the way", {{0, 1, 1}, {1, 2, 1}, {2, 1, -5}, {2, 3, 1}}, 3, {}, 0},
    };
    for (const auto& c : cases) {
        std::vector<PathNode> points(4);
        for (int32_t i = 0; i < 4; ++i) {
            points[i].m_mapIndex = i;
        }
        for (const Link& link : c.links) {
            PathNodeChild& child = points[link.from].m_child.emplace_back();
            child.m_mapIndex = link.to;
            child.m_w = link.weight;
        }
        const DAGSearch::Route route = DAGSearch::Solve(points[0], points[c.end], points).value_or(DAGSearch::Route());
        std::vector<int32_t> indexes;
        for (const PathNode* point : route.points) {
            indexes.push_back(point->m_mapIndex);
        }
        EXPECT_EQ(indexes, c.route) << c.what;
        EXPECT_EQ(route.m_weight, c.weight) << c.what;
    }
}

// The runs of 10, 15, 10 and 10 cells with the road points 0, 1, none and 0, in both stored forms.
Bytes PackedTree() {
    return Bytes().Int(2, 4).Short(10).Short(15).Short(0).Short(0x0101).Short(0xFF00).Short(0);
}
Bytes WideTree() {
    return Bytes().Int(2, 4).Short(10).Short(15).Short(0).Short(0).Short(1).Short(1).Short(255).Short(0).Int(0);
}

TEST(PathPointMapTest, FindsTheRoadPointOfACellInEveryStoredForm) {
    PathPointMap packed, wide;
    PathPointMap2D map2D;
    ASSERT_TRUE(ReadBlockBody(packed, 1, Bytes().Byte(1).Add(PackedTree())));
    ASSERT_TRUE(ReadBlockBody(wide, 2, Bytes().Byte(1).Add(WideTree())));
    ASSERT_TRUE(ReadBlockBody(map2D, 1, PackedTree()));
    for (PathPointMapBase* map : std::initializer_list<PathPointMapBase*>{&packed, &wide, &map2D}) {
        EXPECT_EQ(map->m_core.Find(0, 0), 255);
        map->Initialization(TerrainBlock2D(MapRowOfCells(5, 9)));
        for (int32_t cell = -5; cell < 55; ++cell) {
            EXPECT_EQ(map->m_core.Find(cell % 5, cell / 5), cell < 10 || cell >= 35 ? 0 : cell < 25 ? 1 : 255) << cell;
        }
        EXPECT_EQ(map->m_core.Find(INT32_MAX, INT32_MAX), 0);
    }
}

TEST(PathPointMapTest, WritesWhatWasBuilt) {
    PathPointMap map;
    EXPECT_EQ(WrittenBlockBody(map), Bytes().Byte(0).all);
    map.BuildInternalData(std::vector<PathMapNode>{{0, 0, 10}, {1, 10, 25}, {-1, 25, 35}, {0, 35, 45}});
    EXPECT_EQ(WrittenBlockBody(map), Bytes().Byte(1).Add(WideTree()).all);

    PathPointMap2D map2D;
    map2D.BuildInternalData(std::vector<PathMapNode2D>{{0, 0, 10}, {1, 10, 25}, {-1, 25, 35}, {0, 35, 45}});
    EXPECT_FALSE(map2D.m_enable);
    EXPECT_EQ(WrittenBlockBody(map2D), PackedTree().all);
    map2D.m_core.BuildFragmentTree(5);
    EXPECT_EQ(map2D.m_core.Find(0, 5), 65535);
}

TEST(PathPointMapTest, SplitsLongRunsAndDoesNotWriteIndexesThatDoNotFit) {
    FragmentTree tree;
    tree.BuildMapData(std::vector<PathMapNode>{{3, 0, 140000}, {4, 140000, 140001}, {5, 140001, 140002}});
    tree.BuildFragmentTree(1000);
    EXPECT_EQ(tree.Find(999, 139), 3);
    EXPECT_EQ(tree.Find(0, 140), 4);

    std::vector<PathMapNode2D> manyLengths;
    for (int32_t length = 1; length <= 257; ++length) {
        manyLengths.emplace_back(0, 0, length);
    }
    for (const auto& runs : {manyLengths, {{256, 0, 1}}}) {
        PathPointMap2D map;
        map.BuildInternalData(runs);
        RuvoStream stream({}, false);
        EXPECT_FALSE(map.WriteBlockData(stream));
        EXPECT_EQ(stream.Length(), 0u);
    }
}

TEST(PathPointMapTest, RefusesDamagedTrees) {
    for (const Bytes& tree : {Bytes().Int(0), Bytes().Int(-1, 0), Bytes().Int(1, INT32_MAX).Short(1),
                              Bytes().Int(1, 1).Short(5).Short(1).Short(1)}) {
        PathPointMap map;
        PathPointMap2D map2D;
        EXPECT_FALSE(ReadBlockBody(map, 2, Bytes().Byte(1).Add(tree)));
        EXPECT_FALSE(ReadBlockBody(map2D, 1, tree));
        EXPECT_FALSE(map.m_enable || map2D.m_enable);
    }
}

}  // namespace
}  // namespace LightQz
