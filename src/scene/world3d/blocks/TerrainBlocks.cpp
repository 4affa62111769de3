/*
 * Reads, holds and writes the terrain part of a 3D map: cell types, cell heights and a reference
 * to a height texture. For the heights and the texture reference, Read and WriteBlockData follow
 * the same layout, so a change to one needs the same change in the other. Reading the reference
 * does not fetch the texture; TryLoadTexture requests it later.
 */
#include "scene/world3d/blocks/TerrainBlocks.h"

#include <algorithm>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Texture.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

TerrainTypeData::TerrainTypeData(int32_t width, int32_t height)
    : TerrainTypeGrid(SceneDBType3D::Inst().s_TType, {.fallback = 1}, width, height) {}

TerrainHeightData::TerrainHeightData(int32_t width, int32_t height)
    : VersionedSceneBlock(SceneDBType3D::Inst().s_Heights, {.fallback = 1}, "地形高度配置"),
      m_nW(std::max(width, 0)),
      m_nH(std::max(height, 0)),
      m_fW(static_cast<float>(width) - 0.5f),
      m_fH(static_cast<float>(height) - 0.5f),
      m_fHeight(int64_t{m_nW} * m_nH) {}

void TerrainHeightData::Read(RuvoStream& stream, int32_t /*version*/) {
    m_fHeight.resize(ReadGridSize(stream, RuvoStream::s_ShortSize, m_nW, m_nH));
    for (float& height : m_fHeight) {
        height = static_cast<float>(stream.ReadShort()) * 0.01f;
    }
}

bool TerrainHeightData::WriteBlockData(RuvoStream& stream) {
    stream.WriteInt(m_nW);
    stream.WriteInt(m_nH);
    for (const float height : m_fHeight) {
        // Clamping keeps a height that 16 bits can't hold from wrapping round: 400 becomes 40000,
        // is stored as 32767 and reads back as 327.67.
        stream.WriteShortByInt(std::clamp(runtime::ToInt(height * 100), INT16_MIN, INT16_MAX));
    }
    return true;
}

float TerrainHeightData::GetTerrainHeight(int32_t x, int32_t z) const {
    // Cells are stored row by row along x, so with a width of 4 the cell (1, 2) is entry 9.
    // Widening z first keeps the product from overflowing.
    return Contains(x, z) ? m_fHeight[x + int64_t{z} * m_nW] : 0;
}

void TerrainHeightData::SetTerrainHeight(int32_t x, int32_t z, float height) {
    if (Contains(x, z)) {
        m_fHeight[x + int64_t{z} * m_nW] = height;
    }
}

TerrainHeightMap::TerrainHeightMap(int32_t width, int32_t height)
    : VersionedSceneBlock(SceneDBType3D::Inst().s_HeightMap, {.written = 2}, "高度图配置"), m_nW(width), m_nH(height) {}

void TerrainHeightMap::Read(RuvoStream& stream, int32_t version) {
    // Version 1 has no flag and starts with the fields. Later data starts with a flag, and false
    // leaves the members as they are.
    if (version == 1 || stream.ReadBool()) {
        m_textureID = stream.ReadInt();
        m_zoomRate = stream.ReadFloat();
        m_textureName = stream.ReadString();
        m_dataset = stream.ReadVector4();
    }
}

bool TerrainHeightMap::WriteBlockData(RuvoStream& stream) {
    stream.WriteBool(m_textureName.has_value());
    if (m_textureName) {
        stream.WriteInt(m_textureID);
        stream.WriteFloat(m_zoomRate);
        stream.WriteString(*m_textureName);
        stream.WriteVector4(m_dataset);
    }
    return true;
}

void TerrainHeightMap::TryLoadTexture() {
    // A request still under way is not repeated, but one that ended without a texture is made
    // again on the next call.
    if (!Loaded() && m_res.HasEnded() && !GlobalConfig::UseDevelop()) {
        m_res.Request(m_textureID, {}, 1);
    }
}

runtime::Texture2D* TerrainHeightMap::Texture() {
    return m_res.Content<runtime::Texture2D>();
}

}  // namespace LightQz
