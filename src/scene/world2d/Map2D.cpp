/*
 * Takes a 2D map from loading through running to unloading, and answers its cell and path queries.
 * `LoadScene` queues the configuration and creates the strategy. `Update` then polls until the
 * configuration has arrived, sets up the path search, has the strategy build the terrain and
 * starts the regular updates in a later frame. The load status gates the rest: path queries are
 * refused until the map runs, and unloading sets it back to loading. Positions become cells
 * through the reciprocal of the cell size, which is known only once the configuration is there.
 */
#include "scene/world2d/Map2D.h"

#include <cmath>
#include <exception>
#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/math/MathEx.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"
#include "scene/core/MapCsv.h"
#include "scene/path/AStar2D.h"
#include "scene/path/Path2D.h"
#include "scene/path/PathPointMap.h"
#include "scene/path/RoadPointData.h"
#include "scene/path/TerrainBlockData.h"
#include "scene/world2d/MapFocusHandler2D.h"
#include "scene/world2d/MapStrategy2D.h"
#include "scene/world2d/blocks/MapBlocks2D.h"
#include "scene/world2d/blocks/SceneCfg2D.h"

namespace LightQz {

using runtime::Vec2;
using runtime::Vec3;

namespace {

/// The first walkable point on the way back from the target, in steps of one unit, or (0, 0) if there is none.
Vec2 LastWalkablePoint(const Map& map, Vec2 start, Vec2 target) {
    // A script may pass any position. No map is this large, and the search around the point would take seconds.
    constexpr float kMaxDistance = 8192;
    const float distance = runtime::Length(target - start);
    // The share runs from 1 at the target down towards 0 at the start, which is not tested itself.
    // A distance of 4 tests the shares 1, 0.75, 0.5 and 0.25. With a distance of 0, the one point
    // is tested, and the infinite step then ends the loop. A distance that is not a number fails
    // the comparison at once.
    for (float share = 1; share > 0 && distance < kMaxDistance; share -= 1 / distance) {
        const Vec2 point = start + (target - start) * share;
        if (map.CanArriveFloat(point.x, point.y)) {
            return point;
        }
    }
    return {};
}

/// The range of offsets from the target, on one axis, in which a better point than the walkable one is searched.
struct SearchRange {
    // The direction leads from the target back towards the walkable point. With the walkable point
    // at 80 and the target at 100, the offsets 0 to 19 give 100 down to 81. If the two are closer
    // than the margin, the range is centred on the walkable point instead: 97 and 100 give the
    // offsets -5 to 10, so 105 down to 90.
    SearchRange(float walkable, float target) : direction(walkable < target ? -1.0f : 1.0f) {
        constexpr float kMargin = 8;
        const float distance = std::abs(target - walkable);
        from = distance < kMargin ? distance - kMargin : 0;
        to = distance < kMargin ? distance + kMargin : distance;
    }

