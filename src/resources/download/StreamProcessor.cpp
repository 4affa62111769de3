/*
 * Runs one inflation per `Start`: the worker fills a shared job, and the completion callback
 * passes the result to the resource.
 */
#include "resources/download/StreamProcessor.h"

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "resources/core/Resource.h"
#include "resources/download/WorkerJob.h"

namespace LightQz {

struct StreamProcessor::Job : WorkerJob {
    std::string url;
    std::shared_ptr<RuvoStream> stream;
    std::size_t maxSize = 0;
    std::string error;

    void Run() {
        try {
            stream->UncompressFromFunctionNameNew(RuvoStream::s_ZipCompress, maxSize);
        } catch (const std::exception& failure) {
            // Leaves a null stream, which `HandTo` then passes to the resource.
            stream.reset();
            error = failure.what();
            LDebug::Error("multithread uncompress execption : " + url + ", ", error);
        }
    }

    void HandTo(const std::shared_ptr<Resource>& res) {
        // Set after a failure too, and even if the resource is gone.
        done = true;
        if (res != nullptr && !res->IsDestroyed()) {
            // The stream is already inflated, so the flag is raised just around this one
            // `SetStream` call.
            res->SetSkipCompressOnSetStream(true);
            res->SetStream(std::move(stream));
            res->SetSkipCompressOnSetStream(false);
        }
    }
};

void StreamProcessor::Start(const std::shared_ptr<Resource>& res, std::span<const uint8_t> bytes) {
    m_job = std::make_shared<Job>();
    m_job->url = res->GetFullUrl();
    m_job->maxSize = res->MaxInflatedSize();
    // The copy lets the caller's buffer go away before the worker runs.
    m_job->stream = std::make_shared<RuvoStream>(std::vector(bytes.begin(), bytes.end()), true);
    // Both callbacks share the job, so it outlives this object if necessary; the weak pointer
    // keeps pending work from holding the resource.
    ThreadPoolSingleton::Inst->QueueWorkItem(
        [job = m_job](const runtime::Value&) { job->Run(); },
        [job = m_job, res = std::weak_ptr(res)](int32_t) { job->HandTo(res.lock()); }, eWorkerThreadType::eWorkerLogic);
}

bool StreamProcessor::isDone() const {
    return m_job != nullptr && m_job->done;
}

const std::string& StreamProcessor::error() const {
    return m_job->error;
}

}  // namespace LightQz
