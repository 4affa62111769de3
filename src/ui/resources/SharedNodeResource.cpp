/*
 * Shares one node among all users of a bundle: SetSceneNode accepts the first node that carries
 * the component type named by the subclass, and InstantiateSceneNode hands out that same node each
 * time.
 */
#include "ui/resources/SharedNodeResource.h"

#include "kernel/config/GlobalConfig.h"
#include "runtime/scene/Node.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/text/font/UIFont.h"

namespace LightQz {

void SharedNodeResource::SetSceneNode(runtime::Object* obj) {
    auto* node = dynamic_cast<runtime::Node*>(obj);
    if (!m_go && node != nullptr && node->Get(ComponentType()) != nullptr) {
        m_go = node;
    }
}

runtime::Object* SharedNodeResource::InstantiateSceneNode(eCullLayerDefine layer) {
    Resource::InstantiateSceneNode(layer);
    return m_go.Get();
}

void SharedNodeResource::_DestoryRes() {
    // In develop mode the node is not destroyed here; the reference to it is just cleared.
    if (!GlobalConfig::UseDevelop()) {
        runtime::Destroy(m_go.Get());
    }
    m_go = nullptr;
}

const runtime::Type& UIAtlasResource::ComponentType() const {
    return runtime::TypeOf<UIAtlas>();
}

const runtime::Type& UIFontResource::ComponentType() const {
    return runtime::TypeOf<UIFont>();
}

}  // namespace LightQz
