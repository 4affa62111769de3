/*
 * Runs the loading, updating and unloading that all kinds of map share. _BeginLoad has to come
 * before _AddLoadProcess, which needs the row and the process. Update then calls _CalLoadProcess
 * each frame until the map is loaded, and after that drives the strategy, the entities and the
 * sound. The load step moves from Configuration to Preloads and back to None, and it decides what
 * polling and _EndLoad still do. Queries that depend on the strategy answer zero or empty while
 * there is none.
 */
#include "scene/core/Map.h"

#include <algorithm>
#include <cmath>
#include <exception>
#include <utility>

#include "kernel/config/EngineQualitySet.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "kernel/math/MathEx.h"
#include "resources/core/LoadProcess.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Required.h"
#include "scene/core/MapCsv.h"
#include "scene/core/MapSoundWrapper.h"
#include "scene/core/SceneCfgBase.h"
#include "scene/core/SceneCfgResource.h"

namespace LightQz {

using runtime::Vec3;

// Defined here because the header only declares some of the types that its unique_ptr members must
// be able to delete.
Map::Map() = default;
Map::~Map() = default;

const MAPCSV_STRUCT& Map::Row() const {
    return runtime::Required(m_mapCsv.get());
}

// A null process is rejected before any state changes. The step set at the end is what later makes
// _EndLoad release the process and resume the quality adjustment, so each load started here needs
// that call.
void Map::_BeginLoad(MapRow row, std::shared_ptr<LoadProcess> process) {
    runtime::Required(process.get());
    EngineQualitySet::SetEnableAutoQLevel(false);
    m_mapCsv = std::move(row);
    if (m_loadProcess != nullptr) {
        m_loadProcess->ResetLoadProcess();
    }
    m_iLoadedDelay = 0;
    m_loadProcess = std::move(process);
    m_loadStep = LoadStep::Configuration;
}

void Map::_AddLoadProcess(std::unique_ptr<SceneCfgBase> config) {
    m_cfgBase = std::move(config);
    AddConfigToProcess();
    const MAPCSV_STRUCT& row = Row();
    m_rescfg.Request(row.uSceneCfgResID);
    // The two lists run in parallel, so the shorter one sets the limit: with 3 names and 5 ids,
    // the last 2 ids are ignored. Ids of 0 or less are skipped.
    for (std::size_t i = 0; i < std::min(row.listPreLoadName.size(), row.listPreLoadId.size()); ++i) {
        if (row.listPreLoadId[i] > 0) {
            m_loadProcess->AddNeedDownLoadResources(row.listPreLoadId[i], 1, false, "进去场景预加载资源", {});
        }
    }
    // The configuration may be in memory already, in which case it is read now and not at the next
    // poll.
    ReadLoadedConfig();
}

void Map::AddConfigToProcess() {
    m_loadProcess->AddNeedDownLoadResources(Row().uSceneCfgResID, 2, false, "加载地图配置信息", {});
}

void Map::ReadLoadedConfig() {
    if (m_loadStep != LoadStep::Configuration || !m_rescfg.IsLoaded()) {
        return;
    }
    const auto file = std::dynamic_pointer_cast<SceneCfgResource>(m_rescfg.Get());
    if (file == nullptr) {
        // The step stays at Configuration, so polling never reports success for a file of the
        // wrong kind.
        m_rescfg.Release();
        return;
    }
    // The step advances before the file is read, so a damaged configuration is read and logged
    // once, and the load goes on.
    m_loadStep = LoadStep::Preloads;
    AddConfigToProcess();  // The process has refused a configuration that came later, with the extra pack.
    try {
        file->LoadSceneConfig(*m_cfgBase);
    } catch (const std::exception& error) {  // The configuration has its `m_loadError` set.
        LDebug::Error("The scene configuration is damaged: ", error.what());
    }
}

bool Map::HasLoadFailed() const {
    return m_loadStep == LoadStep::Configuration && m_rescfg.HasEnded() && !m_rescfg.IsLoaded() &&
           !ResourceSingleton::Inst->MayComeWithExtraPack(Row().uSceneCfgResID);
}

bool Map::_PollLoadProcess() {
    // Reading comes first because it may add the configuration to the process, which must happen
    // before the process is asked whether it has ended.
    ReadLoadedConfig();
    // Called to bring the progress up to date. LoadPercentage reads the stored value.
    m_loadProcess->GetPercent();
    return m_loadStep == LoadStep::Preloads && m_loadProcess->HasEnded();
}

void Map::_EndLoad() {
    // The exchange makes a repeated call do nothing, as when a fully loaded map is unloaded, and
    // it guards against a process that was never set.
    if (std::exchange(m_loadStep, LoadStep::None) != LoadStep::None) {
        m_loadProcess->UnLoadResource();
        EngineQualitySet::SetEnableAutoQLevel(true);
    }
}

// IsLoaded turns false before the strategy and the configuration are destroyed. The row is kept,
// so the id and the sizes can still be read afterwards.
bool Map::UnloadScene() {
    StopCurMusic();
    m_bFoucsChange = false;
    m_bSceneCfgLoaded = m_bTerrainLoaded = false;
    // The strategy goes first, because its entities use the records of the configuration.
    if (const auto strategy = std::exchange(m_mapStrategy, nullptr)) {
        strategy->Destroy();
    }
    if (const auto config = std::exchange(m_cfgBase, nullptr)) {
        config->Destroy();
    }
    m_rescfg.Release();
    _EndLoad();
    return true;
}

float Map::GetMapResourcePercent() {
    return m_mapStrategy != nullptr ? m_mapStrategy->GetLoadPercent() : 0;
}

float Map::LoadPercentage(bool needResourcesLoadCompete) {
    if (needResourcesLoadCompete) {
        return GetMapResourcePercent();
    }
    if (m_loadProcess != nullptr) {
        // The last 3 percent are held back: a process at 0.5 gives 0.485.
        return m_loadProcess->m_Percent * 0.97f;
    }
    // Without a process, successive calls return 0.97, 0.98, 0.99 and then 1, so each call moves
    // the progress on.
    return m_iLoadedDelay > 2 ? 1 : 0.97f + static_cast<float>(m_iLoadedDelay++) * 0.01f;
}

void Map::Update(double /*fTime*/, float fDTime) {
    if (!IsLoaded()) {
        _CalLoadProcess();
        return;
    }
    // The strategy is used unchecked, so a derived map must create it before it sets both loaded
    // flags.
    m_mapStrategy->Update(m_focus, fDTime);
    _UpdateMapEntity();
    _UpdateMapSound(fDTime);
}

void Map::_UpdateMapSound(float /*fDTime*/) {
    // The wrapper is made on the first update after loading, and made again if StopCurMusic has
    // removed it while the map stays loaded.
    if (m_curMapSound == nullptr && IsLoaded()) {
        const MAPCSV_STRUCT& row = Row();
        m_curMapSound = std::make_unique<MapSoundWrapper>(row.listSounds, row.fSoundIntelVal, row.fSoundBeingDelay);
    }
}

void Map::InCutScene(bool inCutScene) {
    m_bInCutScene = inCutScene;
    if (inCutScene && m_curMapSound != nullptr) {
        // The wrapper is kept, since clearing it would make the next update create a new one.
        m_curMapSound->OnStop();
    }
}

void Map::StopCurMusic() {
    if (const auto sound = std::exchange(m_curMapSound, nullptr)) {
        sound->Destroy();
    }
}

int32_t Map::GetMapID() const {
    return Row().nMapID;
}

int32_t Map::GetMapSizeW() const {
    return m_mapCsv != nullptr ? m_mapCsv->iSize_W : 0;
}

int32_t Map::GetMapSizeH() const {
    return m_mapCsv != nullptr ? m_mapCsv->iSize_H : 0;
}

int32_t Map::GetMapShadowState() const {
    return m_mapCsv != nullptr ? m_mapCsv->iMapShadowState : 0;
}

bool Map::IsOpenBloom() const {
    return m_mapCsv != nullptr && m_mapCsv->uOpenBloom == 1;
}

bool Map::IsOpenSSAO() const {
    return m_mapCsv != nullptr && m_mapCsv->uOpenSSAO == 1;
}

void Map::SetFocus(float x, float y, float z) {
    if (!MathConsts::NumberEqual(x, m_focus.x) || !MathConsts::NumberEqual(z, m_focus.z)) {
        m_focus = {x, y, z};
        m_bFoucsChange = true;
    }
}

void Map::SetFocusOffset(float x, float y, float z) {
    m_focusOffset = {x, y, z};
    m_bFoucsChange = true;
}

// Keeps the view inside the map. With a half width of 10 and a map 100 wide, x = 3 becomes 10 and
// x = 97 becomes 90. The second ground coordinate goes into v.y, and v.z is left alone.
void Map::GetFocusLimit(float x, float y, Vec3& v) const {
    v.x = MathEx::ClampNumber(x, s_fHalfW, static_cast<float>(Row().iSize_W) - s_fHalfW);
    v.y = MathEx::ClampNumber(y, s_fHalfH, static_cast<float>(Row().iSize_H) - s_fHalfH);
}

float Map::GetHeight(float x, float z) const {
    return m_mapStrategy != nullptr ? m_mapStrategy->GetHeight(x, z) : 0;
}

Vec3 Map::GetNearGrid(const Map& map, float x0, float y0, float x1, float y1) const {
    const auto width = static_cast<float>(Row().iSize_W), height = static_cast<float>(Row().iSize_H);
    const float distance = std::sqrt(MathEx::FastDistance(x0, y0, x1, y1));
    Vec3 nearest{x0, 0, y0};
    // A script may pass any position. No map is this large, and the search below would take seconds.
    constexpr float kMaxDistance = 8192;
    // The negated comparison also catches NaN, for which every ordered comparison is false. The
    // start is returned then.
    if (!(distance < kMaxDistance)) {
        return nearest;
    }

    // Walk back from the target, one unit at a time, to the first walkable point.
    for (float share = 1; share > 0; share -= 1 / distance) {
        const float x = x0 + (x1 - x0) * share, y = y0 + (y1 - y0) * share;
        if (map.CanArriveFloat(x, y)) {
            if (!MathConsts::IsZero(x) || !MathConsts::IsZero(y)) {
                nearest = {x, 0, y};
            }
            break;
        }
    }

    // Search the square around the target for a nearer one.
    const float range = std::sqrt(MathEx::FastDistance(nearest.x, nearest.z, x1, y1));
    const float left = x1 - range < 0 ? 0 : -range, right = x1 + range >= width ? width - x1 : range;
    const float top = y1 - range < 0 ? 0 : -range, bottom = y1 + range >= height ? height - y1 : range;
    // Larger than any squared offset in the search: the range stays below 8192, so the sum is
    // under 2 * 8192 * 8192 = 134217728.
    float best = 2147483648.0f;
    for (float dx = left; dx < right; dx += 1) {
        for (float dy = top; dy < bottom; dy += 1) {
            const float squared = dx * dx + dy * dy;
            // The cheap comparison comes first, so walkability is asked only for points that would
            // improve the result. Among equally near points the first one found wins.
            if (squared < best && map.CanArriveFloat(x1 + dx, y1 + dy)) {
                best = squared;
                nearest = {x1 + dx, 0, y1 + dy};
            }
        }
    }
    return nearest;
}

// This is not pure virtual, so a kind of map without such a query can still be created and fails
// only when asked.
bool Map::FindLimitedPath(float, float, float, float, Path&, int32_t) {
    throw AbstractMethodError();
}

bool Map::FindLinePath(float, float, float, float, Vec3&) {
    throw AbstractMethodError();
}

bool Map::GetTerrainExtendInt(int32_t, int32_t, int32_t) const {
    throw AbstractMethodError();
}

eTerrainType Map::GetTerrainTypeFast(float, float) const {
    throw AbstractMethodError();
}

bool Map::StagePosToWorldPos(float, float, Vec3&, runtime::Rect&) {
    throw AbstractMethodError();
}

bool Map::WorldPosToStagePos(float, float, runtime::Vec2&, runtime::Rect&) {
    throw AbstractMethodError();
}

void Map::SetHalfWH(float, float) {
    throw AbstractMethodError();
}

int32_t Map::GetActiveObjectCount() const {
    return m_mapStrategy != nullptr ? m_mapStrategy->GetActiveObjectCount() : 0;
}

bool Map::IsContainsObject() const {
    return m_mapStrategy != nullptr && m_mapStrategy->IsContainsObject();
}

std::vector<runtime::Node*> Map::GetAllActiveObj() const {
    return m_mapStrategy != nullptr ? m_mapStrategy->GetAllActiveObj() : std::vector<runtime::Node*>();
}

// Rounds down, not towards zero, so positions below 0 get cells of their own. With a block size of
// 2, x = 5 is in cell 2 and x = -0.5 in cell -1, where a cast would give 0.
int32_t Map::_TransPositionToGridX(float x) const {
    return MathEx::FloorToInt(x / Row().iBlockSize_X);
}

int32_t Map::_TransPositionToGridY(float y) const {
    return MathEx::FloorToInt(y / Row().iBlockSize_Y);
}

// Returns the lower edge of the cell, not its centre: with a block size of 2, cell 2 gives 4, so
// converting x = 5 to a cell and back yields 4.
float Map::_TransGridToPositionX(int32_t x) const {
    return Row().iBlockSize_X * static_cast<float>(x);
}

float Map::_TransGridToPositionY(int32_t y) const {
    return Row().iBlockSize_Y * static_cast<float>(y);
}

}  // namespace LightQz
