#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <thread>
#include <utility>

#include "kernel/core/LeakTracker.h"
#include "kernel/parallel/Signal.h"

namespace LightQz {

class WorkerThreadPool;
class WorkItem;

enum class ThreadPriority : int32_t { Lowest, BelowNormal, Normal, AboveNormal, Highest };

/// One thread of a worker pool. It sleeps until the pool gives it an item, and reports to the pool when it has run it.
class WorkerThread final : public LeakTracker {
public:
    explicit WorkerThread(WorkerThreadPool& ownPool);
    /// Waits for the item that is running. One that the pool has not taken back is dropped.
    ~WorkerThread() override;

    /// Starts the item. The thread is idle.
    void Activate(WorkItem* item);
    /// Hands over the item that has run.
    WorkItem* TakeItem() { return std::exchange(_item, nullptr); }
    /// The system may refuse to raise a priority; the thread then goes on with the one it has.
    void SetPriority(ThreadPriority tp);
    /// Asks the thread to end after what it is running, and does not wait for it.
    void Dispose();

private:
    void Run();
    void ApplyPriority() const;

    WorkerThreadPool& _ownPool;
    Signal _waitEvent{false};
    std::atomic<bool> _disposed = false;
    WorkItem* _item = nullptr;  // handed over by the signal, and back under the pool's lock

    std::mutex _lockPriority;
    ThreadPriority _priority = ThreadPriority::BelowNormal;
    int32_t _systemId = 0;  // 0 until the thread runs

    std::thread _thread;  // last: it uses all of the above
};

}  // namespace LightQz
