#pragma once

#include <cstdint>
#include <span>

#include "kernel/containers/BetterList.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class DynamicBlock2D;
class Map;
class PathPointMapBase;
class RoadNetwork;
class TerrainBlock2D;
struct PathNode;

/// The path finder of one 2D map: grid paths and paths along the road network. Positions are world x and y, and every
/// point that it produces has the z 0.
class Path2D {
public:
    using Path = BetterList<runtime::Vec3>;

    /// More road points than this are logged as an error, but used.
    static constexpr int32_t ROAD_MAX_COUNT = 256;

    /// Binds the grid search and the line test to the map. The map and the blocks must outlive the path finder.
    Path2D(const Map& map, const TerrainBlock2D& grid, const DynamicBlock2D& dynamicBlocks, const RoadNetwork& roads,
           const PathPointMapBase& pointMap);
    ~Path2D();
    Path2D(const Path2D&) = delete;
    Path2D& operator=(const Path2D&) = delete;

    // If `GlobalConfig::s_OptimizePath` is set, both then smooth the whole list, including its earlier points.
    /// Appends the lower corners of the cells in which the path turns, the start first. Returns false if there is none.
    static bool FindAStarPath(float sx, float sy, float ex, float ey, Path& path);
    /// Appends a path along the roads, or the grid path if the route has at most three road points or is closed.
    /// Returns false if no road point serves the start or the end.
    bool RoadPath(float sx, float sy, float ex, float ey, Path& path) const;

    /// The road point that the path-point map gives for the position, or null.
    const PathNode* GetNearRoadPoint(float x, float y) const;

    runtime::Vec3 TransGridToPosition(int32_t x, int32_t y) const;
    runtime::Vec3 TransPositionToGrid(float x, float y) const;
    int32_t TransPositionToGridX(float x) const;
    int32_t TransPositionToGridY(float y) const;

private:
    /// The path finder whose map the line test is bound to.
    static inline const Path2D* s_lineTestOwner = nullptr;

    runtime::Vec2 m_cellSize;
    std::span<const PathNode> m_vNodes;
    const PathPointMapBase& m_pointMap;
};

}  // namespace LightQz
