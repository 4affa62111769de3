#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "data/files/DataBlock.h"

namespace LightQz {

class DataBlockFile;

/// The block-type table of one kind of data-block file. Types are numbered from 1 in the order they are added; type 0
/// is the error type. One table serves all files of its kind in turn and adds new blocks to the file it is currently
/// bound to.
class DataBlockFactory : public LeakTracker {
public:
    /// All types must be added before the first file of this kind is created.
    virtual DBType AddType(std::string_view name);
    virtual const DBType& Error() const { return m_types.front(); }
    int32_t Size() const { return static_cast<int32_t>(m_types.size()); }

    /// Null unbinds.
    virtual void Binding(DataBlockFile* file) { m_file = file; }
    DataBlockFile* File() const { return m_file; }
    /// Initialises the block and puts it into its slot of the bound file, which owns it from then on.
    virtual void AddBlock(std::unique_ptr<DataBlock> block);

private:
    std::vector<DBType> m_types{DBType()};
    DataBlockFile* m_file = nullptr;  // a file unbinds itself when it is destroyed
};

}  // namespace LightQz
