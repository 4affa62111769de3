// The record of the disk cache, behind its header. What was read must survive being written and read again.

#include "fuzz/Driver.h"
#include "resources/download/FileLruDataManager.h"

static const FuzzTarget lruFileTarget("LruFile", [](std::span<const uint8_t> bytes) {
    using LightQz::FileLruRecord;
    std::vector<uint8_t> file{3, 0, 'L', 'R', 'U'};
    file.insert(file.end(), bytes.begin(), bytes.end());
    const FileLruRecord record = FileLruRecord::Read(std::move(file));
    if (FileLruRecord::Read(record.ToBytes()).m_mapUsed.Size() != record.m_mapUsed.Size()) {
        __builtin_trap();
    }
});
