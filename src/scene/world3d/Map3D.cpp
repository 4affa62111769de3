/*
 * Loads a 3D map, applies its configuration and answers questions about walkability, paths and
 * terrain. `LoadScene` queues the configuration. `_CalLoadProcess` polls until it has arrived,
 * then applies the render settings, the camera and the search grid, lets the strategy build the
 * scene and creates the path finder. Grid paths try the straight line first and search the grid if
 * that fails, while road paths go to the path finder. The grid and the logic check are static in
 * `AStarSearch`, so a later map replaces them.
 */
#include "scene/world3d/Map3D.h"

#include <algorithm>
#include <cmath>
#include <exception>
#include <utility>

#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/math/MathEx.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"
#include "scene/core/MapCsv.h"
#include "scene/core/SceneSingleton.h"
#include "scene/path/AStarSearch.h"
#include "scene/path/LineTest.h"
#include "scene/path/Path3D.h"
#include "scene/path/PathPointMap.h"
#include "scene/path/RoadPointData.h"
#include "scene/path/TerrainBlockData.h"
#include "scene/world3d/MapStrategy3D.h"
#include "scene/world3d/blocks/LightBlocks.h"
#include "scene/world3d/blocks/SceneCfg3D.h"
#include "scene/world3d/blocks/TerrainBlocks.h"
#include "scene/world3d/blocks/ViewBlocks.h"
#include "scene/world3d/grass/GrassManager.h"
#include "scene/world3d/objects/SceneObject.h"

