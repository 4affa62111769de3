/*
 * Finds ways across a 2D map, by a grid search alone or along the road network. `RoadPath` looks
 * up the road point that serves each end, lets `DAGSearch` connect them and joins the road to a
 * grid path on each side, with a direct grid search as the fallback. The grid search and the line
 * test keep static state that the constructor sets up, so a `Path2D` must exist before the static
 * `FindAStarPath` is used.
 */
#include "scene/path/Path2D.h"

#include <optional>
#include <vector>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/math/MathEx.h"
#include "scene/core/BlockLists.h"
#include "scene/core/Map.h"
#include "scene/core/MapCsv.h"
#include "scene/path/AStar2D.h"
#include "scene/path/DAGSearch.h"
#include "scene/path/LineTest.h"
#include "scene/path/PathPointMap.h"
#include "scene/path/RoadPointData.h"

namespace LightQz {

namespace {

void SmoothIfWanted(Path2D::Path& path) {
    if (GlobalConfig::s_OptimizePath) {
        LineTest2D::OptimizePath(path);
    }
}

/// Appends the way from the start to the first road point and along the road to the end. Returns false, without
/// appending, if there is no way to that point or a dynamic block closes the road.
bool AppendRoadPath(runtime::Vec2 start, runtime::Vec2 end, std::span<const PathNode* const> route,
                    Path2D::Path& path) {
    const PathNode &first = *route.front(), &last = *route.back();
    const std::vector<runtime::Vec2> road = DAGSearch::WayPoints(route);
    for (std::size_t i = 1; i < road.size(); ++i) {
        if (LineTest2D::CrossesDynamicBlock(road[i - 1].x, road[i - 1].y, road[i].x, road[i].y)) {
            return false;
        }
    }
    Path2D::Path toRoad, toEnd;
    if (!Path2D::FindAStarPath(start.x, start.y, first.m_x, first.m_y, toRoad)) {
        return false;
    }
    // If the end cannot be reached from the road, a direct path replaces the road. If that fails
    // too, `toEnd` stays empty and the path stops at the last road point.
    if (Path2D::FindAStarPath(last.m_x, last.m_y, end.x, end.y, toEnd)) {
        toEnd.RemoveAt(0);
    } else if (Path2D::FindAStarPath(start.x, start.y, end.x, end.y, path)) {
        return true;
    }
    toRoad.RemoveAt(0);
    path.AddRange(toRoad);
    for (const runtime::Vec2 point : road) {
        path.Add({point.x, point.y, 0});
    }
    path.AddRange(toEnd);
    return true;
}

}  // namespace

Path2D::Path2D(const Map& map, const TerrainBlock2D& grid, const DynamicBlock2D& dynamicBlocks,
               const RoadNetwork& roads, const PathPointMapBase& pointMap)
    : m_cellSize{map.GetMapCsv()->iBlockSize_X, map.GetMapCsv()->iBlockSize_Y},
      m_vNodes(roads.m_roadPoint),
      m_pointMap(pointMap) {
    AStar2D::Initialization(grid, dynamicBlocks);
    // The map does not know the dynamic blocks, but a smoothed path must still lead around them.
    LineTest2D::Initialization(
        [&map](int32_t x, int32_t y) { return !AStar2D::IsDynamicBlock(x, y) && map.CanArriveInt(x, y); }, grid);
    // The delegate refers to `map`, so the destructor has to know whether it must drop it.
    s_lineTestOwner = this;
    if (std::ssize(m_vNodes) > ROAD_MAX_COUNT) {
        LDebug::Error("The number of road signs exceeds the maximum limit!");
    }
}

Path2D::~Path2D() {
    // A newer `Path2D` may have installed its own delegate, which the end of an older one must not
    // remove.
    if (s_lineTestOwner == this) {
        s_lineTestOwner = nullptr;
        LineTest2D::Reset();
    }
}

// Appends to `path`, or leaves it unchanged on failure. Smoothing covers the whole list, earlier
// points included.
bool Path2D::FindAStarPath(float sx, float sy, float ex, float ey, Path& path) {
    if (AStar2D::FindPath(sx, sy, ex, ey) < 2) {
        return false;
    }
    for (const GridCell cell : AStar2D::Path()) {
        const runtime::Vec2 corner = AStar2D::Offset(cell);
        path.Add({corner.x, corner.y, 0});
    }
    SmoothIfWanted(path);
    return true;
}

// Returns false only if an end has no road point. True does not promise that `path` received
// points, because the result of the direct search is not passed on.
bool Path2D::RoadPath(float sx, float sy, float ex, float ey, Path& path) const {
    const PathNode *first = GetNearRoadPoint(sx, sy), *last = GetNearRoadPoint(ex, ey);
    if (first == nullptr || last == nullptr) {
        return false;
    }
    const std::optional<DAGSearch::Route> route = DAGSearch::Solve(*first, *last, m_vNodes);
    // The span looks into `route`, which must outlive it.
    const std::span<const PathNode* const> points =
        route ? std::span(route->points) : std::span<const PathNode* const>();
    // The outer road points are cut off, so A, B, C, D is walked as B, C. Three points or fewer
    // would leave less than one road segment. Testing the size first also keeps `size() - 2` from
    // wrapping.
    if (points.size() <= 3 || !AppendRoadPath({sx, sy}, {ex, ey}, points.subspan(1, points.size() - 2), path)) {
        FindAStarPath(sx, sy, ex, ey, path);
    }
    // The pieces were smoothed separately, and this pass can also shorten the way across their
    // joints.
    SmoothIfWanted(path);
    return true;
}

const PathNode* Path2D::GetNearRoadPoint(float x, float y) const {
    if (!m_pointMap.m_enable) {
        return nullptr;
    }
    const int32_t index = m_pointMap.m_core.Find(TransPositionToGridX(x), TransPositionToGridY(y));
    return index != FragmentTree::s_max ? ElementOrNull(m_vNodes, index) : nullptr;
}

// With a cell width of 0.5, column 3 gives x 1.5, the cell's lower edge.
runtime::Vec3 Path2D::TransGridToPosition(int32_t x, int32_t y) const {
    return {m_cellSize.x * static_cast<float>(x), m_cellSize.y * static_cast<float>(y), 0};
}

runtime::Vec3 Path2D::TransPositionToGrid(float x, float y) const {
    return {static_cast<float>(TransPositionToGridX(x)), static_cast<float>(TransPositionToGridY(y)), 0};
}

int32_t Path2D::TransPositionToGridX(float x) const {
    return MathEx::FloorToInt(x / m_cellSize.x);
}

int32_t Path2D::TransPositionToGridY(float y) const {
    return MathEx::FloorToInt(y / m_cellSize.y);
}

}  // namespace LightQz
