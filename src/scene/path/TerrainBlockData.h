#pragma once

#include <memory>
#include <vector>

#include "scene/core/SceneCfgBase.h"

namespace LightQz {

struct MAPCSV_STRUCT;

/// Base of the walkability grids: one byte for each cell, at the index x + y * `m_nW`. The map's row gives the sizes.
class TerrainGrid : public SceneDataBlock {
public:
    /// A blocked cell. In a 3D grid, every lower value is the cost level of a walkable cell.
    static constexpr uint8_t kBlocked = 255;
    /// With more cells, the node indexes of a search could exceed 32 bits. Such a grid is refused.
    static constexpr int32_t kMaxCells = 1 << 28;

    bool Contains(int32_t x, int32_t y) const { return x >= 0 && x < m_nW && y >= 0 && y < m_nH; }
    /// A cell outside the grid is not blocked.
    bool GetTerrainBlock(int32_t x, int32_t y) const;
    /// Leaves an empty grid.
    void Destroy() override;

    int32_t m_nW = 0, m_nH = 0;
    float m_blockWidth = 0, m_blockHeight = 0;
    /// Never null and never resized, because it is shared with the searches, which outlive the map.
    std::shared_ptr<std::vector<uint8_t>> m_data;

protected:
    /// A row with invalid sizes logs an error and gives an empty grid.
    TerrainGrid(int32_t writeVersion, DBType type, const MAPCSV_STRUCT& map);

    static bool IsValidSize(int32_t width, int32_t height);
    /// Replaces the cells by walkable ones. The size must be valid.
    void Allocate(int32_t width, int32_t height);

private:
    void _DataInitialization() override {}
};

/// The block "Block" of a 3D map. Its body is the cell bytes, without the sizes.
class TerrainBlockData final : public TerrainGrid {
public:
    explicit TerrainBlockData(const MAPCSV_STRUCT& map);

    bool WriteBlockData(RuvoStream& stream) override;

private:
    void _VersionInitialization() override;
    bool _ReadVersion_2(RuvoStream& stream);
};

/// The block "Block" of a 2D map. Its body has its own sizes, which replace the row's, and one bit for each cell.
/// Only whole bytes are stored, so up to seven cells at the end always read as walkable.
class TerrainBlock2D final : public TerrainGrid {
public:
    explicit TerrainBlock2D(const MAPCSV_STRUCT& map);

    void SetTerrainBlock(int32_t x, int32_t y, bool blocked);
    bool WriteBlockData(RuvoStream& stream) override;

private:
    void _VersionInitialization() override;
    bool _ReadVersion_1(RuvoStream& stream);
};

}  // namespace LightQz
