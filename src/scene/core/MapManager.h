#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "runtime/core/OrderedMap.h"
#include "scene/core/Map.h"

namespace LightQz {

/// Owns the loaded maps and forwards the scene service's queries to the current one. Without a current map, a query
/// returns 0 or false and leaves its outputs unchanged, and a command does nothing.
class MapManager {
public:
    MapManager() = default;
    virtual ~MapManager() = default;
    MapManager(const MapManager&) = delete;
    MapManager& operator=(const MapManager&) = delete;

    // The table of maps.
    /// Makes the row's map current, and starts its load unless the table holds it already.
    bool LoadScene(const MapRow& row, std::shared_ptr<LoadProcess> process, runtime::Vec3 position);
    /// Makes the map current and active, and has the camera configured again. An unknown id is ignored.
    void SetActiveMap(int32_t mapId);
    /// Also unloads unused assets, even if it returns false for an unknown id.
    bool UnloadScene(int32_t mapId);
    bool UnloadCurrentScene();
    bool UnloadAllScene();
    /// The maps that are loaded from now on receive the veto.
    void SetLogicCheck(LogicCheck check) { m_check = std::move(check); }

    bool loaded() const { return m_baseRef != nullptr; }
    Map* GetCurMap() const { return m_baseRef.get(); }
    /// Null for an unknown id.
    Map* GetMap(int32_t mapId) const;
    bool IsLoaded(int32_t mapId) const;

    void Update(double fTime, float fDTime);
    void LateUpdate();

    // Queries of the current map. Map.h describes them.
    int32_t GetCurTerrainID() const { return loaded() ? m_baseRef->GetMapID() : 0; }
    int32_t GetMapSizeW() const { return loaded() ? m_baseRef->GetMapSizeW() : 0; }
    int32_t GetMapSizeH() const { return loaded() ? m_baseRef->GetMapSizeH() : 0; }
    int32_t GetMapShadowState() const { return loaded() ? m_baseRef->GetMapShadowState() : 0; }
    float GetHeight(float x, float z) const { return loaded() ? m_baseRef->GetHeight(x, z) : 0; }
    float GetMapResourcePercent() const { return loaded() ? m_baseRef->GetMapResourcePercent() : 0; }
    std::vector<runtime::Node*> GetAllActiveObj() const;

    bool FindPath(float x0, float y0, float x1, float y1, int32_t stepLimit, Map::Path& path) const;
    bool FindLimitedPath(float x0, float y0, float x1, float y1, int32_t stepLimit, Map::Path& path) const;
    bool FindRoadPath(float x0, float y0, float x1, float y1, Map::Path& path) const;
    /// Searches the map with this id. False for an unknown id.
    bool FindLinePath(int32_t mapId, float x0, float y0, float x1, float y1, runtime::Vec3& lastPoint) const;
    bool CanArriveFloat(float x, float y) const;
    void SetDynamicBlock(int32_t blockId);
    void ClearDynamicBlock();
    /// Truncates the position to a cell.
    bool GetTerrainExtendFloat(float x, float y, int32_t type) const;
    bool GetTerrainExtendInt(int32_t x, int32_t y, int32_t type) const;
    eTerrainType GetTerrainTypeFast(float x, float y) const;

    bool RayMap(float x, float y, runtime::Vec3& worldPos, runtime::Rect& curWorldRect) const;
    bool StagePosToWorldPos(float x, float y, runtime::Vec3& worldPos, runtime::Rect& curWorldRect) const;
    bool WorldPosToStagePos(float x, float y, runtime::Vec2& stagePos, runtime::Rect& curWorldRect) const;
    void SetFocus(float x, float y, float z);
    void SetFocusOffset(float x, float y, float z);
    /// Stores the half size of the view for all maps, with or without a current one.
    void SetHalfWH(float halfWidth, float halfHeight);
    virtual void GetFocusLimit(float x, float y, runtime::Vec3& v) const;
    runtime::Vec3 GetFocus() const { return loaded() ? m_baseRef->GetFocus() : runtime::Vec3{}; }

protected:
    /// Creates an empty map of the manager's kind.
    virtual std::shared_ptr<Map> _CreateMap() const = 0;

    /// The map that `SetActiveMap` named last, or null once that is unloaded.
    Map* m_curMap = nullptr;

private:
    /// Exists while a map is searched. The search asks the veto, and that may unload the map.
    class Search;

    /// The updates work on a copy of this pointer, because they call listeners that may unload the map.
    std::shared_ptr<Map> m_baseRef;
    LogicCheck m_check;
    runtime::OrderedMap<int32_t, std::shared_ptr<Map>> m_mapMap;
    mutable int32_t m_searches = 0;
    mutable std::vector<std::shared_ptr<Map>> m_unloadedInSearch;  // They are destroyed when the last search ends.
};

}  // namespace LightQz
