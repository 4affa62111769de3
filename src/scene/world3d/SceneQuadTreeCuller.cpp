/*
 * Finds the entities in view in each pass and compares them with those of the pass before through
 * a flag on each entity. The walk fills the new list, and then objects whose flag still says
 * unload are destroyed and absent ones are created within the frame's budget. An entity that finds
 * the budget used up is tried again in the next pass, if it is still in view.
 */
#include "scene/world3d/SceneQuadTreeCuller.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "objects/engine/ObjectWrapper.h"
#include "render/camera/CameraFrustum.h"
#include "scene/world3d/SceneEntity.h"
#include "scene/world3d/blocks/QuadTreeDataBlock.h"

namespace LightQz {

SceneQuadTreeCuller::SceneQuadTreeCuller(const QuadTreeNode& root, std::span<SceneEntity> entities,
                                         CreateSceneObject create, DestroySceneObject destroy)
    : m_root(root),
      m_entities(entities),
      m_creator(std::move(create)),
      m_destroier(std::move(destroy)),
      m_cullQuality(GlobalConfig::GetDeviceLevel()),
      m_decidedInPass(entities.size()) {
    constexpr std::size_t kUsualNodesInView = 350;
    _queue.reserve(kUsualNodesInView);
    m_createMap.reserve(entities.size());
    m_destroyMap.reserve(entities.size());
}

void SceneQuadTreeCuller::Update() {
    // The marks in m_decidedInPass start at 0, so the first pass must be 1, or each entity would
    // seem decided already.
    ++m_pass;
    DynamicLoadControl::Update();
    // The previous view becomes the list of candidates for destruction. With A and B in view
    // before and B and C now, the walk sets B back to create, and only A stays at unload.
    std::swap(m_createMap, m_destroyMap);
    m_createMap.clear();
    for (SceneEntity* entity : m_destroyMap) {
        entity->m_gridFlag = eStaticEntiyFlag::eDSEF_UNLOAD;
    }
    _Culling();
    _UpdateObject();
}

void SceneQuadTreeCuller::_Culling() {
    const auto enqueueIfInView = [this](const QuadTreeNode& node) {
        if (CameraFrustumCuller::IsInFrustumAABB(node.m_center, node.m_extends)) {
            _queue.push_back(&node);
        }
    };
    _queue.clear();
    enqueueIfInView(m_root);
    // The loop goes by index because the queue grows while it is walked, which could invalidate an
    // iterator.
    for (std::size_t head = 0; head < _queue.size(); ++head) {
        const QuadTreeNode& node = *_queue[head];
        if (node.m_minNode) {
            CollectLeaf(node);
            continue;
        }
        for (const QuadTreeNode& child : node.m_childs) {
            enqueueIfInView(child);
        }
    }
}

void SceneQuadTreeCuller::CollectLeaf(const QuadTreeNode& leaf) {
    for (const uint16_t index : leaf.m_indecies) {
        // The mark is set before the tests below, so an entity that fails them is not tested again
        // through another leaf.
        if (index >= m_entities.size() || std::exchange(m_decidedInPass[index], m_pass) == m_pass) {
            continue;
        }
        SceneEntity& entity = m_entities[index];
        const SceneEntityStaticInfo& info = entity.m_staticInfo;
        // A merged entity, or one without bounds of its own, relies on its leaf being in view. On
        // a device of level 1, an entity of level 2 is left out.
        if (info.m_qualityLevel <= m_cullQuality &&
            (info.m_merged || !info.m_useVisibleBounds ||
             CameraFrustumCuller::IsInFrustumAABB(info.m_visibleBoundsCenter, info.m_visibleBoundsExtends))) {
            entity.m_gridFlag = eStaticEntiyFlag::eDSEF_CREATE;
            m_createMap.push_back(&entity);
        }
    }
}

void SceneQuadTreeCuller::_UpdateObject() {
    for (SceneEntity* entity : m_destroyMap) {
        if (entity->m_gridFlag == eStaticEntiyFlag::eDSEF_UNLOAD && entity->m_entity) {
            m_destroier(*entity);
        }
    }
    for (SceneEntity* entity : m_createMap) {
        // This loop only reads the budget and does not count the creations itself.
        if (!DynamicLoadControl::allowCreate()) {
            break;
        }
        if (!entity->m_entity && entity->m_needShow) {
            m_creator(*entity);
        }
    }
}

}  // namespace LightQz
