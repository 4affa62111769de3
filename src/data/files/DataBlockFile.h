#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "data/files/DataBlock.h"

namespace LightQz {

class DataBlockFactory;

/// A versioned container of typed blocks, such as a map's scene configuration. It has one slot for each type in its
/// block-type table and reads each stored block into the object in that slot. A stored block whose slot is empty is
/// skipped.
///
/// A subclass accepts its file type number in `CheckType`. Before reading, bind the table to the file and add a block
/// for each type to read. Slots are indexed by type id; an id that the table lacks throws IndexError.
class DataBlockFile : public LeakTracker {
public:
    /// A non-empty name must match the name in the stored file. The table must outlive the file.
    DataBlockFile(std::string name, int32_t fileType, DataBlockFactory& typeLibrary);
    ~DataBlockFile() override;

    void Destroy() override;
    /// Copies each block onto the block of the same type in `other`, where there is one.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Reads a whole file. On failure it logs an error and returns false, and the blocks keep what was read so far.
    virtual bool Initialize(RuvoStream& stream);
    /// Whether the last read that got past the header was complete.
    virtual bool IsGood() const { return m_bGood; }

    /// Returns null for an empty slot.
    virtual DataBlock* GetDataBlock(const DBType& type) const;
    /// Replaces the block in the slot of this block's type.
    virtual void SetDataBlock(std::unique_ptr<DataBlock> block);
    /// Like `SetDataBlock`, but ignores null.
    virtual void CreateDataBlockByDataBlock(std::unique_ptr<DataBlock> block);
    virtual void DeleteDataBlock(int32_t typeId);

    virtual const std::string& GetName() const { return m_strName; }
    virtual int32_t GetDFType() const { return m_DFType; }
    virtual bool CheckType(int32_t /*fileType*/) const { return false; }

    // Sizes in the file, without the presence flags and the length fields of the bodies.
    virtual int64_t HeadSize() const;
    virtual int64_t Lenght() const;

    /// For file kinds that write themselves to a named file.
    virtual bool WriteFile(const std::string& /*name*/) { return true; }
    /// Returns false if a block failed to write itself; the output is then unusable.
    virtual bool WriteFileForRuvoStream(RuvoStream& stream);
    virtual bool WriteFileHeader(RuvoStream& stream);
    virtual bool ReadFileHeader(RuvoStream& stream);
    virtual bool WriteDataBlocks(RuvoStream& stream);
    virtual bool ReadDataBlocks(RuvoStream& stream);

protected:
    int32_t m_DFType;
    int32_t m_uFlags = 0;  // kept, but never interpreted
    int32_t m_nMaxIndex = 0;
    int32_t m_iFileVersion = 2;
    std::string m_strName;
    bool m_bGood = false;
    std::vector<std::unique_ptr<DataBlock>> m_BlocksData;
    DataBlockFactory& m_DBTypeLibrary;

private:
    const std::unique_ptr<DataBlock>& Slot(int32_t typeId) const;
    std::unique_ptr<DataBlock>& Slot(int32_t typeId);
    /// Files of version 1 leave the stream wherever a block's reader stopped.
    bool ReadDataBlocks_1(RuvoStream& stream);
    bool ReadDataBlocks_2(RuvoStream& stream);
};

}  // namespace LightQz
