/*
 * Copies the wanted catalogue rows on the main thread, has a worker test their files, and then
 * fetches the failed ones in turn through a single temporary file. `Update` drives the run: it
 * waits for the scan, hands each finished download to the install step and makes the final
 * callback once the index has passed the end of the failed list. The scan object must live until
 * then, because the failed list points into its own copies of the rows.
 */
#include "resources/update/repair/LiteCheckChannel.h"

#include <algorithm>
#include <atomic>
#include <optional>
#include <vector>

#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/MD5Checker.h"
#include "resources/download/WorkerJob.h"
#include "resources/update/repair/RepairFiles.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace LightQz {

using runtime::Files;
using runtime::ToText;

/// What the repair needs of a row. It is a copy, because rows belong to the main thread.
struct LiteCheckChannel::File {
    explicit File(ResInfo& row)
        : name(row.m_OrgName),
          folder(row.m_Url),
          md5(row.m_MD5),
          cachePath(row.GetWritablePath()),
          packagePath(row.GetFullPath()),
          type(row.m_Type),
          size(row.m_Size) {}

    /// The path on the origin, which contains the first and the last four digits of the digest.
    std::string ServerPath() const {
        // A digest that starts with 0123 and ends with cdef gives "_0123cdef" after the name. The
        // minimum keeps `substr` within range for a digest of fewer than four digits.
        const std::size_t digits = std::min<std::size_t>(4, md5.size());
        return ("StreamingAssets/" + folder + name + "_" + md5.substr(0, digits) + md5.substr(md5.size() - digits))
            .append(ResType::Type2ExtString(type, false));
    }

    std::string name, folder, md5, cachePath, packagePath;
    eResType type;
    int32_t size;
};

struct LiteCheckChannel::Scan : WorkerJob {
    void Run() {
        try {
            for (const File& file : files) {
                // Counts before the check, so the progress includes the file in hand and also the
                // rows that are skipped.
                ++checkedNum;
                // Without a digest, a download could not be verified later, so such a row never
                // enters the failed list.
                if (!MD5Checker::IsDigest(file.md5)) {
                    // The path is tested before the file, because a failed entry later has its
                    // cache path overwritten or deleted.
                    runtime::Log::Information("LiteCheck md5为空, 跳过检查此资源： " + file.name);
                } else if (IsInsideCache(writablePath, file.cachePath, file.name) && !Check(file)) {
                    failed.push_back(&file);
                }
            }
        } catch (const std::exception& failure) {
            // An exception ends the whole scan. `OnScanDone` then fails the run without
            // downloading what was found so far.
            error = failure.what();
            LDebug::Error("LiteCheck error: ", *error);
        }
    }

    /// The file from which the resource is loaded.
    const std::string& GetFinalResUrl(const File& file) const {
        return useCache && Files::Exists(file.cachePath) ? file.cachePath : file.packagePath;
    }

    /// Returns whether the file is sound. A damaged one stays until its replacement is there or cannot be downloaded.
    bool Check(const File& file) const {
        const std::string& path = GetFinalResUrl(file);
        // A missing file counts as size 0 here, so it fails unless the row itself gives size 0.
        return checkMd5 ? runtime::text::EqualNoCase(MD5Checker::CountMD5ByFile(path), file.md5)
                        : (Files::Exists(path) ? Files::Size(path) : 0) == file.size;
    }

    std::string writablePath;
    bool useCache = false, checkMd5 = false;
    std::vector<File> files;  // Not changed once the scan is queued, so the main thread may read it.

    // Atomic because the main thread reads it for the progress while the worker counts. The two
    // members below are not, so the main thread must leave them alone until `done` is set.
    std::atomic<int32_t> checkedNum = 0;
    std::vector<const File*> failed;
    std::optional<std::string> error;
};

void LiteCheckChannel::StartCheck(const AllResinfo_Csv& resInfo, OnResCheckSuccess onSuccess,
                                  OnResCheckProgress onProgress, OnResCheckError onError) {
    m_onSucess = std::move(onSuccess);
    m_onProgress = std::move(onProgress);
    m_onError = std::move(onError);
    // `Update` polls the fetch during the scan too. A digest that arrived then would be matched
    // against a failed list that the worker is still filling.
    m_fetch.Reset();

    m_scan = std::make_shared<Scan>();
    m_scan->writablePath = m_writablePath;
    m_scan->useCache = GlobalConfig::s_UseCache || GlobalConfig::s_NeedUnpackRes;
    m_scan->checkMd5 = m_bCheckMd5;
    m_scan->files.reserve(resInfo.m_mapResinfo.size());
    for (const auto& [id, row] : resInfo.m_mapResinfo) {
        if (ResourceSingleton::Inst->HasResource(id)) {  // The files of an extra pack come only with the pack.
            m_scan->files.emplace_back(*row);
        }
    }
    m_state = State::RESCHECK;
    WorkerJob::Queue(m_scan, eWorkerThreadType::eWorkerIO);
}

