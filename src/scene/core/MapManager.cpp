/*
 * Keeps the loaded maps in a table by id and forwards queries and commands to the current one,
 * m_baseRef. LoadScene and SetActiveMap both choose the current map, but only SetActiveMap also
 * sets m_curMap, a plain pointer that relies on the table to keep its map alive. A path search may
 * call back into UnloadScene, so each search holds a Search object, and a map unloaded meanwhile
 * is destroyed only when the last search ends.
 */
#include "scene/core/MapManager.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Required.h"
#include "scene/core/MapCsv.h"
#include "ui/core/panel/UIDrawCall.h"

namespace LightQz {

// Counts the running searches, which may be nested. The manager's counter and waiting list are
// mutable so that const queries can use this.
class MapManager::Search {
public:
    explicit Search(const MapManager& maps) : m_maps(maps) { ++m_maps.m_searches; }
    ~Search() {
        if (--m_maps.m_searches == 0) {
            // The exchange empties the member list first, so a Destroy that leads to another
            // search or unload cannot change the list being walked.
            for (const auto& map : std::exchange(m_maps.m_unloadedInSearch, {})) {
                map->Destroy();
            }
        }
    }
    Search(const Search&) = delete;
    Search& operator=(const Search&) = delete;

private:
    const MapManager& m_maps;
};

bool MapManager::LoadScene(const MapRow& row, std::shared_ptr<LoadProcess> process, runtime::Vec3 position) {
    const int32_t mapId = runtime::Required(row.get()).nMapID;
    // A map that is already in the table only becomes current: process and position are not used,
    // and nothing is loaded again.
    if (const auto* held = m_mapMap.Find(mapId)) {
        m_baseRef = *held;
        return true;
    }
    const std::shared_ptr<Map> map = _CreateMap();
    // On failure the new map is dropped, and the table and the previous current map stay as they
    // were.
    if (!map->LoadScene(row, std::move(process), position, m_check)) {
        return false;
    }
    m_baseRef = map;
    m_mapMap.Set(mapId, map);
    return true;
}

void MapManager::SetActiveMap(int32_t mapId) {
    if (const auto* held = m_mapMap.Find(mapId)) {
        m_baseRef = *held;
        m_curMap = m_baseRef.get();
        // A move that began on the previous map must not override the camera setting of this one.
        RenderSingleton::Inst->FinishCameraMoves();
        RenderSingleton::Inst->UpdateConfig();
    }
}

bool MapManager::UnloadScene(int32_t mapId) {
    UIDrawCall::ReleaseInactive();
    GlobalConfig::AutoGC();
    if (!m_mapMap.Contains(mapId)) {
        return false;
    }
    // This copy keeps the map alive once the table and m_baseRef let go of it, so that it can
    // still be compared and destroyed below.
    const std::shared_ptr<Map> map = m_mapMap.At(mapId);
    m_mapMap.Remove(mapId);
    if (m_baseRef == map) {
        m_baseRef = nullptr;
    }
    if (m_curMap == map.get()) {
        m_curMap = nullptr;
    }
    // A search further up the call stack is still running inside a map, perhaps this one. The list
    // keeps the map alive until ~Search destroys it; lookups by id already miss it.
    if (m_searches > 0) {
        m_unloadedInSearch.push_back(map);
    } else {
        map->Destroy();
    }
    return true;
}

bool MapManager::UnloadCurrentScene() {
    m_curMap = nullptr;
    // The map that goes is the current one, which can differ from the one activated last: after
    // SetActiveMap(3) and a successful LoadScene of map 5, it is 5.
    return loaded() && UnloadScene(m_baseRef->GetMapID());
}

bool MapManager::UnloadAllScene() {
    m_baseRef = nullptr;
    m_curMap = nullptr;
    // The table is emptied before the first map unloads, so code called from there finds no maps
    // and cannot disturb the loop.
    for (const auto& [mapId, map] : std::exchange(m_mapMap, {})) {
        map->UnloadScene();
    }
    return true;
}

Map* MapManager::GetMap(int32_t mapId) const {
    const auto* held = m_mapMap.Find(mapId);
    return held != nullptr ? held->get() : nullptr;
}

bool MapManager::IsLoaded(int32_t mapId) const {
    const Map* map = GetMap(mapId);
    return map != nullptr && map->IsLoaded();
}

void MapManager::Update(double fTime, float fDTime) {
    if (const auto map = m_baseRef) {
        map->Update(fTime, fDTime);
    }
}

void MapManager::LateUpdate() {
    // Reads the current map anew, so if a listener switched maps during Update, the new map gets
    // this call.
    if (const auto map = m_baseRef) {
        map->LateUpdate();
    }
}

std::vector<runtime::Node*> MapManager::GetAllActiveObj() const {
    return loaded() ? m_baseRef->GetAllActiveObj() : std::vector<runtime::Node*>();
}

bool MapManager::FindPath(float x0, float y0, float x1, float y1, int32_t stepLimit, Map::Path& path) const {
    // Must be declared before the search starts. Its destructor runs after the result is computed,
    // so the map outlives its own FindPath even if it is unloaded on the way.
    const Search search(*this);
    return loaded() && m_baseRef->FindPath(x0, y0, x1, y1, path, stepLimit);
}

bool MapManager::FindLimitedPath(float x0, float y0, float x1, float y1, int32_t stepLimit, Map::Path& path) const {
    const Search search(*this);
    return loaded() && m_baseRef->FindLimitedPath(x0, y0, x1, y1, path, stepLimit);
}

bool MapManager::FindRoadPath(float x0, float y0, float x1, float y1, Map::Path& path) const {
    const Search search(*this);
    return loaded() && m_baseRef->FindRoadPath(x0, y0, x1, y1, path);
}

bool MapManager::FindLinePath(int32_t mapId, float x0, float y0, float x1, float y1, runtime::Vec3& lastPoint) const {
    const Search search(*this);
    // GetMap returns a plain pointer that owns nothing, so here too the Search object is what
    // keeps the map alive.
    Map* map = GetMap(mapId);
    return map != nullptr && map->FindLinePath(x0, y0, x1, y1, lastPoint);
}

bool MapManager::CanArriveFloat(float x, float y) const {
    const Search search(*this);
    return loaded() && m_baseRef->CanArriveFloat(x, y);
}

void MapManager::SetDynamicBlock(int32_t blockId) {
    if (loaded()) {
        m_baseRef->SetDynamicBlock(blockId);
    }
}

void MapManager::ClearDynamicBlock() {
    if (loaded()) {
        m_baseRef->ClearDynamicBlock();
    }
}

bool MapManager::GetTerrainExtendFloat(float x, float y, int32_t type) const {
    // For example, (3.9, 7.2) asks about cell (3, 7).
    return GetTerrainExtendInt(runtime::ToInt(x), runtime::ToInt(y), type);
}

bool MapManager::GetTerrainExtendInt(int32_t x, int32_t y, int32_t type) const {
    return loaded() && m_baseRef->GetTerrainExtendInt(x, y, type);
}

eTerrainType MapManager::GetTerrainTypeFast(float x, float y) const {
    return loaded() ? m_baseRef->GetTerrainTypeFast(x, y) : eTerrainType::eTT_None;
}

bool MapManager::RayMap(float x, float y, runtime::Vec3& worldPos, runtime::Rect& curWorldRect) const {
    return loaded() && m_baseRef->RayMap(x, y, worldPos, curWorldRect);
}

bool MapManager::StagePosToWorldPos(float x, float y, runtime::Vec3& worldPos, runtime::Rect& curWorldRect) const {
    return loaded() && m_baseRef->StagePosToWorldPos(x, y, worldPos, curWorldRect);
}

bool MapManager::WorldPosToStagePos(float x, float y, runtime::Vec2& stagePos, runtime::Rect& curWorldRect) const {
    return loaded() && m_baseRef->WorldPosToStagePos(x, y, stagePos, curWorldRect);
}

void MapManager::SetFocus(float x, float y, float z) {
    if (loaded()) {
        m_baseRef->SetFocus(x, y, z);
    }
}

void MapManager::SetFocusOffset(float x, float y, float z) {
    if (loaded()) {
        m_baseRef->SetFocusOffset(x, y, z);
    }
}

void MapManager::SetHalfWH(float halfWidth, float halfHeight) {
    // The static values are shared by all maps and are set even without a current one. Only the
    // current map is also told directly; the others in the table get no call.
    Map::s_fHalfW = halfWidth;
    Map::s_fHalfH = halfHeight;
    if (loaded()) {
        m_baseRef->SetHalfWH(halfWidth, halfHeight);
    }
}

void MapManager::GetFocusLimit(float x, float y, runtime::Vec3& v) const {
    if (loaded()) {
        m_baseRef->GetFocusLimit(x, y, v);
    }
}

}  // namespace LightQz
