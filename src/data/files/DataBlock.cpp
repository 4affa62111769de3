/*
 * Reads and writes the header of one stored block and picks the reader for its body. A stored
 * header holds the type id, type name, version and body length, in that order. ReadBlockHeader has
 * to run before ReadBlockData, because the version and type id that it takes from the stream
 * select the reader. The length goes into BlockVersion, which uses it to find the end of the body.
 */
#include "data/files/DataBlock.h"

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

void BlockVersion::Save(RuvoStream& stream) const {
    // The length is not written here: DataBlockFile adds it once the body has been produced, and
    // Read expects it right after the version.
    stream.WriteInt(m_saveVersion);
}

void BlockVersion::Read(RuvoStream& stream) {
    m_readVersion = stream.ReadInt();
    m_streamLength = stream.ReadInt();
    m_streamBeginPosition = stream.GetOffset();
}

bool BlockVersion::IsError(const RuvoStream& stream) const {
    return stream.GetOffset() != int64_t{m_streamBeginPosition} + m_streamLength;
}

bool BlockVersion::SkipNext(RuvoStream& stream) const {
    // The sum is formed in 64 bits, because two large int32 values could overflow.
    const int64_t end = int64_t{m_streamBeginPosition} + m_streamLength;
    if (m_streamLength < 0 || end > stream.Length()) {
        return false;
    }
    stream.Seek(end);
    return true;
}

static int32_t ReaderKey(int32_t version, int32_t type) {
    // Type 17 shifts by 33 % 32 = 1, so version 3 gets key 6. The unsigned casts let high bits
    // drop out without signed overflow.
    return static_cast<int32_t>(static_cast<uint32_t>(version) << ((static_cast<uint32_t>(type) + 16) % 32));
}

void DataBlockVersionReader::Assign(int32_t version, int32_t type, DataBlockReader reader) {
    m_reader[ReaderKey(version, type)] = std::move(reader);
}

const DataBlockReader* DataBlockVersionReader::GetReadFunction(int32_t version, int32_t type) const {
    const auto found = m_reader.find(ReaderKey(version, type));
    return found == m_reader.end() ? nullptr : &found->second;
}

void DataBlock::Destroy() {
    m_reader.Destroy();
    LeakTracker::Destroy();
}

void DataBlock::BlockInitialization() {
    _VersionInitialization();
    _DataInitialization();
}

void DataBlock::_AssginReader(int32_t version, DataBlockReader reader) {
    // The reader is filed under the type id that the block has now, whereas ReadBlockData looks it
    // up with the id read from the file.
    m_reader.Assign(version, m_type.Identity(), std::move(reader));
}

void DataBlock::_VersionInitialization() {
    runtime::Log::Error("子类没有实现_VersionInitialization()方法 必须写入版本读取器");
}

void DataBlock::_DataInitialization() {
    runtime::Log::Error("子类没有实现_DataInitialization()方法 必须写入版本读取器");
}

int64_t DataBlock::HeaderSize() const {
    return 2 * RuvoStream::s_IntSize + int64_t{RuvoStream::StringInFileSize(m_type.Name())};
}

bool DataBlock::ReadBlockHeader(RuvoStream& stream) {
    const int32_t identity = stream.ReadInt();
    m_type = DBType(identity, stream.ReadString());
    if (stream.GetRest() <= RuvoStream::s_IntSize) {
        return false;
    }
    m_version.Read(stream);
    return m_type.Legit();
}

bool DataBlock::ReadBlockData(RuvoStream& stream) {
    const int32_t version = m_version.ReadVersion();
    // With a limit of 2, version 2 is refused and version 3 is accepted. The default of -1 lets
    // version 0 through.
    if (m_abandantLowerVersion >= version) {
        LDebug::Error("当前场景的数据块版本太旧 请重新导出场景");
        return false;
    }
    if (const DataBlockReader* reader = m_reader.GetReadFunction(version, m_type.Identity())) {
        return (*reader)(stream);
    }
    runtime::Log::Warning("没有找到 类型为:" + m_type.Name() + " 版本号为:" + runtime::ToText(version) +
                          "的读取方法 使用默认方法读取");
    return _ReadBlockOldVersion(stream);
}

bool DataBlock::WriteBlockHeader(RuvoStream& stream) {
    stream.WriteInt(m_type.Identity());
    stream.WriteString(m_type.Name());
    m_version.Save(stream);
    return true;
}

}  // namespace LightQz
