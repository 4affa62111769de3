#include "objects/overlays/CameraEffect.h"

#include <algorithm>

#include "render/camera/RenderSingleton.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {

CameraEffect::~CameraEffect() {
    while (!m_listCameraEffectNodes.empty()) {
        _DeleteCameraEffect(m_listCameraEffectNodes.begin()->first);
    }
}

void CameraEffect::ActiveCameraEffect(bool active, int32_t resourceId) {
    if (active) {
        _CreateCameraEffect(resourceId);
    } else {
        _DeleteCameraEffect(resourceId);
    }
}

void CameraEffect::_CreateCameraEffect(int32_t resourceId) {
    if (m_listCameraEffectNodes.contains(resourceId)) {
        return;
    }
    const std::shared_ptr<Resource> resource =
        ResourceSingleton::Inst->LoadResourceByID(resourceId, runtime::Bind<&CameraEffect::OnEffectLoaded>(this));
    if (resource == nullptr) {
        return;
    }
    m_listCameraEffectNodes[resourceId].resource = resource;
    if (resource->IsLoaded()) {
        OnEffectLoaded(*resource);
    }
}

void CameraEffect::OnEffectLoaded(Resource& resource) {
    constexpr float kDistance = 10;
    // The id does not tell the effect, because the stand-in for a missing file has its own.
    const auto entry = std::ranges::find_if(m_listCameraEffectNodes, [&resource](const auto& idAndEffect) {
        return idAndEffect.second.resource.get() == &resource && !idAndEffect.second.node;
    });
    if (entry == m_listCameraEffectNodes.end()) {
        return;
    }
    auto* node = dynamic_cast<runtime::Node*>(resource.InstantiateSceneNodeAndCombine(eCullLayerDefine::eCL_Default));
    if (node == nullptr) {
        return;
    }
    entry->second.node = node;
    const runtime::Transform& camera = m_camRoot->Transform();
    node->Transform().SetPosition(camera.Position() + camera.Forward() * kDistance);
    RenderSingleton::Inst->AddScene(true, *node, m_camWorldType);
}

void CameraEffect::_DeleteCameraEffect(int32_t resourceId) {
    const auto entry = m_listCameraEffectNodes.extract(resourceId);
    if (entry.empty()) {
        return;
    }
    const Effect& effect = entry.mapped();
    if (!effect.resource->IsDestroyed()) {
        effect.resource->DestroySceneNode(effect.node.Get());
        ResourceSingleton::Inst->UnLoadResource(effect.resource, runtime::Bind<&CameraEffect::OnEffectLoaded>(this));
    }
    runtime::Destroy(effect.node.Get());
}

}  // namespace LightQz
