#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "kernel/containers/BetterList.h"
#include "kernel/core/LeakTracker.h"
#include "resources/core/ResourceUse.h"
#include "runtime/math/Shapes.h"
#include "scene/core/LogicCheck.h"
#include "scene/core/MapStrategy.h"
#include "scene/core/SceneEnums.h"

namespace LightQz {

class LoadProcess;
class MapSoundWrapper;

/// Base of the 2D and 3D maps: one loaded area of the world with its table row, configuration, load progress and focus.
/// `MapManager` owns the maps. In the queries, x and y are the two coordinates of the ground plane.
class Map : public LeakTracker {
public:
    using Path = BetterList<runtime::Vec3>;

    Map();
    ~Map() override;
    void Destroy() override { UnloadScene(); }

    // Loading.
    /// Starts the load. Returns false, without starting, if the row lacks a resource id that the map needs.
    virtual bool LoadScene(MapRow row, std::shared_ptr<LoadProcess> process, runtime::Vec3 position,
                           LogicCheck check) = 0;
    /// Releases the strategy, the configuration and whatever an unfinished load holds. Always returns true.
    virtual bool UnloadScene();
    virtual bool IsLoaded() const { return m_mapCsv != nullptr && m_bTerrainLoaded && m_bSceneCfgLoaded; }
    /// Whether the configuration's file is missing or unreadable, so that the map will never load. One that the extra
    /// pack may bring is waited for.
    bool HasLoadFailed() const;
    virtual float GetMapResourcePercent();
    /// With the flag, the progress of the entities. Without it, that of the load process, which stops at 0.97.
    virtual float LoadPercentage(bool needResourcesLoadCompete);

    virtual void Update(double fTime, float fDTime);
    virtual void LateUpdate() {}
    virtual void QLevelChange() {}
    virtual void InCutScene(bool inCutScene);
    virtual void StopCurMusic();

    // The row. The sizes and flags are 0 without one.
    const MapRow& GetMapCsv() const { return m_mapCsv; }
    int32_t GetMapID() const;
    int32_t GetMapSizeW() const;
    int32_t GetMapSizeH() const;
    int32_t GetMapShadowState() const;
    bool IsOpenBloom() const;
    bool IsOpenSSAO() const;
    SceneCfgBase* sceneConfig() const { return m_cfgBase.get(); }

    // The focus and the view.
    /// A change of y alone is ignored.
    virtual void SetFocus(float x, float y, float z);
    virtual void SetFocusOffset(float x, float y, float z);
    virtual void GetFocusLimit(float x, float y, runtime::Vec3& v) const;
    virtual runtime::Vec3 GetFocus() const { return m_focus; }
    virtual bool RayMap(float x, float y, runtime::Vec3& worldPos, runtime::Rect& curWorldRect) = 0;

    // The ground. The path queries append to the list.
    virtual float GetHeight(float x, float z) const;
    virtual bool CanArriveInt(int32_t x, int32_t y) const = 0;
    virtual bool CanArriveFloat(float x, float y) const = 0;
    virtual bool FindPath(float x0, float y0, float x1, float y1, Path& path, int32_t stepLimit) = 0;
    virtual bool FindRoadPath(float x0, float y0, float x1, float y1, Path& path) = 0;
    /// The point nearest to the target that is walkable on `map`, as (x, 0, y).
    virtual runtime::Vec3 GetNearGrid(const Map& map, float x0, float y0, float x1, float y1) const;
    virtual void SetDynamicBlock(int32_t blockId) = 0;
    virtual void ClearDynamicBlock() = 0;

    // These throw AbstractMethodError on a kind of map that does not offer them.
    virtual bool FindLimitedPath(float x0, float y0, float x1, float y1, Path& path, int32_t stepLimit);
    virtual bool FindLinePath(float x0, float y0, float x1, float y1, runtime::Vec3& lastPoint);
    virtual bool GetTerrainExtendInt(int32_t x, int32_t y, int32_t type) const;
    virtual eTerrainType GetTerrainTypeFast(float x, float y) const;
    virtual bool StagePosToWorldPos(float x, float y, runtime::Vec3& worldPos, runtime::Rect& curWorldRect);
    virtual bool WorldPosToStagePos(float x, float y, runtime::Vec2& stagePos, runtime::Rect& curWorldRect);
    virtual void SetHalfWH(float halfWidth, float halfHeight);

    // The entities that have a scene node.
    int32_t GetActiveObjectCount() const;
    bool IsContainsObject() const;
    std::vector<runtime::Node*> GetAllActiveObj() const;

    /// Half the size of the view in world units.
    static inline float s_fHalfW = 0, s_fHalfH = 0;

protected:
    /// Runs each frame until the map is loaded. It builds the scene once `_PollLoadProcess` returns true.
    virtual void _CalLoadProcess() = 0;
    virtual void _UpdateMapEntity() {}
    void _UpdateMapSound(float fDTime);

    /// Takes the row and the process, and suspends the automatic quality adjustment.
    void _BeginLoad(MapRow row, std::shared_ptr<LoadProcess> process);
    /// Adds the configuration and the row's preloads to the load process.
    void _AddLoadProcess(std::unique_ptr<SceneCfgBase> config);
    /// Updates the progress. Returns true once the configuration is read and every preload has loaded or failed.
    bool _PollLoadProcess();
    /// Releases the resources of the load process and resumes the automatic quality adjustment.
    void _EndLoad();

    // These convert between world units and cells of the walkability grid.
    int32_t _TransPositionToGridX(float x) const;
    int32_t _TransPositionToGridY(float y) const;
    float _TransGridToPositionX(int32_t x) const;
    float _TransGridToPositionY(int32_t y) const;
    /// Throws NullReferenceError before `LoadScene`.
    const MAPCSV_STRUCT& Row() const;

    bool m_bInCutScene = false;
    bool m_bSceneCfgLoaded = false, m_bTerrainLoaded = false;
    bool m_bFoucsChange = false;  // The focus or its offset has changed.
    int32_t m_iLoadedDelay = 0;
    std::shared_ptr<LoadProcess> m_loadProcess;
    MapRow m_mapCsv;
    LogicCheck m_logicCheck;
    std::unique_ptr<MapSoundWrapper> m_curMapSound;
    std::unique_ptr<SceneCfgBase> m_cfgBase;
    /// Callers hold a copy while the strategy runs callbacks that may unload the map.
    std::shared_ptr<MapStrategy> m_mapStrategy;
    runtime::Vec3 m_focus, m_focusOffset, m_position;

private:
    /// What an unfinished load is waiting for.
    enum class LoadStep { None, Configuration, Preloads };

    void AddConfigToProcess();
    void ReadLoadedConfig();

    ResourceUse m_rescfg;
    LoadStep m_loadStep = LoadStep::None;
};

}  // namespace LightQz
