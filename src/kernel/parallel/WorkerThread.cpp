/*
 * Runs the items of a pool on one thread, one per wake-up. `Activate` stores an item and sets the
 * signal; `Run` executes it and reports to the pool, which takes the item back and may supply the
 * next. `Dispose` uses the same signal, with a flag that ends the loop.
 */
#include "kernel/parallel/WorkerThread.h"

#include <sys/resource.h>
#include <unistd.h>

#include "kernel/core/LDebug.h"
#include "kernel/parallel/WorkerThreadPool.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

void SetSystemPriority(id_t thread, ThreadPriority priority) {
    // Indexed by the enum, from Lowest to Highest; a lower nice value means more processor time.
    // BelowNormal, for example, gives 5.
    constexpr int kNice[] = {10, 5, 0, -5, -10};
    setpriority(PRIO_PROCESS, thread, kNice[static_cast<int>(priority)]);
}

}  // namespace

void SetCurrentThreadPriority(ThreadPriority priority) {
    SetSystemPriority(0, priority);  // 0 is the calling thread
}

WorkerThread::WorkerThread(WorkerThreadPool& ownPool) : _ownPool(ownPool), _thread([this] { Run(); }) {}

WorkerThread::~WorkerThread() {
    Dispose();
    _thread.join();
}

void WorkerThread::Activate(Pooled<WorkItem> item) {
    if (item == nullptr) {
        throw runtime::ApplicationError("未设置任何工作项");
    }
    _item = std::move(item);
    _waitEvent.Set();
}

void WorkerThread::Dispose() {
    _disposed = true;
    _waitEvent.Set();
}

void WorkerThread::Run() {
    {
        const std::lock_guard lock(_lockPriority);
        _systemId = gettid();
        // Applies a priority that was set before the thread had its system id.
        ApplyPriority();
    }
    while (true) {
        _waitEvent.WaitAndReset();
        if (_disposed) {
            return;
        }
        try {
            _item->Execute();
        } catch (...) {
            LDebug::Error(runtime::Log::CaughtText(), " : ");
        }
        // The pool may activate this worker again during the call. The signal then stays set, and
        // the next wait returns at once.
        _ownPool.OnWorkComplete(*this);
    }
}

void WorkerThread::SetPriority(ThreadPriority tp) {
    const std::lock_guard lock(_lockPriority);
    _priority = tp;
    if (_systemId != 0) {
        ApplyPriority();
    }
}

void WorkerThread::ApplyPriority() const {
    SetSystemPriority(static_cast<id_t>(_systemId), _priority);
}

}  // namespace LightQz
