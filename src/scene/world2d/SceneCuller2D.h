#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "runtime/math/Shapes.h"

namespace runtime {
class Camera;
}

namespace LightQz {

struct QuadTree2D;

/// Finds the entities of a 2D map that are near the view, and those that have left it since the previous pass. A pass
/// allocates nothing, and its cost does not depend on the entities outside the view.
class SceneCuller2D {
public:
    /// The tree must outlive the culler. Its indexes from `entityCount` on are skipped.
    SceneCuller2D(const QuadTree2D& root, std::size_t entityCount);

    /// The area in which entities are loaded. It reaches further towards larger x and y than in the other directions.
    static runtime::Rect ViewOf(const runtime::Camera& camera);
    void Culling(runtime::Rect view);

    // The results of the latest pass, as entity indexes. Each is listed once.
    std::span<const uint16_t> Visible() const { return m_currentQueue; }
    std::span<const uint16_t> Left() const { return m_lastQueue; }

private:
    void Collect(const QuadTree2D& node);

    const QuadTree2D& m_root;
    runtime::Vec2 m_viewMin, m_viewMax;
    uint32_t m_pass = 0;
    std::vector<uint32_t> m_seenInPass;  // For each entity, the latest pass that found it.
    std::vector<uint16_t> m_currentQueue, m_lastQueue;
};

}  // namespace LightQz
