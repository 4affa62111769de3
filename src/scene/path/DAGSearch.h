#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "runtime/math/Vectors.h"

namespace LightQz {

struct PathNode;

/// The route search on the road networks of 2D and 3D maps. It expands each point once, breadth first, so on a network
/// with cycles the route need not be the lightest.
class DAGSearch {
public:
    struct Route {
        std::vector<const PathNode*> points;  // From the start to the end.
        int64_t m_weight = 0;
    };

    /// Returns nothing if no link leads to the end, or if the way back from it runs into a cycle of negative weight.
    /// Links to missing points are skipped.
    static std::optional<Route> Solve(const PathNode& start, const PathNode& end, std::span<const PathNode> points);
    /// The positions of a route's points, with the intermediate points of the links between them.
    static std::vector<runtime::Vec2> WayPoints(std::span<const PathNode* const> route);
};

}  // namespace LightQz
