#pragma once

#include <memory>
#include <span>
#include <string>

namespace LightQz {

struct InstalledVersions;
struct WorkerJob;

/// The record of the files that an update deletes once its versions are stored. `VersionManager` writes it before it
/// stores them, so that the next start can finish the deletion after a kill. `writablePath` is the folder of the record
/// and of all its files.
class ObsoleteFiles {
public:
    /// Writes the record, together with the versions that are about to be stored. Throws IoError.
    static void Record(const std::string& writablePath, const InstalledVersions& versions,
                       std::span<const std::string> paths);
    /// Deletes the recorded files if the stored versions are the recorded ones, and then the record. Failures are
    /// logged.
    static void ClearUnusedRes(const std::string& writablePath, const InstalledVersions& versions);
    /// The same on an IO worker, because deleting thousands of files takes longer than a frame.
    static std::shared_ptr<WorkerJob> QueueClearUnusedRes(const std::string& writablePath,
                                                          const InstalledVersions& versions);
};

}  // namespace LightQz
