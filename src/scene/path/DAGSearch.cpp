/*
 * Finds a route through a network of road points and turns it into a list of positions. `Solve`
 * spreads from the start through a queue, noting a weight and a predecessor for each point it
 * reaches, and then follows the predecessors back from the end. `WayPoints` takes such a route and
 * fills in the curves of its links. Routes hold pointers to the caller's points and start node,
 * which must outlive them.
 */
#include "scene/path/DAGSearch.h"

#include <algorithm>

#include "scene/path/RoadPointData.h"

namespace LightQz {
namespace {

/// The state of one road point during a search.
struct RPItem {
    const PathNode* m_item = nullptr;  // Null until the point is reached.
    int64_t m_weight = 0;
    const RPItem* m_master = nullptr;  // The predecessor on the lightest route so far.
};

}  // namespace

std::optional<DAGSearch::Route> DAGSearch::Solve(const PathNode& start, const PathNode& end,
                                                 std::span<const PathNode> points) {
    const auto exists = [&](int32_t index) { return index >= 0 && index < std::ssize(points); };
    if (!exists(start.m_mapIndex) || !exists(end.m_mapIndex)) {
        return std::nullopt;
    }
    // Never resized afterwards, because the queue and the predecessors point into it.
    std::vector<RPItem> items(points.size());
    RPItem& first = items[start.m_mapIndex];
    first.m_item = &start;
    std::vector<const RPItem*> queue{&first};
    // Uses an index because the loop body appends to the queue, which can move its storage.
    for (std::size_t head = 0; head < queue.size(); ++head) {
        const RPItem& parent = *queue[head];
        for (const PathNodeChild& link : parent.m_item->m_child) {
            if (!exists(link.m_mapIndex)) {
                continue;
            }
            RPItem& child = items[link.m_mapIndex];
            const int64_t weight = parent.m_weight + link.m_w;
            if (child.m_item == nullptr) {
                child = {&points[link.m_mapIndex], weight, &parent};
                queue.push_back(&child);
            } else if (weight < child.m_weight) {
                // The point keeps its place in the queue. With links A-B of weight 5, A-C of 1 and
                // C-B of 1, B is first reached with 5 and then gets weight 2 and predecessor C.
                child.m_weight = weight;
                child.m_master = &parent;
            }
        }
    }

    const RPItem& last = items[end.m_mapIndex];
    if (last.m_item == nullptr) {
        return std::nullopt;
    }
    Route route{.points = {}, .m_weight = last.m_weight};
    // A route without a cycle has at most `points.size() - 1` points besides the start. If start
    // and end are the same point, the loop does not run.
    for (const RPItem* item = &last; item != &first; item = item->m_master) {
        if (route.points.size() == points.size()) {  // Negative weights have turned the predecessors into a cycle.
            return std::nullopt;
        }
        route.points.push_back(item->m_item);
    }
    route.points.push_back(&start);
    std::reverse(route.points.begin(), route.points.end());
    return route;
}

std::vector<runtime::Vec2> DAGSearch::WayPoints(std::span<const PathNode* const> route) {
    std::vector<runtime::Vec2> points;
    for (std::size_t i = 0; i < route.size(); ++i) {
        points.push_back({route[i]->m_x, route[i]->m_y});
        if (i + 1 == route.size()) {
            break;
        }
        const auto link = std::ranges::find(route[i]->m_child, route[i + 1]->m_mapIndex, &PathNodeChild::m_mapIndex);
        if (link == route[i]->m_child.end() || link->m_path == nullptr) {
            continue;
        }
        // The stored points run in one direction only. For a path p, q between A and B, the result
        // is A, p, q, B if ordered and A, q, p, B otherwise.
        if (link->m_ordered) {
            points.insert(points.end(), link->m_path->begin(), link->m_path->end());
        } else {
            points.insert(points.end(), link->m_path->rbegin(), link->m_path->rend());
        }
    }
    return points;
}

}  // namespace LightQz
