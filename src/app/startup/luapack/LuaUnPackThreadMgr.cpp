/*
 * Writes decompressed files on pool threads and tells the main thread when the set is done.
 * `Begin` creates a shared record with the number of outstanding files, workers lower it, and
 * `CheckComplete` derives the state from that number, the result flag and the elapsed time.
 * `RunThread` gives each file its own worker, while `RunThreadWithList` fills a locked list that
 * several workers drain. Both use the current record, so `Begin` must come first.
 */
#include "app/startup/luapack/LuaUnPackThreadMgr.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

#include "app/startup/luapack/LuaPackage.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"

namespace ZUroz {
namespace {

constexpr double kUnpackTimeoutSeconds = 60;
constexpr int kWriteAttempts = 3;
constexpr std::chrono::milliseconds kPollInterval(1), kRetryInterval(50);

/// The workers that are queued or running, including those of an unpack that has ended.
std::atomic<int32_t> currThreadCount = 0;

int32_t ProcessorCount() {
    return std::max(1, runtime::Device::Current().processorCount);
}

/// The polled form leaves one processor to the main thread, unless there is only one.
int32_t ListWorkerCount() {
    return std::max(1, ProcessorCount() - 1);
}

template <class Work>
void QueueUnpackWorker(Work work) {
    // Counted before queuing, so that workers still waiting for a pool thread take part in the
    // limits.
    ++currThreadCount;
    runtime::ThreadPool::Queue([work = std::move(work)] {
        // The destructor counts down even if the work throws.
        struct CountDown {
            ~CountDown() { --currThreadCount; }
        } countDown;
        work();
    });
}

void WriteJob(const LuaFileUnpackJobData& job, std::atomic<bool>& isDiskFull) {
    if (!job.content) {
        throw runtime::ParseError("The file cannot be decompressed");
    }
    try {
        runtime::Files::WriteWithoutSync(job.path, *job.content);
    } catch (const runtime::DiskFullError&) {
        // The flag outlives the exception, which the workers catch, and lets `Complete` name the
        // cause.
        isDiskFull = true;
        throw;
    }
}

}  // namespace

LuaFileUnpackJobData LuaFileUnpackJobData::From(const LuaPackageEntry& entry, std::string_view folder) {
    std::string relative = entry.dirPath + "/" + entry.fileName;
    // Joining "" and "c.lua" gives "/c.lua". The leading separators go, so that the path is
    // relative to the folder.
    relative.erase(0, relative.find_first_not_of("/\\"));
    LuaFileUnpackJobData job{entry.fileName, runtime::Files::Inside(folder, relative), std::nullopt};
    if (std::vector<uint8_t> content; entry.Decompress(content)) {
        job.content = std::move(content);
    }
    return job;
}

struct LuaUnPackThreadMgr::Unpack {
    const double startTime = runtime::Time::Real();
    std::atomic<int64_t> NeedDoTask = 0;  // Files that are neither written nor given up.
    std::atomic<bool> Result = true;      // No file has been given up.
    std::atomic<bool> isDiskFull = false;
    // Tells workers to stop. They hold the record themselves, so they can read this after
    // `s_current` has been reset.
    std::atomic<bool> ended = false;
    // Guards `dataList` once the workers have started.
    std::mutex listLock;
    std::vector<LuaFileUnpackJobData> dataList;
};

std::shared_ptr<LuaUnPackThreadMgr::Unpack> LuaUnPackThreadMgr::s_current;

void LuaUnPackThreadMgr::Begin(int64_t needDoTask) {
    End();
    s_current = std::make_shared<Unpack>();
    s_current->NeedDoTask = needDoTask;
}

void LuaUnPackThreadMgr::End() {
    if (s_current != nullptr) {
        s_current->ended = true;
        s_current.reset();
    }
}

void LuaUnPackThreadMgr::RunThread(LuaFileUnpackJobData job) {
    // The wait also bounds how many decompressed files are held in memory by queued jobs. With 8
    // processors an eighth worker may start, and a ninth has to wait.
    while (currThreadCount >= ProcessorCount()) {
        std::this_thread::sleep_for(kPollInterval);
    }
    QueueUnpackWorker([unpack = s_current, job = std::move(job)] { RunAction(*unpack, job); });
}

void LuaUnPackThreadMgr::RunAction(Unpack& unpack, const LuaFileUnpackJobData& job) {
    for (int tryNum = kWriteAttempts; tryNum > 0; --tryNum) {
        // The count stays as it is, since nobody polls the record of an ended unpack.
        if (unpack.ended) {
            return;
        }
        try {
            WriteJob(job, unpack.isDiskFull);
            --unpack.NeedDoTask;
            return;
        } catch (...) {
            runtime::Log::Error(job.filename + " LuaUnPackThreadMgr thread exception:" + runtime::Log::CaughtText() +
                                " tryNum = " + std::to_string(tryNum));
            std::this_thread::sleep_for(kRetryInterval);
        }
    }
    runtime::Log::Error(job.filename + " LuaUnPackThreadMgr thread error");
    // Must precede the countdown. Otherwise `CheckComplete` could see no files left with the
    // result still true and report success.
    unpack.Result = false;
    --unpack.NeedDoTask;
}

bool LuaUnPackThreadMgr::Complete() {
    // Keeps the record alive, because `CheckComplete` drops `s_current` before the disk flag is
    // read.
    const std::shared_ptr<Unpack> unpack = s_current;
    State state;
    while ((state = CheckComplete()) == STATE_Unfinish) {
        std::this_thread::sleep_for(kPollInterval);
    }
    if (state == STATE_Error && unpack->isDiskFull) {
        throw runtime::DiskFullError("The package cannot be unpacked");
    }
    return state == STATE_Finish;
}

// The call that returns a final state also ends the unpack, so a repeated call returns
// STATE_Error.
LuaUnPackThreadMgr::State LuaUnPackThreadMgr::CheckComplete() {
    if (!IsRunning()) {
        return STATE_Error;
    }
    // Workers clear the result before they count down, so read the count first.
    const int64_t left = s_current->NeedDoTask;
    const bool result = s_current->Result;
    if (left > 0) {
        // Time matters only while files are left: a set that is complete at the first poll after
        // the limit still succeeds.
        if (runtime::Time::Real() - s_current->startTime > kUnpackTimeoutSeconds) {
            runtime::Log::Error("lua解压超时 NeedDoTask = " + std::to_string(left));
        } else if (!result) {
            runtime::Log::Error("解压失败 Result = false");
        } else {
            return STATE_Unfinish;
        }
    }
    End();
    return left <= 0 && result ? STATE_Finish : STATE_Error;
}

void LuaUnPackThreadMgr::RunThreadWithList(std::vector<LuaFileUnpackJobData> jobs) {
    // No lock is needed, as the workers of this record start on the next line.
    s_current->dataList = std::move(jobs);
    StartListWorkers(ListWorkerCount());
}

void LuaUnPackThreadMgr::StartListWorkers(int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        QueueUnpackWorker([unpack = s_current] { RunAction2(*unpack); });
    }
}

