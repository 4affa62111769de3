/*
 * Runs the path queries of the 3D map on one static `GridSearch`, together with a replaceable veto
 * and any number of blocked packages. `Initialization` indexes the packages by id and fixes when
 * the veto is asked. A caller then finds a path and passes the returned number to `GetAnswer`,
 * which converts the stored cells to world points. A later search replaces the stored path, so the
 * points have to be fetched first.
 */
#include "scene/path/AStarSearch.h"

#include <unordered_map>

#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"
#include "scene/path/DynamicBlock.h"
#include "scene/path/TerrainBlockData.h"

namespace LightQz {

struct AStarSearch::State {
    GridSearch::Rules Rules(int32_t stepLimit) const {
        // The delegate is read anew for each search, so a replaced veto takes effect at the next
        // one.
        return {.stepLimit = stepLimit, .veto = searchUsesVeto ? s_logicCheck : nullptr, .useCostLevels = true};
    }

    GridSearch search;
    bool useLogicCheck = false, searchUsesVeto = false;
    std::shared_ptr<const DynamicBlock::Packages> packages;
    std::unordered_map<int32_t, const BlockPackage*> packageById;
    // These pointers and those in `packageById` point into `packages`, which has to stay alive as
    // long as they are used.
    std::vector<const BlockPackage*> usingBlocks;
};

AStarSearch::State& AStarSearch::Current() {
    static State state;
    return state;
}

void AStarSearch::Initialization(const TerrainBlockData& grid, const DynamicBlock& dynamicBlocks, bool logicCheck) {
    State& state = Current();
    state.useLogicCheck = logicCheck;
    // Without `logicCheck`, a map whose dynamic block was read gives false here, even if that
    // block holds no packages.
    state.searchUsesVeto = logicCheck || !dynamicBlocks.m_enable;
    state.usingBlocks.clear();
    state.packageById.clear();
    state.packages = dynamicBlocks.m_blockPackage;
    for (const BlockPackage& package : *state.packages) {
        // If two packages share an id, the later one wins, as in `DynamicBlock::CreateIndexMap`.
        state.packageById[package.m_id] = &package;
    }
    state.search.Initialization(grid);
}

void AStarSearch::Reset() {
    Current() = State();
    // The veto lies outside `State`, so the assignment above does not clear it.
    s_logicCheck = nullptr;
}

int32_t AStarSearch::FindPath(float x, float z, float destX, float destZ, int32_t stepLimit) {
    GridSearch& search = Current().search;
    return search.FindPath(search.CellAt(x, z), search.CellAt(destX, destZ), Current().Rules(stepLimit),
                           GridSearch::Keep::Corners);
}

int32_t AStarSearch::FindPathByBlock(int32_t x, int32_t y, int32_t endX, int32_t endY) {
    return Current().search.FindPath({x, y}, {endX, endY}, Current().Rules(INT32_MAX), GridSearch::Keep::AllCells);
}

std::span<const GridCell> AStarSearch::Path() {
    return Current().search.Path();
}

bool AStarSearch::GetAnswer(int32_t count, BetterList<runtime::Vec3>& points) {
    if (count < 2) {
        return false;
    }
    // Checked before the loop, so a count that is too large throws without having appended
    // anything.
    if (count > std::ssize(Path())) {
        throw runtime::IndexError();
    }
    for (const GridCell cell : Path().first(count)) {
        const runtime::Vec2 corner = Current().search.Corner(cell);
        points.Add({corner.x, 0, corner.y});
    }
    return true;
}

bool AStarSearch::IsBlock(int32_t x, int32_t y) {
    const State& state = Current();
    // This tests `useLogicCheck` and not `searchUsesVeto`, so a search can refuse a cell that is
    // reported as free here.
    return (state.useLogicCheck && state.search.IsVetoed({x, y}, s_logicCheck)) ||
           state.search.BlockAt({x, y}) != GridSearch::s_bt_none;
}

bool AStarSearch::IsBlockWithType(int32_t x, int32_t y, uint8_t blockType) {
    const State& state = Current();
    // The veto counts for any `blockType`, even 0, and is only asked if no requested bit is set.
    return (state.search.BlockAt({x, y}) & blockType) != 0 ||
           (state.useLogicCheck && state.search.IsVetoed({x, y}, s_logicCheck));
}

void AStarSearch::UseDynamicBlock(int32_t mapId, int32_t packageId) {
    State& state = Current();
    const auto found = state.packageById.find(packageId);
    if (found == state.packageById.end()) {
        LDebug::Error("地图 " + runtime::ToText(mapId) + " 找不到id为" + runtime::ToText(packageId) + "的动态阻挡");
        return;
    }
    // Packages add up until `ClearDynamicBlock`; an unknown id has returned above and changes
    // nothing.
    state.usingBlocks.push_back(found->second);
    state.search.Mark(*found->second);
}

void AStarSearch::ClearDynamicBlock() {
    State& state = Current();
    for (const BlockPackage* package : state.usingBlocks) {
        state.search.Unmark(*package);
    }
    state.usingBlocks.clear();
}

}  // namespace LightQz
