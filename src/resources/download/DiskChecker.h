#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace LightQz {

class FileLruDataManager;
class ResInfo;
struct FileVersionData;

/// Keeps the disk cache of the small client within its budget. The download service tells it about every request; it
/// deletes outdated versions and files of earlier runs on an IO worker, and clears the cache when
/// `GlobalConfig::s_ClearMiniCache` asks for it. Main thread only, except for `CheckCreateDir`.
class DiskChecker {
public:
    DiskChecker();

    /// Records the use of the row's version and plans deletions. The first call starts to load the record; requests
    /// that arrive before it is loaded are not recorded.
    void Check(const ResInfo& resInfo);
    void OnUpdate();
    /// Saves the record.
    void Dispose();

    /// Creates the folder of a file, with three more attempts after a failure. Failures are logged. Any thread.
    static void CheckCreateDir(std::string_view filePath);

private:
    struct Job;

    void AddRemoveList(const std::vector<FileVersionData>& removeList, bool evenIfUsed);

    std::shared_ptr<FileLruDataManager> m_LruDataMgr;
    int32_t m_MaxDiskSize;
    std::shared_ptr<Job> m_planned;  // collects deletions until the running job is done
    std::shared_ptr<Job> m_running;
};

}  // namespace LightQz
