#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "scene/core/SceneEnums.h"
#include "scene/core/VersionedSceneBlock.h"

namespace LightQz {

/// Base of the blocks "TerrainType": for each cell of one world unit, a ground material and the flags 0 to 6. Cells
/// outside the grid read as 0 and ignore writes; another flag number is logged.
class TerrainTypeGrid : public VersionedSceneBlock {
public:
    bool WriteBlockData(RuvoStream& stream) override;
    /// A shallow copy shares the cells.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    eTerrainType GetTerrainType(int32_t x, int32_t z) const { return GetTerrainTypeByIndex(IndexOf(x, z)); }
    void SetTerrainType(int32_t x, int32_t z, eTerrainType type) { SetTerrainTypeByIndex(IndexOf(x, z), type); }
    int32_t GetTerrainExtendInfo(int32_t x, int32_t z, int32_t flag) const;
    void SetTerrainExtendInfo(int32_t x, int32_t z, int32_t flag, int32_t value);

    // The index of a cell is x + z * `m_nW`.
    eTerrainType GetTerrainTypeByIndex(int64_t index) const;
    void SetTerrainTypeByIndex(int64_t index, eTerrainType type);
    int32_t GetTerrainExtendInfoByIndex(int64_t index, int32_t flag) const;
    void SetTerrainExtendInfoByIndex(int64_t index, int32_t flag, int32_t value);

    int32_t m_nW, m_nH;

protected:
    TerrainTypeGrid(DBType type, Versions versions, int32_t width, int32_t height);

private:
    void Read(RuvoStream& stream, int32_t version) override;
    int64_t CellCount() const { return int64_t{m_nW} * m_nH; }
    /// -1 outside the grid.
    int64_t IndexOf(int32_t x, int32_t z) const;
    uint32_t WordAt(int64_t index) const;
    void SetBits(int64_t index, uint32_t mask, uint32_t bits);

    /// Bits 0 to 3 are the material and bits 4 to 10 the flags. It stays empty until a cell is read or written.
    std::shared_ptr<std::vector<uint32_t>> m_uBlock = std::make_shared<std::vector<uint32_t>>();
};

}  // namespace LightQz
