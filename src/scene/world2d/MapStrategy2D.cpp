/*
 * Turns the configuration of a 2D map into a scene and holds engine objects for the entities that
 * the culler reports as visible. `BuildTerrain` must run first, as it creates the entities, the
 * culler and the camera reference that the updates use. Each update then counts finished objects,
 * releases the entities that left the view and requests those inside it. `m_nTotalEntity` counts
 * the requested objects, `m_nLoadedEntity` the finished ones, and `m_loadingEntities` lists the
 * difference, so the three must change together.
 */
#include "scene/world2d/MapStrategy2D.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "objects/registry/ObjectSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"
#include "scene/core/MapCsv.h"
#include "scene/core/SceneSingleton.h"
#include "scene/path/DynamicBlock.h"
#include "scene/path/PathPointMap.h"
#include "scene/path/TerrainBlockData.h"
#include "scene/world2d/SceneLayer2D.h"
#include "scene/world2d/blocks/EntityBlocks2D.h"
#include "scene/world2d/blocks/MapBlocks2D.h"
#include "scene/world2d/blocks/QuadTree2D.h"
#include "scene/world2d/blocks/SceneCfg2D.h"
#include "scene/world2d/objects/SceneObjects2D.h"

namespace LightQz {

MapStrategy2D::MapStrategy2D(MapRow row) : MapStrategy(std::move(row)), m_layer(std::make_shared<SceneLayer2D>()) {}

bool MapStrategy2D::BuildTerrain(SceneCfgBase* config) {
    const SceneCfg2D& blocks = runtime::Required(dynamic_cast<SceneCfg2D*>(config));
    m_camera = RenderSingleton::Inst->GetMainCamera();
    SceneSprite2D::Initialization(*blocks.m_sceneCutData);

    blocks.m_entityList->UpdateResourceID();
    blocks.m_farEntity->UpdateResourceID();
    blocks.m_background->UpdateResourceID();
    m_Entitys = blocks.m_entityList->GetSceneEntity(blocks.m_staticInfo->m_entityInfo);
    m_backgroundEntity = blocks.m_background->CreateEntity();
    // The culler names entities by their index in `m_Entitys`, and the loading list points into
    // it, so the vector must not change its size while the scene exists.
    m_culler.emplace(blocks.m_quadTree->m_root, m_Entitys.size());

    blocks.m_dynamicBlock->CreateIndexMap();
    blocks.m_pathPointMap->Initialization(*blocks.m_block);
    // A cut scene may have borrowed the main camera. It leaves the clear flags alone.
    runtime::Camera& view = runtime::Required(RenderSingleton::Inst->GetGameCamera());
    blocks.m_cameraSetting->ApplySetting(view);
    m_camera->clearFlags = view.clearFlags;
    // Set before the callbacks, because a listener may unload the map. Set after them, the flag
    // would mark a destroyed strategy as ready, and `Update` would use a culler that is gone.
    m_initializated = true;
    SceneSingleton::Inst->RunSceneOninitCallback();
    return true;
}

void MapStrategy2D::BuildExtentedData() {
    if (m_backgroundEntity != nullptr) {
        CreateSceneEntity(*m_backgroundEntity);
        // Centred at once, because `LateUpdate` moves the background only when the camera's
        // transform has changed.
        CenterBackground();
    }
}

bool MapStrategy2D::Update(runtime::Vec3 /*focus*/, float /*fDTime*/) {
    if (!m_initializated) {
        return false;
    }
    CountArrivedEntities();
    m_culler->Culling(SceneCuller2D::ViewOf(runtime::Required(m_camera.Get())));
    for (const uint16_t index : m_culler->Left()) {
        DestroySceneEntity(m_Entitys[index]);
    }
    // Entities that already have an object return at once from `CreateSceneEntity`.
    for (const uint16_t index : m_culler->Visible()) {
        CreateSceneEntity(m_Entitys[index]);
    }
    return true;
}

bool MapStrategy2D::LateUpdate() {
    if (m_initializated && m_camera && m_camera->Transform().Changed()) {
        CenterBackground();
    }
    return m_initializated;
}

void MapStrategy2D::CenterBackground() {
    if (m_backgroundEntity != nullptr && m_backgroundEntity->m_entity && m_camera) {
        const runtime::Vec3 position = m_camera->Transform().Position();
        m_backgroundEntity->m_entity->SetPosXY(position.x, position.y);
    }
}

float MapStrategy2D::LoadPercent() const {
    // The test avoids dividing by 0. With 3 of 4 objects loaded, the result is 0.75.
    return m_nTotalEntity < 1 ? 1 : static_cast<float>(m_nLoadedEntity) / static_cast<float>(m_nTotalEntity);
}

void MapStrategy2D::CreateSceneEntity(SceneEntity2D& entity) {
    // `WasSet` also holds if the object has been lost since, so a lost object is not requested
    // again until its entity has left the view. A resource id of 0 means there is nothing to load.
    if (entity.m_entity.WasSet() || entity.m_info->m_uResID == 0) {
        return;
    }
    Pooled<ObjectBaseInfo> record = entity.GetCloneInfo();
    // The width goes into the upper 16 bits and the height into the lower ones: 3 and 5 give 3 *
    // 65536 + 5 = 196613.
    record->m_uUserData1 =
        static_cast<int32_t>((static_cast<uint32_t>(m_mapcsv->uMiniDivW) << 16) + m_mapcsv->uMiniDivH);
    ObjectSingleton& objects = *ObjectSingleton::Inst;
    const uint32_t handle =
        objects._CreateBaseObject(runtime::Bind<&MapStrategy2D::_OnModelLoaded>(this), std::move(record));
    // The entity and the counters stay untouched, so the request is repeated in the next update
    // that finds the entity visible.
    if (handle == 0) {
        LDebug::Warning("CreateEntity Fail index:", entity.m_index, {}, 2);
        return;
    }
    entity.SetObject(*objects._GetObject(handle, entity.m_staticInfo.m_static));
    m_loadingEntities.push_back(&entity);
    ++m_nTotalEntity;
}

void MapStrategy2D::_OnModelLoaded(EngineObject& object, uint32_t /*userValue*/, const runtime::Value& /*userObject*/) {
    m_layer->SetParent(static_cast<ObjectWrapper&>(object));
}

void MapStrategy2D::CountArrivedEntities() {
    // Failed and lost objects count as arrived too. Otherwise the load percentage could not reach
    // 1 while their entities stay in view.
    m_nLoadedEntity += static_cast<int32_t>(std::erase_if(m_loadingEntities, [](const SceneEntity2D* entity) {
        return !entity->m_entity || entity->m_entity->IsInited() || entity->m_entity->HasLoadFailed();
    }));
}

void MapStrategy2D::DestroySceneEntity(SceneEntity2D& entity) {
    // The reference is cleared first, so a second call for the same entity changes no counter.
    const runtime::Ref<ObjectWrapper> object = std::exchange(entity.m_entity, nullptr);
    if (!object.WasSet()) {
        return;
    }
    --m_nTotalEntity;
    // An entity that is no longer in the loading list was counted as loaded. From 5 requested and
    // 3 loaded, removing a loading one leaves 4 and 3, a loaded one 4 and 2.
    if (std::erase(m_loadingEntities, &entity) == 0) {
        --m_nLoadedEntity;
    }
    // The object may be gone already, but the counters above had to be corrected all the same.
    if (object) {
        SceneLayer2D::DeleteObject(*object);
    }
}

void MapStrategy2D::Destroy() {
    m_initializated = false;
    m_culler.reset();
    // The entities are released before the vector is cleared, so that the loading list keeps no
    // pointers into it. The layer goes after the objects.
    for (SceneEntity2D& entity : m_Entitys) {
        DestroySceneEntity(entity);
    }
    m_Entitys.clear();
    if (const auto background = std::exchange(m_backgroundEntity, nullptr)) {
        DestroySceneEntity(*background);
    }
    if (const auto layer = std::exchange(m_layer, nullptr)) {
        layer->Destroy();
    }
    MapStrategy::Destroy();
}

}  // namespace LightQz
