#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "runtime/core/Value.h"
#include "scene/world2d/merged/SceneMergedBackground.h"
#include "scene/world2d/merged/SceneSingleObject.h"

namespace LightQz {

class EngineObject;
class ObjectBaseInfo;
class ObjectWrapper;
class SceneLayer2D;

/// Adds sprites to the active 2D map at run time: merged backgrounds, single sprites and engine objects. The engine
/// creates no manager itself. An owner creates one while a 2D map is active, and calls `__Internal_Update` after it has
/// changed quads. The manager may outlive the map, whose unloading destroys all the nodes.
class SceneMergedManager final : public LeakTracker {
public:
    static constexpr int32_t s_backgroundMax = 5;

    /// Throws NullReferenceError unless a 2D map is active.
    SceneMergedManager();
    ~SceneMergedManager() override { Destroy(); }
    /// Clears everything and destroys the backgrounds, whose quads must not be used afterwards.
    void Destroy() override;
    void ClearAll();
    const SceneLayer2D& Layer() const { return *m_layer; }

    // Merged backgrounds. A call for a slot without a background is ignored, or returns null.
    /// Returns the slot. If all are used, it logs an error and returns -1.
    int32_t CreateNewBackground(int32_t width, int32_t height, std::unique_ptr<SceneMergedObjectFactory> factory = {});
    int32_t BackgroundCount() const { return static_cast<int32_t>(m_backgrounds.size()); }
    void SetTexture(int32_t slot, runtime::Texture& texture);
    SceneMergedObject2D* CreateMergedObject(int32_t slot, runtime::Rect source);
    void DestroyMergedObject(int32_t slot, const SceneMergedObject2D& quad);
    void ClearBackground(int32_t slot);
    void ClearMergedObject();
    /// Passes the quads of all backgrounds to their meshes.
    void __Internal_Update();

    // Single sprites, which register themselves.
    SceneSinglePool& SinglePool() { return m_singlePool; }
    void __Internal_AddSingleObject(SceneSingleObject& sprite) { m_singleMap[sprite.InstanceID()] = &sprite; }
    void __Internal_RemoveSingleObject(const SceneSingleObject& sprite) { m_singleMap.erase(sprite.InstanceID()); }
    void ClearSingleObject();

    // Engine objects.
    /// Sets the record's kind to `eSceneObject2D` and creates an object from a copy. Returns null if the record has no
    /// resource id.
    ObjectWrapper* CreateDynamicObject(ObjectBaseInfo& info);
    /// Null is ignored.
    void DestroyDynamicObject(ObjectWrapper* object);
    /// Also destroys the objects that are still loading.
    void ClearDynamicObject();
    /// Registers an object that was created elsewhere, so that clearing destroys it too.
    void __Internal_OutterAddDynamic(const ObjectWrapper& object);
    void __Internal_RemoveDynamicObject(ObjectWrapper& object);

private:
    SceneMergedBackground* Background(int32_t slot) const;
    void _OnModelLoaded(EngineObject& object, uint32_t userValue, const runtime::Value& userObject);

    std::shared_ptr<SceneLayer2D> m_layer;
    std::vector<std::unique_ptr<SceneMergedBackground>> m_backgrounds;
    std::map<int32_t, SceneSingleObject*> m_singleMap;  // By the id of the node.
    SceneSinglePool m_singlePool;
    std::map<uint32_t, bool> m_dynamicMap;  // The handles of the engine objects, and whether each is static.
};

}  // namespace LightQz
