#pragma once

#include <memory>
#include <string>
#include <vector>

#include "scene/core/MapCsv.h"
#include "scene/path/AStar2D.h"
#include "scene/path/AStarSearch.h"
#include "scene/path/DynamicBlock.h"
#include "scene/path/LineTest.h"
#include "scene/path/TerrainBlockData.h"
#include "tests/support/Bytes.h"

// Helpers that make the path-finding blocks of a map without a scene configuration.

/// A map row that gives a grid of this many cells. Sizes times cell sizes must be whole numbers.
inline LightQz::MAPCSV_STRUCT MapRowOfCells(int32_t width, int32_t height, float cellWidth = 1, float cellHeight = 1) {
    LightQz::MAPCSV_STRUCT row;
    row.iSize_W = static_cast<int32_t>(static_cast<float>(width) * cellWidth);
    row.iSize_H = static_cast<int32_t>(static_cast<float>(height) * cellHeight);
    row.iBlockSize_X = cellWidth;
    row.iBlockSize_Y = cellHeight;
    return row;
}

/// Makes a grid from its rows, row 0 first. "#" is a blocked cell.
template <class Grid>
std::unique_ptr<Grid> DrawnGrid(const std::vector<std::string>& rows) {
    auto grid = std::make_unique<Grid>(
        MapRowOfCells(static_cast<int32_t>(rows.front().size()), static_cast<int32_t>(rows.size())));
    auto cell = grid->m_data->begin();
    for (const std::string& row : rows) {
        for (const char character : row) {
            *cell++ = character == '#' ? Grid::kBlocked : 0;
        }
    }
    return grid;
}

/// Reads a body of this version into a new block, as a data-block file does.
inline bool ReadBlockBody(LightQz::DataBlock& block, int32_t version, LightQz::RuvoStream& stream) {
    block.BlockInitialization();
    block.GetVersion().SetReadVersion(version);
    return block.ReadBlockData(stream);
}
inline bool ReadBlockBody(LightQz::DataBlock& block, int32_t version, const Bytes& body) {
    LightQz::RuvoStream stream = body.Stream();
    return ReadBlockBody(block, version, stream);
}

inline std::vector<uint8_t> WrittenBlockBody(LightQz::DataBlock& block) {
    LightQz::RuvoStream stream({}, false);
    block.WriteBlockData(stream);
    return stream.PopBuffer().Take();
}

/// Makes the static searches and line tests forget their map at the end of the scope.
struct ScopedPathState {
    ~ScopedPathState() {
        LightQz::AStarSearch::Reset();
        LightQz::AStar2D::Reset();
        LightQz::LineTestAlgorithm::Reset();
        LightQz::LineTest2D::Reset();
    }
};
