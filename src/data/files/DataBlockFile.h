#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "data/files/DataBlock.h"

namespace LightQz {

class DataBlockFactory;

/// A versioned container of typed blocks, such as the scene configuration of a map. It has a slot for each type of its
/// kind's block-type table and reads the stored blocks into the block objects that lie there; stored blocks without one
/// are stepped over.
///
/// A file kind accepts its type number in `CheckType`. Before reading, its table is bound to the file and gets a block
/// for each type to read. Slots are reached by type id; one that the table lacks throws IndexError.
class DataBlockFile : public LeakTracker {
public:
    /// A non-empty name must be that of the stored file. The table outlives the file.
    DataBlockFile(std::string name, int32_t fileType, DataBlockFactory& typeLibrary);
    ~DataBlockFile() override;

    void Destroy() override;
    /// Copies each block onto the block of the same type in `other`, where there is one.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Reads a whole file; false after a failure, which is logged. The blocks then hold what was read before it.
    virtual bool Initialize(RuvoStream& stream);
    /// Whether the last read that got past the header was whole.
    virtual bool IsGood() const { return m_bGood; }

    /// Null for an empty slot.
    virtual DataBlock* GetDataBlock(const DBType& type) const;
    /// Replaces what is in the slot of the block's type.
    virtual void SetDataBlock(std::unique_ptr<DataBlock> block);
    /// The same, but does nothing for null.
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
    /// False when a block failed to write itself; the output is then no usable file.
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
