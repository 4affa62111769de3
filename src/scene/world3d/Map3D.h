#pragma once

#include <memory>
#include <span>

#include "scene/core/Map.h"

namespace runtime {
class Texture2D;
}

namespace LightQz {

class Path3D;
class SceneCfg3D;
struct PathNode;

/// A 3D map. It lies in the plane of x and z, and its ground is flat at the row's default height. It counts as loaded
/// once its configuration has been applied; its objects appear over the following frames.
class Map3D final : public Map {
public:
    Map3D();
    ~Map3D() override;

    /// Also destroys the unused resources that the previous map left behind.
    bool LoadScene(MapRow row, std::shared_ptr<LoadProcess> process, runtime::Vec3 position, LogicCheck check) override;
    bool UnloadScene() override;
    /// Shows the grass unless the quality level is the lowest.
    void QLevelChange() override;

    /// A position outside the map is tested at the nearest edge.
    bool CanArriveFloat(float x, float y) const override;
    bool CanArriveInt(int32_t x, int32_t y) const override;
    /// Appends the path without its start. An unwalkable end is replaced by the nearest walkable point. If there is no
    /// path, it appends the farthest point of the straight line and returns false.
    bool FindPath(float x0, float y0, float x1, float y1, Path& path, int32_t stepLimit) override;
    /// The same, but it empties the list if there is no path.
    bool FindLimitedPath(float x0, float y0, float x1, float y1, Path& path, int32_t stepLimit) override;
    bool FindRoadPath(float x0, float y0, float x1, float y1, Path& path) override;
    bool FindLinePath(float x0, float y0, float x1, float y1, runtime::Vec3& lastPoint) override;
    void SetDynamicBlock(int32_t blockId) override;
    void ClearDynamicBlock() override;

    bool GetTerrainExtendInt(int32_t x, int32_t y, int32_t type) const override;
    eTerrainType GetTerrainTypeFast(float x, float y) const override;
    std::span<const PathNode> GetMapRoadPoint() const;
    /// Null unless the configuration has a height map.
    runtime::Texture2D* GetHeightMap() const;

    /// Intersects the main camera's line with the ground plane, also behind the camera.
    bool RayMap(float x, float y, runtime::Vec3& worldPos, runtime::Rect& curWorldRect) override;
    /// Writes x and z unclamped.
    void GetFocusLimit(float x, float y, runtime::Vec3& v) const override;
    void SetHalfWH(float halfWidth, float halfHeight) override;
    // A 3D map has no flat window that these could convert for.
    bool StagePosToWorldPos(float, float, runtime::Vec3&, runtime::Rect&) override { return false; }
    bool WorldPosToStagePos(float, float, runtime::Vec2&, runtime::Rect&) override { return false; }

    /// Gives the display the map's scene light, if the map enables that, or takes it away.
    void SetDisplayObjectHeadLight(uint32_t handle, bool open) const;

private:
    void _CalLoadProcess() override;
    void _UpdateMapEntity() override;
    void _ApplyCameraSetting() const;
    /// Null before `LoadScene` and after `UnloadScene`.
    SceneCfg3D* Config() const;
    bool FindGridPath(runtime::Vec3 start, runtime::Vec3 end, Path& path, int32_t stepLimit, bool offersStraightPart);

    std::unique_ptr<Path3D> m_AStart;  // It exists while the map is loaded.
};

}  // namespace LightQz
