/*
 * Keeps one `GridSearch` for the 2D map in a static state and passes path queries on to it.
 * `Initialization` has to supply the grid and the package list before paths are searched. At most
 * one package is marked in the grid at a time, and the state remembers which, so that the same
 * cells can be unmarked later.
 */
#include "scene/path/AStar2D.h"

#include <utility>

#include "scene/path/DynamicBlock.h"
#include "scene/path/TerrainBlockData.h"

namespace LightQz {

struct AStar2D::State {
    GridSearch search;
    std::shared_ptr<const DynamicBlock::Packages> packages;
    // Points into `packages`, which keeps the list alive even after the map has dropped it.
    const BlockPackage* usingBlock = nullptr;
};

AStar2D::State& AStar2D::Current() {
    static State state;
    return state;
}

void AStar2D::Initialization(const TerrainBlock2D& grid, const DynamicBlock2D& dynamicBlocks) {
    State& state = Current();
    // Cleared before `packages` changes, because releasing the old list could leave this pointer
    // dangling.
    state.usingBlock = nullptr;
    state.packages = dynamicBlocks.m_blockPackage;
    state.search.Initialization(grid);
}

void AStar2D::Reset() {
    Current() = State();
}

int32_t AStar2D::FindPath(float x, float y, float destX, float destY) {
    GridSearch& search = Current().search;
    return search.FindPath(search.CellAt(x, y), search.CellAt(destX, destY), {}, GridSearch::Keep::Corners);
}

int32_t AStar2D::FindPathByBlock(int32_t x, int32_t y, int32_t endX, int32_t endY) {
    return Current().search.FindPath({x, y}, {endX, endY}, {}, GridSearch::Keep::AllCells);
}

std::span<const GridCell> AStar2D::Path() {
    return Current().search.Path();
}

runtime::Vec2 AStar2D::Offset(GridCell cell) {
    return Current().search.Corner(cell);
}

void AStar2D::UseDynamicBlock(int32_t index) {
    // Runs before the index is checked, so an invalid index also removes the old package. With
    // three packages, index 2 marks the last one and index 3 only clears.
    ClearDynamicBlock();
    State& state = Current();
    if (state.packages != nullptr && index >= 0 && index < std::ssize(*state.packages)) {
        state.usingBlock = &(*state.packages)[index];
        state.search.Mark(*state.usingBlock);
    }
}

void AStar2D::ClearDynamicBlock() {
    if (const BlockPackage* package = std::exchange(Current().usingBlock, nullptr)) {
        Current().search.Unmark(*package);
    }
}

bool AStar2D::IsDynamicBlock(int32_t x, int32_t y) {
    return Current().search.BlockAt({x, y}) == GridSearch::s_bt_dynamic;
}

void AStar2D::BuildBlockFactorTexture(std::span<const float> values) {
    Current().search.SetEntryCosts(values);
}

}  // namespace LightQz
