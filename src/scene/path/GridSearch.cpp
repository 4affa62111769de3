#include "scene/path/GridSearch.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Numbers.h"
#include "scene/path/DynamicBlock.h"
#include "scene/path/TerrainBlockData.h"

namespace LightQz {
namespace {

constexpr float s_dirStep = 1, s_sftStep = 1.001f;  // The costs of a straight and of a diagonal step.
constexpr float s_factorAlpha = 0.001f;             // The weight of the term that breaks ties.
/// How many nodes a search expands before it compares the regions of its ends, which may first have to be numbered.
constexpr int32_t kStepsBeforeRegions = 8192;
constexpr float s_factorBlock = 1.0f / 255;  // The weight of a cost level.

/// The steps to the neighbours, in the order in which they are visited. The order decides between equal paths.
constexpr GridCell kSteps[] = {{0, -1}, {0, 1}, {-1, 0}, {1, 0}, {-1, -1}, {-1, 1}, {1, -1}, {1, 1}};

/// The estimated cost of the whole path through `cell`. The order of the float operations decides between equal paths.
inline float EstimateTotal(float g, GridCell cell, GridCell start, GridCell end, uint8_t costLevel) {
    const int64_t dx = cell.x - end.x, dy = cell.y - end.y;
    const int32_t tieX = dx < 0 ? -1 : cell.x != start.x;
    const int32_t tieY = dy < 0 ? -1 : cell.y != start.y;
    const float tie = s_factorAlpha * static_cast<float>(tieX + tieY);
    const float distance = std::sqrt(static_cast<float>(dx * dx + dy * dy));
    return g + tie + (1 + static_cast<float>(costLevel) * s_factorBlock) * distance;
}

}  // namespace

void GridSearch::Initialization(const TerrainGrid& grid) {
    constexpr std::size_t kMostSpareCapacity = 4;
    if (m_nodes.capacity() / kMostSpareCapacity > grid.m_data->size()) {
        *this = GridSearch();
    }
    m_regions.clear();
    m_cells = grid.m_data;
    m_width = grid.m_nW;
    m_height = grid.m_nH;
    m_cellSize = {grid.m_blockWidth, grid.m_blockHeight};
    m_cellsPerUnit = {1 / grid.m_blockWidth, 1 / grid.m_blockHeight};

    m_nodes.assign(static_cast<std::size_t>(Stride()) * (m_height + 2 * kPadding), Node());
    for (int32_t y = 0; y < m_height; ++y) {
        for (int32_t x = 0; x < m_width; ++x) {
            m_nodes[NodeIndex({x, y})].block = StaticBlock(x + y * m_width);
        }
    }
    m_entryCosts.clear();
    m_path.clear();
    // A search may hold every cell, and a start on the border.
    m_open.Reserve(m_cells->size() + 1);
    m_path.reserve(m_cells->size() + 1);
}

void GridSearch::SetEntryCosts(std::span<const float> costs) {
    m_entryCosts.assign(m_nodes.size(), 0);
    const auto count = static_cast<int32_t>(std::min<std::size_t>(costs.size(), m_width * m_height));
    for (int32_t i = 0; i < count; ++i) {
        m_entryCosts[NodeIndex(CellOfIndex(i))] = costs[i];
    }
}

uint8_t GridSearch::StaticBlock(int32_t cellIndex) const {
    return (*m_cells)[cellIndex] == TerrainGrid::kBlocked ? s_bt_static : s_bt_none;
}

bool GridSearch::IsInside(GridCell cell, int32_t margin) const {
    return cell.x >= -margin && cell.x < m_width + margin && cell.y >= -margin && cell.y < m_height + margin;
}

uint8_t GridSearch::BlockAt(GridCell cell) const {
    return IsInside(cell, 0) ? m_nodes[NodeIndex(cell)].block : s_bt_static;
}

void GridSearch::SetDynamic(const BlockPackage& package, bool blocked) {
    m_regions.clear();
    for (const BlockPackage::Run& run : package.m_runs) {
        const int32_t last = std::min(run.m_right, m_width * m_height - 1);
        for (int32_t i = std::max(run.m_left, 0); i <= last; ++i) {
            m_nodes[NodeIndex(CellOfIndex(i))].block = blocked ? s_bt_dynamic : StaticBlock(i);
        }
    }
}

GridCell GridSearch::CellAt(float x, float y) const {
    return {runtime::ToInt(x * m_cellsPerUnit.x), runtime::ToInt(y * m_cellsPerUnit.y)};
}

runtime::Vec2 GridSearch::Corner(GridCell cell) const {
    return {m_cellSize.x * static_cast<float>(cell.x), m_cellSize.y * static_cast<float>(cell.y)};
}

bool GridSearch::IsVetoed(GridCell cell, const LogicCheck& veto) const {
    const runtime::Vec2 position = Corner(cell);
    return veto && !veto(position.x, position.y);
}

int32_t GridSearch::FindPath(GridCell start, GridCell end, const Rules& rules, Keep keep) {
    m_path.clear();
    if (BlockAt(end) != s_bt_none || !IsInside(start, 1)) {
        return 0;
    }
    // A new search number makes all nodes unseen without touching them. 0 is never used.
    if (++m_search == 0) {
        for (Node& node : m_nodes) {
            node.search = 0;
        }
        m_search = 1;
    }
    const bool found = rules.veto ? Solve<true>(start, end, rules) : Solve<false>(start, end, rules);
    if (found) {
        TracePath(start, end, keep);
    }
    return static_cast<int32_t>(m_path.size());
}

void GridSearch::NumberRegions() {
    // A diagonal step needs both cells beside it, so the four straight steps decide what is connected.
    const int32_t straightSteps[] = {-Stride(), Stride(), -1, 1};
    constexpr uint16_t kLastRegion = UINT16_MAX;
    m_regions.assign(m_nodes.size(), 0);
    std::vector<int32_t> open;
    uint16_t region = 0;
    for (int32_t first = 0; first < std::ssize(m_nodes); ++first) {
        if (m_nodes[first].block != s_bt_none || m_regions[first] != 0) {
            continue;
        }
        region = region < kLastRegion ? region + 1 : kLastRegion;
        m_regions[first] = region;
        for (open.push_back(first); !open.empty();) {
            const int32_t index = open.back();
            open.pop_back();
            for (const int32_t step : straightSteps) {  // The padding is blocked, so the neighbours exist.
                const int32_t next = index + step;
                if (m_nodes[next].block == s_bt_none && m_regions[next] == 0) {
                    m_regions[next] = region;
                    open.push_back(next);
                }
            }
        }
    }
}

bool GridSearch::IsConnected(int32_t startIndex, int32_t endIndex) {
    if (m_regions.empty()) {
        NumberRegions();
    }
    // A blocked start belongs to no region, but can be left to each side.
    const uint16_t region = m_regions[endIndex];
    return m_regions[startIndex] == region || m_regions[startIndex - 1] == region ||
           m_regions[startIndex + 1] == region || m_regions[startIndex - Stride()] == region ||
           m_regions[startIndex + Stride()] == region;
}

template <bool kHasVeto>
bool GridSearch::Solve(GridCell start, GridCell end, const Rules& rules) {
    Node* const nodes = m_nodes.data();
    const uint8_t* const costLevels = rules.useCostLevels ? m_cells->data() : nullptr;
    const float* const entryCosts = m_entryCosts.empty() ? nullptr : m_entryCosts.data();
    const int32_t width = m_width, stride = Stride(), endIndex = NodeIndex(end);

    // The start is not marked as seen, so a neighbour opens it again. That is how a path to the start itself is found.
    nodes[NodeIndex(start)].g = 0;
    m_open.Start({0, NodeIndex(start)});
    for (int32_t taken = 0; taken < rules.stepLimit && !m_open.Empty(); ++taken) {
        if (taken == kStepsBeforeRegions && !IsConnected(NodeIndex(start), endIndex)) {
            return false;
        }
        const int32_t parent = m_open.Pop().node;
        const GridCell from{parent % stride - kPadding, parent / stride - kPadding};
        const float parentG = nodes[parent].g;
        const auto isFree = [&](int32_t stepX, int32_t stepY) {
            return !(kHasVeto && IsVetoed({from.x + stepX, from.y + stepY}, rules.veto)) &&
                   nodes[parent + stepX + stepY * stride].block == s_bt_none;
        };
#pragma GCC unroll 8
        for (uint8_t dir = 0; dir < 8; ++dir) {
            const GridCell step = kSteps[dir];
            const bool diagonal = step.x != 0 && step.y != 0;
            const bool sidesFree = !diagonal || (isFree(step.x, 0) && isFree(0, step.y));
            if (!isFree(step.x, step.y) || !sidesFree) {
                continue;
            }
            const int32_t index = parent + step.x + step.y * stride;
            const float stepCost = diagonal ? s_sftStep : s_dirStep;
            const float g = parentG + (entryCosts != nullptr ? stepCost + entryCosts[index] : stepCost);
            Node& node = nodes[index];
            if (node.search == m_search) {
                if (g < node.g) {  // Its key in the heap stays as it is.
                    node.g = g;
                    node.dir = dir;
                }
                continue;
            }
            node.g = g;
            node.dir = dir;
            node.search = m_search;
            if (index == endIndex) {
                return true;
            }
            const GridCell cell{from.x + step.x, from.y + step.y};
            const uint8_t costLevel = costLevels != nullptr ? costLevels[cell.x + cell.y * width] : 0;
            m_open.Push({EstimateTotal(g, cell, start, end, costLevel), index});
        }
    }
    return false;
}

void GridSearch::TracePath(GridCell start, GridCell end, Keep keep) {
    m_path.clear();
    if (keep == Keep::Corners) {
        m_path.push_back(end);
    }
    // The start may have been opened again and have a parent too, so the walk ends at the first unseen node.
    m_nodes[NodeIndex(start)].search = 0;
    GridCell cell = end;
    uint8_t nextDir = m_nodes[NodeIndex(end)].dir;
    for (std::size_t length = 0; m_nodes[NodeIndex(cell)].search == m_search; ++length) {
        if (length == m_cells->size()) {  // Negative entry costs have turned the parent links into a cycle.
            m_path.clear();
            return;
        }
        const uint8_t dir = m_nodes[NodeIndex(cell)].dir;
        if (keep == Keep::AllCells || dir != nextDir) {
            m_path.push_back(cell);
        }
        nextDir = dir;
        cell = {cell.x - kSteps[dir].x, cell.y - kSteps[dir].y};
    }
    m_path.push_back(start);
    std::reverse(m_path.begin(), m_path.end());
}

}  // namespace LightQz
