// A road network and a path-point map in any stored form, followed by route searches and lookups on them.

#include <algorithm>

#include "fuzz/Driver.h"
#include "scene/path/DAGSearch.h"
#include "scene/path/PathPointMap.h"
#include "scene/path/RoadPointData.h"
#include "tests/support/PathBlocks.h"

using namespace LightQz;

namespace {

/// A route must begin at the start and follow links.
void CheckFuzzedRoute(const PathNode& start, const PathNode& end, const RoadNetwork& roads) {
    // Finding no route is a valid answer, so only a returned one is checked.
    const auto route = DAGSearch::Solve(start, end, roads.m_roadPoint);
    if (!route) {
        return;
    }
    // The start must be the very same node, while the end is compared by its map index.
    bool valid = route->points.front() == &start && route->points.back()->m_mapIndex == end.m_mapIndex;
    for (std::size_t i = 1; i < route->points.size(); ++i) {
        const std::vector<PathNodeChild>& links = route->points[i - 1]->m_child;
        valid = valid && std::any_of(links.begin(), links.end(), [&](const PathNodeChild& link) {
                    return link.m_mapIndex == route->points[i]->m_mapIndex;
                });
    }
    if (!valid) {
        __builtin_trap();
    }
}

// Reads both structures, searches from up to four starts to the last point, then writes the roads
// and reads them back.
template <class Roads, class Map>
void UseRoads(RuvoStream& stream, int32_t roadVersion, int32_t mapVersion) {
    Roads roads;
    Map map;
    ReadBlockBody(roads, roadVersion, stream);
    ReadBlockBody(map, mapVersion, stream);
    map.Initialization(TerrainBlock2D(MapRowOfCells(16, 1)));
    for (int i = 0; i < 4; ++i) {
        const int32_t x = stream.ReadInt(), y = stream.ReadInt();
        // The first start is looked up through the map, the other three are the points 0, 1 and 2.
        // The coordinates are read in each round, even where they go unused.
        const PathNode* start = roads.PointAt(i == 0 ? map.m_core.Find(x, y) : i - 1);
        if (start != nullptr) {
            CheckFuzzedRoute(*start, roads.m_roadPoint.back(), roads);
        }
    }
    Roads again;
    Bytes written;
    written.all = WrittenBlockBody(roads);
    // The copy is read with the version that writing uses, which may differ from the one the input
    // was read with.
    if (!ReadBlockBody(again, again.GetVersion().WriteVersion(), written) ||
        again.m_roadPoint.size() != roads.m_roadPoint.size()) {
        __builtin_trap();
    }
    // The result is dropped, as only the writing itself is exercised.
    WrittenBlockBody(map);
}

void ReadRoadNetworks(std::span<const uint8_t> bytes) {
    RuvoStream stream(MemoryBuffer({bytes.begin(), bytes.end()}), true);
    const uint8_t how = stream.ReadOneByte();
    if ((how & 1) != 0) {
        UseRoads<PathPointData2D, PathPointMap2D>(stream, 1, 1);
    } else {
        // For 12, bit 0 is clear, the road version is 6 & 3 = 2 and the map version is 1 + 1 = 2.
        // Road versions range from 0 to 3, map versions from 1 to 2.
        UseRoads<RoadPointData, PathPointMap>(stream, how >> 1 & 3, 1 + (how >> 3 & 1));
    }
}

const FuzzTarget fuzzRoadNetworks("RoadNetworks", &ReadRoadNetworks);

}  // namespace
