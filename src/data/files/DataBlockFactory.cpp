/*
 * Numbers block types and hands initialised blocks to the bound file.
 */
#include "data/files/DataBlockFactory.h"

#include "data/files/DataBlockFile.h"
#include "runtime/core/Errors.h"

namespace LightQz {

DBType DataBlockFactory::AddType(std::string_view name) {
    // The size is taken before the append, so the first type added after the error type gets id 1.
    return m_types.emplace_back(Size(), std::string(name));
}

void DataBlockFactory::AddBlock(std::unique_ptr<DataBlock> block) {
    if (m_file == nullptr || block == nullptr) {
        throw runtime::NullReferenceError("The block or its file is missing");
    }
    block->BlockInitialization();
    m_file->SetDataBlock(std::move(block));
}

}  // namespace LightQz
