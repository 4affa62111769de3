#pragma once

#include <memory>
#include <span>
#include <string>

namespace LightQz {

struct WorkerJob;

/// The record of the files that an update deletes once its versions are stored. `VersionManager` writes it before it
/// stores them, so that the next start can finish the deletion after a kill. `writablePath` is the folder of the record
/// and of all its files.
class ObsoleteFiles {
public:
    /// Writes the record, together with the versions in `GlobalConfig`. Throws IoError.
    static void Record(const std::string& writablePath, std::span<const std::string> paths);
    /// Deletes the recorded files if `GlobalConfig` has the recorded versions, and then the record. Failures are
    /// logged.
    static void ClearUnusedRes(const std::string& writablePath);
    /// The same on an IO worker, because deleting thousands of files takes longer than a frame.
    static std::shared_ptr<WorkerJob> QueueClearUnusedRes(const std::string& writablePath);
};

}  // namespace LightQz
