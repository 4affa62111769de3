#pragma once

#include <memory>

#include "runtime/core/Object.h"
#include "scene/core/Map.h"

namespace runtime {
class Camera;
}

namespace LightQz {

class MapStrategy2D;
class Path2D;
class SceneCfg2D;
class SceneLayer2D;
struct GridCell;

/// A 2D map. It lies in the plane of x and y. It counts as loaded once its configuration has been applied, and answers
/// path queries from the next frame on. It offers no line paths and no terrain types.
class Map2D final : public Map {
public:
    Map2D();
    ~Map2D() override;

    /// The row must name a configuration and a terrain resource. The position is not used.
    bool LoadScene(MapRow row, std::shared_ptr<LoadProcess> process, runtime::Vec3 position, LogicCheck check) override;
    bool UnloadScene() override;
    /// With the flag, it is 1 while no entity has an object, so also before the configuration has loaded.
    float LoadPercentage(bool needResourcesLoadCompete) override;
    void Update(double fTime, float fDTime) override;
    void LateUpdate() override;

    // These are null before `LoadScene` and after `UnloadScene`.
    MapStrategy2D* Strategy() const;
    std::shared_ptr<SceneLayer2D> layer() const;

    // `MapFocusHandler2D` limits the focus and keeps its offset.
    /// Takes the two coordinates of the map as x and z, and so does `GetFocus` return them.
    void SetFocus(float x, float y, float z) override;
    void SetFocusOffset(float x, float y, float z) override;
    /// Leaves the rectangle unchanged.
    bool RayMap(float x, float y, runtime::Vec3& worldPos, runtime::Rect& curWorldRect) override;

    runtime::Vec3 TransGridToPosition(int32_t x, int32_t y) const;
    runtime::Vec3 TransPositionToGrid(float x, float y) const;
    /// Cells outside the grid are walkable.
    bool CanArriveInt(int32_t x, int32_t y) const override;
    /// A position outside the map is tested at the nearest edge.
    bool CanArriveFloat(float x, float y) const override;
    /// Appends the path without its start. If the end is not walkable, it appends a path with its start, to a walkable
    /// point near the end. There is no step limit.
    bool FindPath(float x0, float y0, float x1, float y1, Path& path, int32_t stepLimit) override;
    bool FindRoadPath(float x0, float y0, float x1, float y1, Path& path) override;
    /// Returns (x, y, 0), which is the start if no point on the way to the target is walkable on this map.
    runtime::Vec3 GetNearGrid(const Map& map, float x0, float y0, float x1, float y1) const override;
    /// The id is the package's position in the block "DynamicBlock".
    void SetDynamicBlock(int32_t blockId) override;
    void ClearDynamicBlock() override;

    // The flag of the block "TransparentLayerData" at a world position.
    bool GetTransparency(float x, float y) const;
    void SetTransparency(float x, float y, bool transparent);

private:
    enum class LoadStatus { Loading, TerrainBuilt, Running };

    void _CalLoadProcess() override;
    SceneCfg2D* Config() const;
    GridCell CellAt(float x, float y) const;
    bool AcceptsPathQuery(float x0, float y0, float x1, float y1) const;

    LoadStatus m_loadStatus = LoadStatus::Loading;
    runtime::Vec2 m_blockSize, m_blockSizeRCP;  // The size of a cell and its reciprocal; 0 until the terrain is built.
    std::unique_ptr<Path2D> m_path2d;           // It exists while the map is loaded.
    runtime::Ref<runtime::Camera> m_sceneCamera;
};

}  // namespace LightQz
