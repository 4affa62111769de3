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

    /// A cell outside the grid is not blocked.
    bool GetTerrainBlock(int32_t x, int32_t y) const;

    int32_t m_nW = 0, m_nH = 0;
    float m_blockWidth = 0, m_blockHeight = 0;
    /// Shared with the searches, which outlive the map.
    std::shared_ptr<std::vector<uint8_t>> m_data;

protected:
    TerrainGrid(int32_t writeVersion, DBType type, const MAPCSV_STRUCT& map);
};

/// The block "Block" of a 3D map. Its body is the cell bytes, without the sizes.
class TerrainBlockData final : public TerrainGrid {
public:
    explicit TerrainBlockData(const MAPCSV_STRUCT& map);

    bool WriteBlockData(RuvoStream& stream) override;
    void Destroy() override;

private:
    void _VersionInitialization() override;
    void _DataInitialization() override {}
    bool _ReadVersion_2(RuvoStream& stream);
};

/// The block "Block" of a 2D map. Its body has its own sizes, which replace the row's, and one bit for each cell.
class TerrainBlock2D final : public TerrainGrid {
public:
    explicit TerrainBlock2D(const MAPCSV_STRUCT& map);

    void SetTerrainBlock(int32_t x, int32_t y, bool blocked);
    bool WriteBlockData(RuvoStream& stream) override;

private:
    void _VersionInitialization() override;
    void _DataInitialization() override {}
    bool _ReadVersion_1(RuvoStream& stream);
};

}  // namespace LightQz
