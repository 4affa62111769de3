/*
 * Finds ways across a 3D map by combining a grid search, a straight-line test and a search of the
 * road graph. FindRoadPath picks one of two schemes. With an enabled path-point map, it looks up a
 * road point for both ends and uses grid paths to reach and leave the road. Otherwise it searches
 * for linked points nearby, tests the road stretch by stretch, and RepairPath trims the joints at
 * both ends. The line test is bound statically, so the path finder constructed last determines
 * which map it tests.
 */
#include "scene/path/Path3D.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "kernel/core/LDebug.h"
#include "kernel/math/MathEx.h"
#include "scene/core/BlockLists.h"
#include "scene/core/Map.h"
#include "scene/core/MapCsv.h"
#include "scene/path/AStarSearch.h"
#include "scene/path/DAGSearch.h"
#include "scene/path/LineTest.h"
#include "scene/path/PathPointMap.h"
#include "scene/path/RoadPointData.h"

namespace LightQz {

using runtime::Vec3;

namespace {

// Road points are two-dimensional records, so their y becomes the world z.
Vec3 OnGround(const PathNode& point) {
    return {point.m_x, 0, point.m_y};
}

void AppendPoints(Path3D::Points& to, std::span<const Vec3> points) {
    to.insert(to.end(), points.begin(), points.end());
}

bool IsStraightWalk(Vec3 from, Vec3 to) {
    return LineTestAlgorithm::Connected(from.x, from.z, to.x, to.z);
}

/// The grid path without a step limit. It is empty if there is none.
Path3D::Points GridPath(Vec3 from, Vec3 to) {
    Path3D::Path path;
    Path3D::FindAStarPath(from.x, from.z, to.x, to.z, INT32_MAX, path);
    return path.ToList();
}

Path3D::Points ExpandRoute(std::span<const PathNode* const> route) {
    Path3D::Points points;
    for (const runtime::Vec2 point : DAGSearch::WayPoints(route)) {
        points.push_back({point.x, 0, point.y});
    }
    return points;
}

}  // namespace

// The nodes are a span over the network's own list, so that list must not be reallocated while the
// path finder lives. Whether the point map is enabled is checked only here; enabling it later has
// no effect on this object.
Path3D::Path3D(const Map& map, const TerrainBlockData& grid, RoadNetwork& roads, const PathPointMapBase* pointMap)
    : m_map(map),
      m_cellSize{map.GetMapCsv()->iBlockSize_X, map.GetMapCsv()->iBlockSize_Y},
      m_vNodes(roads.m_roadPoint),
      m_pointMap(pointMap != nullptr && pointMap->m_enable ? pointMap : nullptr) {
    LineTestAlgorithm::Initialization(runtime::Bind<&Map::CanArriveInt>(&map), grid);
    s_lineTestOwner = this;
    if (std::ssize(m_vNodes) > ROAD_MAX_COUNT) {
        LDebug::Error("The number of road signs exceeds the maximum limit!");
    }
}

// Only the current owner may unbind the line test. If map B's path finder is created before map
// A's is destroyed, A's destructor must leave B's binding in place.
Path3D::~Path3D() {
    if (s_lineTestOwner == this) {
        s_lineTestOwner = nullptr;
        LineTestAlgorithm::Reset();
    }
}

Vec3 Path3D::TransGridToPosition(int32_t x, int32_t z) const {
    return {m_cellSize.x * static_cast<float>(x), 0, m_cellSize.y * static_cast<float>(z)};
}

// Rounding down keeps negative positions in the right cell: with a cell size of 2, -0.5 belongs to
// cell -1, whereas truncation would put it in cell 0.
int32_t Path3D::TransPositionToGridX(float x) const {
    return MathEx::FloorToInt(x / m_cellSize.x);
}

int32_t Path3D::TransPositionToGridY(float z) const {
    return MathEx::FloorToInt(z / m_cellSize.y);
}

bool Path3D::FindAStarPath(float sx, float sy, float ex, float ey, int32_t stepLimit, Path& path) {
    return AStarSearch::GetAnswer(AStarSearch::FindPath(sx, sy, ex, ey, stepLimit), path);
}

// The test must run first, because LastArrival reports the cell that this run reached.
bool Path3D::LineTest(float x1, float y1, float x2, float y2, Vec3& last) const {
    const bool connected = LineTestAlgorithm::Connected(x1, y1, x2, y2);
    last = TransGridToPosition(LineTestAlgorithm::LastArrival().x, LineTestAlgorithm::LastArrival().y);
    return connected;
}

// The points are appended whatever the result, so a caller that gets false may still have received
// the part of the way before a blocked road.
bool Path3D::FindRoadPath(float x0, float y0, float x1, float y1, Path& path) {
    const Vec3 start{x0, 0, y0}, end{x1, 0, y1};
    Points points;
    const bool found = m_pointMap != nullptr ? RoadPathNew(start, end, points) : RoadPathOld(start, end, points);
    for (const Vec3 point : points) {
        path.Add(point);
    }
    return found;
}

const PathNode* Path3D::GetNearRoadPoint(float x, float y) const {
    if (m_pointMap == nullptr) {
        return nullptr;
    }
    const int32_t index = m_pointMap->m_core.Find(TransPositionToGridX(x), TransPositionToGridY(y));
    // The tree answers s_max where no road point serves the cell. Other indexes are still checked
    // against the node list, since the map and the network are separate blocks.
    return index != FragmentTree::s_max ? ElementOrNull(m_vNodes, index) : nullptr;
}

std::vector<const PathNode*> Path3D::GetRoadList(const PathNode& from, const PathNode& to) const {
    std::optional<DAGSearch::Route> route = DAGSearch::Solve(from, to, m_vNodes);
    return route ? std::move(route->points) : std::vector<const PathNode*>();
}

bool Path3D::RoadPathNew(Vec3 start, Vec3 end, Points& path) const {
    const PathNode *first = GetNearRoadPoint(start.x, start.z), *last = GetNearRoadPoint(end.x, end.z);
    if (first == nullptr || last == nullptr) {
        return false;
    }
    const std::vector<const PathNode*> route = GetRoadList(*first, *last);
    // Both end points of the route are dropped below, so a shorter route would leave at most one
    // point to follow. A missing route has size 0 and takes this branch too.
    if (route.size() <= 3) {
        path = GridPath(start, end);
        return true;
    }
    // For a route P0 to P4, the way is the grid path from the start to P1, the road P1 to P3, and
    // the grid path from P3 to the end. P0 and P4 are skipped because they may lie behind the
    // start or beyond the end.
    const auto inner = std::span(route).subspan(1, route.size() - 2);
    path = GridPath(start, OnGround(*inner.front()));
    if (!path.empty()) {
        // The last grid corner stands for the cell of the first inner point, which follows with
        // its exact position.
        path.pop_back();
    }
    AppendPoints(path, ExpandRoute(inner));
    if (const Points back = GridPath(OnGround(*inner.back()), end); !back.empty()) {
        AppendPoints(path, std::span(back).subspan(1));
    }
    return true;
}

// Stores the distance in each accepted node, which is why the network is not const here. Points
// without links are left out, because no route could leave them.
std::vector<const PathNode*> Path3D::NearRoadPoints(Vec3 position) {
    std::vector<const PathNode*> candidates;
    for (PathNode& point : m_vNodes) {
        const float distance = runtime::Length(OnGround(point) - position);
        if (!point.m_child.empty() && distance < NEAR_MAX_RANGE) {
            // The range check uses the exact distance, but the order uses whole units. Points at
            // 12.9 and 12.2 therefore tie at 12, and the stable sort keeps them in list order.
            point.m_w = std::trunc(distance);
            candidates.push_back(&point);
        }
    }
    std::ranges::stable_sort(candidates, {}, &PathNode::m_w);
    return candidates;
}

// Makes two passes, so a point in a straight line wins over a nearer one that needs a detour. On
// success the segment holds the start and at least one more point, which RoadPathOld relies on
// when it trims both ends.
const PathNode* Path3D::GetNearRoadPointBegin(Vec3 start, Points& segment) {
    const std::vector<const PathNode*> candidates = NearRoadPoints(start);
    segment = {start};
    for (const PathNode* point : candidates) {
        if (IsStraightWalk(start, OnGround(*point))) {
            segment.push_back(OnGround(*point));
            return point;
        }
    }
    for (const PathNode* point : candidates) {
        if (const Points way = GridPath(start, OnGround(*point)); !way.empty()) {
            AppendPoints(segment, way);
            return point;
        }
    }
    return nullptr;
}

const PathNode* Path3D::GetNearRoadPointEnd(Vec3 end, Points& segment) {
    const std::vector<const PathNode*> candidates = NearRoadPoints(end);
    for (const PathNode* point : candidates) {
        if (IsStraightWalk(OnGround(*point), end)) {
            segment = {OnGround(*point), end};
            return point;
        }
    }
    for (const PathNode* point : candidates) {
        segment = {OnGround(*point)};
        // If the end itself is not walkable, no grid path can be expected, so the nearest
        // candidate is taken and the segment stops at the last cell that the line towards the end
        // reaches.
        if (!m_map.CanArriveFloat(end.x, end.z)) {
            LineTest(point->m_x, point->m_y, end.x, end.z, segment.emplace_back());
            return point;
        }
        if (const Points way = GridPath(OnGround(*point), end); !way.empty()) {
            AppendPoints(segment, way);
            return point;
        }
    }
    return nullptr;
}

Path3D::Points Path3D::RoadPathOne(const PathNode& from, const PathNode& to) const {
    return from.m_key == to.m_key ? Points{OnGround(from)} : ExpandRoute(GetRoadList(from, to));
}

bool Path3D::RoadPathOld(Vec3 start, Vec3 end, Points& path) {
    Points startSegment, endSegment;
    const PathNode* first = GetNearRoadPointBegin(start, startSegment);
    const PathNode* last = first != nullptr ? GetNearRoadPointEnd(end, endSegment) : nullptr;
    if (last == nullptr) {
        return false;
    }
    // Removes the start itself and the final point, whose place the first road point takes. For a
    // straight walk this leaves the segment empty.
    startSegment.pop_back();
    startSegment.erase(startSegment.begin());
    // This has to be read before the loop, which may clear the segment. It differs from the
    // requested end when that is not walkable.
    const Vec3 reachableEnd = endSegment.back();

    Points road = RoadPathOne(*first, *last);
    bool broken = false;
    for (std::size_t i = 1; i < road.size() && !broken; ++i) {
        Vec3 reached;
        broken = !LineTest(road[i - 1].x, road[i - 1].z, road[i].x, road[i].z, reached);
        if (broken) {
            // If the stretch from road[1] to road[2] is blocked, i is 2: the road keeps its points
            // 0 and 1 and gains the last cell reached. The prepared end segment starts beyond the
            // block, so it is dropped.
            road.resize(i);
            road.push_back(reached);
            endSegment.clear();
        }
    }
    path = RepairPath(start, reachableEnd, startSegment, std::move(road), endSegment);
    return !broken;
}

// Chooses by road length. Three or more points leave room to cut each end separately, and two
// points are cut at their middle if either end lies ahead of its corner. A single point is
// bypassed by a direct grid path where one exists. In the remaining cases the three parts are
// simply joined.
Path3D::Points Path3D::RepairPath(Vec3 start, Vec3 end, const Points& startSegment, Points road,
                                  const Points& endSegment) const {
    Vec3 unused;
    if (road.size() >= 3) {
        return RepairLongRoad(start, end, startSegment, std::move(road), endSegment);
    }
    if (road.size() == 2 &&
        (CalcRepairNode(start, road[0], road[1], unused) != 0 || CalcRepairNode(end, road[1], road[0], unused) != 0)) {
        return RepairShortRoad(start, end, startSegment, std::move(road), endSegment);
    }
    Points path = road.size() == 1 ? GridPath(start, end) : Points();
    if (path.empty()) {
        path = startSegment;
        AppendPoints(path, road);
        AppendPoints(path, endSegment);
    }
    return path;
}

Path3D::Points Path3D::RepairShortRoad(Vec3 start, Vec3 end, const Points& startSegment, Points road,
                                       const Points& endSegment) const {
    // For a road from (0, 0, 0) to (10, 0, 0) the middle is (5, 0, 0). If both ends reach it in a
    // straight line, the result is just the middle and the end, without either road point.
    const Vec3 middle = (road[0] + road[1]) / 2;
    Points path = IsStraightWalk(start, middle) ? Points{middle} : GridPath(start, middle);
    if (path.empty()) {
        path = startSegment;
    } else {
        road.erase(road.begin());
    }
    const Points toEnd = IsStraightWalk(middle, end) ? Points{end} : GridPath(middle, end);
    if (toEnd.empty()) {
        AppendPoints(path, road);
    }
    AppendPoints(path, toEnd.empty() ? endSegment : toEnd);
    return path;
}

Path3D::Points Path3D::RepairLongRoad(Vec3 start, Vec3 end, const Points& startSegment, Points road,
                                      const Points& endSegment) const {
    Vec3 entry, exit;
    const int32_t startCase = CalcRepairNode(start, road[0], road[1], entry);
    const int32_t endCase = CalcRepairNode(end, road.back(), road[road.size() - 2], exit);

    Points path;
    // On a road A, B, C, D, a start that lies ahead of A and sees B goes straight to B, so A is
    // dropped and no extra points are needed.
    bool skipsFirst = startCase != 0 && IsStraightWalk(start, road[1]);
    if (startCase != 0 && !skipsFirst) {
        path = GridPath(start, startCase == 1 ? road[1] : entry);
        skipsFirst = !path.empty();
        if (skipsFirst && startCase == 2) {
            // The grid path consists of cell corners, so the exact entry point is added before the
            // road continues.
            path.push_back(entry);
        }
    }
    if (skipsFirst) {
        road.erase(road.begin());
    } else {
        path = startSegment;
    }

    // At least two points remain even after the first was erased, so this index is valid and still
    // names the neighbour of the last point.
    const Vec3 beforeLast = road[road.size() - 2];
    Points toEnd;
    if (endCase != 0 && IsStraightWalk(end, beforeLast)) {
        toEnd = {end};
    } else if (endCase != 0) {
        toEnd = GridPath(endCase == 1 ? beforeLast : exit, end);
        if (endCase == 2 && !toEnd.empty()) {
            toEnd.insert(toEnd.begin(), exit);
        }
    }
    if (!toEnd.empty()) {
        road.pop_back();
    }
    AppendPoints(path, road);
    AppendPoints(path, toEnd.empty() ? endSegment : toEnd);
    return path;
}

// With b at (0, 0, 0) and c at (10, 0, 0), a at (-3, 0, 1) gives 0, (1, 0, 1) gives 1 because it
// is within 2 of b, (9, 0, 0) gives 1 because 10 <= 9 + 2, and (4, 0, 3) gives 2 because its
// distance is 5. `d` is written only in the last case.
int32_t Path3D::CalcRepairNode(Vec3 a, Vec3 b, Vec3 c, Vec3& d) {
    const Vec3 toPoint = a - b, along = c - b;
    // The negated comparison also sends a right angle, a road of length zero and NaN to case 0.
    if (!(runtime::Dot(toPoint, along) > 0)) {
        return 0;
    }
    const float pointDistance = runtime::Length(toPoint), roadLength = runtime::Length(along);
    if (pointDistance <= 2 || roadLength <= pointDistance + 2) {
        return 1;
    }
    constexpr int kSteps = 10;
    d = {b.x, 0, b.z};
    // The step limit keeps `d` from running past `c`.
    for (int i = 0; i < kSteps && MathEx::FastDistance(b.x, b.z, d.x, d.z) < runtime::Dot(toPoint, toPoint); ++i) {
        d += Vec3{along.x / kSteps, 0, along.z / kSteps};
    }
    return 2;
}

}  // namespace LightQz
