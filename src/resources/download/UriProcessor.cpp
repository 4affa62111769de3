/*
 * Normalizes a URL on a logic worker and keeps the result or the parse error in a job shared with
 * that worker. The two result accessors read the job without a check, so call them only after
 * isDone has returned true.
 */
#include "resources/download/UriProcessor.h"

#include "kernel/core/LDebug.h"
#include "resources/download/WorkerJob.h"
#include "runtime/net/HttpClient.h"

namespace LightQz {

struct UriProcessor::Job : WorkerJob {
    std::string url;
    std::string uri;
    std::string error;

    void Run() {
        try {
            uri = runtime::NormalizeUrl(url);
        } catch (const runtime::ParseError& failure) {
            error = failure.what();
            LDebug::Error(error + " ,url=", url);
        }
    }
};

void UriProcessor::Start(const std::string& url) {
    // A new job for each start means that an earlier run still finishes into its own job and
    // cannot overwrite this result.
    m_job = std::make_shared<Job>();
    m_job->url = url;
    WorkerJob::Queue(m_job, eWorkerThreadType::eWorkerLogic);
}

bool UriProcessor::isDone() const {
    return m_job != nullptr && m_job->done;
}

const std::string& UriProcessor::error() const {
    return m_job->error;
}

const std::string& UriProcessor::uri() const {
    return m_job->uri;
}

}  // namespace LightQz
