/*
 * Runs a download to disk on an IO worker and lets the main thread poll it. The job joins the done
 * flag and the download in one shared object. Progress and total size can be read while it runs,
 * whereas error, digest and storage error stay empty until done is set.
 */
#include "resources/download/URLLoaderHttp.h"

#include "kernel/core/LDebug.h"
#include "resources/download/DynamicResource.h"
#include "resources/download/HttpFileDownload.h"
#include "resources/download/WorkerJob.h"

namespace LightQz {

struct URLLoaderHttp::Job : WorkerJob, HttpFileDownload {
    using HttpFileDownload::HttpFileDownload;
};

URLLoaderHttp::~URLLoaderHttp() {
    Reset();
}

void URLLoaderHttp::Load(DynamicResource& res) {
    // Overwriting m_job below would not stop an earlier download, so it is aborted first.
    Reset();
    m_strUrl = res.GetFullUrl();
    res.SetDownLoadProcess(0);
    const DynamicSource& source = res.Source();
    m_job = std::make_shared<Job>(m_strUrl, source.urls, source.cachePath, source.listedSize);
    WorkerJob::Queue(m_job, eWorkerThreadType::eWorkerIO);
}

float URLLoaderHttp::progress() const {
    return m_job != nullptr ? m_job->Progress() : 0;
}

bool URLLoaderHttp::isDone() const {
    return m_job != nullptr && m_job->done;
}

std::span<const uint8_t> URLLoaderHttp::bytes() const {
    LDebug::Warning("urlhttp bytes is null ", m_strUrl, {}, 2);
    return {};
}

int32_t URLLoaderHttp::validByteLen() const {
    LDebug::Warning("urlhttp validByteLen is 0 ", m_strUrl, {}, 2);
    return 0;
}

std::string URLLoaderHttp::error() const {
    return isDone() ? m_job->Error() : std::string();
}

void URLLoaderHttp::Reset() {
    URLLoaderBase::Reset();
    if (m_job != nullptr) {
        // Dropping the pointer alone would let the transfer run on, because the queued work item
        // holds its own reference to the job.
        m_job->Abort();
        m_job.reset();
    }
}

int64_t URLLoaderHttp::totalSize() const {
    return m_job != nullptr ? m_job->TotalSize() : 0;
}

std::string URLLoaderHttp::digest() const {
    return isDone() ? m_job->Digest() : std::string();
}

std::string URLLoaderHttp::storageError() const {
    return isDone() ? m_job->StorageError() : std::string();
}

}  // namespace LightQz
