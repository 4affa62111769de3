/*
 * Stores a ground material and seven flags for each cell, packed into one 32-bit word. The
 * accessors by x and z turn the position into an index with `IndexOf`, and those by index read
 * through `WordAt` and write through `SetBits`. These two handle cells outside the grid and the
 * storage that is allocated late, so new accessors should go through them.
 */
#include "scene/core/TerrainTypeGrid.h"

#include <algorithm>
#include <utility>

#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"
#include "scene/core/BlockLists.h"

namespace LightQz {

namespace {

constexpr uint32_t kMaterialBits = 0xF;
constexpr int32_t kFirstFlagBit = 4;
constexpr const char* kBadFlagText = "数据类型错误取值为[0 , 6] , 当前值：";

bool IsTerrainFlag(int32_t flag) {
    return flag >= 0 && flag <= 6;
}

// Logs a bad number as an error and leaves it to the caller to skip the access.
bool CheckTerrainFlag(int32_t flag) {
    if (!IsTerrainFlag(flag)) {
        LDebug::Error(kBadFlagText, runtime::ToText(flag));
    }
    return IsTerrainFlag(flag);
}

}  // namespace

TerrainTypeGrid::TerrainTypeGrid(DBType type, Versions versions, int32_t width, int32_t height)
    : VersionedSceneBlock(std::move(type), versions, "地形类型配置"),
      m_nW(std::max(width, 0)),
      m_nH(std::max(height, 0)) {}

void TerrainTypeGrid::Read(RuvoStream& stream, int32_t /*version*/) {
    m_uBlock->resize(ReadGridSize(stream, RuvoStream::s_UIntSize, m_nW, m_nH));
    for (uint32_t& word : *m_uBlock) {
        word = stream.ReadUInt();
    }
}

bool TerrainTypeGrid::WriteBlockData(RuvoStream& stream) {
    stream.WriteInt(m_nW);
    stream.WriteInt(m_nH);
    // Goes by the cell count and not the vector's size: an untouched 2 by 3 grid still writes its
    // six words, all 0.
    for (int64_t index = 0; index < CellCount(); ++index) {
        stream.WriteUInt(WordAt(index));
    }
    return true;
}

void TerrainTypeGrid::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    VersionedSceneBlock::CloneTo(other, bShallowCopy);
    if (auto* copy = dynamic_cast<TerrainTypeGrid*>(other)) {
        copy->m_nW = m_nW;
        copy->m_nH = m_nH;
        // After a shallow copy, a write through either block shows in both.
        copy->m_uBlock = bShallowCopy ? m_uBlock : std::make_shared<std::vector<uint32_t>>(*m_uBlock);
    }
}

int64_t TerrainTypeGrid::IndexOf(int32_t x, int32_t z) const {
    // Each axis is checked by itself. With a width of 100, (5, 2) gives 205, but (100, 0) gives -1
    // and not 100, which is the first cell of the next row. The 64-bit product cannot overflow.
    return x >= 0 && x < m_nW && z >= 0 && z < m_nH ? x + int64_t{z} * m_nW : -1;
}

uint32_t TerrainTypeGrid::WordAt(int64_t index) const {
    const uint32_t* word = ElementOrNull(*m_uBlock, index);
    return word != nullptr ? *word : 0;
}

void TerrainTypeGrid::SetBits(int64_t index, uint32_t mask, uint32_t bits) {
    if (index >= 0 && index < CellCount()) {
        // Allocates all cells as 0 on the first write and changes nothing once the vector has its
        // full size.
        m_uBlock->resize(CellCount());
        (*m_uBlock)[index] = (WordAt(index) & ~mask) | bits;
    }
}

eTerrainType TerrainTypeGrid::GetTerrainTypeByIndex(int64_t index) const {
    // Four bits can hold up to 15, but 11 to 15 have no material and come back as `eTT_None`.
    return TerrainType::GetETerrainType(static_cast<int32_t>(WordAt(index) & kMaterialBits));
}

void TerrainTypeGrid::SetTerrainTypeByIndex(int64_t index, eTerrainType type) {
    SetBits(index, kMaterialBits, static_cast<uint32_t>(type));
}

int32_t TerrainTypeGrid::GetTerrainExtendInfo(int32_t x, int32_t z, int32_t flag) const {
    return GetTerrainExtendInfoByIndex(IndexOf(x, z), flag);
}

int32_t TerrainTypeGrid::GetTerrainExtendInfoByIndex(int64_t index, int32_t flag) const {
    // Flag 2 is bit 6: for the word 0x43, 0x43 >> 6 & 1 gives 1, and the low four bits hold
    // material 3.
    return CheckTerrainFlag(flag) ? static_cast<int32_t>(WordAt(index) >> (kFirstFlagBit + flag) & 1) : 0;
}

void TerrainTypeGrid::SetTerrainExtendInfo(int32_t x, int32_t z, int32_t flag, int32_t value) {
    // Checks the number here, so a bad one gives one warning and never reaches the error in the
    // function by index.
    if (IsTerrainFlag(flag)) {
        SetTerrainExtendInfoByIndex(IndexOf(x, z), flag, value);
    } else {
        LDebug::Warning(kBadFlagText, flag, {}, 2);
    }
}

void TerrainTypeGrid::SetTerrainExtendInfoByIndex(int64_t index, int32_t flag, int32_t value) {
    if (CheckTerrainFlag(flag)) {
        SetBits(index, 1u << (kFirstFlagBit + flag), static_cast<uint32_t>(value) << (kFirstFlagBit + flag));
    }
}

}  // namespace LightQz
