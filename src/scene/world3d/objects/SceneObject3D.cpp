/*
 * Instantiates a loaded resource as the node of a placed model and then passes name, position and
 * visibility on to that node, doing nothing to it while there is none.
 */
#include "scene/world3d/objects/SceneObject3D.h"

#include "kernel/core/LDebug.h"
#include "resources/core/Resource.h"
#include "runtime/scene/Node.h"

namespace LightQz {

void SceneObject3D::_GetSceneNodeByRes(Resource& resource) {
    runtime::Object* instance = m_res.Instantiate(m_ObjectInfo->m_eCulllayer);
    m_Object = dynamic_cast<runtime::Node*>(instance);
    if (!m_Object) {
        // The cast also gives null for an instance of another kind, so instance is what goes back
        // to m_res, and this method does not set the ready state.
        m_res.DestroyInstance(instance);
        LDebug::Error("The resource is not an object template: ", resource.GetOrgName());
        return;
    }
    m_strOrigName = resource.GetOrgName();
    m_nObjectState = eObjectState::eReady;
}

void SceneObject3D::_UpdateObjectInfo() {
    StaticObject::_UpdateObjectInfo();
    if (m_Object) {
        m_Object->SetName(m_ObjectInfo->m_strName);
    }
}

void SceneObject3D::__InnerSetPos() {
    if (IsInited() && m_Object) {
        m_Object->Transform().SetLocalPosition(GetPos());
    }
}

void SceneObject3D::_SetActive() {
    if (IsInited() && m_Object) {
        m_Object->SetActive(IsActive() && IsShow());
    }
}

void SceneObject3D::_SetSleep() {
    if (m_Object) {
        m_Object->SetActive(false);
    }
}

}  // namespace LightQz
