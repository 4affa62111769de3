/*
 * Reads and writes a container of typed blocks: a file header, then for each slot a presence flag
 * and, if it is set, the block's header and body. Initialize checks the header first, and the file
 * version found there chooses between two block loops. Both loops visit the slots in type id order
 * and let the block object in the slot read itself. Writing follows the same layout and buffers
 * each body to learn its length. All access by type id goes through Slot, which checks the range.
 */
#include "data/files/DataBlockFile.h"

#include <utility>

#include "data/files/DataBlockFactory.h"
#include "data/stream/RuvoStream.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

static bool FailBlock(const std::string& typeName) {
    runtime::Log::Error("读取Block出现数据异常 Block名:" + typeName);
    return false;
}

/// Skips a stored block for which the file has no block object.
static bool StepOver(RuvoStream& stream, int32_t slot) {
    // The type id is not needed, but it has to be consumed to reach the name. The order of reads
    // must match DataBlock::ReadBlockHeader.
    stream.ReadInt();
    const std::string typeName = stream.ReadString();
    BlockVersion version(0);
    version.Read(stream);
    if (!version.SkipNext(stream)) {
        return FailBlock(typeName);
    }
    runtime::Log::Warning("所存储的Block具有数据 但当前工厂没有对应的Block 请检查是否出现问题 id:" +
                          runtime::ToText(slot));
    return true;
}

// The table's size includes the error type, so a type id is directly a slot index: three added
// types give slots 0 to 3. The number is fixed here, and types added to the table later get no
// slot.
DataBlockFile::DataBlockFile(std::string name, int32_t fileType, DataBlockFactory& typeLibrary)
    : m_DFType(fileType),
      m_strName(std::move(name)),
      m_BlocksData(static_cast<std::size_t>(typeLibrary.Size())),
      m_DBTypeLibrary(typeLibrary) {}

DataBlockFile::~DataBlockFile() {
    // The table may have been bound to another file since, and that binding must survive.
    if (m_DBTypeLibrary.File() == this) {
        m_DBTypeLibrary.Binding(nullptr);
    }
}

void DataBlockFile::Destroy() {
    LeakTracker::Destroy();
    m_DBTypeLibrary.Destroy();
    for (const auto& block : m_BlocksData) {
        if (block != nullptr) {
            block->Destroy();
        }
    }
    // This removes the slots themselves, not just the blocks, so a later GetDataBlock or
    // SetDataBlock throws IndexError.
    m_BlocksData.clear();
}

void DataBlockFile::CloneTo(LeakTracker* other, bool) const {
    LeakTracker::CloneTo(other, false);
    auto* file = dynamic_cast<DataBlockFile*>(other);
    if (file == nullptr) {
        return;
    }
    file->m_DFType = m_DFType;
    file->m_strName = m_strName;
    file->m_uFlags = m_uFlags;
    file->m_iFileVersion = m_iFileVersion;
    for (const auto& block : m_BlocksData) {
        // Only blocks present on both sides are copied; no block is created in the target. If the
        // target has no slot for the type id, GetDataBlock throws.
        DataBlock* target = block != nullptr ? file->GetDataBlock(block->GetBlockType()) : nullptr;
        if (target != nullptr) {
            block->CloneTo(target, false);
        }
    }
}

const std::unique_ptr<DataBlock>& DataBlockFile::Slot(int32_t typeId) const {
    if (typeId < 0 || static_cast<std::size_t>(typeId) >= m_BlocksData.size()) {
        throw runtime::IndexError("The file " + m_strName + " has no block type " + runtime::ToText(typeId));
    }
    return m_BlocksData[static_cast<std::size_t>(typeId)];
}

std::unique_ptr<DataBlock>& DataBlockFile::Slot(int32_t typeId) {
    // The cast to const selects the other overload; without it this method would call itself
    // forever.
    return const_cast<std::unique_ptr<DataBlock>&>(std::as_const(*this).Slot(typeId));
}

DataBlock* DataBlockFile::GetDataBlock(const DBType& type) const {
    return Slot(type.Identity()).get();
}

void DataBlockFile::SetDataBlock(std::unique_ptr<DataBlock> block) {
    if (block == nullptr) {
        throw runtime::NullReferenceError();
    }
    // std::move is only a cast, so the block can still supply its type id for Slot. Ownership
    // passes in the assignment, which also deletes a block already in the slot.
    Slot(block->GetBlockType().Identity()) = std::move(block);
}

void DataBlockFile::CreateDataBlockByDataBlock(std::unique_ptr<DataBlock> block) {
    if (block != nullptr) {
        SetDataBlock(std::move(block));
    }
}

void DataBlockFile::DeleteDataBlock(int32_t typeId) {
    // Moving the pointer out empties the slot first. The block is deleted at the end of this
    // statement, after its Destroy.
    if (const std::unique_ptr<DataBlock> block = std::move(Slot(typeId))) {
        block->Destroy();
    }
}

