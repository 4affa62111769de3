#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "kernel/core/LeakTracker.h"
#include "resources/download/WorkerJob.h"
#include "resources/update/OriginFetch.h"

namespace LightQz {

/// Base of the channels that `VersionManager` steps during a run. A run downloads a number of parts one after the
/// other, and may hand them to an IO worker. Results are picked up only in `CheckDownload`, so a channel that is not
/// stepped does not advance, and it may be destroyed at any time. Sizes are in kilobytes. Main thread only.
class DownloadChannel : public LeakTracker {
public:
    /// Starts at the first part. With `bRestart` it continues a paused run.
    virtual void StartUpdate(bool bRestart);
    /// Asks the transport to stop the download in progress. A restart resumes the partial file.
    virtual bool PauseUpdate();
    /// Advances the run. Called once a frame.
    void CheckDownload();
    /// Ends the run, whatever its state. It can be started again.
    void ForgetRun();
    /// Also forgets what there was to download.
    virtual void Clear() { ForgetRun(); }
    void Destroy() override { Clear(); }

    bool IsDone() const { return m_bDone; }
    bool HasError() const { return m_bError; }
    const std::string& GetError() const { return m_strError; }
    bool IsDownloading() const { return m_fetch.IsDownloading(); }
    /// Whether a worker is unpacking.
    bool IsParsing() const { return m_job != nullptr; }
    virtual float GetDownloaded();
    /// Kilobytes per second since the start of the run.
    float GetSpeed(float downloaded) const;

protected:
    /// Work for an IO worker. It reports a failure only through `error`.
    struct Job : WorkerJob {
        virtual ~Job() = default;
        virtual void Run() = 0;

        std::string error;
    };

    virtual int32_t PartCount() const = 0;
    /// Calls `Fetch` for the current part.
    virtual void FetchPart() = 0;
    /// Receives the MD5 of the current part, or "" if its download failed. Calls `AcceptPart` or `Fail`, unless
    /// `FetchNextCopy` returns true.
    virtual void OnPartFetched(const std::string& digest) = 0;
    virtual void OnAllDownloaded() { m_bDone = true; }
    /// Called when a job has ended without an error.
    virtual void OnJobDone(Job& /*job*/) {}
    /// Whether the next part may be requested now.
    virtual bool MayFetch() const { return true; }

    /// Returns false if the download has to wait for the resource service.
    bool Fetch(std::string savePath, std::vector<std::string> urls, OriginFetch::Existing existing, int32_t size);
    /// Replaces the current part, which is damaged. Returns false if every server has been asked.
    bool FetchNextCopy() { return m_fetch.FetchNextCopy(); }
    void AcceptPart();
    void Queue(std::shared_ptr<Job> job);
    void Fail(std::string error);
    /// The size of a file that an earlier run has left, or 0.
    static int64_t SizeOnDiskKb(const std::string& path);

    int32_t cur_packet_i = 0;
    bool m_bDone = false;

private:
    void Advance();

    OriginFetch m_fetch;
    std::shared_ptr<Job> m_job;
    int64_t m_downloadedPacketSize = 0;  // Of the accepted parts.
    int32_t m_downloadingPacketSize = 0;
    double m_beginTimer = 0;
    bool m_bError = false;
    std::string m_strError;
    bool m_bPausing = false;
    bool m_bFetchWasPaused = false;  // An incomplete result of the current fetch is then no failure.
};

}  // namespace LightQz