    float direction, from, to;
};

}  // namespace

Map2D::Map2D() = default;
Map2D::~Map2D() = default;

SceneCfg2D* Map2D::Config() const {
    return static_cast<SceneCfg2D*>(m_cfgBase.get());
}

MapStrategy2D* Map2D::Strategy() const {
    // The cast relies on `LoadScene` storing a `MapStrategy2D` here.
    return static_cast<MapStrategy2D*>(m_mapStrategy.get());
}

std::shared_ptr<SceneLayer2D> Map2D::layer() const {
    return Strategy() != nullptr ? Strategy()->Layer() : nullptr;
}

// Loading -------------------------------------------------------------------------------------------------------------

bool Map2D::LoadScene(MapRow row, std::shared_ptr<LoadProcess> process, Vec3 /*position*/, LogicCheck check) {
    m_logicCheck = std::move(check);
    // On a map that is already built, a further call replaces only the logic check and reports
    // success.
    if (m_loadStatus != LoadStatus::Loading) {
        return true;
    }
    if (runtime::Required(row.get()).uTerrainResID == 0 || row->uSceneCfgResID == 0) {
        return false;
    }
    // Both arguments are moved away here, so the lines below read the row through `Row()` and
    // `m_mapCsv`.
    _BeginLoad(std::move(row), std::move(process));
    _AddLoadProcess(std::make_unique<SceneCfg2D>(Row()));
    m_mapStrategy = std::make_shared<MapStrategy2D>(m_mapCsv);
    // The new map size must be known before `SetFocus`, which would otherwise limit the focus to
    // the bounds of the previous map.
    MapFocusHandler2D::OnSceneChange(static_cast<float>(Row().iSize_W), static_cast<float>(Row().iSize_H));
    SetFocus(s_fHalfW, 0, s_fHalfH);
    m_sceneCamera = RenderSingleton::Inst->GetMainCamera();
    return true;
}

void Map2D::_CalLoadProcess() {
    if (!_PollLoadProcess()) {
        return;
    }
    SceneCfg2D& config = *Config();
    // Set before the terrain is built, because the listeners called there may already ask for
    // cells. With a reciprocal of 0, each position would fall into cell (0, 0).
    m_blockSize = {config.m_block->m_blockWidth, config.m_block->m_blockHeight};
    m_blockSizeRCP = {1 / m_blockSize.x, 1 / m_blockSize.y};
    // The listeners of the scene's initialisation may set a dynamic block, which a later set-up would clear again.
    m_path2d = std::make_unique<Path2D>(*this, *config.m_block, *config.m_dynamicBlock, *config.m_roadPoint,
                                        *config.m_pathPointMap);
    try {
        // The copy keeps the strategy alive until `BuildTerrain` returns, even if a listener
        // unloads the map meanwhile.
        const std::shared_ptr<MapStrategy> strategy = m_mapStrategy;
        strategy->BuildTerrain(&config);
    } catch (const std::exception& error) {
        // The map counts as loaded all the same. Otherwise it would be built again in every frame.
        LDebug::Error("The map could not be built completely: ", error.what());
    }
    if (Config() == nullptr) {  // A listener has unloaded the map.
        return;
    }
    m_bSceneCfgLoaded = m_bTerrainLoaded = true;
    m_loadStatus = LoadStatus::TerrainBuilt;
    _EndLoad();
}

void Map2D::Update(double /*fTime*/, float fDTime) {
    if (m_loadStatus == LoadStatus::Loading) {
        _CalLoadProcess();
    } else if (m_loadStatus == LoadStatus::Running) {
        m_mapStrategy->Update(m_focus, fDTime);
        _UpdateMapSound(fDTime);
    } else if (Strategy()->EntityLoaded()) {
        // The strategy requests no object before this step, so both of its counters are 0 and the
        // map runs from the first update after the terrain was built. Only the background is
        // created here. The other entities follow with the strategy's own updates, from the next
        // frame on.
        m_loadStatus = LoadStatus::Running;
        Strategy()->BuildExtentedData();
        _UpdateMapSound(fDTime);
    }
}

void Map2D::LateUpdate() {
    if (m_loadStatus == LoadStatus::Running) {
        m_mapStrategy->LateUpdate();
    }
}

float Map2D::LoadPercentage(bool needResourcesLoadCompete) {
    if (!needResourcesLoadCompete) {
        return Map::LoadPercentage(false);
    }
    return Strategy() != nullptr ? Strategy()->LoadPercent() : 0;
}

bool Map2D::UnloadScene() {
    m_loadStatus = LoadStatus::Loading;
    // The path search was set up with the blocks of the configuration, so it goes before the base
    // class unloads the map.
    m_path2d = nullptr;
    return Map::UnloadScene();
}

// The view ------------------------------------------------------------------------------------------------------------

void Map2D::SetFocus(float x, float y, float z) {
    MapFocusHandler2D::SetFocus(x, y, z);
    Vec3 limited;
    MapFocusHandler2D::GetFocusLimit(x, z, limited);
    // The second map coordinate comes in as z and goes back into z, while y passes through without
    // a limit. On a map of 1000 by 800 with a half view of 100 by 50 and no offset, (20, 0, 790)
    // becomes (100, 0, 750).
    m_focus = {limited.x, y, limited.y};
}

void Map2D::SetFocusOffset(float x, float y, float z) {
    MapFocusHandler2D::SetFocusOffset(x, y, z);
}

bool Map2D::RayMap(float x, float y, Vec3& worldPos, runtime::Rect& /*curWorldRect*/) {
    worldPos = runtime::Required(m_sceneCamera.Get()).ScreenToWorld({x, y, 0});
    // The map lies in the plane z = 0, so the camera's depth is dropped.
    worldPos.z = 0;
    return true;
}

// Cells ---------------------------------------------------------------------------------------------------------------

GridCell Map2D::CellAt(float x, float y) const {
    // Rounding down keeps negative positions out of the grid: with cells 2 units wide, x = -1
    // gives column -1, where truncation would give column 0.
    return {MathEx::FloorToInt(x * m_blockSizeRCP.x), MathEx::FloorToInt(y * m_blockSizeRCP.y)};
}

Vec3 Map2D::TransGridToPosition(int32_t x, int32_t y) const {
    // This is the corner of the cell with the lowest coordinates, not its centre: with cells of 32
    // by 32, cell (2, 3) gives (64, 96).
    return {static_cast<float>(x) * m_blockSize.x, static_cast<float>(y) * m_blockSize.y, 0};
}

Vec3 Map2D::TransPositionToGrid(float x, float y) const {
    const GridCell cell = CellAt(x, y);
    return {static_cast<float>(cell.x), static_cast<float>(cell.y), 0};
}

bool Map2D::CanArriveInt(int32_t x, int32_t y) const {
    const Vec3 corner = TransGridToPosition(x, y);
    // Without a configuration nothing is walkable. The logic check can only forbid a cell: its
    // consent still leaves the decision to the grid.
    if (Config() == nullptr || (m_logicCheck && !m_logicCheck(corner.x, corner.y))) {
        return false;
    }
    return !Config()->m_block->GetTerrainBlock(x, y);
}

bool Map2D::CanArriveFloat(float x, float y) const {
    if (Config() == nullptr || (m_logicCheck && !m_logicCheck(x, y))) {
        return false;
    }
    // Only the grid lookup uses the limited position. The logic check above has seen the position
    // as it was passed.
    const GridCell cell = CellAt(MathEx::ClampNumber(x, 0.0f, static_cast<float>(GetMapSizeW())),
                                 MathEx::ClampNumber(y, 0.0f, static_cast<float>(GetMapSizeH())));
    return !Config()->m_block->GetTerrainBlock(cell.x, cell.y);
}

bool Map2D::GetTransparency(float x, float y) const {
    const GridCell cell = CellAt(x, y);
    return Config() != nullptr && Config()->m_transparentLayer->GetTransparency(cell.x, cell.y);
}

void Map2D::SetTransparency(float x, float y, bool transparent) {
    if (Config() != nullptr) {
        const GridCell cell = CellAt(x, y);
        Config()->m_transparentLayer->SetTransparency(cell.x, cell.y, transparent);
    }
}

// Paths ---------------------------------------------------------------------------------------------------------------

bool Map2D::AcceptsPathQuery(float x0, float y0, float x1, float y1) const {
    // The running state also guarantees that `m_path2d` exists, which `FindRoadPath` uses without
    // a test. Start and end count as equal only if both axes match, so (5, 5) to (5, 9) is
    // accepted.
    return m_loadStatus == LoadStatus::Running &&
           !(MathConsts::NumberEqual(x0, x1) && MathConsts::NumberEqual(y0, y1)) &&
           x1 <= static_cast<float>(GetMapSizeW()) && y1 <= static_cast<float>(GetMapSizeH());
}

bool Map2D::FindPath(float x0, float y0, float x1, float y1, Path& path, int32_t /*stepLimit*/) {
    if (!AcceptsPathQuery(x0, y0, x1, y1)) {
        return false;
    }
    // In a follower scene there is no search: the path gets just the end, even if that is blocked.
    if (!GlobalConfig::s_OpenFollowerScene) {
        if (!CanArriveFloat(x1, y1)) {
            // If no walkable point is found on the way, the goal is the start itself.
            const Vec3 goal = GetNearGrid(*this, x0, y0, x1, y1);
            return Path2D::FindAStarPath(x0, y0, goal.x, goal.y, path);
        }
        if (!Path2D::FindAStarPath(x0, y0, x1, y1, path)) {
            return false;
        }
        path.RemoveAt(0);
        // The last point of the search gives way to the exact end, which is added below.
        path.Pop();
    }
    path.Add({x1, y1, 0});
    return true;
}

bool Map2D::FindRoadPath(float x0, float y0, float x1, float y1, Path& path) {
    if (!AcceptsPathQuery(x0, y0, x1, y1)) {
        return false;
    }
    if (GlobalConfig::s_OpenFollowerScene) {
        path.Add({x1, y1, 0});
        return true;
    }
    Path road;  // The search smooths its whole list, which must not include the caller's points.
    const bool found = m_path2d->RoadPath(x0, y0, x1, y1, road);
    // Points are handed over even if the search failed, so only the result tells whether they form
    // a path.
    path.AddRange(road);
    return found;
}

Vec3 Map2D::GetNearGrid(const Map& /*map*/, float x0, float y0, float x1, float y1) const {
    const Vec2 walkable = LastWalkablePoint(*this, {x0, y0}, {x1, y1});
    // (0, 0) stands for "nothing found", so a walkable point at the origin is treated in the same
    // way.
    if (MathConsts::IsZero(walkable.x) && MathConsts::IsZero(walkable.y)) {
        return {x0, y0, 0};
    }
    const SearchRange columns(walkable.x, x1), rows(walkable.y, y1);
    // This point is the fallback. Its own cost is not entered, so the first walkable candidate of
    // the scan replaces it.
    Vec3 best{walkable.x, walkable.y, 0};
    float bestCost = 2147483648.0f;
    for (float dy = rows.from; dy < rows.to; dy += 1) {
        for (float dx = columns.from; dx < columns.to; dx += 1) {
            const float x = x1 + columns.direction * dx, y = y1 + rows.direction * dy;
            // The cost is the way from the start plus the way to the target, measured along the
            // axes. From (0, 0) to (10, 0), the point (8, 0) costs 8 + 2 = 10 and (12, 0) costs 12
            // + 2 = 14, so overshooting is worse. Points between the two tie, and the first one
            // scanned wins.
            const float cost = std::abs(y - y0) + std::abs(x - x0) + std::abs(y - y1) + std::abs(x - x1);
            // The cost is compared first, which spares the walkability test for candidates that
            // could not win.
            if (cost < bestCost && CanArriveFloat(x, y)) {
                bestCost = cost;
                best = {x, y, 0};
            }
        }
    }
    return best;
}

void Map2D::SetDynamicBlock(int32_t blockId) {
    // The choice is passed on to `AStar2D`, and the map keeps no record of it.
    AStar2D::UseDynamicBlock(blockId);
}

void Map2D::ClearDynamicBlock() {
    AStar2D::ClearDynamicBlock();
}

}  // namespace LightQz
