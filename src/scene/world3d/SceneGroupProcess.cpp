/*
 * Holds the entities of one scene group and has their objects created and destroyed through two
 * delegates. The old group goes before the new id is looked up, so an unknown id leaves nothing
 * shown.
 */
#include "scene/world3d/SceneGroupProcess.h"

#include <algorithm>
#include <string>
#include <utility>

#include "kernel/core/LDebug.h"

namespace LightQz {

SceneGroupProcess::SceneGroupProcess(SceneGroupCollection* collection, CreateSceneObject create,
                                     DestroySceneObject destroy)
    : m_collection(collection), m_creator(std::move(create)), m_destroier(std::move(destroy)) {}

const SceneGroup* SceneGroupProcess::FindGroup(int32_t identity) const {
    if (m_collection == nullptr) {
        return nullptr;
    }
    const std::vector<SceneGroup>& groups = m_collection->m_groups;
    // The search runs backwards: among the ids 5, 7, 5, the id 5 finds the third group.
    const auto found = std::ranges::find(groups.rbegin(), groups.rend(), identity, &SceneGroup::m_identity);
    return found != groups.rend() ? &*found : nullptr;
}

void SceneGroupProcess::SwitchGroup(int32_t identity) {
    ReleaseGroup();
    const SceneGroup* group = FindGroup(identity);
    if (group == nullptr) {
        LDebug::Error("没有找到当前场景组别ID为" + std::to_string(identity) + "的场景 放弃执行");
        return;
    }
    // The vector gets its full size at once, because entities can be neither copied nor moved.
    m_entities = std::vector<SceneEntity>(group->m_infos.size());
    for (std::size_t i = 0; i < m_entities.size(); ++i) {
        m_entities[i].m_index = -1;
        m_entities[i].SetObjectInfo(*group->m_infos[i]);
        m_creator(m_entities[i]);
    }
}

void SceneGroupProcess::ReleaseGroup() {
    for (SceneEntity& entity : m_entities) {
        // This also runs for an entity that has no engine object.
        m_destroier(entity);
    }
    m_entities.clear();
}

}  // namespace LightQz
