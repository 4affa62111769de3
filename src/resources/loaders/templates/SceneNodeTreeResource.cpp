#include "resources/loaders/templates/SceneNodeTreeResource.h"

#include "kernel/config/GlobalConfig.h"
#include "kernel/data/WorldType.h"
#include "runtime/scene/Node.h"

namespace LightQz {

bool SceneNodeTreeResource::IsLoadBytes() const {
    return !GlobalConfig::UseDevelop();
}

void SceneNodeTreeResource::DestroySceneNode(runtime::Object* obj) {
    Resource::DestroySceneNode(obj);
    runtime::Destroy(dynamic_cast<runtime::Node*>(obj));
}

void SceneNodeTreeResource::SetSceneNodeToLayer(runtime::Node& node, eCullLayerDefine layer) {
    node.SetLayerBelow(static_cast<int32_t>(layer));
}

void SceneNodeTreeResource::_DestoryRes() {
    if (!GlobalConfig::UseDevelop()) {
        runtime::Destroy(m_go.Get());
    }
    m_go = nullptr;
}

}  // namespace LightQz
