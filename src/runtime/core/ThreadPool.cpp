/*
 * Runs queued work on a small set of threads that are started on demand, and keeps a second queue
 * for work that waits until RunMainQueue is called. Each queue has its own mutex, and neither is
 * held while work runs, so work may queue more work. Finish drains the pool and joins its threads,
 * after which it can be used again.
 */
#include "runtime/core/ThreadPool.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "runtime/core/Log.h"

namespace runtime {
namespace {

using Work = std::function<void()>;

// Recorded during static initialisation, so the thread that performs it counts as the main thread.
const std::thread::id mainThread = std::this_thread::get_id();

// An exception that left a thread's function would terminate the process, and in RunMainQueue it
// would skip the remaining work.
void Run(const Work& work) {
    try {
        work();
    } catch (...) {
        Log::Caught("queued work");
    }
}

std::size_t MostThreads() {
    // The lower bound also covers a hardware count of 0, which means unknown.
    return std::clamp(std::thread::hardware_concurrency(), 2u, 8u);
}

/// Lives as long as the process: late threads may still use it.
struct Pool {
    std::mutex mutex;
    std::condition_variable wake;
    std::deque<Work> waiting;
    std::vector<std::thread> threads;
    std::size_t idle = 0;
    bool ending = false;

    std::mutex mainMutex;
    std::vector<Work> forMain;

    static Pool& Get() {
        static Pool& pool = *new Pool;
        return pool;
    }

    /// The caller must hold the lock.
    void StartThread() {
        threads.emplace_back([this] { Serve(); });
    }

    void Serve() {
        std::unique_lock lock(mutex);
        while (true) {
            // Waiting work is checked before `ending`, so threads empty the queue before they
            // exit.
            if (!waiting.empty()) {
                Work work = std::move(waiting.front());
                waiting.pop_front();
                lock.unlock();
                Run(work);
                work = nullptr;  // destroy its captures before the next wait, outside the lock
                lock.lock();
            } else if (ending) {
                return;
            } else {
                ++idle;
                wake.wait(lock);
                --idle;
            }
        }
    }
};

}  // namespace

void ThreadPool::Queue(std::function<void()> work) {
    Pool& pool = Pool::Get();
    const std::lock_guard lock(pool.mutex);
    pool.waiting.push_back(std::move(work));
    // A notified thread counts as idle until it holds the lock again, hence the comparison with
    // the queue size: three items against two idle threads start another one.
    if (pool.waiting.size() > pool.idle && pool.threads.size() < MostThreads() && !pool.ending) {
        pool.StartThread();
    }
    pool.wake.notify_one();
}

void ThreadPool::QueueMain(std::function<void()> work) {
    Pool& pool = Pool::Get();
    const std::lock_guard lock(pool.mainMutex);
    pool.forMain.push_back(std::move(work));
}

void ThreadPool::RunMainQueue() {
    Pool& pool = Pool::Get();
    std::vector<Work> due;
    {
        const std::lock_guard lock(pool.mainMutex);
        // Work queued by the items below lands in the emptied list and runs at the next call.
        due.swap(pool.forMain);
    }
    for (const Work& work : due) {
        Run(work);
    }
}

void ThreadPool::Finish() {
    Pool& pool = Pool::Get();
    std::vector<std::thread> threads;
    {
        const std::lock_guard lock(pool.mutex);
        pool.ending = true;
        // The threads are moved out so that they can be joined without the lock, which they need
        // in order to end. Queued work must not call Finish, as a thread cannot join itself.
        threads.swap(pool.threads);
    }
    pool.wake.notify_all();
    for (std::thread& thread : threads) {
        thread.join();
    }
    const std::lock_guard lock(pool.mutex);
    pool.ending = false;
    if (!pool.waiting.empty()) {  // queued while the last threads ended
        pool.StartThread();
    }
}

int32_t ThreadId() {
    static std::atomic<int32_t> last = 0;
    // Numbers threads from 1 in the order of their first call.
    thread_local const int32_t id = ++last;
    return id;
}

bool IsMainThread() {
    return std::this_thread::get_id() == mainThread;
}

}  // namespace runtime
