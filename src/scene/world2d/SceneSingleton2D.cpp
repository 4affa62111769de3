#include "scene/world2d/SceneSingleton2D.h"

#include "components/collision/world/PhysicsWorld.h"
#include "objects/registry/ObjectSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "scene/path/AStar2D.h"
#include "scene/world2d/Map2D.h"
#include "scene/world2d/MapFocusHandler2D.h"
#include "scene/world2d/objects/SceneObjects2D.h"

namespace LightQz {

namespace {

template <class Object>
void AddSceneryFactory(eObjectType type, const char* name) {
    ObjectSingleton::Inst->AddObjectFactory(type, std::make_unique<ObjectFactoryOf<Object>>(type, name));
}

bool FindNoLinePath(float, float, float, float, runtime::Vec3&) {
    return false;
}

}  // namespace

std::shared_ptr<Map> MapManager2D::_CreateMap() const {
    return std::make_shared<Map2D>();
}

Map2D* MapManager2D::ActiveMap() const {
    return static_cast<Map2D*>(m_curMap);
}

std::shared_ptr<SceneLayer2D> MapManager2D::layer() const {
    return m_curMap != nullptr ? ActiveMap()->layer() : nullptr;
}

bool MapManager2D::GetTransparent(float x, float y) const {
    return m_curMap != nullptr && ActiveMap()->GetTransparency(x, y);
}

void MapManager2D::SetTransparent(float x, float y, bool transparent) const {
    if (m_curMap != nullptr) {
        ActiveMap()->SetTransparency(x, y, transparent);
    }
}

void MapManager2D::GetFocusLimit(float x, float y, runtime::Vec3& v) const {
    if (m_curMap != nullptr) {
        MapFocusHandler2D::GetFocusLimit(x, y, v);
    }
}

void SceneSingleton2D::InitSingleton() {
    SceneSingleton::InitSingleton();
    MapFocusHandler2D::SetCamera(RenderSingleton::Inst->GetMainCamera());
}

void SceneSingleton2D::InitPhysicsWorld() {
    SceneSingleton::InitPhysicsWorld();
    PhysicsWorld::s_GetLinePath = &FindNoLinePath;  // The map's own operation throws.
}

void SceneSingleton2D::InitObjectFactroy() {
    SceneSingleton::InitObjectFactroy();
    AddSceneryFactory<TerrainObject2D>(eObjectType::eTerrainObject2D, "TerrainObject2D");
    AddSceneryFactory<SceneObject2D>(eObjectType::eSceneObject2D, "SceneObject2D");
    AddSceneryFactory<SceneBackground2D>(eObjectType::eSceneBackground2D, "BackgrundObject2D");
}

void SceneSingleton2D::UnInitSingleton() {
    SceneSingleton::UnInitSingleton();
    AStar2D::Reset();
    MapFocusHandler2D::Reset();
    for (const eObjectType type :
         {eObjectType::eTerrainObject2D, eObjectType::eSceneObject2D, eObjectType::eSceneBackground2D}) {
        ObjectSingleton::Inst->RemoveObjectFactory(type);
    }
}

void SceneSingleton2D::PrepareRender() {
    if (MapManager* maps = GetCurMapManager()) {
        maps->LateUpdate();
    }
}

}  // namespace LightQz
