#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <thread>
#include <utility>

#include "kernel/parallel/Signal.h"
#include "kernel/parallel/WorkItem.h"

namespace LightQz {

class WorkerThreadPool;

enum class ThreadPriority : int32_t { Lowest, BelowNormal, Normal, AboveNormal, Highest };

/// Sets the priority of the calling thread. If the system refuses to raise it, the thread keeps its current one.
void SetCurrentThreadPriority(ThreadPriority priority);

/// One thread of a worker pool. It sleeps until the pool gives it an item, runs the item and notifies the pool.
class WorkerThread final : public LeakTracker {
public:
    explicit WorkerThread(WorkerThreadPool& ownPool);
    /// Waits for the running item.
    ~WorkerThread() override;

    /// Starts the item. The thread must be idle.
    void Activate(Pooled<WorkItem> item);
    /// Returns the finished item.
    Pooled<WorkItem> TakeItem() { return std::move(_item); }
    /// If the system refuses to raise the priority, the thread keeps its current one.
    void SetPriority(ThreadPriority tp);
    /// Asks the thread to exit after its current item, without waiting for it.
    void Dispose();

private:
    void Run();
    void ApplyPriority() const;

    WorkerThreadPool& _ownPool;
    Signal _waitEvent{false};
    std::atomic<bool> _disposed = false;
    Pooled<WorkItem> _item;  // published to the thread by the signal, taken back under the pool's lock

    std::mutex _lockPriority;
    ThreadPriority _priority = ThreadPriority::BelowNormal;
    int32_t _systemId = 0;  // 0 until the thread runs

    std::thread _thread;  // declared last, because the thread uses all fields above
};

}  // namespace LightQz