int64_t DataBlockFile::HeadSize() const {
    // The four integers are the file type, file version, slot count and flags.
    return 4 * RuvoStream::s_IntSize + int64_t{RuvoStream::StringInFileSize(m_strName)};
}

int64_t DataBlockFile::Lenght() const {
    int64_t length = HeadSize();
    for (const auto& block : m_BlocksData) {
        if (block != nullptr) {
            length += block->HeaderSize() + block->CalDataLenght();
        }
    }
    return length;
}

bool DataBlockFile::Initialize(RuvoStream& stream) {
    if (!ReadFileHeader(stream)) {
        return false;
    }
    m_bGood = ReadDataBlocks(stream);
    return m_bGood;
}

bool DataBlockFile::ReadFileHeader(RuvoStream& stream) {
    if (!CheckType(stream.ReadInt())) {
        return false;
    }
    const std::string name = stream.ReadString();
    m_iFileVersion = stream.ReadInt();
    m_nMaxIndex = stream.ReadInt();
    m_uFlags = stream.ReadInt();
    // The stored name is only compared, never adopted, and an empty own name accepts any file. The
    // version read above stays in the object, so WriteFileHeader later writes that same number.
    return m_strName.empty() || m_strName == name;
}

bool DataBlockFile::ReadDataBlocks(RuvoStream& stream) {
    switch (m_iFileVersion) {
        case 1: return ReadDataBlocks_1(stream);
        case 2: return ReadDataBlocks_2(stream);
        default:
            runtime::Log::Error("datablockfile版本号错误: 版本号 - " + runtime::ToText(m_iFileVersion));
            return false;
    }
}

bool DataBlockFile::ReadDataBlocks_1(RuvoStream& stream) {
    for (int32_t i = 0; i < m_nMaxIndex; ++i) {
        const bool present = stream.ReadBool();
        // The slot is looked up even for an absent block, so a stored count above the table's size
        // throws: with 4 slots and a count of 5, index 4 fails whatever its flag says.
        DataBlock* block = Slot(i).get();
        if (!present) {
            continue;
        }
        if (block == nullptr) {
            StepOver(stream, i);
        } else {
            block->ReadBlockHeader(stream);
            // Version 1 bypasses the registered readers and the check for refused versions. This
            // call has to consume exactly the body, because the next presence flag is read from
            // where it stops.
            block->ReadBlockOldVersion(stream);
        }
    }
    return true;
}

bool DataBlockFile::ReadDataBlocks_2(RuvoStream& stream) {
    for (int32_t i = 0; i < m_nMaxIndex; ++i) {
        const bool present = stream.ReadBool();
        DataBlock* block = Slot(i).get();
        if (!present) {
            continue;
        }
        if (block == nullptr) {
            if (!StepOver(stream, i)) {
                return false;
            }
            continue;
        }
        if (!block->ReadBlockHeader(stream)) {
            runtime::Log::Error("读取Block Header出现数据异常 Block名:" + block->GetBlockType().Name());
            return false;
        }
        if (!block->ReadBlockData(stream)) {
            return FailBlock(block->GetBlockType().Name());
        }
        const BlockVersion& version = block->GetVersion();
        // A reader may stop early, for example to ignore trailing data. If the body starts at 200
        // with length 50 and the reader stops at 240, the stream is moved to 250. The read fails
        // only if that end cannot be reached.
        if (version.IsError(stream) && !version.SkipNext(stream)) {
            return FailBlock(block->GetBlockType().Name());
        }
    }
    return true;
}

bool DataBlockFile::WriteFileForRuvoStream(RuvoStream& stream) {
    WriteFileHeader(stream);
    return WriteDataBlocks(stream);
}

bool DataBlockFile::WriteFileHeader(RuvoStream& stream) {
    stream.WriteInt(m_DFType);
    stream.WriteString(m_strName);
    stream.WriteInt(m_iFileVersion);
    // This count becomes m_nMaxIndex when the file is read, so it must equal the number of
    // presence flags written, empty slots included.
    stream.WriteInt(static_cast<int32_t>(m_BlocksData.size()));
    stream.WriteInt(m_uFlags);
    return true;
}

bool DataBlockFile::WriteDataBlocks(RuvoStream& stream) {
    bool ok = true;
    RuvoStream body({}, false);  // written separately, because its length precedes it
    for (const auto& block : m_BlocksData) {
        stream.WriteBool(block != nullptr);
        if (block == nullptr) {
            continue;
        }
        // After the first failure no further block is asked to write, but the loop still runs to
        // the end.
        ok = ok && block->WriteBlockHeader(stream);
        // One buffer serves all blocks, so it is reset each time; the length below must cover this
        // body alone.
        body.Reset();
        ok = ok && block->WriteBlockData(body);
        // Follows the version that WriteBlockHeader wrote last, which is where BlockVersion::Read
        // looks for it.
        stream.WriteInt(static_cast<int32_t>(body.Length()));
        stream.CopyTo(body);
    }
    return ok;
}

}  // namespace LightQz
