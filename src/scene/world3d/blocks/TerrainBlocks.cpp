#include "scene/world3d/blocks/TerrainBlocks.h"

#include <algorithm>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Texture.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

namespace {

constexpr uint32_t kMaterialBits = 0xF;
constexpr int32_t kFirstFlagBit = 4;
constexpr const char* kBadFlagText = "数据类型错误取值为[0 , 6] , 当前值：";

bool IsTerrainFlag(int32_t flag) {
    return flag >= 0 && flag <= 6;
}

bool CheckTerrainFlag(int32_t flag) {
    if (!IsTerrainFlag(flag)) {
        LDebug::Error(kBadFlagText, runtime::ToText(flag));
    }
    return IsTerrainFlag(flag);
}

}  // namespace

TerrainTypeData::TerrainTypeData(int32_t width, int32_t height)
    : VersionedSceneBlock(SceneDBType3D::Inst().s_TType, {.fallback = 1}, "地形类型配置"),
      m_nW(std::max(width, 0)),
      m_nH(std::max(height, 0)) {}

void TerrainTypeData::Read(RuvoStream& stream, int32_t /*version*/) {
    m_uBlock->resize(ReadGridSize(stream, RuvoStream::s_UIntSize, m_nW, m_nH));
    for (uint32_t& word : *m_uBlock) {
        word = stream.ReadUInt();
    }
}

bool TerrainTypeData::WriteBlockData(RuvoStream& stream) {
    stream.WriteInt(m_nW);
    stream.WriteInt(m_nH);
    for (int64_t index = 0; index < CellCount(); ++index) {
        stream.WriteUInt(WordAt(index));
    }
    return true;
}

void TerrainTypeData::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    VersionedSceneBlock::CloneTo(other, bShallowCopy);
    if (auto* copy = dynamic_cast<TerrainTypeData*>(other)) {
        copy->m_nW = m_nW;
        copy->m_nH = m_nH;
        copy->m_uBlock = bShallowCopy ? m_uBlock : std::make_shared<std::vector<uint32_t>>(*m_uBlock);
    }
}

int64_t TerrainTypeData::IndexOf(int32_t x, int32_t z) const {
    return x >= 0 && x < m_nW && z >= 0 && z < m_nH ? x + int64_t{z} * m_nW : -1;
}

uint32_t TerrainTypeData::WordAt(int64_t index) const {
    const uint32_t* word = ElementOrNull(*m_uBlock, index);
    return word != nullptr ? *word : 0;
}

void TerrainTypeData::SetBits(int64_t index, uint32_t mask, uint32_t bits) {
    if (index >= 0 && index < CellCount()) {
        m_uBlock->resize(CellCount());
        (*m_uBlock)[index] = (WordAt(index) & ~mask) | bits;
    }
}

eTerrainType TerrainTypeData::GetTerrainTypeByIndex(int64_t index) const {
    return TerrainType::GetETerrainType(static_cast<int32_t>(WordAt(index) & kMaterialBits));
}

void TerrainTypeData::SetTerrainTypeByIndex(int64_t index, eTerrainType type) {
    SetBits(index, kMaterialBits, static_cast<uint32_t>(type));
}

int32_t TerrainTypeData::GetTerrainExtendInfo(int32_t x, int32_t z, int32_t flag) const {
    return GetTerrainExtendInfoByIndex(IndexOf(x, z), flag);
}

int32_t TerrainTypeData::GetTerrainExtendInfoByIndex(int64_t index, int32_t flag) const {
    return CheckTerrainFlag(flag) ? static_cast<int32_t>(WordAt(index) >> (kFirstFlagBit + flag) & 1) : 0;
}

void TerrainTypeData::SetTerrainExtendInfo(int32_t x, int32_t z, int32_t flag, int32_t value) {
    if (IsTerrainFlag(flag)) {
        SetTerrainExtendInfoByIndex(IndexOf(x, z), flag, value);
    } else {
        LDebug::Warning(kBadFlagText, flag, {}, 2);
    }
}

void TerrainTypeData::SetTerrainExtendInfoByIndex(int64_t index, int32_t flag, int32_t value) {
    if (CheckTerrainFlag(flag)) {
        SetBits(index, 1u << (kFirstFlagBit + flag), static_cast<uint32_t>(value) << (kFirstFlagBit + flag));
    }
}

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
        stream.WriteShortByInt(std::clamp(runtime::ToInt(height * 100), INT16_MIN, INT16_MAX));
    }
    return true;
}

float TerrainHeightData::GetTerrainHeight(int32_t x, int32_t z) const {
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
    if (!Loaded() && m_res.HasEnded() && !GlobalConfig::UseDevelop()) {
        m_res.Request(m_textureID);
    }
}

runtime::Texture2D* TerrainHeightMap::Texture() {
    return m_res.Get<runtime::Texture2D>();
}

}  // namespace LightQz