void LiteCheckChannel::Update() {
    // This frame only starts the first download or reports the scan's error. Progress goes on with
    // the next call.
    if (m_state == State::RESCHECK && m_scan->done) {
        OnScanDone();
        return;
    }
    if (!IsRunning()) {
        return;
    }
    std::optional<std::string> digest;
    try {
        digest = m_fetch.Poll();
    } catch (const runtime::IoError& failure) {
        m_storageError = failure.what();
        // An empty digest stands for a failed download. It keeps `OnFileDownLoaded` from trying
        // another copy, so the file is counted as failed and the next one starts.
        digest = "";
    }
    if (digest) {
        OnFileDownLoaded(*digest);
    }
    // Runs after the download was handled, so the callback also sees END, with a progress of 1,
    // before the run's result.
    ReportProgress();
    if (m_state != State::END) {
        return;
    }
    // Failures are only counted on the way, so one bad file does not keep the others from being
    // repaired.
    if (m_failedDownloads > 0) {
        Fail("Repair failed. " + ToText(m_failedDownloads) + " file(s) could not be downloaded. Please try again. " +
             m_storageError);
        return;
    }
    // The run is closed before the callback. Doing this afterwards would wipe out a run that the
    // callback has started.
    m_state = State::NONE;
    m_scan = nullptr;
    if (const OnResCheckSuccess onSuccess = m_onSucess) {  // A copy, because the call may start the next run.
        onSuccess();
    }
}

void LiteCheckChannel::OnScanDone() {
    if (m_scan->error) {
        // The copy is needed because `Fail` takes a reference and releases the scan that owns this
        // string.
        Fail(std::string(*m_scan->error));
        return;
    }
    LDebug::Error("检查结束，总共有 " + std::to_string(m_scan->failed.size()) + " 个资源验证不通过");
    StartDownLoad();
}

void LiteCheckChannel::StartDownLoad() {
    m_state = State::RESDOWN;
    m_failedDownloads = 0;
    m_storageError.clear();
    // If nothing failed, this sets END at once, and the next `Update` finishes the run.
    DownLoadFile(0);
}

void LiteCheckChannel::DownLoadFile(int32_t idx) {
    m_curDownIdx = idx;
    if (idx >= std::ssize(m_scan->failed)) {
        m_state = State::END;
        return;
    }
    DataConfig::s_nCurUseHttpUrl = 0;
    const File& file = *m_scan->failed[static_cast<std::size_t>(idx)];
    // All files share one download path, so bytes left there may belong to another file and must
    // not be continued.
    m_fetch.Start(DownloadPath(), OriginFetch::Urls(file.ServerPath()), OriginFetch::Existing::Discard, file.size);
}

void LiteCheckChannel::OnFileDownLoaded(const std::string& digest) {
    const File& file = *m_scan->failed[static_cast<std::size_t>(m_curDownIdx)];
    bool restored = false;
    try {
        restored = Install(file, digest);
        // Content arrived but is not what the row describes, so another copy is tried for the same
        // index. Only when none is left is the file given up.
        if (!restored && !digest.empty() && m_fetch.FetchNextCopy()) {
            return;
        }
        if (!restored) {
            Files::Delete(DownloadPath());
            Files::Delete(file.cachePath);
        }
    } catch (const runtime::IoError& failure) {
        // `restored` is still false here, so a storage error costs this one file and the run goes
        // on.
        LDebug::Error("LiteCheck error: ", failure.what());
    }
    LDebug::Error(restored ? "LiteCheck error: 资源下载成功-" : "LiteCheck error: 资源下载失败-", file.name);
    m_failedDownloads += restored ? 0 : 1;
    DownLoadFile(m_curDownIdx + 1);
}

bool LiteCheckChannel::Install(const File& file, const std::string& digest) const {
    // The size must match as well, because a scan without MD5 judges by size alone and would
    // reject the file again next time. Nothing is touched on a mismatch.
    if (!runtime::text::EqualNoCase(digest, file.md5) || Files::Size(DownloadPath()) != file.size) {
        return false;
    }
    Files::MoveAndSync(DownloadPath(), file.cachePath);
    return true;
}

void LiteCheckChannel::ReportProgress() const {
    if (!m_onProgress) {
        return;
    }
    const bool scanning = m_state == State::RESCHECK;
    const auto count = static_cast<int32_t>(scanning ? m_scan->files.size() : m_scan->failed.size());
    // With three failed files and index 1, this reports 2 of 3. At END the index is 3, and the
    // minimum keeps the 4 down to 3. An empty list reports 1 instead of dividing by zero.
    const int32_t current = std::min(scanning ? m_scan->checkedNum.load() : m_curDownIdx + 1, count);
    const float progress = count > 0 ? static_cast<float>(current) / static_cast<float>(count) : 1;
    m_onProgress(static_cast<int32_t>(m_state), progress, current, count);
}

void LiteCheckChannel::Fail(const std::string& error) {
    // `IsRunning` is already false when the callback runs, while `GetState` keeps returning ERROR
    // until the next start.
    m_state = State::ERROR;
    m_scan = nullptr;
    if (const OnResCheckError onError = m_onError) {
        onError(error);
    }
}

}  // namespace LightQz
