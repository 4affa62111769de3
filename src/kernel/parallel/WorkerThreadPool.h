#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <vector>

#include "kernel/parallel/WorkerThread.h"

namespace LightQz {

enum class eWorkerThreadType : int32_t { eWorkerNone, eWorkerIO, eWorkerLogic };

/// A fixed set of threads that run queued items in FIFO order. The main thread later calls the end callbacks of
/// finished items. Everything except `OnWorkComplete` is main thread only.
class WorkerThreadPool final : public LeakTracker {
public:
    WorkerThreadPool(int32_t threads, eWorkerThreadType threadType);
    ~WorkerThreadPool() override;

    /// Returns false for a null callback.
    bool QueueWorkItem(WorkCallback callback, OnWaitTaskDone endCallback = {}, runtime::Value state = {},
                       std::string tips = {});
    /// Calls the end callbacks of all finished items, in finishing order.
    void CheckWaitNotify();
    /// Called by a worker that has run its item.
    void OnWorkComplete(WorkerThread& workerThread);

    void SetPriority(ThreadPriority tp);
    int32_t GetAvailableThreads() const;
    /// Returns the number of queued and running items.
    int32_t GetWorkCount() const;
    /// Stops idle workers in excess of the configured count.
    void AdjustPool();
    /// Waits for running items. Queued items are dropped, and no further end callback is called.
    void Dispose();

    const eWorkerThreadType m_threadType;

private:
    // These require the lock to be held.
    void ActivateWorkerThread();
    int32_t BusyThreads() const { return static_cast<int32_t>(_allThreads.size() - _freeTreads.size()); }

    mutable std::mutex _lockObject;  // guards all of the following, except for _tempNotifyList
    int32_t _threads;
    bool _disposed = false;
    std::deque<Pooled<WorkItem>> _workQueue;  // holds items only while all workers are busy
    std::vector<Pooled<WorkItem>> _waitNotifyList;
    std::vector<Pooled<WorkItem>> _tempNotifyList;  // empty between deliveries; kept to reuse its memory
    std::deque<WorkerThread*> _freeTreads;          // longest idle first
    std::vector<std::unique_ptr<WorkerThread>> _allThreads;
};

}  // namespace LightQz
