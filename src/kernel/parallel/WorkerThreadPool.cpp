/*
 * Feeds queued items to a fixed set of workers in the order they arrive. An item goes from
 * `_workQueue` to a free worker, and `OnWorkComplete` moves it to `_waitNotifyList` and reuses the
 * worker for the next one. `CheckWaitNotify` later runs the end callbacks on the thread that calls
 * it. `_lockObject` guards the lists that workers touch, and is never held while an end callback
 * runs.
 */
#include "kernel/parallel/WorkerThreadPool.h"

#include <algorithm>

namespace LightQz {

WorkerThreadPool::WorkerThreadPool(int32_t threads, eWorkerThreadType threadType)
    : m_threadType(threadType), _threads(threads) {
    if (threads < 1) {
        throw runtime::ArgumentError("threads 小于 1");
    }
    _waitNotifyList.reserve(16);
    _tempNotifyList.reserve(16);
    for (int32_t i = 0; i < threads; ++i) {
        _allThreads.push_back(std::make_unique<WorkerThread>(*this));
        _freeTreads.push_back(_allThreads.back().get());
    }
}

WorkerThreadPool::~WorkerThreadPool() {
    Dispose();
}

bool WorkerThreadPool::QueueWorkItem(WorkCallback callback, OnWaitTaskDone endCallback, runtime::Value state,
                                     std::string tips) {
    if (!callback) {
        return false;
    }
    if (_disposed) {  // read without the lock, because only this thread writes it
        throw runtime::ObjectDisposedError("WorkerThreadPool");
    }
    Pooled<WorkItem> item = Take<WorkItem>();
    item->SetUp(std::move(callback), std::move(endCallback), std::move(state), std::move(tips));
    const std::lock_guard lock(_lockObject);
    _workQueue.push_back(std::move(item));
    ActivateWorkerThread();
    return true;
}

// The caller must hold `_lockObject`. One hand-over per call is enough, because each caller has
// just added a single item or a single free worker. With 2 workers and 3 items, the third waits
// until `OnWorkComplete` frees a worker.
void WorkerThreadPool::ActivateWorkerThread() {
    if (!_workQueue.empty() && !_freeTreads.empty()) {
        _freeTreads.front()->Activate(std::move(_workQueue.front()));
        _freeTreads.pop_front();
        _workQueue.pop_front();
    }
}

void WorkerThreadPool::OnWorkComplete(WorkerThread& workerThread) {
    const std::lock_guard lock(_lockObject);
    // After disposal the item stays with its worker and is destroyed with it, without an end
    // callback.
    if (!_disposed) {
        // The item must be taken before the worker is activated again, since the next item would
        // overwrite it.
        _waitNotifyList.push_back(workerThread.TakeItem());
        _freeTreads.push_back(&workerThread);
        ActivateWorkerThread();
    }
}

void WorkerThreadPool::CheckWaitNotify() {
    // A local list is used because an end callback may dispose the pool or start a nested delivery.
    std::vector<Pooled<WorkItem>> done = std::move(_tempNotifyList);
    {
        const std::lock_guard lock(_lockObject);
        // Workers receive the empty buffer in exchange and keep filling it while the callbacks
        // below run without the lock.
        done.swap(_waitNotifyList);
    }
    for (Pooled<WorkItem>& item : done) {
        // Tested for each item, because the callback before it may have disposed the pool; the
        // remaining items are then released uncalled.
        if (!_disposed) {
            item->OnExecuteEnd();
        }
        item = nullptr;
    }
    done.clear();
    _tempNotifyList = std::move(done);
}

void WorkerThreadPool::SetPriority(ThreadPriority tp) {
    for (const auto& worker : _allThreads) {
        worker->SetPriority(tp);
    }
}

int32_t WorkerThreadPool::GetAvailableThreads() const {
    const std::lock_guard lock(_lockObject);
    return std::max(0, _threads - BusyThreads());
}

int32_t WorkerThreadPool::GetWorkCount() const {
    const std::lock_guard lock(_lockObject);
    return static_cast<int32_t>(_workQueue.size()) + BusyThreads();
}

void WorkerThreadPool::AdjustPool() {
    std::vector<std::unique_ptr<WorkerThread>> leaving;  // destroyed after the lock is released
    const std::lock_guard lock(_lockObject);
    // Only idle workers leave. With a target of 2 and 5 workers, 2 of them idle, both idle ones go
    // and 3 stay until a later call.
    while (_threads < static_cast<int32_t>(_allThreads.size()) && !_freeTreads.empty()) {
        const auto worker = std::ranges::find(_allThreads, _freeTreads.front(), &std::unique_ptr<WorkerThread>::get);
        leaving.push_back(std::move(*worker));
        _allThreads.erase(worker);
        _freeTreads.pop_front();
    }
}

void WorkerThreadPool::Dispose() {
    std::vector<std::unique_ptr<WorkerThread>> workers;
    {
        const std::lock_guard lock(_lockObject);
        if (_disposed) {
            return;
        }
        // Set under the lock, so that a worker finishing now either delivers its item before this
        // point or sees the flag and touches no list.
        _disposed = true;
        _threads = 0;
        _freeTreads.clear();
        workers.swap(_allThreads);
        for (const auto& worker : workers) {
            worker->Dispose();
        }
    }
    workers.clear();  // joins the threads; the lock must not be held, since they take it
    // No worker is left, so the lists need no lock.
    std::exchange(_workQueue, {}).clear();
    // The member is already empty while the old items are destroyed, so a destructor that reaches
    // back into the pool finds nothing half cleared.
    std::exchange(_waitNotifyList, {}).clear();
}

}  // namespace LightQz
