/*
 * Turns a loaded 3D configuration into a running scene and takes it down again. `BuildTerrain`
 * sets up lights, sky, entities, culling, triggers and picking. It requests the far entities at
 * once and leaves the near ones to the culler. `Update` counts arrived models and advances light
 * maps and grass, and lets the culler run once both are ready. A non-null `m_scenecfg` marks a
 * built scene. The list of waiting entities points into the two entity lists, so these must keep
 * their elements in place until `Destroy`.
 */
#include "scene/world3d/MapStrategy3D.h"

#include <algorithm>
#include <string>
#include <utility>

#include "data/light/LightSingleton.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/pool/PoolManager.h"
#include "objects/registry/ObjectSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/graphics/Camera.h"
#include "scene/core/MapCsv.h"
#include "scene/core/SceneSingleton.h"
#include "scene/world3d/InteractiveManager.h"
#include "scene/world3d/blocks/EventTrigger.h"
#include "scene/world3d/blocks/LightBlocks.h"
#include "scene/world3d/blocks/PackedColor.h"
#include "scene/world3d/blocks/PlantBlockData.h"
#include "scene/world3d/blocks/QuadTreeDataBlock.h"
#include "scene/world3d/blocks/SceneCfg3D.h"
#include "scene/world3d/blocks/ViewBlocks.h"
#include "scene/world3d/grass/GrassManager.h"
#include "scene/world3d/lighting/LightMapTextures.h"
#include "scene/world3d/merge/DynamicMergeManager.h"
#include "scene/world3d/objects/SceneMergedObject.h"

