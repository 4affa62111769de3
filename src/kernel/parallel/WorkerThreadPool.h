#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <vector>

#include "kernel/parallel/WorkItem.h"
#include "kernel/parallel/WorkerThread.h"

namespace LightQz {

enum class eWorkerThreadType : int32_t { eWorkerNone, eWorkerIO, eWorkerLogic };

/// A fixed set of threads that run queued items, in the order of queueing. What has run waits for the main thread,
/// which calls the end callbacks. Everything here is called on the main thread, but for `OnWorkComplete`.
class WorkerThreadPool final : public LeakTracker {
public:
    WorkerThreadPool(int32_t threads, eWorkerThreadType threadType);
    ~WorkerThreadPool() override;

    /// False without a callback.
    bool QueueWorkItem(WorkCallback callback, OnWaitTaskDone endCallback = {}, runtime::Value state = {},
                       std::string tips = {});
    /// Calls the end callbacks of all that has run by now, in the order in which it was done.
    void CheckWaitNotify();
    /// Called by a worker that has run its item.
    void OnWorkComplete(WorkerThread& workerThread);

    void SetPriority(ThreadPriority tp);
    int32_t GetAvailableThreads() const;
    /// Items that wait or run.
    int32_t GetWorkCount() const;
    /// Ends idle workers beyond the configured count.
    void AdjustPool();
    /// Waits for what is running. What still waits is dropped, and no end callback is called any more.
    void Dispose();

    /// Gives an item back to the object pools, without anything of its caller's.
    static void Drop(WorkItem* item);

    const eWorkerThreadType m_threadType;

private:
    // With the lock held.
    void ActivateWorkerThread();
    int32_t BusyThreads() const { return static_cast<int32_t>(_allThreads.size() - _freeTreads.size()); }

    mutable std::mutex _lockObject;  // guards all of the following, except for _tempNotifyList
    int32_t _threads;
    bool _disposed = false;
    std::deque<WorkItem*> _workQueue;  // holds items only while all workers are busy
    std::vector<WorkItem*> _waitNotifyList;
    std::vector<WorkItem*> _tempNotifyList;  // empty between two deliveries, which use its memory
    std::deque<WorkerThread*> _freeTreads;   // the one that has been idle longest first
    std::vector<std::unique_ptr<WorkerThread>> _allThreads;
};

}  // namespace LightQz
