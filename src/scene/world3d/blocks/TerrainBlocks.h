#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "runtime/math/Vectors.h"
#include "scene/core/HeldResource.h"
#include "scene/core/SceneEnums.h"
#include "scene/core/VersionedSceneBlock.h"

namespace runtime {
class Texture2D;
}

namespace LightQz {

/// The block "TerrainType": for each cell of one world unit, a ground material and the flags 0 to 6. Cells outside the
/// grid read as 0 and ignore writes; another flag number is logged.
class TerrainTypeData final : public VersionedSceneBlock {
public:
    TerrainTypeData(int32_t width, int32_t height);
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

/// The block "Heights": a height for each cell, stored in hundredths as 16 bits with a sign.
class TerrainHeightData final : public VersionedSceneBlock {
public:
    TerrainHeightData(int32_t width, int32_t height);
    bool WriteBlockData(RuvoStream& stream) override;

    // Cells outside the grid read as 0 and ignore writes.
    float GetTerrainHeight(int32_t x, int32_t z) const;
    void SetTerrainHeight(int32_t x, int32_t z, float height);

    int32_t m_nW, m_nH;
    float m_fW, m_fH;  // The constructor's sizes minus half a cell.
    std::vector<float> m_fHeight;

private:
    void Read(RuvoStream& stream, int32_t version) override;
    bool Contains(int32_t x, int32_t z) const { return x >= 0 && x < m_nW && z >= 0 && z < m_nH; }
};

/// The block "HeightMap", which names a texture of the ground's heights.
class TerrainHeightMap final : public VersionedSceneBlock {
public:
    TerrainHeightMap(int32_t width, int32_t height);
    bool WriteBlockData(RuvoStream& stream) override;

    /// Requests the texture, except in development mode.
    void TryLoadTexture();
    /// Null until it has loaded.
    runtime::Texture2D* Texture();
    /// Also true if the block names no texture.
    bool Loaded() { return !m_textureName || Texture() != nullptr; }

    int32_t m_nW, m_nH;
    int32_t m_textureID = 0;
    float m_zoomRate = 1;
    std::optional<std::string> m_textureName;
    runtime::Vec4 m_dataset;

private:
    void Read(RuvoStream& stream, int32_t version) override;

    HeldResource m_res;
};

}  // namespace LightQz
