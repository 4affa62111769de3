#include "scene/world2d/SceneCuller2D.h"

#include <algorithm>

#include "kernel/config/RenderConfig.h"
#include "runtime/graphics/Camera.h"
#include "runtime/scene/Transform.h"
#include "scene/world2d/blocks/QuadTree2D.h"

namespace LightQz {

SceneCuller2D::SceneCuller2D(const QuadTree2D& root, std::size_t entityCount)
    : m_root(root), m_seenInPass(entityCount) {
    m_currentQueue.reserve(entityCount);
    m_lastQueue.reserve(entityCount);
}

runtime::Rect SceneCuller2D::ViewOf(const runtime::Camera& camera) {
    constexpr float kExtentPerSize = 0.2f, kBefore = 0.8f, kAfter = 1.2f * kBefore;
    const runtime::Rect pixels = camera.PixelViewport();
    const float unitsPerPixel = kExtentPerSize * camera.orthographicSize / RenderConfig::WidthPixel;
    // The camera's view has the same height in a small window, and must not exceed the area.
    const float width = std::max(unitsPerPixel * pixels.width, camera.orthographicSize * camera.Aspect() / kBefore);
    const float height = std::max(unitsPerPixel * pixels.height, camera.orthographicSize / kBefore);
    const runtime::Vec3 center = camera.Transform().Position();
    return {center.x - kBefore * width, center.y - kBefore * height, (kBefore + kAfter) * width,
            (kBefore + kAfter) * height};
}

void SceneCuller2D::Culling(runtime::Rect view) {
    m_viewMin = {view.x, view.y};
    m_viewMax = {view.x + view.width, view.y + view.height};
    ++m_pass;
    m_lastQueue.swap(m_currentQueue);
    m_currentQueue.clear();
    Collect(m_root);
    std::erase_if(m_lastQueue, [this](uint16_t index) { return m_seenInPass[index] == m_pass; });
}

void SceneCuller2D::Collect(const QuadTree2D& node) {
    const runtime::Vec2 min = node.m_loc, max = node.m_loc + node.m_size;
    if (!(max.x > m_viewMin.x && min.x < m_viewMax.x && max.y > m_viewMin.y && min.y < m_viewMax.y)) {
        return;
    }
    const bool partly = m_viewMin.x > min.x || m_viewMax.x < max.x || m_viewMin.y > min.y || m_viewMax.y < max.y;
    if (partly && node.m_level != QuadTree2D::s_runMaxLevel) {
        for (const std::unique_ptr<QuadTree2D>& child : node.m_children) {
            if (child != nullptr) {
                Collect(*child);
            }
        }
        return;
    }
    for (const uint16_t index : node.m_indecies) {
        if (index < m_seenInPass.size() && m_seenInPass[index] != m_pass) {
            m_seenInPass[index] = m_pass;
            m_currentQueue.push_back(index);
        }
    }
}

}  // namespace LightQz
