#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "kernel/containers/BetterList.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class Map;
class PathPointMapBase;
class RoadNetwork;
class TerrainBlockData;
struct PathNode;

/// The path finder of one 3D map: grid paths, straight lines and paths along the road network. Positions are world x
/// and z, and every point that it produces has the height 0.
class Path3D {
public:
    using Path = BetterList<runtime::Vec3>;
    using Points = std::vector<runtime::Vec3>;

    /// More road points than this are logged as an error, but used.
    static constexpr int32_t ROAD_MAX_COUNT = 256;
    /// A position joins the road network at a point nearer than this.
    static constexpr int32_t NEAR_MAX_RANGE = 30;

    /// Binds the line test to the map. The map and the blocks must outlive the path finder. `pointMap` may be null.
    Path3D(const Map& map, const TerrainBlockData& grid, RoadNetwork& roads, const PathPointMapBase* pointMap);
    ~Path3D();
    Path3D(const Path3D&) = delete;
    Path3D& operator=(const Path3D&) = delete;

    /// Appends the lower corners of the path's cells, the start first. Returns false if there is no path.
    static bool FindAStarPath(float sx, float sy, float ex, float ey, int32_t stepLimit, Path& path);
    /// `last` is the lower corner of the last walkable cell.
    bool LineTest(float x1, float y1, float x2, float y2, runtime::Vec3& last) const;
    /// Appends a path along the roads. If a road is blocked, it appends the way up to there and returns false.
    bool FindRoadPath(float x0, float y0, float x1, float y1, Path& path);

    /// The road point that the path-point map gives for the position, or null.
    const PathNode* GetNearRoadPoint(float x, float y) const;
    /// The points of the route between two road points, with the intermediate points of its links. Points with equal
    /// keys count as one.
    Points RoadPathOne(const PathNode& from, const PathNode& to) const;
    /// Joins the start and the end to the road, and cuts the corners where they lie ahead of its first or last point.
    Points RepairPath(runtime::Vec3 start, runtime::Vec3 end, const Points& startSegment, Points road,
                      const Points& endSegment) const;
    /// How `a` lies relative to the road from `b` to `c`. 0: behind `b`. 1: near `b` or `c`, or past `c`. 2: alongside;
    /// then `d` is the first tenth of the road that is as far from `b` as `a` is.
    static int32_t CalcRepairNode(runtime::Vec3 a, runtime::Vec3 b, runtime::Vec3 c, runtime::Vec3& d);

    runtime::Vec3 TransGridToPosition(int32_t x, int32_t z) const;
    int32_t TransPositionToGridX(float x) const;
    int32_t TransPositionToGridY(float z) const;

private:
    bool RoadPathOld(runtime::Vec3 start, runtime::Vec3 end, Points& path);
    bool RoadPathNew(runtime::Vec3 start, runtime::Vec3 end, Points& path) const;
    /// The linked road points in range, the nearest first.
    std::vector<const PathNode*> NearRoadPoints(runtime::Vec3 position);
    const PathNode* GetNearRoadPointBegin(runtime::Vec3 start, Points& segment);
    const PathNode* GetNearRoadPointEnd(runtime::Vec3 end, Points& segment);
    std::vector<const PathNode*> GetRoadList(const PathNode& from, const PathNode& to) const;
    Points RepairShortRoad(runtime::Vec3 start, runtime::Vec3 end, const Points& startSegment, Points road,
                           const Points& endSegment) const;
    Points RepairLongRoad(runtime::Vec3 start, runtime::Vec3 end, const Points& startSegment, Points road,
                          const Points& endSegment) const;

    /// The path finder whose map the line test is bound to.
    static inline const Path3D* s_lineTestOwner = nullptr;

    const Map& m_map;
    runtime::Vec2 m_cellSize;
    std::span<PathNode> m_vNodes;
    const PathPointMapBase* m_pointMap;  // Null unless it is enabled.
};

}  // namespace LightQz
