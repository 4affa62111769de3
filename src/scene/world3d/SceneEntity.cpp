/*
 * Prepares the record from which an entity's engine object is made, and passes the entity's state
 * on to that object. The merge data made from the static info decides the texture id that the
 * record gets, and each clone shares that data.
 */
#include "scene/world3d/SceneEntity.h"

#include "objects/engine/ObjectWrapper.h"
#include "runtime/core/Required.h"
#include "scene/world3d/merge/DynamicMergeManager.h"

namespace LightQz {

void SceneEntity::SetStaticInfo(const SceneEntityStaticInfo& info) {
    m_staticInfo = info;
    if (info.m_merged) {
        m_mergeData = std::make_shared<MergeObjectData>(MergeObjectData{info.m_mergedIndex, true, info.m_mergedGroup});
    }
}

void SceneEntity::SetObjectInfo(ObjectBaseInfo& info) {
    m_info = &info;
    if (m_mergeData != nullptr) {
        info.m_uResID = DynamicMergeManager::GetResourceID(*m_mergeData);
    }
}

Pooled<ObjectBaseInfo> SceneEntity::GetCloneInfo() const {
    Pooled<ObjectBaseInfo> clone = runtime::Required(m_info).CloneFromPool();
    clone->m_mergeData = m_mergeData;
    clone->m_bVisbile = m_needShow;
    // The use id is the list position, or -1 for an entity of a scene group.
    clone->m_nUseID = m_index;
    clone->m_bFullObject = clone->m_eObjectType == eObjectType::eModelObject;
    return clone;
}

void SceneEntity::SetNeedShow(bool show) {
    m_needShow = show;
    if (m_entity) {
        m_entity->SetNeedShow(show);
    }
}

void SceneEntity::SetObject(ObjectWrapper& object) {
    m_entity = &object;
    if (runtime::Required(m_info).m_bNeedDelay) {
        object.SetDelay(m_info->m_nDelayMin, m_info->m_nDelayMax);
    }
    // The wish can have changed while there was no engine object, so the stored value is applied
    // now.
    object.SetNeedShow(m_needShow);
}

}  // namespace LightQz
