/*
 * Drives a run of downloads from one poll to the next. CheckDownload first collects a finished
 * job, then a finished fetch, and passes each to the hooks of the derived class. Advance then
 * requests the next part, or ends the downloads after the last one. It does nothing while a job or
 * fetch is pending, so at most one part is in progress.
 */
#include "resources/update/DownloadChannel.h"

#include <algorithm>
#include <utility>

#include "kernel/config/DataConfig.h"
#include "kernel/data/GF.h"
#include "resources/download/DownLoadHelperManager.h"
#include "runtime/platform/Files.h"

namespace LightQz {

void DownloadChannel::StartUpdate(bool bRestart) {
    // The exchange stands first so that it runs in either case and a fresh start also lifts a
    // pause.
    if (std::exchange(m_bPausing, false) || bRestart) {
        DataConfig::s_vDynamicResCanStopDownLoad = false;
        DownLoadHelperManager::s_bStopHttps = false;
    }
    if (!bRestart) {
        ForgetRun();
    }
    m_beginTimer = GF::RealTimer();
    DataConfig::s_nCurUseHttpUrl = 0;
    Advance();
}

bool DownloadChannel::PauseUpdate() {
    m_bPausing = true;
    if (IsDownloading()) {
        m_bFetchWasPaused = true;
        DataConfig::s_vDynamicResCanStopDownLoad = true;
        DownLoadHelperManager::s_bStopHttps = true;
    }
    return true;
}

void DownloadChannel::CheckDownload() {
    if (m_bPausing) {
        return;
    }
    if (m_job != nullptr && m_job->done) {
        // Emptied before the hook runs, because OnJobDone may queue the next job.
        const std::shared_ptr<Job> job = std::exchange(m_job, nullptr);
        if (job->error.empty()) {
            OnJobDone(*job);
        } else {
            Fail(job->error);
        }
    }
    try {
        if (const std::optional<std::string> digest = m_fetch.Poll()) {
            // An empty digest after a pause is dropped, so the part stays current and can be
            // requested again.
            if (!digest->empty() || !m_bFetchWasPaused) {
                OnPartFetched(*digest);
            }
        }
    } catch (const runtime::IoError& failure) {
        Fail(failure.what());
    }
    Advance();
}

void DownloadChannel::Advance() {
    if (m_bDone || m_bError || IsParsing() || m_fetch.IsActive()) {
        return;
    }
    if (cur_packet_i >= PartCount()) {
        OnAllDownloaded();
    } else if (MayFetch()) {
        FetchPart();
    }
}

void DownloadChannel::ForgetRun() {
    m_fetch.Reset();
    m_job = nullptr;
    cur_packet_i = 0;
    m_downloadedPacketSize = 0;
    m_bDone = m_bError = false;
    m_strError.clear();
}

float DownloadChannel::GetDownloaded() {
    return m_fetch.Progress() * static_cast<float>(m_downloadingPacketSize) +
           static_cast<float>(m_downloadedPacketSize);
}

float DownloadChannel::GetSpeed(float downloaded) const {
    // The lower bound avoids a division by zero right after the start.
    return downloaded / std::max(static_cast<float>(GF::RealTimer() - m_beginTimer), 0.01f);
}

bool DownloadChannel::Fetch(std::string savePath, std::vector<std::string> urls, OriginFetch::Existing existing,
                            int32_t size) {
    m_downloadingPacketSize = size;
    m_bFetchWasPaused = false;
    // Ten kilobytes give 11264 bytes, one kilobyte of margin for sizes that were rounded down.
    return m_fetch.Start(std::move(savePath), std::move(urls), existing, (int64_t{size} + 1) * 1024);
}

void DownloadChannel::AcceptPart() {
    m_downloadedPacketSize += m_downloadingPacketSize;
    ++cur_packet_i;
}

void DownloadChannel::Queue(std::shared_ptr<Job> job) {
    m_job = std::move(job);
    WorkerJob::Queue(m_job, eWorkerThreadType::eWorkerIO);
}

void DownloadChannel::Fail(std::string error) {
    m_bError = true;
    m_strError = std::move(error);
}

int64_t DownloadChannel::SizeOnDiskKb(const std::string& path) {
    return runtime::Files::Exists(path) ? runtime::Files::Size(path) / 1024 : 0;
}

}  // namespace LightQz
