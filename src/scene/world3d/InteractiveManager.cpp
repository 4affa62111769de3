/*
 * Makes the interactive items of one data block at a time pickable. `Enable` builds the items'
 * colliders and registers a callback, through which the object registry's picks test the items,
 * and `Disable` takes back both the block and the callback. The block is shared through one static
 * pointer, so direct picks return null while none is set.
 */
#include "scene/world3d/InteractiveManager.h"

#include <utility>

#include "objects/registry/ObjectSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"
#include "scene/world3d/blocks/InteractiveData.h"

namespace LightQz {

void InteractiveManager::Enable(InteractiveData& data) {
    Disable();
    s_data = &data;
    for (const auto& item : data.m_items) {
        item->m_collider.emplace(item->m_colliderPosition, item->m_colliderScale, item->m_colliderRotation);
    }
    ObjectSingleton::Inst->AddPickFunction(&InteractiveManager::AddPickResults);
}

void InteractiveManager::Disable() {
    // The callback is registered only while a block is set, so a repeated call does nothing.
    if (std::exchange(s_data, nullptr) != nullptr) {
        ObjectSingleton::Inst->RemovePickFunction(&InteractiveManager::AddPickResults);
    }
}

void InteractiveManager::AddPickResults(PickResultCollection& results) {
    if (results.m_worldType != eWorldType::eTrueWorld) {
        return;
    }
    for (const auto& item : s_data->m_items) {
        if (item->IsHit(results.m_rayOrigin, results.m_rayDirection)) {
            results.Add(item->m_pickResult);
        }
    }
}

InteractiveItem* InteractiveManager::Pick(const runtime::Ray& ray) {
    return s_data != nullptr ? s_data->Pick(ray) : nullptr;
}

InteractiveItem* InteractiveManager::GetPickedItem() {
    return Pick(runtime::Required(RenderSingleton::Inst->GetMainCamera()).ScreenRay({}));
}

}  // namespace LightQz
