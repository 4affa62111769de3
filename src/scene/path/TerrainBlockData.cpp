/*
 * Holds the walkability cells of a map and converts them from and to their stored form. The
 * constructor sizes an all-walkable grid from the map's row, and the reader registered for the
 * stored version then fills it. The 3D reader fills the grid at that size, while the 2D reader
 * first allocates again with the sizes from the stream. Allocation swaps in a new vector, so a
 * search that shares the old one keeps it intact.
 */
#include "scene/path/TerrainBlockData.h"

#include <algorithm>

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"
#include "scene/core/MapCsv.h"
#include "scene/path/PathBlockTypes.h"

namespace LightQz {

TerrainGrid::TerrainGrid(int32_t writeVersion, DBType type, const MAPCSV_STRUCT& map)
    : SceneDataBlock(writeVersion, std::move(type)), m_blockWidth(map.iBlockSize_X), m_blockHeight(map.iBlockSize_Y) {
    const int32_t width = runtime::ToInt(static_cast<float>(map.iSize_W) / m_blockWidth);
    const int32_t height = runtime::ToInt(static_cast<float>(map.iSize_H) / m_blockHeight);
    if (IsValidSize(width, height)) {
        Allocate(width, height);
    } else {
        LDebug::Error("The size and the cell size of map " + runtime::ToText(map.nMapID) + " give no valid path grid.");
        // The empty grid needs its vector too, because the readers and writers dereference
        // `m_data` without a test.
        Allocate(0, 0);
    }
}

bool TerrainGrid::IsValidSize(int32_t width, int32_t height) {
    // The product is formed in 64 bits. In 32 bits, 65536 by 65536 would wrap to 0 and pass.
    return width >= 0 && height >= 0 && int64_t{width} * height <= kMaxCells;
}

void TerrainGrid::Allocate(int32_t width, int32_t height) {
    const int32_t cells = width * height;
    // If one side is 0, both become 0: 5 by 0 is kept as 0 by 0.
    m_nW = cells > 0 ? width : 0;
    m_nH = cells > 0 ? height : 0;
    m_data = std::make_shared<std::vector<uint8_t>>(cells);
}

bool TerrainGrid::GetTerrainBlock(int32_t x, int32_t y) const {
    // The range test must come first: x = -1, y = 1 would otherwise read the last cell of row 0.
    return Contains(x, y) && (*m_data)[x + y * m_nW] == kBlocked;
}

void TerrainGrid::Destroy() {
    Allocate(0, 0);
    SceneDataBlock::Destroy();
}

TerrainBlockData::TerrainBlockData(const MAPCSV_STRUCT& map) : TerrainGrid(2, PathBlockTypes::For3D().grid, map) {
    m_blockName = "阻挡数据配置";
    m_abandantLowerVersion = 1;
}

void TerrainBlockData::_VersionInitialization() {
    _AssginReader(2, runtime::Bind<&TerrainBlockData::_ReadVersion_2>(this));
}

bool TerrainBlockData::_ReadVersion_2(RuvoStream& stream) {
    // With 100 cells and 60 bytes left, only 60 are requested and the result is false.
    const std::size_t stored = std::min<std::size_t>(m_data->size(), stream.GetRest());
    stream.ReadWithLen(*m_data, static_cast<int32_t>(stored));
    return stored == m_data->size();
}

bool TerrainBlockData::WriteBlockData(RuvoStream& stream) {
    stream.Write(*m_data);
    return true;
}

TerrainBlock2D::TerrainBlock2D(const MAPCSV_STRUCT& map) : TerrainGrid(1, PathBlockTypes::For2D().grid, map) {}

void TerrainBlock2D::SetTerrainBlock(int32_t x, int32_t y, bool blocked) {
    if (Contains(x, y)) {
        (*m_data)[x + y * m_nW] = blocked ? kBlocked : 0;
    }
}

void TerrainBlock2D::_VersionInitialization() {
    _AssginReader(1, runtime::Bind<&TerrainBlock2D::_ReadVersion_1>(this));
}

bool TerrainBlock2D::_ReadVersion_1(RuvoStream& stream) {
    if (stream.GetRest() < 2 * RuvoStream::s_IntSize) {
        return false;
    }
    const int32_t width = stream.ReadInt();
    const int32_t height = stream.ReadInt();
    // Sizes are checked before anything is allocated, so a refused body leaves the grid as it was.
    // 10 by 10 cells need 100 / 8 = 12 bytes.
    if (!IsValidSize(width, height) || int64_t{width} * height / 8 > stream.GetRest()) {
        return false;
    }
    Allocate(width, height);
    // Taken after `Allocate`, which replaces the vector.
    std::vector<uint8_t>& cells = *m_data;
    for (std::size_t first = 0; first + 8 <= cells.size(); first += 8) {
        const uint8_t bits = stream.ReadOneByte();
        for (int bit = 0; bit < 8; ++bit) {
            // The lowest bit is the first cell: a byte of 5 blocks the cells `first` and `first +
            // 2`.
            cells[first + bit] = (bits >> bit & 1) != 0 ? kBlocked : 0;
        }
    }
    return true;
}

bool TerrainBlock2D::WriteBlockData(RuvoStream& stream) {
    stream.WriteInt(m_nW);
    stream.WriteInt(m_nH);
    const std::vector<uint8_t>& cells = *m_data;
    for (std::size_t first = 0; first + 8 <= cells.size(); first += 8) {
        int32_t bits = 0;
        for (int bit = 0; bit < 8; ++bit) {
            // Must mirror the bit order of `_ReadVersion_1`.
            bits |= cells[first + bit] == kBlocked ? 1 << bit : 0;
        }
        stream.WriteOneByteByInt(bits);
    }
    return true;
}

}  // namespace LightQz
