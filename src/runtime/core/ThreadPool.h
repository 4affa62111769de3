#pragma once

#include <cstdint>
#include <functional>

namespace runtime {

/// Runs short tasks on a few shared threads. Any thread may queue a task. An exception is logged and aborts only the
/// task that threw it.
class ThreadPool {
public:
    static void Queue(std::function<void()> work);
    /// Runs `work` on the main thread, early in the next frame.
    static void QueueMain(std::function<void()> work);
    static void RunMainQueue();
    /// Waits for all queued tasks, then joins the threads. Queuing another task starts new threads.
    static void Finish();
};

/// Returns the id of the calling thread. Ids count up from 1 in order of the first call and never change.
int32_t ThreadId();
bool IsMainThread();

}  // namespace runtime
