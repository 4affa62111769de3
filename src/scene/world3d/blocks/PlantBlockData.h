#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "scene/core/VersionedSceneBlock.h"
#include "scene/world3d/grass/DetailPrototype.h"

namespace LightQz {

/// The settings of the terrain from which the grass was exported.
struct TerrainSettings {
    int32_t heightmapWidth = 0, heightmapHeight = 0, heightmapResolution = 0;
    runtime::Vec3 heightmapScale, size;
    int32_t detailHeight = 0, detailWidth = 0;  // The size of the density maps, in cells.
    float wavingGrassAmount = 0, wavingGrassSpeed = 0, wavingGrassStrength = 0;
    runtime::Color wavingGrassTint;
};

/// The terrain's settings with one prototype for each layer of grass.
struct TerrainDataQz : TerrainSettings {
    /// For the exporter.
    void SetData(const TerrainSettings& settings, std::span<const DetailSource> prototypes);
    void Fields(RecordArchive& field);

    std::vector<DetailPrototypeQz> detailPrototypesQz;
};

/// The number of quads of one layer of grass in each cell.
class DetailLayerMapQz {
public:
    /// `counts` holds all cells of x = 0 first.
    void SetData(int32_t width, int32_t height, std::vector<int32_t> counts);
    void ReadBlockData(RuvoStream& stream);
    void WriteBlockData(RuvoStream& stream) const;

    int32_t Width() const { return m_width; }
    int32_t Height() const { return m_height; }
    /// 0 outside the map and for a negative count.
    int32_t GetGrassNum(int32_t x, int32_t y) const;

private:
    int32_t m_width = 0, m_height = 0;
    std::vector<int32_t> m_vDetailMap;
};

/// Everything from which `GrassManager` builds a map's grass.
struct PlantData {
    float Strength() const { return m_dTerrainDataQz.wavingGrassStrength; }
    runtime::Color GrassTint() const { return m_dTerrainDataQz.wavingGrassTint; }
    /// The number of layers that have both a prototype and a density map.
    int32_t UsableLayers() const;

    bool m_enable = true;
    int32_t m_distance = 80;  // Grass is drawn up to this distance from the focus.
    int32_t m_layerNum = 0;
    float m_grassLevel = 0;      // It is added to every ground level.
    bool m_bFixedGrass = false;  // The quads stand in the centres of their cells.
    bool m_bRandomDirection = false;
    runtime::Vec2 m_vDirection{0, 0.01f};

    std::string m_sLightMapName;
    int32_t m_nLightMapId = 0;
    runtime::Vec2 m_vLightMapTiling{1, 1}, m_vLightMapOffset;
    ResourceUse m_tLightMap;

    // A square grid with one sample for each world unit, row by row: the level of the ground, and its downward normal.
    std::vector<float> m_landLevel;
    std::vector<runtime::Vec3> m_meshvertices;

    int32_t detailObjectDistance = 80;
    float detailObjectDensity = 1;
    TerrainDataQz m_dTerrainDataQz;
    std::vector<DetailLayerMapQz> m_vDetailMap;
};

/// The block "Plant". Reading it requests the grass textures, which it holds until it is destroyed.
class PlantBlockData final : public VersionedSceneBlock {
public:
    PlantBlockData();
    /// There is one layout, whatever version is stored.
    bool ReadBlockData(RuvoStream& stream) override { return ReadVersion(stream, m_version.WriteVersion()); }

    bool Enable() const { return m_enable; }
    PlantData& InnerData() { return m_dInnerData; }
    bool IsLoaded() const { return WasRead(); }
    /// Whether every texture has loaded or failed.
    bool IsPrepared() const;
    int64_t LoadedTextures() const;

private:
    std::span<const DetailPrototypeQz> Layers() const;
    void Read(RuvoStream& stream, int32_t version) override;

    bool m_enable = true;
    int32_t m_plantVersion = 0;  // Only stored.
    PlantData m_dInnerData;
};

}  // namespace LightQz
