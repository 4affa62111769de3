#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "kernel/core/Singleton.h"
#include "kernel/data/WorldType.h"
#include "scene/core/MapManager.h"

namespace LightQz {

using OnSceneInitializated = runtime::Delegate<void()>;

/// The scene service, which answers every question about the world: which map is shown, heights, walkability, paths and
/// the camera focus. It forwards the queries to the current map and answers with 0 or false while there is none. A map
/// change is requested with `Go` and carried out in the next update. `SceneSingletonLoader` creates the subclass for
/// the game type. Main thread only.
class SceneSingleton : public Singleton {
public:
    using Path = Map::Path;

    static inline SceneSingleton* Inst = nullptr;

    SceneSingleton();
    ~SceneSingleton() override;

    void InitSingleton() override;
    void UnInitSingleton() override;
    void SingletonUpdate(double fTime, float fDTime) override;
    void OnEngineQualityLevelChange(int uNewLevel) override;
    void OnReSize(float w, float h) override;

    // Changing the map.
    /// Resets the process and requests the change. Returns false, and does nothing, for the current map.
    bool Go(int32_t uSceneID, std::shared_ptr<LoadProcess> process, runtime::Vec3 position);
    /// Starts the load at once. Returns false if the map has no row or refuses it.
    bool LoadScene(int32_t mapId, std::shared_ptr<LoadProcess> process, runtime::Vec3 position);
    /// Always returns true.
    bool UnloadSceneByID(int32_t mapId);
    /// Also withdraws a requested change.
    bool UnloadCurrentScene();
    /// Forgets the map ids without unloading anything.
    void ClearSceneState() { m_iCurSceneID = m_iLastSceneID = 0; }
    /// From the moment of a request, this is the requested map. 0 means none.
    int32_t GetCurTerrainID() const { return m_iCurSceneID; }
    /// Null before `InitSingleton` and after `UnInitSingleton`.
    MapManager* GetCurMapManager() const { return m_mapMgr.get(); }
    bool IsLoaded(int32_t mapId) const { return m_mapMgr != nullptr && m_mapMgr->IsLoaded(mapId); }
    bool IsCurActiveSceneLoaded() const { return m_iCurSceneID != 0 && IsLoaded(m_iCurSceneID); }
    float GetMapResourcePercent() const { return Maps().GetMapResourcePercent(); }
    float LoadPercentage(bool needResourcesLoadCompete) const;
    void InCutScene(bool inCutScene);

    /// The map's strategy calls it once it has built the scene.
    void RunSceneOninitCallback() { m_onSceneInit(); }
    runtime::DelegateList<void()> m_onSceneInit;

    // The current map.
    /// 0 outside the true world.
    float GetHeight(eWorldType world, float x, float z) const;
    int32_t GetMapSizeW() const { return Maps().GetMapSizeW(); }
    int32_t GetMapSizeH() const { return Maps().GetMapSizeH(); }
    int32_t GetMapShadowState() const { return Maps().GetMapShadowState(); }
    eTerrainType GetTerrainTypeFast(float x, float y) const { return Maps().GetTerrainTypeFast(x, y); }
    bool GetTerrainExtendXZ(float x, float z, int32_t type) const { return Maps().GetTerrainExtendFloat(x, z, type); }
    bool GetTerrainExtendXY(float x, float y, int32_t type) const { return GetTerrainExtendXZ(x, y, type); }
    int32_t GetActiveObjectCount() const;
    bool IsContainsObject() const;
    std::vector<runtime::Node*> GetAllActiveObj() const;

    // Walkability and paths. In a 3D game, y is the world's z.
    bool CanArrive(float x, float z) const { return Maps().CanArriveFloat(x, z); }
    bool CanArriveXY(float x, float y) const { return CanArrive(x, y); }
    bool CanArriveByPos(runtime::Vec3 position) const { return CanArrive(position.x, position.z); }
    bool CanArriveByPosXYZ(float x, float /*y*/, float z) const { return CanArrive(x, z); }
    void SetDynamicBlock(int32_t blockId) { Maps().SetDynamicBlock(blockId); }
    void ClearDynamicBlock() { Maps().ClearDynamicBlock(); }
    // The veto and its switch apply to the maps that are loaded afterwards.
    void SetLogicCheck(LogicCheck check);
    bool useLogicCheck() const { return m_useLogicCheck; }
    void SetuseLogicCheck(bool value) { m_useLogicCheck = value; }

    bool FindPath(float x0, float y0, float x1, float y1, Path& path) const;
    bool FindRoadPath(float x0, float y0, float x1, float y1, Path& path) const;
    /// Writes the last point that can be reached on a straight line, and returns whether that is the target.
    bool FindLinePath(float x0, float y0, float x1, float y1, runtime::Vec3& vlastPoint) const;
    // These return one list, which the next call of either overwrites.
    Path& GetPath(float x0, float y0, float x1, float y1);
    Path& GetLimitedAStarPath(float x0, float y0, float x1, float y1, int32_t AStarStep);

    // The focus and the view.
    runtime::Vec3 GetFocus() const { return m_mapMgr != nullptr ? m_mapMgr->GetFocus() : runtime::Vec3{}; }
    /// Gives (x, y, 0) until the map is loaded.
    void GetFocusLimit(float x, float y, runtime::Vec3& v) const;
    /// Also updates the world point under the pointer and the view's rectangle. Ignored until the map is loaded.
    void SetFocus(float x, float y, float z);
    void SetFocusXZ(float x, float z) { SetFocus(x, 0, z); }
    void SetFocusXY(float x, float y) { SetFocus(x, y, 0); }
    void SetFocusOffset(float x, float y, float z);
    void SetFocusOffsetXZ(float x, float z) { SetFocusOffset(x, 0, z); }
    void SetFocusOffsetXY(float x, float y) { SetFocusOffset(x, y, 0); }
    runtime::Vec3 GetCurMouseMapPos() const { return m_vMouse2WorldMapPos; }
    runtime::Rect GetCurScreenRect() const { return m_vCurScene2WorldRect; }
    bool RayMap(float x, float y, runtime::Vec3& worldPos, runtime::Rect& curWorldRect) const;
    // These only report whether the map can convert the position.
    bool ClipPosToWorldPos(float x, float y, runtime::Vec3 worldPos, runtime::Rect curWorldRect) const;
    bool WorldPosToClipPos(float x, float y, runtime::Vec2 stagePos, runtime::Rect curWorldRect) const;

protected:
    virtual std::unique_ptr<MapManager> _CreateMapManager() = 0;
    /// Binds the queries of `PhysicsWorld` that both kinds of game have to this service.
    virtual void InitPhysicsWorld();
    /// Registers the manager of the scene configurations. A subclass adds its object factories.
    virtual void InitObjectFactroy();
    /// Throws NullReferenceError while there is no manager.
    MapManager& Maps() const;

private:
    void _GoOhterScene();
    void DropFailedMap();
    Map* CurrentMap() const { return m_mapMgr != nullptr ? m_mapMgr->GetCurMap() : nullptr; }

    std::unique_ptr<MapManager> m_mapMgr;
    bool m_useLogicCheck = true;
    int32_t m_iCurSceneID = 0;

    // The pending change.
    bool m_bNeedChangeMap = false;
    int32_t m_iLastSceneID = 0;  // The map to unload.
    std::shared_ptr<LoadProcess> m_vTempLoadProcess;
    runtime::Vec3 m_vPosition;

    runtime::Rect m_vCurScene2WorldRect;
    runtime::Vec3 m_vMouse2WorldMapPos;
    Path m_pathBuffer;
};

}  // namespace LightQz