namespace LightQz {

using runtime::Vec3;

namespace {

// Height is ignored, because path points are compared on the ground plane. The comparison has a
// tolerance, so tiny rounding differences do not count as a move.
bool IsSameGroundPoint(Vec3 a, Vec3 b) {
    return MathConsts::NumberEqual(a.x, b.x) && MathConsts::NumberEqual(a.z, b.z);
}

void OptimizeIfWanted(Map::Path& path) {
    if (GlobalConfig::s_OptimizePath) {
        LineTestAlgorithm::OptimizePath(path);
    }
}

void ReplaceLastPoint(Map::Path& path, Vec3 point) {
    path.Pop();
    path.Add(point);
}

}  // namespace

Map3D::Map3D() = default;
Map3D::~Map3D() = default;

SceneCfg3D* Map3D::Config() const {
    return static_cast<SceneCfg3D*>(m_cfgBase.get());
}

// Loading -------------------------------------------------------------------------------------------------------------

bool Map3D::LoadScene(MapRow row, std::shared_ptr<LoadProcess> process, Vec3 position, LogicCheck check) {
    // The check is handed over before the early return, so a call on a map that is already loaded
    // still replaces it, both here and in the searches.
    AStarSearch::s_logicCheck = m_logicCheck = std::move(check);
    if (IsLoaded()) {
        return true;
    }
    if (runtime::Required(row.get()).uSceneCfgResID == 0) {
        return false;
    }
    // Memory is freed before `_BeginLoad`, so that the leftovers of the previous map do not pile
    // up with the new map's resources.
    GlobalConfig::AutoGC();
    ResourceSingleton::UnLoadUnRefResource();

    _BeginLoad(std::move(row), std::move(process));
    m_focus = m_position = position;
    _AddLoadProcess(std::make_unique<SceneCfg3D>(Row()));
    SetFocus(s_fHalfW, 0, s_fHalfH);
    m_mapStrategy = std::make_shared<MapStrategy3D>(m_mapCsv);
    QLevelChange();  // The level may have changed while there was no map to notify.
    return true;
}

void Map3D::_CalLoadProcess() {
    if (!_PollLoadProcess()) {
        return;
    }
    SceneCfg3D& config = *Config();
    // A configuration without a render block leaves the current render settings as they are.
    if (config.m_renderData->WasRead()) {
        config.m_renderData->ApplyTo(runtime::RenderSettings::Current());
    }
    _ApplyCameraSetting();
    // A damaged map needs its grid too, or the searches would run on that of the previous map.
    AStarSearch::Initialization(*config.m_terrainBlockData, *config.m_dynamicBlockData,
                                SceneSingleton::Inst->useLogicCheck());
    try {
        // `BuildTerrain` runs the scene's initialisation callbacks, and one of them may unload the
        // map. This copy keeps the strategy alive until the call returns, even if the map drops
        // its own pointer meanwhile.
        const std::shared_ptr<MapStrategy> strategy = m_mapStrategy;
        strategy->BuildTerrain(&config);
    } catch (const std::exception& error) {
        // The map counts as loaded all the same. Otherwise it would be built again in every frame.
        LDebug::Error("The map could not be built completely: ", error.what());
    }
    if (Config() == nullptr) {  // A listener of the scene's initialisation has unloaded the map.
        return;
    }
    m_bSceneCfgLoaded = m_bTerrainLoaded = true;
    m_AStart =
        std::make_unique<Path3D>(*this, *config.m_terrainBlockData, *config.m_roadPointData, config.m_pathPointMapData);
    _EndLoad();
}

// Derives the follow camera's angles, look-at bias and distance from the stored camera. Without a
// stored camera, or without a game camera, the settings of `RenderConfig` stay as they were.
void Map3D::_ApplyCameraSetting() const {
    const CamBlendSkyBoxData& setting = *Config()->m_cameraBlendSkyboxData;
    runtime::Camera* camera = RenderSingleton::Inst->GetGameCamera();
    if (!setting.WasRead() || camera == nullptr) {
        return;
    }
    setting.ApplyTo(*camera);
    RenderConfig::s_fDefaultCameraLookAngle = RenderConfig::CameraLookAngle = setting.m_angle.x;
    // The sign is turned round: a stored y angle of 30 gives a rotation of -30.
    RenderConfig::CameraRotateAngle = -setting.m_angle.y;

    // The stored camera looks at the point where its line of view crosses the plane x = 0.
    const Vec3 forward = camera->Transform().Forward();
    Vec3 bias;
    // A line of view almost parallel to the plane has no usable crossing and would divide by
    // nearly zero, so the bias then keeps its initial value. Otherwise, a camera at (6, 8, 5) with
    // forward (-0.6, -0.8, 0) has the factor -6 / -0.6 = 10, which gives the bias (0, 0, 5).
    // Setting x to 0 removes what rounding leaves.
    if (std::abs(forward.x) >= 0.0001f) {
        bias = setting.m_pos + forward * (-setting.m_pos.x / forward.x);
        bias.x = 0;
    }
    RenderSingleton::Inst->SetLookAtPosBias(bias);
    const Vec3 offset = setting.m_pos - bias;
    // The distance is measured in the ground plane, without y. In the example above the offset is
    // (6, 8, 0), so the distance is 6.
    RenderConfig::s_fDefaultCameraDis = RenderConfig::CameraHeight = runtime::Length(runtime::Vec2{offset.x, offset.z});
    RenderSingleton::Inst->UpdateMainCameraPos();
}

bool Map3D::UnloadScene() {
    SceneObjectMaskBridge::Clear();
    // The path finder was built from this map and its configuration blocks, so it goes before the
    // base class unloads them.
    m_AStart = nullptr;
    return Map::UnloadScene();
}

void Map3D::_UpdateMapEntity() {
    GrassManager::TryGetReference().Update(m_focus);
}

void Map3D::QLevelChange() {
    GrassManager::TryGetReference().SetGrassVisible(EngineQualitySet::QLevel() > 0);
}

// Walkability and paths -----------------------------------------------------------------------------------------------

bool Map3D::CanArriveInt(int32_t x, int32_t y) const {
    // The bounds are tested first, so `IsBlock` is not asked about a cell outside the grid. Unlike
    // `CanArriveFloat`, this does not consult the logic check.
    return IsLoaded() && Config()->m_terrainBlockData->Contains(x, y) && !AStarSearch::IsBlock(x, y);
}

bool Map3D::CanArriveFloat(float x, float y) const {
    if (!IsLoaded() || (m_logicCheck && !m_logicCheck(x, y))) {
        return false;
    }
    const TerrainBlockData& grid = *Config()->m_terrainBlockData;
    // With a grid 200 cells wide, column 205 is tested as 199 and column -3 as 0. The logic check
    // above has already seen the unclamped position.
    return !AStarSearch::IsBlock(MathEx::ClampInt(_TransPositionToGridX(x), 0, grid.m_nW - 1),
                                 MathEx::ClampInt(_TransPositionToGridY(y), 0, grid.m_nH - 1));
}

bool Map3D::FindPath(float x0, float y0, float x1, float y1, Path& path, int32_t stepLimit) {
    return FindGridPath({x0, 0, y0}, {x1, 0, y1}, path, stepLimit, true);
}

bool Map3D::FindLimitedPath(float x0, float y0, float x1, float y1, Path& path, int32_t stepLimit) {
    return FindGridPath({x0, 0, y0}, {x1, 0, y1}, path, stepLimit, false);
}

// Shared by `FindPath` and `FindLimitedPath`, which differ in what they leave in the list when the
// search fails. The callers' y coordinates arrive here as z.
bool Map3D::FindGridPath(Vec3 start, Vec3 end, Path& path, int32_t stepLimit, bool offersStraightPart) {
    const runtime::Rect area{0, 0, static_cast<float>(GetMapSizeW()), static_cast<float>(GetMapSizeH())};
    if (IsSameGroundPoint(start, end) || !area.Contains({end.x, end.z})) {
        return false;
    }
    const bool endReachable = GlobalConfig::s_OpenFollowerScene || CanArriveFloat(end.x, end.z);
    const Vec3 target = endReachable ? end : GetNearGrid(*this, start.x, start.z, end.x, end.z);
    // The start is already the nearest walkable point to the end. That counts as success, with
    // nothing added to the path.
    if (IsSameGroundPoint(start, target)) {
        return true;
    }

    Vec3 lastStraight;
    // If the line test fails, `lastStraight` keeps how far it got, for use as a fallback below.
    if (GlobalConfig::s_OpenFollowerScene || FindLinePath(start.x, start.z, target.x, target.z, lastStraight)) {
        path.Add(target);
        OptimizeIfWanted(path);
        return true;
    }
    const bool found = Path3D::FindAStarPath(start.x, start.z, target.x, target.z, stepLimit, path);
    // This drops the head of the whole list, so the caller must pass an empty path for the head to
    // be the start. `FindRoadPath` avoids that condition with a list of its own.
    path.RemoveAt(0);
    if (found) {
        // The exact end replaces the search's last point only if the end itself can be reached.
        // Otherwise the path stops at the substitute target.
        if (endReachable) {
            ReplaceLastPoint(path, end);
        }
    } else if (!offersStraightPart) {
        path.Clear();
    } else if (!IsSameGroundPoint(start, lastStraight)) {
        // The path leads as far as the straight line was free, yet the result is still false. A
        // line blocked right at the start adds nothing, as it would be a step of no length.
        path.Add(lastStraight);
    }
    OptimizeIfWanted(path);
    return found;
}

bool Map3D::FindRoadPath(float x0, float y0, float x1, float y1, Path& path) {
    const Vec3 start{x0, 0, y0}, end{x1, 0, y1};
    if (IsSameGroundPoint(start, end) || x1 > static_cast<float>(GetMapSizeW()) ||
        y1 > static_cast<float>(GetMapSizeH())) {
        return false;
    }
    if (GlobalConfig::s_OpenFollowerScene) {
        path.Add(start);
        path.Add(end);
        OptimizeIfWanted(path);
        return true;
    }
    const bool endReachable = CanArriveFloat(x1, y1);
    const Vec3 target = endReachable ? end : GetNearGrid(*this, x0, y0, x1, y1);
    if (IsSameGroundPoint(start, target)) {
        return true;
    }
    // The road is collected separately, so that removing its start cannot remove a point that the
    // caller's path already held.
    Path road;
    const bool found = runtime::Required(m_AStart.get()).FindRoadPath(x0, y0, target.x, target.z, road);
    road.RemoveAt(0);
    path.AddRange(road);
    if (found && endReachable) {
        ReplaceLastPoint(path, end);
    }
    OptimizeIfWanted(path);
    return found;
}

// The first check guards `m_AStart`, which exists only while the map is loaded. Where this method
// writes `lastPoint` itself, it keeps the caller's y. For an end beyond the map's size it returns
// false and leaves `lastPoint` untouched.
bool Map3D::FindLinePath(float x0, float y0, float x1, float y1, Vec3& lastPoint) {
    if (!IsLoaded()) {
        lastPoint = {x0, lastPoint.y, y0};
        return false;
    }
    if (x1 > static_cast<float>(GetMapSizeW()) || y1 > static_cast<float>(GetMapSizeH())) {
        return false;
    }
    if (GlobalConfig::s_OpenFollowerScene) {
        lastPoint = {x1, lastPoint.y, y1};
        return true;
    }
    return m_AStart->LineTest(x0, y0, x1, y1, lastPoint);
}

void Map3D::SetDynamicBlock(int32_t blockId) {
    AStarSearch::UseDynamicBlock(GetMapID(), blockId);
}

void Map3D::ClearDynamicBlock() {
    AStarSearch::ClearDynamicBlock();
}

// Other queries -------------------------------------------------------------------------------------------------------

bool Map3D::GetTerrainExtendInt(int32_t x, int32_t y, int32_t type) const {
    return Config() != nullptr && Config()->m_terrainTypeData->GetTerrainExtendInfo(x, y, type) != 0;
}

eTerrainType Map3D::GetTerrainTypeFast(float x, float y) const {
    return Config() != nullptr ? Config()->m_terrainTypeData->GetTerrainType(runtime::ToInt(x), runtime::ToInt(y))
                               : eTerrainType::eTT_None;
}

// The span is a view into the configuration, so it must not be kept beyond `UnloadScene`. Without
// a configuration it is empty.
std::span<const PathNode> Map3D::GetMapRoadPoint() const {
    return Config() != nullptr ? Config()->m_roadPointData->m_roadPoint : std::span<const PathNode>();
}

runtime::Texture2D* Map3D::GetHeightMap() const {
    TerrainHeightMap* block = Config() != nullptr ? Config()->m_terrainHeightMap : nullptr;
    return block != nullptr ? block->Texture() : nullptr;
}

bool Map3D::RayMap(float x, float y, Vec3& worldPos, runtime::Rect& /*curWorldRect*/) {
    const runtime::Ray ray = runtime::Required(RenderSingleton::Inst->GetMainCamera()).ScreenRay({x, y});
    // Rejects a ray that is nearly level and would meet the ground extremely far away or not at
    // all. The negated form also rejects NaN, for which a plain `<=` test would be false.
    if (!(std::abs(ray.direction.y) > 0.00000001f)) {
        return false;
    }
    const float height = Row().fDefaultLevelHeight;
    // A camera at height 20 whose ray has a y direction of -0.5 reaches ground height 0 at the
    // factor (0 - 20) / -0.5 = 40. A negative factor means a point behind the camera.
    worldPos = ray.At((height - ray.origin.y) / ray.direction.y);
    worldPos.y = height;
    return true;
}

void Map3D::GetFocusLimit(float x, float y, Vec3& v) const {
    v.x = x;
    v.z = y;
}

void Map3D::SetHalfWH(float halfWidth, float halfHeight) {
    s_fHalfW = halfWidth;
    s_fHalfH = halfHeight;
    m_bFoucsChange = true;
}

void Map3D::SetDisplayObjectHeadLight(uint32_t handle, bool open) const {
    DisplayObjectQz* display = ObjectSingleton::Inst->GetDisplayObject(handle);
    if (Config() != nullptr && display != nullptr) {
        const SceneLight& light = *Config()->m_sceneLightData;
        // The light's values are passed even when it is being turned off, and the last argument
        // alone decides. An unknown handle has no display and changes nothing.
        display->SetHeadLightData(light.m_position, light.m_color, light.m_range, light.m_intensity,
                                  open && light.m_enable);
    }
}

}  // namespace LightQz
