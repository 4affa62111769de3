#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "kernel/core/LeakTracker.h"
#include "resources/update/OriginFetch.h"
#include "resources/update/UpdateCallbacks.h"

namespace LightQz {

class AllResinfo_Csv;

/// The light repair. It checks the file of every catalogue row on an IO worker, and then downloads those that failed
/// the check, one by one. One that cannot be replaced is deleted, so that the package's older file serves in its place.
/// Versions and sound files stay as they are. `VersionManager` owns it and calls `Update` every frame while it runs.
/// Main thread only.
class LiteCheckChannel : public LeakTracker {
public:
    /// The progress callback receives the state as its type.
    enum class State : int32_t { NONE, RESCHECK, RESDOWN, ERROR, END };

    explicit LiteCheckChannel(std::string writablePath) : m_writablePath(std::move(writablePath)) {}

    /// The run ends with one call of `onSuccess`, or of `onError` if the scan failed or a file could not be restored.
    void StartCheck(const AllResinfo_Csv& resInfo, OnResCheckSuccess onSuccess, OnResCheckProgress onProgress,
                    OnResCheckError onError);
    void Update();

    State GetState() const { return m_state; }
    bool IsRunning() const { return m_state != State::NONE && m_state != State::ERROR; }

    /// Makes the scan compare MD5 digests instead of sizes, for which it has to read every file.
    bool m_bCheckMd5 = false;

private:
    struct File;
    struct Scan;

    void OnScanDone();
    void StartDownLoad();
    /// Downloads an entry of the failed list, or ends the run if the list has no such entry.
    void DownLoadFile(int32_t idx);
    void OnFileDownLoaded(const std::string& digest);
    /// Moves the download into the cache if it is the file that the row describes. Throws IoError.
    bool Install(const File& file, const std::string& digest) const;
    /// A download gets its cache name only after it was checked, so that a kill never leaves half a file there.
    std::string DownloadPath() const { return m_writablePath + "/repair_download~"; }
    void ReportProgress() const;
    void Fail(const std::string& error);

    const std::string m_writablePath;
    State m_state = State::NONE;
    std::shared_ptr<Scan> m_scan;
    OriginFetch m_fetch;
    int32_t m_curDownIdx = -1;
    int32_t m_failedDownloads = 0;
    std::string m_storageError;  // why the latest of them could not be stored

    OnResCheckSuccess m_onSucess;
    OnResCheckProgress m_onProgress;
    OnResCheckError m_onError;
};

}  // namespace LightQz
