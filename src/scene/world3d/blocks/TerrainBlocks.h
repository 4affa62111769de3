#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "runtime/math/Vectors.h"
#include "resources/core/ResourceUse.h"
#include "scene/core/TerrainTypeGrid.h"
#include "scene/core/VersionedSceneBlock.h"

namespace runtime {
class Texture2D;
}

namespace LightQz {

/// The block "TerrainType" of a 3D map.
class TerrainTypeData final : public TerrainTypeGrid {
public:
    TerrainTypeData(int32_t width, int32_t height);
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

    ResourceUse m_res;
};

}  // namespace LightQz
