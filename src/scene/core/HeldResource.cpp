/*
 * Keeps one requested resource and at most one instance made from it. The owner calls Request,
 * polls HasEnded, then reads the content, which is instantiated on first use.
 */
#include "scene/core/HeldResource.h"

#include <utility>

#include "kernel/data/WorldType.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {

bool HeldResource::Request(int32_t id, int32_t weight) {
    Release();
    m_resource = ResourceSingleton::Inst->LoadResourceByID(id, {}, weight);
    return m_resource != nullptr;
}

void HeldResource::Release() {
    // Both members are emptied before any call goes out. The instance is then given back before
    // the resource it was made from.
    const std::shared_ptr<Resource> resource = std::exchange(m_resource, nullptr);
    const runtime::Ref<runtime::Object> instance = std::exchange(m_instance, nullptr);
    if (resource == nullptr || resource->IsDestroyed() || ResourceSingleton::Inst == nullptr) {
        return;
    }
    if (instance) {
        resource->DestroySceneNode(instance.Get());
    }
    ResourceSingleton::Inst->UnLoadResource(resource);
}

bool HeldResource::HasEnded() const {
    return m_resource == nullptr || m_resource->IsDestroyed() || m_resource->IsLoaded() || m_resource->HasFailed();
}

runtime::Object* HeldResource::Instance() {
    // WasSet, not a null test, limits creation to the first call that finds the resource loaded.
    if (!m_instance.WasSet() && m_resource != nullptr && !m_resource->IsDestroyed() && m_resource->IsLoaded()) {
        m_instance = m_resource->InstantiateSceneNode(eCullLayerDefine::eCL_Default);
    }
    return m_instance.Get();
}

}  // namespace LightQz
