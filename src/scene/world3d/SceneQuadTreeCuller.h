#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "runtime/core/Delegate.h"

namespace LightQz {

class SceneEntity;
struct QuadTreeNode;

/// Creates the engine object of an entity. Returns false if it could not.
using CreateSceneObject = runtime::Delegate<bool(SceneEntity&)>;
using DestroySceneObject = runtime::Delegate<void(SceneEntity&)>;

/// The number of entities that may get an engine object in one frame: any number while the map loads, and then one.
struct DynamicLoadControl {
    static constexpr int32_t s_allow_max = 1, s_loading_max = std::numeric_limits<int32_t>::max();

    static void Initialization() {
        s_max = s_debugMode ? s_allow_max : s_loading_max;
        s_loaded = 0;
    }
    static void OnSceneLoaded() { s_max = s_allow_max; }
    static void Update() { s_loaded = 0; }
    static bool allowCreate() { return s_loaded < s_max; }

    static inline bool s_debugMode = false;  // The budget is 1 from the start.
    static inline int32_t s_max = s_loading_max;
    static inline int32_t s_loaded = 0;  // The creations in this frame.
};

/// Streams a map's near entities: each pass walks the quadtree against the camera's frustum, has the objects of the
/// entities that left the view destroyed, and has those in view created. Its cost depends on what is in view, not on
/// the size of the map.
class SceneQuadTreeCuller {
public:
    /// The tree and the entities must outlive the culler.
    SceneQuadTreeCuller(const QuadTreeNode& root, std::span<SceneEntity> entities, CreateSceneObject create,
                        DestroySceneObject destroy);
    void Update();

private:
    void _Culling();
    void CollectLeaf(const QuadTreeNode& leaf);
    void _UpdateObject();

    const QuadTreeNode& m_root;
    std::span<SceneEntity> m_entities;
    CreateSceneObject m_creator;
    DestroySceneObject m_destroier;
    const int32_t m_cullQuality;

    uint32_t m_pass = 0;
    std::vector<uint32_t> m_decidedInPass;  // By entity index, since several leaves may list an entity.
    std::vector<const QuadTreeNode*> _queue;
    std::vector<SceneEntity*> m_createMap;   // In view in this pass, breadth first.
    std::vector<SceneEntity*> m_destroyMap;  // In view in the previous pass.
};

}  // namespace LightQz
