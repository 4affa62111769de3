/*
 * Reads a whole file into a pooled buffer on an IO worker and undoes its split-pack scrambling in
 * place. AsyncLoad fills a fresh job on the main thread and queues it. From then on the worker
 * owns the plain fields, so bytes and error check isDone before they touch them, while progress is
 * atomic because it is polled during the read. Failures are caught inside the job and come back as
 * text through error.
 */
#include "resources/download/URLLoaderFile.h"

#include <atomic>
#include <fstream>

#include "data/stream/MemoryBuffer.h"
#include "host/config/BuildConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/download/SplitPack.h"
#include "resources/download/WorkerJob.h"
#include "runtime/platform/Files.h"

namespace LightQz {

struct URLLoaderFile::Job : WorkerJob {
    std::string path;
    std::string key;
    std::string edition;
    std::vector<uint8_t> stream;
    std::string error;
    std::atomic<float> progress = 0;

    void Run() {
        try {
            Read();
            SplitPack::DecodeQzFileStream(stream, key, edition);
            // This stays below kFinished, which progress() reports only after the main thread has
            // set done.
            progress = 0.99f;
        } catch (const std::exception& failure) {
            error = failure.what();
            LDebug::Error("URLLoaderFile execption : " + error, " : ");
        }
    }

    void Read() {
        const int64_t size = runtime::Files::Size(path);
        std::ifstream file(runtime::Files::Path(path), std::ios::binary);
        if (!file || size > static_cast<int64_t>(MemoryBuffer::kMaxSize)) {
            throw runtime::IoError("Cannot open " + path);
        }
        progress = 0.1f;
        stream.resize(static_cast<std::size_t>(size));
        // A file of 600000 bytes is read in blocks of 262144, 262144 and 75712, with progress near
        // 0.44, 0.87 and then 1. An empty file skips the loop and with it the division by zero.
        for (int64_t offset = 0; offset < size;) {
            const int64_t count = std::min(size - offset, BUFFER_SIZE);
            if (!file.read(reinterpret_cast<char*>(stream.data() + offset), count)) {
                throw runtime::IoError("Cannot read " + path);
            }
            offset += count;
            progress = static_cast<float>(offset) / static_cast<float>(size);
        }
    }
};

void URLLoaderFile::AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& uri) {
    // The base call runs this class's Reset, which returns the old buffer under the old size
    // class, and only then sets the class that AttainStream needs below.
    URLLoaderBase::AsyncLoad(strUrl, res, uri);
    m_job = std::make_shared<Job>();
    m_job->path = strUrl;
    m_job->key = SplitPackKeyFor(strUrl, res);
    m_job->edition = ZUroz::BuildConfig::splitePackKey;
    m_job->stream = AttainStream(m_bLargeSize);
    WorkerJob::Queue(m_job, eWorkerThreadType::eWorkerIO);
}

float URLLoaderFile::progress() const {
    return m_job == nullptr ? 0 : m_job->done ? kFinished : m_job->progress.load();
}

bool URLLoaderFile::isDone() const {
    return m_job != nullptr && m_job->done;
}

std::span<const uint8_t> URLLoaderFile::bytes() const {
    return isDone() ? m_job->stream : std::span<const uint8_t>();
}

runtime::Bundle* URLLoaderFile::assetBundle() {
    LDebug::Error("URLLoaderFS not support AssetBundle !");
    return nullptr;
}

std::string URLLoaderFile::error() const {
    return isDone() ? m_job->error : std::string();
}

void URLLoaderFile::Reset() {
    URLLoaderBase::Reset();
    // A running job may still be writing to its buffer, so that buffer is not pooled; it is freed
    // with the job when the work item lets go of it.
    if (isDone()) {
        ReleaseStream(m_bLargeSize, std::move(m_job->stream));
    }
    m_job.reset();
}

}  // namespace LightQz
