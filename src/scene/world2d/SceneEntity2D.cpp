#include "scene/world2d/SceneEntity2D.h"

#include "data/stream/RecordArchive.h"
#include "objects/engine/ObjectWrapper.h"

namespace LightQz {

void StaticInfo2D::Fields(RecordArchive& field) {
    field(m_visible);
    field.Enum(m_layer, &SortingLayerConvert::IntToType);
    field(m_static);
}

Pooled<ObjectBaseInfo> SceneEntity2D::GetCloneInfo() const {
    Pooled<ObjectBaseInfo> clone = m_info->CloneFromPool();
    clone->m_worldType = eWorldType::eTrueWorld;
    clone->m_eCulllayer = eCullLayerDefine::eCL_SceneModel;
    clone->m_sortingLayer = m_staticInfo.m_layer;
    clone->m_bStatic = m_staticInfo.m_static;
    clone->m_bNeedDelay = m_info->m_bNeedDelay;
    return clone;
}

void SceneEntity2D::SetNeedShow(bool show) {
    m_needShow = show;
    if (m_entity) {
        m_entity->SetNeedShow(show);
    }
}

void SceneEntity2D::SetObject(ObjectWrapper& object) {
    m_entity = &object;
    if (m_info->m_bNeedDelay) {
        object.SetDelay(m_info->m_nDelayMin, m_info->m_nDelayMax);
    }
    object.SetNeedShow(m_needShow);
}

}  // namespace LightQz
