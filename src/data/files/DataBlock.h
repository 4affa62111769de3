#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "kernel/core/LeakTracker.h"
#include "runtime/core/Delegate.h"

namespace LightQz {

class RuvoStream;

/// Identifies a block type by its index in the type table of its file kind and by the name stored in the file.
class DBType {
public:
    /// The error type.
    DBType() = default;
    DBType(int32_t identity, std::string name) : m_identity(identity), m_name(std::move(name)) {}

    int32_t Identity() const { return m_identity; }
    const std::string& Name() const { return m_name; }
    /// False for the error type only.
    bool Legit() const { return m_identity != 0; }

    static const DBType s_error;

private:
    int32_t m_identity = 0;
    std::string m_name = "error";
};

inline const DBType DBType::s_error;

/// The versions of one stored block, and the position and length of its body.
class BlockVersion {
public:
    explicit BlockVersion(int32_t saveVersion) : m_saveVersion(saveVersion) {}

    /// 0 until a header has been read.
    int32_t ReadVersion() const { return m_readVersion; }
    void SetReadVersion(int32_t value) { m_readVersion = value; }
    int32_t WriteVersion() const { return m_saveVersion; }
    void SetWriteVersion(int32_t value) { m_saveVersion = value; }
    /// The body's length as stored in the file. It is not validated.
    int32_t Length() const { return m_streamLength; }
    void SetLength(int32_t value) { m_streamLength = value; }

    void Save(RuvoStream& stream) const;
    void Read(RuvoStream& stream);
    /// Whether the stream's position differs from the end of the body.
    bool IsError(const RuvoStream& stream) const;
    /// Seeks to the end of the body. Returns false, without moving, if that position is outside the stream.
    bool SkipNext(RuvoStream& stream) const;

private:
    int32_t m_readVersion = 0;
    int32_t m_saveVersion;
    int32_t m_streamLength = 0;
    int32_t m_streamBeginPosition = 0;
};

/// Reads the body of one version of one block type. Returning false fails the whole file.
using DataBlockReader = runtime::Delegate<bool(RuvoStream&)>;

/// The readers of one block, by version. The map key is the version shifted left by (type id + 16) modulo 32, which
/// loses high bits: with type id 15, all odd versions share one reader and all even versions another. This is kept
/// because stored files may depend on it.
class DataBlockVersionReader {
public:
    void Assign(int32_t version, int32_t type, DataBlockReader reader);
    /// Returns null if no reader is registered.
    const DataBlockReader* GetReadFunction(int32_t version, int32_t type) const;
    void Destroy() { m_reader.clear(); }

private:
    std::map<int32_t, DataBlockReader> m_reader;
};

/// Base of the typed blocks that a DataBlockFile stores. A block type
/// - passes the version that it writes and its type to the constructor, where it may set `m_abandantLowerVersion`;
/// - registers a reader for each stored version in `_VersionInitialization`, and sets its defaults in
///   `_DataInitialization`;
/// - reads bodies of other versions, and those of old files, in `_ReadBlockOldVersion`;
/// - writes its body in `WriteBlockData`, and copies and releases its own data in `CloneTo` and `Destroy`.
class DataBlock : public LeakTracker {
public:
    DataBlock(int32_t writeVersion, DBType type) : m_type(std::move(type)), m_version(writeVersion) {}

    void Destroy() override;

    /// After reading, the type that the file names.
    virtual const DBType& GetBlockType() const { return m_type; }
    virtual BlockVersion& GetVersion() { return m_version; }
    virtual void SetVersionReader(DataBlockVersionReader reader) { m_reader = std::move(reader); }
    /// Registers the readers and sets the defaults. The block-type table calls it once for each block added.
    virtual void BlockInitialization();

    // Sizes in the file, without the presence flag and the body's length field.
    virtual int64_t HeaderSize() const;
    virtual int64_t CalDataLenght() const { return m_version.Length(); }

    /// Returns false for the error type, or if the stream ends right after the type.
    bool ReadBlockHeader(RuvoStream& stream);
    /// Reads the body by the reader of its version. Versions without one go to `_ReadBlockOldVersion`, with a warning.
    virtual bool ReadBlockData(RuvoStream& stream);
    virtual bool ReadBlockOldVersion(RuvoStream& stream) { return _ReadBlockOldVersion(stream); }
    virtual bool WriteBlockHeader(RuvoStream& stream);
    virtual bool WriteBlockData(RuvoStream&) { return true; }

protected:
    virtual void _AssginReader(int32_t version, DataBlockReader reader);
    virtual void _VersionInitialization();
    virtual void _DataInitialization();
    virtual bool _ReadBlockOldVersion(RuvoStream&) { return true; }

    DBType m_type;
    /// The newest stored version that is refused as too old.
    int32_t m_abandantLowerVersion = -1;
    BlockVersion m_version;
    DataBlockVersionReader m_reader;
};

}  // namespace LightQz
