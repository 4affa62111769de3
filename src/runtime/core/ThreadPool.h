#pragma once

#include <cstdint>
#include <functional>

namespace runtime {

/// Runs short work on a few shared threads. Any thread may queue; an exception is logged and ends that work alone.
class ThreadPool {
public:
    static void Queue(std::function<void()> work);
    /// Runs `work` on the main thread, early in the next frame.
    static void QueueMain(std::function<void()> work);
    static void RunMainQueue();
    /// Waits until everything queued so far has run, then ends the threads. New work starts new ones.
    static void Finish();
};

/// A number of the calling thread, from 1 in the order of asking; the same for the thread's whole life.
int32_t ThreadId();
bool IsMainThread();

}  // namespace runtime
