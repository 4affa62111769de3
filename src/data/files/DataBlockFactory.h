#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "data/files/DataBlock.h"

namespace LightQz {

class DataBlockFile;

/// The block types of one kind of data-block file, numbered from 1 in the order in which they are added; type 0 is the
/// error type. One object serves all files of the kind, one after the other: it hands new blocks to the file that it is
/// bound to.
class DataBlockFactory : public LeakTracker {
public:
    /// All types are added before the first file of the kind is made.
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
    DataBlockFile* m_file = nullptr;  // unbinds itself when it goes
};

}  // namespace LightQz
