/*
 * Owns the map manager, carries out map changes and forwards world queries to the current map.
 * `InitSingleton` has to run first, because it creates the manager and binds the queries of
 * `PhysicsWorld` to this object. `Go` only records the wanted map. `SingletonUpdate` then updates
 * the manager, drops a map whose load failed and finally carries out the change, so
 * `m_iCurSceneID` runs ahead of the shown map until then. Queries through `Maps()` throw without a
 * manager, while those that test `m_mapMgr` give an empty answer.
 */
#include "scene/core/SceneSingleton.h"

#include <limits>
#include <string>
#include <utility>

#include "components/collision/world/PhysicsWorld.h"
#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "objects/registry/ObjectSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "resources/core/LoadProcess.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Required.h"
#include "scene/core/MapCsv.h"
#include "scene/core/SceneCfgResource.h"

namespace LightQz {

using runtime::Bind;
using runtime::Vec3;

SceneSingleton::SceneSingleton()
    : Singleton(true, eSingletonInitDeclare::eSceneSingleton, eSingletonDeclare::eSceneSingleton) {}

SceneSingleton::~SceneSingleton() {
    // `s_GetHeight` stands for all bindings here. If another service has bound itself since, its
    // bindings must survive the destruction of this one.
    if (PhysicsWorld::s_GetHeight.Target() == this) {
        PhysicsWorld::Reset();
    }
}

MapManager& SceneSingleton::Maps() const {
    return runtime::Required(m_mapMgr.get());
}

void SceneSingleton::InitSingleton() {
    // The manager comes first, because the queries bound below reach it through this object.
    m_mapMgr = _CreateMapManager();
    if (GlobalConfig::s_EngineMode == 0) {
        CsvWrapperManager::Inst->AddCSVCreate<MapCsv>(eAllCSV::eMap);
    }
    InitPhysicsWorld();
    InitObjectFactroy();
}

void SceneSingleton::UnInitSingleton() {
    // A second call, or one without `InitSingleton`, does nothing.
    if (m_mapMgr == nullptr) {
        return;
    }
    m_mapMgr->UnloadAllScene();
    PhysicsWorld::Reset();
    m_mapMgr = nullptr;
    m_bNeedChangeMap = false;
    CsvWrapperManager::Inst->RemoveCSV(eAllCSV::eMap);
}

// The bindings hold a plain `this`, so they must be reset before this object dies. The two null
// entries clear whatever was bound there before.
void SceneSingleton::InitPhysicsWorld() {
    PhysicsWorld::s_GetHeight = Bind<&SceneSingleton::GetHeight>(this);
    PhysicsWorld::s_GetPath = Bind<&SceneSingleton::FindPath>(this);
    PhysicsWorld::s_GetPathExtended = nullptr;
    PhysicsWorld::s_GetRoadPath = Bind<&SceneSingleton::FindRoadPath>(this);
    PhysicsWorld::s_GetLinePath = Bind<&SceneSingleton::FindLinePath>(this);
    PhysicsWorld::s_is3D = Bind<&SceneSingleton::CanArriveByPosXYZ>(this);
    PhysicsWorld::s_GetFocusLimit = Bind<&SceneSingleton::GetFocusLimit>(this);
    PhysicsWorld::s_SetFocus2D = Bind<&SceneSingleton::SetFocusXZ>(this);
    PhysicsWorld::s_SetFocusOffset = Bind<&SceneSingleton::SetFocusOffset>(this);
    PhysicsWorld::s_IsActiveWorldInited = Bind<&SceneSingleton::IsCurActiveSceneLoaded>(this);
    PhysicsWorld::s_RayMap = Bind<&SceneSingleton::RayMap>(this);
    PhysicsWorld::s_GetHeightMap = nullptr;
}

void SceneSingleton::InitObjectFactroy() {
    ResourceSingleton::Inst->RegManager(eResType::eSceneCfg, std::make_unique<SceneCfgResourceManager>());
}

void SceneSingleton::SingletonUpdate(double fTime, float fDTime) {
    if (m_mapMgr != nullptr) {
        m_mapMgr->Update(fTime, fDTime);
        // This runs before the pending change, so a map requested in this frame is not examined
        // until a later update.
        DropFailedMap();
    }
    _GoOhterScene();
}

void SceneSingleton::OnEngineQualityLevelChange(int /*uNewLevel*/) {
    if (Map* map = m_mapMgr != nullptr ? m_mapMgr->GetMap(m_iCurSceneID) : nullptr) {
        map->QLevelChange();
    }
}

void SceneSingleton::OnReSize(float w, float h) {
    if (m_mapMgr != nullptr) {
        // The manager takes half the view's size in world units: with 32 pixels per unit, a width
        // of 1280 gives 1280 / 32 * 0.5 = 20.
        m_mapMgr->SetHalfWH(w / RenderConfig::MapWidthPixel * 0.5f, h / RenderConfig::MapHeightPixel * 0.5f);
    }
}

// Works on ids alone and touches no map, so it can be called several times before an update. With
// map 1 shown, `Go` for 2 and then for 3 leaves 1 as the map to unload and 3 as the one to load; 2
// is never loaded.
bool SceneSingleton::Go(int32_t uSceneID, std::shared_ptr<LoadProcess> process, Vec3 position) {
    if (uSceneID == m_iCurSceneID) {  // Resetting the process here would stall a load that is under way.
        return false;
    }
    if (process != nullptr) {
        process->ResetLoadProcess();
    }
    if (m_bNeedChangeMap) {  // The map to unload is still the one that was shown before the first request.
        LDebug::Warning("change map so fast, please hold on!", {}, {}, 2);
    } else {
        m_iLastSceneID = m_iCurSceneID;
    }
    m_iCurSceneID = uSceneID;
    m_bNeedChangeMap = true;
    m_vTempLoadProcess = std::move(process);
    m_vPosition = position;
    return true;
}

void SceneSingleton::_GoOhterScene() {
    // The flag is cleared before the work starts, so a request made during the load stays pending
    // for the next update.
    if (!std::exchange(m_bNeedChangeMap, false)) {
        return;
    }
    // `UnloadSceneByID` would forget the requested id when two requests lead back to the map that is shown.
    Maps().UnloadScene(m_iLastSceneID);
    // The exchange lets go of the stored process, so this service does not keep it alive after the
    // load.
    if (!LoadScene(m_iCurSceneID, std::exchange(m_vTempLoadProcess, nullptr), m_vPosition)) {
        LDebug::Error("LoadScene--" + std::to_string(m_iCurSceneID), " fail!");
    }
    Maps().SetActiveMap(m_iCurSceneID);
    ObjectSingleton::Inst->DisplayObjectPosDirty();  // The displays stand on the ground of the previous map.
}

// Finds a load that was started but failed later, which the result of `LoadScene` could not show.
// A pending change is left alone, since it unloads the old map itself.
void SceneSingleton::DropFailedMap() {
    const Map* map = CurrentMap();
    if (map == nullptr || m_bNeedChangeMap || !map->HasLoadFailed()) {
        return;
    }
    LDebug::Error("LoadScene--" + std::to_string(map->GetMapID()) + " fail! The scene configuration " +
                  std::to_string(map->GetMapCsv()->uSceneCfgResID) + " could not be loaded.");
    // This also sets `m_iCurSceneID` to 0, so that `Go` accepts the same map again instead of
    // taking it for the current one.
    UnloadSceneByID(map->GetMapID());
}

// Does not change `m_iCurSceneID`; `Go` has set it before the update gets here. A missing table
// and a missing row both give false.
bool SceneSingleton::LoadScene(int32_t mapId, std::shared_ptr<LoadProcess> process, Vec3 position) {
    const auto table = CsvWrapperManager::Inst->GetCsv<MapCsv>(eAllCSV::eMap);
    const MapRow row = table != nullptr ? table->GetMapCsv(mapId) : nullptr;
    return row != nullptr && Maps().LoadScene(row, std::move(process), position);
}

bool SceneSingleton::UnloadSceneByID(int32_t mapId) {
    Maps().UnloadScene(mapId);
    // Unloading some other map leaves the current id alone.
    if (mapId == m_iCurSceneID) {
        m_iCurSceneID = 0;
    }
    return true;
}

bool SceneSingleton::UnloadCurrentScene() {
    m_iCurSceneID = 0;
    m_bNeedChangeMap = false;
    return Maps().UnloadCurrentScene();
}

// Gives 0 while a change is pending, because the manager still holds the previous map and its
// finished load would pass for progress of the requested one.
float SceneSingleton::LoadPercentage(bool needResourcesLoadCompete) const {
    Map* map = CurrentMap();
    const bool isRequested = map != nullptr && !m_bNeedChangeMap && map->GetMapID() == m_iCurSceneID;
    return isRequested ? map->LoadPercentage(needResourcesLoadCompete) : 0;
}

void SceneSingleton::InCutScene(bool inCutScene) {
    if (IsCurActiveSceneLoaded()) {
        m_mapMgr->GetMap(m_iCurSceneID)->InCutScene(inCutScene);
    }
}

// Worlds other than the true one have height 0 and do not need a manager.
float SceneSingleton::GetHeight(eWorldType world, float x, float z) const {
    return world == eWorldType::eTrueWorld ? Maps().GetHeight(x, z) : 0;
}

int32_t SceneSingleton::GetActiveObjectCount() const {
    const Map* map = CurrentMap();
    return map != nullptr ? map->GetActiveObjectCount() : 0;
}

bool SceneSingleton::IsContainsObject() const {
    const Map* map = CurrentMap();
    return map != nullptr && map->IsContainsObject();
}

std::vector<runtime::Node*> SceneSingleton::GetAllActiveObj() const {
    return m_mapMgr != nullptr ? m_mapMgr->GetAllActiveObj() : std::vector<runtime::Node*>();
}

void SceneSingleton::SetLogicCheck(LogicCheck check) {
    if (m_mapMgr != nullptr) {
        m_mapMgr->SetLogicCheck(std::move(check));
    }
}

bool SceneSingleton::FindPath(float x0, float y0, float x1, float y1, Path& path) const {
    // The largest int32_t as the step limit leaves the search practically unbounded;
    // `GetLimitedAStarPath` is the variant with a limit.
    return IsCurActiveSceneLoaded() && m_mapMgr->FindPath(x0, y0, x1, y1, std::numeric_limits<int32_t>::max(), path);
}

bool SceneSingleton::FindRoadPath(float x0, float y0, float x1, float y1, Path& path) const {
    return IsCurActiveSceneLoaded() && m_mapMgr->FindRoadPath(x0, y0, x1, y1, path);
}

bool SceneSingleton::FindLinePath(float x0, float y0, float x1, float y1, Vec3& vlastPoint) const {
    if (!Maps().FindLinePath(m_iCurSceneID, x0, y0, x1, y1, vlastPoint)) {
        return false;
    }
    // On success the exact target replaces the x and z that the manager wrote, while y stays as it
    // was. On failure the manager's point is kept unchanged.
    vlastPoint.x = x1;
    vlastPoint.z = y1;
    return true;
}

SceneSingleton::Path& SceneSingleton::GetPath(float x0, float y0, float x1, float y1) {
    // `FindPath` does not touch the list while the map is not loaded, so without this the previous
    // route would be returned.
    m_pathBuffer.Clear();
    FindPath(x0, y0, x1, y1, m_pathBuffer);
    return m_pathBuffer;
}

SceneSingleton::Path& SceneSingleton::GetLimitedAStarPath(float x0, float y0, float x1, float y1, int32_t AStarStep) {
    m_pathBuffer.Clear();
    Maps().FindLimitedPath(x0, y0, x1, y1, AStarStep, m_pathBuffer);
    return m_pathBuffer;
}

void SceneSingleton::GetFocusLimit(float x, float y, Vec3& v) const {
    if (IsCurActiveSceneLoaded()) {
        m_mapMgr->GetFocusLimit(x, y, v);
    } else {
        v = {x, y, 0};
    }
}

void SceneSingleton::SetFocus(float x, float y, float z) {
    if (!IsCurActiveSceneLoaded()) {
        return;
    }
    // The focus has to move first, because the ray below is cast through the map with the new
    // focus. Otherwise the stored pointer position and view rectangle would lag behind.
    m_mapMgr->SetFocus(x, y, z);
    const runtime::Vec2 pointer = RenderSingleton::Inst->GetMousePos();
    if (!RayMap(pointer.x, pointer.y, m_vMouse2WorldMapPos, m_vCurScene2WorldRect)) {
        LDebug::Warning("当前地图没有加载完成无法得到对应范围", {}, {}, 2);
    }
}

void SceneSingleton::SetFocusOffset(float x, float y, float z) {
    if (m_mapMgr != nullptr) {
        const float scale = RenderConfig::ValildVisibleWidthtScale;
        // Only x and y are scaled: with a scale of 2, (4, 6, 8) becomes (2, 3, 8).
        m_mapMgr->SetFocusOffset(x / scale, y / scale, z);
    }
}

bool SceneSingleton::RayMap(float x, float y, Vec3& worldPos, runtime::Rect& curWorldRect) const {
    return m_mapMgr != nullptr && m_mapMgr->RayMap(x, y, worldPos, curWorldRect);
}

bool SceneSingleton::ClipPosToWorldPos(float x, float y, Vec3 worldPos, runtime::Rect curWorldRect) const {
    return m_mapMgr != nullptr && m_mapMgr->StagePosToWorldPos(x, y, worldPos, curWorldRect);
}

bool SceneSingleton::WorldPosToClipPos(float x, float y, runtime::Vec2 stagePos, runtime::Rect curWorldRect) const {
    return m_mapMgr != nullptr && m_mapMgr->WorldPosToStagePos(x, y, stagePos, curWorldRect);
}

}  // namespace LightQz
