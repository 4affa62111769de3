/*
 * Gives the general scene service its 3D parts: the map type, the height map for physics and the
 * factories for terrain and scene objects. Physics and factory setup run the base version first
 * and then add to it. Shutdown removes the same three object types that setup registers, so the
 * two lists must change together.
 */
#include "scene/world3d/SceneSingleton3D.h"

#include <utility>

#include "components/collision/world/PhysicsWorld.h"
#include "data/light/SCENE_LIGHT_GLOBAL_DATA.h"
#include "objects/registry/ObjectSingleton.h"
#include "scene/path/AStarSearch.h"
#include "scene/world3d/Map3D.h"
#include "scene/world3d/objects/SceneMergedObject.h"
#include "scene/world3d/objects/SceneObject.h"

namespace LightQz {

template <class Tile>
static void AddTileFactory(eObjectType type, const char* name, int32_t cacheSize) {
    auto factory = std::make_unique<ObjectFactoryOf<Tile>>(type, name);
    // The cache size is set before the move, which leaves the local pointer empty.
    factory->SetcacheMax(cacheSize);
    ObjectSingleton::Inst->AddObjectFactory(type, std::move(factory));
}

std::shared_ptr<Map> MapManager3D::_CreateMap() const {
    return std::make_shared<Map3D>();
}

runtime::Texture2D* MapManager3D::GetHeightMap() const {
    // The cast is unchecked and relies on the current map having come from _CreateMap.
    return m_curMap != nullptr ? static_cast<Map3D*>(m_curMap)->GetHeightMap() : nullptr;
}

void MapManager3D::SetDisplayObjectHeadLight(uint32_t handle, bool open) const {
    if (m_curMap != nullptr) {
        static_cast<Map3D*>(m_curMap)->SetDisplayObjectHeadLight(handle, open);
    }
}

void SceneSingleton3D::InitPhysicsWorld() {
    SceneSingleton::InitPhysicsWorld();
    // The delegate is bound to the manager and not to a map. It looks up the active map at each
    // call, so a change of map needs no new binding.
    PhysicsWorld::s_GetHeightMap = runtime::Bind<&MapManager3D::GetHeightMap>(&Maps3D());
}

void SceneSingleton3D::InitObjectFactroy() {
    SceneSingleton::InitObjectFactroy();
    AddTileFactory<TerrainObject>(eObjectType::eTerrainObject, "terrainobj", 2);
    AddTileFactory<SceneObject>(eObjectType::eSceneObject, "sceneobj", 4);
    ObjectSingleton::Inst->AddObjectFactory(eObjectType::eSceneObject3D, std::make_unique<SceneObjectFactory3D>());
}

void SceneSingleton3D::OnEngineInitedAndProLoadResLoaded() {
    SCENE_LIGHT_GLOBAL_DATA::Init();
}

void SceneSingleton3D::UnInitSingleton() {
    SceneSingleton::UnInitSingleton();
    AStarSearch::Reset();
    for (const eObjectType type :
         {eObjectType::eTerrainObject, eObjectType::eSceneObject, eObjectType::eSceneObject3D}) {
        ObjectSingleton::Inst->RemoveObjectFactory(type);
    }
}

}  // namespace LightQz
