#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "kernel/pool/PoolBase.h"

namespace LightQz {

/// One file that `SaveFileTaskManager` writes on an IO worker. A pooled record.
class SaveFileTask final : public PoolObject {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eSaveFileTask;

    SaveFileTask() : PoolObject(kPoolType) {}
    void Initialize() override {}

    /// Replaces the file in one step. With a wrong digest or after a failure the path is left without a file.
    void Save();

    std::string m_savePath;
    std::vector<uint8_t> m_rawBytes;
    std::string m_originalMD5;
};

using SaveFileTaskPool = PoolOf<SaveFileTask>;

/// Writes downloaded files into the disk cache without blocking the main thread. The download service owns it.
class SaveFileTaskManager {
public:
    /// Registers the pool of the tasks.
    SaveFileTaskManager();

    /// `originalMD5` is the expected digest in upper case, or "0" to write the bytes unchecked.
    void SaveFile(std::string savePath, std::vector<uint8_t> rawBytes, std::string originalMD5);
    /// Frees the idle tasks.
    void Dispose();
};

}  // namespace LightQz
