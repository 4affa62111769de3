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
    std::vector<RPItem> items(points.size());
    RPItem& first = items[start.m_mapIndex];
    first.m_item = &start;
    std::vector<const RPItem*> queue{&first};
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

}  // namespace LightQz
