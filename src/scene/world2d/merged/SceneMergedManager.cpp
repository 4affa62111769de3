/*
 * Tracks what is added to a 2D map at run time in three registries: merged backgrounds by slot,
 * single sprites by node id, and engine objects by handle. The constructor takes the layer of the
 * active map and makes this manager the one that new single sprites join; `Destroy` empties the
 * registries and steps down. Clearing frees the quads of a background but keeps its slot, whereas
 * single sprites and engine objects are destroyed.
 */
#include "scene/world2d/merged/SceneMergedManager.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/core/Required.h"
#include "scene/core/BlockLists.h"
#include "scene/world2d/SceneLayer2D.h"
#include "scene/world2d/SceneSingleton2D.h"

namespace LightQz {

// The shared pointer keeps the layer alive after the map has let go of it. `s_root` is set last,
// so a failed construction leaves the previous manager in place.
SceneMergedManager::SceneMergedManager() : m_layer(runtime::Required(SceneSingleton2D::Inst2D()).Layer()) {
    runtime::Required(m_layer.get());
    SceneSingleObject::s_root = this;
}

// The sprites are cleared before the pool destroys the materials they draw with. The destructor
// calls this again after an explicit call, and then finds the registries empty.
void SceneMergedManager::Destroy() {
    ClearAll();
    m_backgrounds.clear();
    m_singlePool.Destroy();
    // A newer manager may have taken over in the meantime, and its registration must stay.
    if (SceneSingleObject::s_root == this) {
        SceneSingleObject::s_root = nullptr;
    }
}

void SceneMergedManager::ClearAll() {
    ClearMergedObject();
    ClearSingleObject();
    ClearDynamicObject();
}

// Merged backgrounds --------------------------------------------------------------------------------------------------

int32_t SceneMergedManager::CreateNewBackground(int32_t width, int32_t height,
                                                std::unique_ptr<SceneMergedObjectFactory> factory) {
    // A slot is an index into `m_backgrounds`. Since no background is removed on its own, a slot
    // stays valid until `Destroy`. The fifth background gets slot 4, and a sixth request fails.
    if (BackgroundCount() == s_backgroundMax) {
        LDebug::Error("All slots for merged backgrounds are in use.");
        return -1;
    }
    m_backgrounds.push_back(std::make_unique<SceneMergedBackground>(width, height, std::move(factory)));
    m_backgrounds.back()->SetParent(m_layer->Group(eSortingLayer::eDefault));
    return BackgroundCount() - 1;
}

// The other methods that take a slot rely on this lookup and only have to test for null.
SceneMergedBackground* SceneMergedManager::Background(int32_t slot) const {
    const auto* background = ElementOrNull(m_backgrounds, slot);
    return background != nullptr ? background->get() : nullptr;
}

void SceneMergedManager::SetTexture(int32_t slot, runtime::Texture& texture) {
    if (SceneMergedBackground* background = Background(slot)) {
        background->SetMergedTexture(texture);
    }
}

SceneMergedObject2D* SceneMergedManager::CreateMergedObject(int32_t slot, runtime::Rect source) {
    SceneMergedBackground* background = Background(slot);
    return background != nullptr ? &background->CreateObject(source) : nullptr;
}

// Only the quad's index is used, so `slot` must be the background that created the quad. Another
// slot would lose its own quad of the same index.
void SceneMergedManager::DestroyMergedObject(int32_t slot, const SceneMergedObject2D& quad) {
    if (SceneMergedBackground* background = Background(slot)) {
        background->DestroyObject(quad.Index());
    }
}

void SceneMergedManager::ClearBackground(int32_t slot) {
    if (SceneMergedBackground* background = Background(slot)) {
        background->Clear();
    }
}

void SceneMergedManager::ClearMergedObject() {
    for (const auto& background : m_backgrounds) {
        background->Clear();
    }
}

void SceneMergedManager::__Internal_Update() {
    for (const auto& background : m_backgrounds) {
        background->Update();
    }
}

// Single sprites and engine objects -----------------------------------------------------------------------------------

void SceneMergedManager::ClearSingleObject() {
    // Each sprite removes itself from `m_singleMap` while it is destroyed. The loop therefore runs
    // over a map that has been moved out, which those removals cannot disturb. The sprite objects
    // themselves remain with their creators.
    for (const auto& [id, sprite] : std::exchange(m_singleMap, {})) {
        sprite->Destroy();
    }
}

ObjectWrapper* SceneMergedManager::CreateDynamicObject(ObjectBaseInfo& info) {
    if (info.m_uResID == 0) {
        return nullptr;
    }
    info.m_eObjectType = eObjectType::eSceneObject2D;
    // The copy is taken after the kind has been set, so that it carries the kind as well.
    Pooled<ObjectBaseInfo> record = info.CloneFromPool();
    ObjectSingleton& objects = *ObjectSingleton::Inst;
    const uint32_t handle =
        objects._CreateBaseObject(runtime::Bind<&SceneMergedManager::_OnModelLoaded>(this), std::move(record));
    if (handle == 0) {
        LDebug::Error("CreateEntity Fail");
        return nullptr;
    }
    // Looking up an object takes its static flag along with its handle, so the flag is stored for
    // `ClearDynamicObject`.
    m_dynamicMap[handle] = info.m_bStatic;
    return objects._GetObject(handle, info.m_bStatic);
}

void SceneMergedManager::_OnModelLoaded(EngineObject& object, uint32_t /*userValue*/,
                                        const runtime::Value& /*userObject*/) {
    // The cast is unchecked and relies on the created object being an `ObjectWrapper`.
    m_layer->SetParent(static_cast<ObjectWrapper&>(object));
}

void SceneMergedManager::__Internal_OutterAddDynamic(const ObjectWrapper& object) {
    m_dynamicMap[object.GetObjectHandle()] = object.IsStaticObject();
}

// An object that is not registered here is left untouched, so a repeated call does nothing.
void SceneMergedManager::__Internal_RemoveDynamicObject(ObjectWrapper& object) {
    if (m_dynamicMap.erase(object.GetObjectHandle()) > 0) {
        object.RemoveNotify();  // The object may now outlive this manager.
    }
}

void SceneMergedManager::DestroyDynamicObject(ObjectWrapper* object) {
    if (object != nullptr) {
        __Internal_RemoveDynamicObject(*object);
        SceneLayer2D::DeleteObject(*object);
    }
}

// Handles are stored instead of pointers, so each object is looked up just before it is destroyed.
// `DestroyDynamicObject` erases from `m_dynamicMap`, hence the exchange. Once the singleton is
// gone, the handles are simply dropped.
void SceneMergedManager::ClearDynamicObject() {
    for (const auto& [handle, isStatic] : std::exchange(m_dynamicMap, {})) {
        if (ObjectSingleton::Inst != nullptr) {
            DestroyDynamicObject(ObjectSingleton::Inst->_GetObject(handle, isStatic));
        }
    }
}

}  // namespace LightQz