// Takes jobs from the back of the list until it is empty or the unpack ends. After a failed write
// the job goes back, still counted as outstanding, and the worker stops.
// `CheckCompleteWithoutSleep` starts the replacement, so retries follow the polling.
void LuaUnPackThreadMgr::RunAction2(Unpack& unpack) {
    while (!unpack.ended) {
        std::unique_lock lock(unpack.listLock);
        if (unpack.dataList.empty()) {
            return;
        }
        LuaFileUnpackJobData job = std::move(unpack.dataList.back());
        unpack.dataList.pop_back();
        // Released during the write, or the workers would write one at a time.
        lock.unlock();
        try {
            WriteJob(job, unpack.isDiskFull);
            --unpack.NeedDoTask;
        } catch (...) {
            lock.lock();
            unpack.dataList.push_back(std::move(job));
            return;
        }
    }
}

LuaUnPackThreadMgr::State LuaUnPackThreadMgr::CheckCompleteWithoutSleep() {
    const State state = CheckComplete();
    if (state == STATE_Unfinish) {
        const int32_t live = currThreadCount;
        // Unfinished means that `s_current` still exists. The second test avoids workers with
        // nothing to do: with 4 processors, 2 live workers are topped up when 10 files are left,
        // but not when 2 are.
        if (live < ListWorkerCount() && live < s_current->NeedDoTask) {
            StartListWorkers(ProcessorCount() - live);
        }
    }
    return state;
}

}  // namespace ZUroz