namespace LightQz {

using runtime::Node;

namespace {

/// The parent of the entities' models. All maps share it.
Node* SceneModelsRoot() {
    static runtime::Ref<Node> s_root;
    // The test runs on every call instead of in the initialiser, so the node is made again
    // whenever the reference is empty.
    if (!s_root) {
        s_root = Node::Create("SceneModels");
    }
    return s_root.Get();
}

/// The inactive parent of the models that wait in a cache.
Node* SceneBufferRoot() {
    static runtime::Ref<Node> s_cacheRoot;
    if (!s_cacheRoot) {
        s_cacheRoot = Node::Create("SceneBuffer");
        s_cacheRoot->SetActive(false);
    }
    return s_cacheRoot.Get();
}

// Far entities use this directly as their callback, while near ones come through `_OnModelLoaded`.
// An object without a node is left alone.
void PlaceUnderSceneModels(EngineObject& object, uint32_t /*userValue*/, const runtime::Value& /*userObject*/) {
    if (Node* node = static_cast<ObjectWrapper&>(object).GetObject()) {
        node->SetParent(SceneModelsRoot(), runtime::Keep::Local);
    }
}

// Copies what point and directional lights have in common. Position, range and rotation are left
// to the callers.
void CopyLight(const LightData& data, runtime::Light::Kind kind, runtime::Light& light) {
    light.kind = kind;
    light.color = UnpackColor(data.m_Color);
    light.intensity = data.m_fIntensity;
    light.cullingMask = static_cast<uint32_t>(data.m_uCullMask);
}

void AddDirectionalLight(const DirectionLightData& data, runtime::Light* light) {
    if (light != nullptr) {
        CopyLight(data, runtime::Light::Kind::Directional, *light);
        light->Transform().SetEuler(data.m_vRot);
        light->GetNode().SetActive(true);
    }
}

}  // namespace

bool MapStrategy3D::BuildTerrain(SceneCfgBase* config) {
    if (m_released) {
        return false;
    }
    auto* config3D = dynamic_cast<SceneCfg3D*>(config);
    if (config3D == nullptr) {
        LDebug::Error("无法划分场景，资源为null");
        return false;
    }
    if (config3D->m_loadError) {
        return false;
    }
    // Set only after the checks have passed, because `Update` and `Destroy` take a non-null
    // pointer as the sign that there is a scene to run or remove.
    m_scenecfg = config3D;

    // Both managers must be ready before `_BuildEntityData`, which already creates the far
    // entities and asks `DynamicLoadControl` for permission.
    DynamicLoadControl::Initialization();
    DynamicMergeManager::Initialization(m_scenecfg->m_sceneMergeData->m_manager);
    _AddLights();
    _SetLight();
    _UseSkybox();
    _BuildEntityData();
    // The culler is built after the entity lists have been filled. It creates and deletes near
    // entities through these two callbacks, so `false` here marks them as near.
    m_culler.emplace(
        m_scenecfg->m_quadTreeData->m_root, m_listentitys,
        [this](SceneEntity& entity) { return _CreateSceneEntity(entity, false); },
        runtime::Bind<&MapStrategy3D::_DeleteSceneEntity>(this));
    m_scenecfg->m_eventTriggerData->LoadUpReferencePointer(m_listentitys, m_listFarEntitys);
    m_scenecfg->m_eventTriggerData->Reset();

    // The steps are the light maps, the first culling pass and the grass.
    m_plantLoaded = !m_scenecfg->m_plantData->IsLoaded();
    // Without plant data the grass step counts as done from the start, so two steps remain. The
    // total is set before the light maps receive their callback, since that callback advances the
    // count.
    m_extendTotalEntity = m_plantLoaded ? 2 : 3;
    LightMapTextures::Initialization(*m_scenecfg->m_lightMapData,
                                     runtime::Bind<&MapStrategy3D::_OnLightMapLoaded>(this));

    InteractiveManager::Enable(*m_scenecfg->m_interactiveData);
    m_scenecfg->m_postEffectData->ApplyPostEffectSetting();
    ObjectSingleton::Inst->ApplyShadowSetting(m_scenecfg->m_sceneShadowData->m_shadowDirection,
                                              m_mapcsv->iMapShadowState == 0);
    // This comes last because a listener may unload the map, and nothing after it may touch
    // `m_scenecfg`.
    SceneSingleton::Inst->RunSceneOninitCallback();
    return true;
}

bool MapStrategy3D::Update(runtime::Vec3 focus, float /*fDTime*/) {
    if (m_scenecfg == nullptr) {
        return false;
    }
    UpdateSkybox();
    CountArrivedEntities();
    // The flag is read before it is refreshed. If light maps and grass become ready in this call,
    // it still returns false, and the first culling pass happens in the next one.
    const bool isStreaming = m_initializated;
    _UpdateExtendedResource();
    if (!isStreaming) {
        return false;
    }
    m_lightProcess.Update();
    m_culler->Update();
    // The first culling pass is one of the loading steps. The exchange makes sure that later
    // passes do not raise the count again.
    if (!std::exchange(m_culledOnce, true)) {
        ++m_extendLoadedEntity;
    }
    m_scenecfg->m_eventTriggerData->Update(focus);
    return true;
}

void MapStrategy3D::_OnLightMapLoaded() {
    m_lightMapLoaded = true;
    ++m_extendLoadedEntity;
}

void MapStrategy3D::_UpdateExtendedResource() {
    LightMapTextures::Update();
    PlantBlockData& plants = *m_scenecfg->m_plantData;
    // The first time, the grass waits until no entity is loading. The culler has not run by then,
    // so these are far entities. Once `m_plantLoaded` is set, models that stream in no longer hold
    // the grass back.
    if (plants.IsLoaded() && (m_plantLoaded || m_loadingEntities.empty()) && plants.IsPrepared()) {
        if (!std::exchange(m_plantLoaded, true)) {
            ++m_extendLoadedEntity;
        }
        // The extra pack may bring more textures later.
        if (const int64_t textures = plants.LoadedTextures(); std::exchange(m_grassTextures, textures) != textures) {
            // Reached only when the number of loaded textures has changed since the last time.
            // Going from 4 to 6 applies the grass again, while staying at 6 does not.
            GrassManager::TryGetReference().ApplySceneGrass(plants.InnerData(), m_mapcsv->iSize_W, m_mapcsv->iSize_H);
        }
    }
    m_initializated = m_lightMapLoaded && m_plantLoaded;
}

float MapStrategy3D::GetLoadPercent() {
    const float percent = MapStrategy::GetLoadPercent();
    // Every query that finds the load complete reports it again, so `OnSceneLoaded` can run many
    // times for one scene.
    if (percent == 1) {
        DynamicLoadControl::OnSceneLoaded();
    }
    return percent;
}

void MapStrategy3D::Destroy() {
    m_initializated = false;
    // The exchange limits the teardown to one run per built scene, while the base class's
    // `Destroy` is called regardless. From here on `m_scenecfg` is null, so nothing below may rely
    // on it.
    if (std::exchange(m_scenecfg, nullptr) != nullptr) {
        // The culler goes first, since it works on the near entities that are deleted next. The
        // lists are cleared only after their objects have gone.
        m_culler.reset();
        for (std::vector<SceneEntity>* entities : {&m_listentitys, &m_listFarEntitys}) {
            for (SceneEntity& entity : *entities) {
                _DeleteSceneEntity(entity);
            }
        }
        m_loadingEntities.clear();
        m_listentitys.clear();
        m_listFarEntitys.clear();
        m_lightProcess.Clear();
        RemoveLightsAndSky();
        GrassManager::TryGetReference().ClearSceneGrass();
        LightMapTextures::Release();
        DynamicMergeManager::Release();
        InteractiveManager::Disable();
    }
    MapStrategy::Destroy();
}

// Lights and sky ------------------------------------------------------------------------------------------------------

void MapStrategy3D::_AddLights() {
    if (!GlobalConfig::UseDevelop()) {
        return;
    }
    const std::vector<PointLightData>& lights = m_scenecfg->m_pointLightDataSet->m_vLights;
    // Lights beyond the fixed number of slots are ignored. If there were 4 slots, a map with 6
    // lights would use its first 4. The count is kept so that `RemoveLightsAndSky` can switch off
    // the same slots.
    m_nPointLightNum = static_cast<int32_t>(std::min<std::size_t>(lights.size(), LightSingleton::kPointLights));
    for (int32_t i = 0; i < m_nPointLightNum; ++i) {
        runtime::Light& light = *LightSingleton::Inst->GetPointLight(i);
        CopyLight(lights[i], runtime::Light::Kind::Point, light);
        light.range = lights[i].m_fRance;
        light.Transform().SetPosition(lights[i].m_vPos);
        LightSingleton::Inst->ActivePointLight(i, true);
    }
}

void MapStrategy3D::_SetLight() {
    AddDirectionalLight(*m_scenecfg->m_directionLight, LightSingleton::Inst->GetModelDLight());
    AddDirectionalLight(*m_scenecfg->m_directionLightScene, LightSingleton::Inst->GetSceneDLight());
}

void MapStrategy3D::_UseSkybox() {
    const SkyboxDataBlock& sky = *m_scenecfg->m_skyboxData;
    // There are three cases: no sky clears the sky box, the default sky leaves the current one in
    // place, and anything else is requested by its ID.
    if (sky.m_mat == SkyboxDataBlock::s_None) {
        runtime::RenderSettings::Current().skyBox = nullptr;
    } else if (sky.m_mat != SkyboxDataBlock::s_DefaultSkyMat) {
        m_skyResource.Request(sky.m_matID, {}, 1);
        // The material may be available already, in which case it need not wait for the next
        // `Update`.
        UpdateSkybox();
    }
    if (runtime::Camera* camera = RenderSingleton::Inst->GetMainCamera()) {
        camera->clearFlags = static_cast<runtime::ClearFlags>(sky.m_clearFlag);
    }
}

void MapStrategy3D::UpdateSkybox() {
    // Called again from `Update` until the material has arrived. After that `m_sky` is set and the
    // sky box is left alone, so a later change by other code is not overwritten.
    if (runtime::Material* material = m_sky.WasSet() ? nullptr : m_skyResource.Content<runtime::Material>()) {
        runtime::RenderSettings::Current().skyBox = m_sky = material;
    }
}

void MapStrategy3D::RemoveLightsAndSky() {
    // Counts down to zero, so a second call finds no point lights to switch off.
    while (m_nPointLightNum > 0) {
        LightSingleton::Inst->ActivePointLight(--m_nPointLightNum, false);
    }
    for (runtime::Light* light : {LightSingleton::Inst->GetModelDLight(), LightSingleton::Inst->GetSceneDLight()}) {
        if (light != nullptr) {
            light->GetNode().SetActive(false);
        }
    }
    // The sky box is cleared only if it is still the one set here. One that other code has set in
    // the meantime stays.
    if (runtime::RenderSettings::Current().skyBox == std::exchange(m_sky, nullptr)) {
        runtime::RenderSettings::Current().skyBox = nullptr;
    }
    m_skyResource.Release();
}

// Entities ------------------------------------------------------------------------------------------------------------

void MapStrategy3D::_BuildEntityData() {
    const StaticInfoList& infos = *m_scenecfg->m_staticInfoData;
    m_scenecfg->m_entityList->RebuildLightmapTree();
    m_listentitys = _ToEntityList(*m_scenecfg->m_entityList, infos.m_entityInfo);
    m_listFarEntitys = _ToEntityList(*m_scenecfg->m_farEntityList, infos.m_farEntityInfo);
    // Far entities are not given to the culler, so they are created here and stay until `Destroy`.
    for (SceneEntity& entity : m_listFarEntitys) {
        const ObjectBaseInfo& record = *m_scenecfg->m_farEntityList->GetListEntity()[entity.m_index];
        if (record.m_uResID == 0) {
            LDebug::Error("Can not find resource by name: ", record.m_strName);
        }
        _CreateSceneEntity(entity, true);
    }
}

std::vector<SceneEntity> MapStrategy3D::_ToEntityList(const EntityInfoList& list,
                                                      std::span<const SceneEntityStaticInfo> infos) {
    // Packs the width into the upper 16 bits and the height into the lower 16. A width of 64 and a
    // height of 32 give 64 * 65536 + 32 = 4194336. A height of 65536 or more would spill into the
    // width.
    const uint32_t tileSize = (static_cast<uint32_t>(m_mapcsv->uMiniDivW) << 16) + m_mapcsv->uMiniDivH;
    std::vector<SceneEntity> entities(list.GetListEntity().size());
    for (std::size_t i = 0; i < entities.size(); ++i) {
        ObjectBaseInfo& record = *list.GetListEntity()[i];
        record.m_uUserData1 = static_cast<int32_t>(tileSize);
        record.m_eCulllayer = eCullLayerDefine::eCL_SceneModel;
        record.m_worldType = eWorldType::eTrueWorld;
        record.m_bStatic = true;
        // The configuration's own record is changed, so "rock" at index 3 becomes "3_rock".
        // Converting the same list twice would add a second prefix.
        record.m_strName = std::to_string(i) + "_" + record.m_strName;

        SceneEntity& entity = entities[i];
        entity.m_index = static_cast<int32_t>(i);
        entity.m_gridFlag = eStaticEntiyFlag::eDSEF_INNER;
        // The static infos are matched by index. If their list is shorter, the remaining entities
        // get default values.
        entity.SetStaticInfo(i < infos.size() ? infos[i] : SceneEntityStaticInfo());
        entity.SetObjectInfo(record);
    }
    return entities;
}

bool MapStrategy3D::_CreateSceneEntity(SceneEntity& entity, bool isFar) {
    // A refusal comes before anything has changed, so the same entity can be tried again later.
    if (!DynamicLoadControl::allowCreate()) {
        return false;
    }
    // The light-map data is indexed by near entity, so a far entity has none.
    const OnCreated onLoaded =
        isFar ? OnCreated(&PlaceUnderSceneModels) : OnCreated(runtime::Bind<&MapStrategy3D::_OnModelLoaded>(this));
    const uint32_t handle = ObjectSingleton::Inst->_CreateBaseObject(onLoaded, entity.GetCloneInfo());
    if (handle == 0) {
        const ObjectBaseInfo& record = *entity.GetObjectInfo();
        LDebug::Error("CreateSceneEntity Fail:" + std::to_string(entity.m_index) + " " +
                      std::to_string(static_cast<int32_t>(record.m_eObjectType)) + " " + record.m_strName);
        return false;
    }
    entity.SetObject(*ObjectSingleton::Inst->_GetObject(handle, true));
    // The entity waits here until `CountArrivedEntities` finds it finished or `_DeleteSceneEntity`
    // removes it. Until then it counts towards the total but not as loaded.
    m_loadingEntities.push_back(&entity);
    ++m_nTotalEntity;
    ++DynamicLoadControl::s_loaded;
    return true;
}

void MapStrategy3D::_OnModelLoaded(EngineObject& object, uint32_t userValue, const runtime::Value& userObject) {
    PlaceUnderSceneModels(object, userValue, userObject);
    // `m_nUseID` serves as the index into the near list, both for the light-map data and for the
    // light process.
    const int32_t index = object.GetObjectBaseInfo()->m_nUseID;
    LightMapInfoCollection* lightMaps = m_scenecfg->m_entityList->GetLightMapData(index);
    Node* node = static_cast<ObjectWrapper&>(object).GetObject();
    if (lightMaps == nullptr || node == nullptr) {
        return;
    }
    lightMaps->ApplySetting(*node);
    SceneLightInnerChecker* checker = m_lightProcess.Add(index);
    // A merged object hands over its merged renderer, while other models pass their light info.
    // There may be no checker, and then neither happens.
    const auto* merged = dynamic_cast<SceneMergedObject*>(&object);
    if (checker != nullptr && merged != nullptr) {
        checker->StartWithMerged(*merged->MergedRenderer());
    } else if (checker != nullptr) {
        checker->StartRelease(lightMaps->m_lightInfo);
    }
    lightMaps->m_lightInfo.Reset();  // Otherwise it would keep the materials loaded after their model has gone.
}

void MapStrategy3D::CountArrivedEntities() {
    // Failed and vanished objects count as loaded too, or the loaded count could never reach the
    // total. With 5 waiting, of which 2 are ready and 1 has failed, the count rises by 3 and 2
    // remain.
    m_nLoadedEntity += static_cast<int32_t>(std::erase_if(m_loadingEntities, [](const SceneEntity* entity) {
        return !entity->m_entity || entity->m_entity->IsInited() || entity->m_entity->HasLoadFailed();
    }));
}

void MapStrategy3D::_DeleteSceneEntity(SceneEntity& entity) {
    // Emptying the entity first makes a second deletion return at once, so the counts fall only
    // once per object.
    ObjectWrapper* object = std::exchange(entity.m_entity, nullptr).Get();
    if (object == nullptr) {
        return;
    }
    --m_nTotalEntity;
    // Keeps the total equal to loaded plus waiting. From a total of 10 with 7 loaded and 3
    // waiting, deleting a waiting entity leaves 9, 7 and 2, and deleting a loaded one leaves 9, 6
    // and 3.
    if (std::erase(m_loadingEntities, &entity) == 0) {
        --m_nLoadedEntity;
    }
    m_lightProcess.Remove(entity.m_index);  // Far entities are deleted only together with all the near ones.
    object->RemoveNotify();
    if (Node* node = object->GetObject()) {
        // Models and effects may be revived for other users, which would not take them out of the buffer.
        const bool isScenery = object->GetObjectType() == eObjectType::eSceneObject3D;
        node->SetParent(isScenery ? SceneBufferRoot() : nullptr, runtime::Keep::Local);
    }
    ObjectSingleton::Inst->_DeleteObject(object->GetObjectHandle(), true, true);
}

std::vector<Node*> MapStrategy3D::GetAllActiveObj() const {
    std::vector<Node*> nodes;
    for (const std::vector<SceneEntity>* entities : {&m_listentitys, &m_listFarEntitys}) {
        for (const SceneEntity& entity : *entities) {
            // Near entities that the culler has not created, and objects that have no node yet,
            // are skipped.
            if (Node* node = entity.m_entity ? entity.m_entity->GetObject() : nullptr) {
                nodes.push_back(node);
            }
        }
    }
    return nodes;
}

}  // namespace LightQz
