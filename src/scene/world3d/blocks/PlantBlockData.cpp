/*
 * Reads a map's grass description and reports how far its textures have loaded. `Read` fills
 * `PlantData` strictly in stored order, and the layer number near its start later decides how many
 * density maps are read. Prototypes come with a count of their own, so `Layers` exposes only those
 * that `UsableLayers` allows. The two texture queries look at these layers and at the light map.
 */
#include "scene/world3d/blocks/PlantBlockData.h"

#include <algorithm>
#include <utility>

#include "data/stream/RecordArchive.h"
#include "kernel/config/GlobalConfig.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

void TerrainDataQz::SetData(const TerrainSettings& settings, std::span<const DetailSource> prototypes) {
    TerrainSettings::operator=(settings);
    // A repeated call replaces the prototypes instead of adding to them.
    detailPrototypesQz.clear();
    for (const DetailSource& source : prototypes) {
        detailPrototypesQz.emplace_back().SetData(source);
    }
}

void TerrainDataQz::Fields(RecordArchive& field) {
    field(heightmapWidth, heightmapHeight, heightmapResolution, heightmapScale, size, detailHeight, detailWidth);
    field(wavingGrassAmount, wavingGrassSpeed, wavingGrassStrength, wavingGrassTint);
    field.List(detailPrototypesQz, DetailPrototypeQz::kMinSize);
}

void DetailLayerMapQz::SetData(int32_t width, int32_t height, std::vector<int32_t> counts) {
    // The product is formed in 64 bits, as 65536 * 65536 would not fit in 32. The signs need their
    // own test, because -2 * -3 would match six counts.
    if (width < 0 || height < 0 || int64_t{width} * height != std::ssize(counts)) {
        throw runtime::ArgumentError("The counts do not fill the density map.");
    }
    // A map without cells becomes 0 by 0, even if one side was given as 5. Both sides must be set
    // before `counts` is moved away.
    m_width = counts.empty() ? 0 : width;
    m_height = counts.empty() ? 0 : height;
    m_vDetailMap = std::move(counts);
}

void DetailLayerMapQz::ReadBlockData(RuvoStream& stream) {
    int32_t width = 0, height = 0;
    // `ReadGridSize` also fills in the width and the height, which `SetData` then checks against
    // the list.
    std::vector<int32_t> counts(ReadGridSize(stream, RuvoStream::s_IntSize, width, height));
    for (int32_t& count : counts) {
        count = stream.ReadInt();
    }
    SetData(width, height, std::move(counts));
}

void DetailLayerMapQz::WriteBlockData(RuvoStream& stream) const {
    stream.WriteInt(m_width);
    stream.WriteInt(m_height);
    for (const int32_t count : m_vDetailMap) {
        stream.WriteInt(count);
    }
}

int32_t DetailLayerMapQz::GetGrassNum(int32_t x, int32_t y) const {
    const bool inside = x >= 0 && x < m_width && y >= 0 && y < m_height;
    // Cells lie column by column: with a height of 4, cell (2, 3) is at 2 * 4 + 3 = 11.
    return inside ? std::max(m_vDetailMap[int64_t{x} * m_height + y], 0) : 0;
}

int32_t PlantData::UsableLayers() const {
    // The shortest list decides: 3 layers with 2 prototypes and 3 maps give 2.
    return static_cast<int32_t>(
        std::min<int64_t>({m_layerNum, std::ssize(m_dTerrainDataQz.detailPrototypesQz), std::ssize(m_vDetailMap)}));
}

PlantBlockData::PlantBlockData()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_Plant, {.written = 4, .oldest = 4}, "植被数据配置") {}

void PlantBlockData::Read(RuvoStream& stream, int32_t /*version*/) {
    m_enable = stream.ReadBool();
    // A disabled block ends after its flag, so the plant data keeps its defaults.
    if (!m_enable) {
        return;
    }
    PlantData& plants = m_dInnerData;
    m_plantVersion = stream.ReadInt();
    plants.m_distance = stream.ReadInt();
    // Even an empty density map stores its width and height, hence at least two integers for each
    // layer.
    plants.m_layerNum = ReadCountOrZero(stream, 2 * RuvoStream::s_IntSize);
    plants.m_grassLevel = stream.ReadFloat();
    plants.m_bFixedGrass = stream.ReadBool();
    plants.m_bRandomDirection = stream.ReadBool();
    plants.m_vDirection = stream.ReadVector2();

    plants.m_sLightMapName = stream.ReadString();
    plants.m_nLightMapId = stream.ReadInt();
    if (plants.m_nLightMapId != 0 && GlobalConfig::s_EngineInited) {
        plants.m_tLightMap.Request(plants.m_nLightMapId, {}, 1);
    }
    plants.m_vLightMapTiling = stream.ReadVector2();
    plants.m_vLightMapOffset = stream.ReadVector2();

    // A sample is one level and a normal of three floats. They alternate in the stream but go to
    // two lists that share an index.
    const int32_t samples = ReadCountOrZero(stream, RuvoStream::s_Float4Size);
    plants.m_landLevel.resize(samples);
    plants.m_meshvertices.resize(samples);
    for (int32_t i = 0; i < samples; ++i) {
        plants.m_landLevel[i] = stream.ReadFloat();
        plants.m_meshvertices[i] = stream.ReadVector3();
    }

    plants.detailObjectDistance = stream.ReadInt();
    plants.detailObjectDensity = stream.ReadFloat();
    // The archive reads from the same stream, so the density maps must be read after the terrain.
    RecordArchive archive(stream, RecordArchive::Read);
    plants.m_dTerrainDataQz.Fields(archive);
    plants.m_vDetailMap.resize(plants.m_layerNum);
    for (DetailLayerMapQz& map : plants.m_vDetailMap) {
        map.ReadBlockData(stream);
    }
}

std::span<const DetailPrototypeQz> PlantBlockData::Layers() const {
    return std::span(m_dInnerData.m_dTerrainDataQz.detailPrototypesQz).first(m_dInnerData.UsableLayers());
}

bool PlantBlockData::IsPrepared() const {
    // Without usable layers `all_of` is true, and the light map alone decides.
    return m_dInnerData.m_tLightMap.HasEnded() && std::ranges::all_of(Layers(), &DetailPrototypeQz::HasTextureEnded);
}

int64_t PlantBlockData::LoadedTextures() const {
    // The light map adds 1 when loaded, so three textured layers and the light map give 4.
    return std::ranges::count_if(Layers(), &DetailPrototypeQz::HasTexture) + m_dInnerData.m_tLightMap.IsLoaded();
}

}  // namespace LightQz
