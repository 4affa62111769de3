/*
 * Checks the worker threads that run queued work and hand the end callbacks back to the main
 * thread. Work runs on a logic or IO worker, and its end callback waits until UpdateForCreate or
 * CheckWaitNotify is called on the test's thread. That is why plain variables suffice in the end
 * callbacks while counters raised by the work are atomic. The tests cover the number of threads,
 * the order of items, exceptions, and disposal while work is waiting.
 */
#include "kernel/parallel/ThreadPoolSingleton.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <future>
#include <latch>

#include "kernel/pool/PoolManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/platform/Device.h"

namespace LightQz {
namespace {

using runtime::Value;

class WorkerThreads : public testing::Test {
protected:
    // The processor count has to be set before InitSingleton, which derives the number of threads
    // from it.
    WorkerThreads() {
        PoolManager::Inst = &pools;
        Device().processorCount = 4;
        service.InitSingleton();
    }
    ~WorkerThreads() override {
        service.UnInitSingleton();
        PoolManager::Inst = nullptr;
        runtime::Device::Reset();
    }
    static runtime::Device& Device() { return runtime::Device::Current(); }

    bool Queue(WorkCallback work, OnWaitTaskDone end = {}, eWorkerThreadType type = eWorkerThreadType::eWorkerLogic,
               std::string tips = {}) {
        return service.QueueWorkItem(std::move(work), std::move(end), type, {}, std::move(tips));
    }
    /// Updates the pool until the condition is true.
    template <class Condition>
    void UpdateUntil(Condition condition) {
        // The end callbacks run inside the update, so a wait that only yielded would never see
        // them.
        while (!condition()) {
            service.UpdateForCreate(0, 0);
            std::this_thread::yield();
        }
    }

    // Declared before the service and therefore destroyed after it.
    PoolManager pools;
    ThreadPoolSingleton service;
};

TEST_F(WorkerThreads, AreSharedOutByTheProcessorCount) {
    // The rows fit two processors being left free and the rest halved, with an odd one going to
    // logic and at least two threads each: 7 leaves 5, which gives 3 and 2, while 1 still gives 2
    // and 2.
    for (const auto& [processors, logic, io] :
         {std::tuple{1, 2, 2}, {5, 2, 2}, {6, 2, 2}, {7, 3, 2}, {8, 3, 3}, {16, 7, 7}}) {
        service.UnInitSingleton();
        Device().processorCount = processors;
        service.InitSingleton();
        EXPECT_EQ(service.LogicThreads(), logic) << processors;
        EXPECT_EQ(service.IOThreads(), io) << processors;
    }
    EXPECT_THROW(WorkerThreadPool(0, eWorkerThreadType::eWorkerIO), runtime::ArgumentError);
}

TEST_F(WorkerThreads, EveryEndIsHeardWhateverTheWorkDoes) {
    const runtime::Log::Capture log;
    constexpr int kItems = 6000;
    std::atomic<int> run = 0;
    int ended = 0, queued = 0;
    // Each end callback queues up to two further items until 6000 are queued, so new work keeps
    // arriving during delivery. It is a std::function because the lambda has to call itself.
    const std::function<void()> queueOne = [&] {
        const int number = queued++;
        const auto work = [&run, number](const Value&) {
            ++run;
            if (number % 1000 == 0) {
                throw std::runtime_error("broken");
            }
        };
        const auto end = [&, number](int32_t result) {
            // The result is 0 even for items whose work has thrown.
            EXPECT_EQ(result, 0);
            EXPECT_TRUE(runtime::IsMainThread());
            ++ended;
            for (int i = 0; i < 2 && queued < kItems; ++i) {
                queueOne();
            }
            // Thrown after the successors have been queued, so the chain goes on.
            if (number % 1000 == 1) {
                throw 1;
            }
        };
        EXPECT_TRUE(Queue(work, end, number % 2 == 0 ? eWorkerThreadType::eWorkerLogic : eWorkerThreadType::eWorkerNone,
                          number < 3000 ? "" : "tips"));
    };
    queueOne();
    UpdateUntil([&] { return ended == kItems; });
    EXPECT_EQ(run, kItems);
    // Six works throw (0, 1000 to 5000) and six ends throw (1, 1001 to 5001), with one log line
    // each.
    EXPECT_EQ(log.Lines().size(), 12u);
    EXPECT_TRUE(log.Contains("Execute broken "));
    EXPECT_TRUE(log.Contains("tips Execute broken "));
    EXPECT_TRUE(log.Contains("OnExecuteEnd "));
}

TEST_F(WorkerThreads, ItemsStartInOrderAndAreCounted) {
    EXPECT_FALSE(Queue(nullptr));
    WorkerThreadPool pool(2, eWorkerThreadType::eWorkerIO);
    std::promise<void> go;
    const std::shared_future<void> gate = go.get_future().share();
    // Counted down by the first two items. When it opens, both have started, and item 0 then holds
    // its worker at the gate.
    std::latch busy(2);
    std::vector<int> started;
    int ended = 0;
    for (int i = 0; i < 2; ++i) {
        pool.QueueWorkItem(
            [&, i](const Value&) {
                busy.count_down();
                if (i == 0) {
                    gate.wait();
                }
            },
            [&](int32_t) { ++ended; });
    }
    busy.wait();
    // One worker is blocked, so the other one runs all of these items.
    for (int i = 0; i < 100; ++i) {
        // The vector needs no lock because a single worker is free to write to it. The state 1000
        // is added to show that it reaches the work.
        pool.QueueWorkItem([&, i](const Value& state) { started.push_back(i + *state.If<int32_t>()); },
                           [&](int32_t) { ++ended; }, 1000);
    }
    // The 100 items and the second of the first two make 101; item 0 cannot end before the gate
    // opens.
    while (ended < 101) {
        pool.CheckWaitNotify();
    }
    EXPECT_TRUE(std::ranges::is_sorted(started));
    EXPECT_EQ(started.front(), 1000);
    EXPECT_EQ(pool.GetWorkCount(), 1);
    EXPECT_EQ(pool.GetAvailableThreads(), 1);
    // Item 0 may finish now, but its end is not delivered any more, so the count stays at 101
    // after Dispose. Dispose has to bear a second call.
    go.set_value();
    pool.Dispose();
    pool.Dispose();
    EXPECT_EQ(pool.GetAvailableThreads(), 0);
    EXPECT_THROW(pool.QueueWorkItem([](const Value&) {}), runtime::ObjectDisposedError);
    pool.CheckWaitNotify();
    EXPECT_EQ(ended, 101) << "nothing is delivered after the end";
}

TEST_F(WorkerThreads, EndInTheMidstOfWork) {
    // Copied into the queued callbacks, so its use count tells whether the service still keeps one
    // of them.
    const auto held = std::make_shared<int>();
    for (int round = 0; round < 60; ++round) {
        std::atomic<int> run = 0;
        bool over = false;
        for (int i = 0; i < 50; ++i) {
            Queue([&run, held](const Value&) { ++run; }, [&over, held](int32_t) { EXPECT_FALSE(over); },
                  i % 2 == 0 ? eWorkerThreadType::eWorkerLogic : eWorkerThreadType::eWorkerIO);
        }
        if (round % 3 == 0) {  // disposed by an end callback while other items are waiting
            Queue([](const Value&) {},
                  [&](int32_t) {
                      // Ends the service from inside its own update. The flag is set afterwards,
                      // so an end callback that came later would fail its check.
                      service.UnInitSingleton();
                      over = true;
                  });
            UpdateUntil([&] { return over; });
        } else {
            // Waits for fewer than 40 of the 50 items, a different number in different rounds, so
            // the service ends at varying points of the work.
            while (run < round % 40) {
            }
            service.UnInitSingleton();
        }
        EXPECT_EQ(held.use_count(), 1) << "what callers handed in is dropped";
        EXPECT_THROW(Queue([](const Value&) {}), runtime::NullReferenceError);
        // Makes the end callbacks of this round fail if the next update still delivers one.
        over = true;
        service.UpdateForCreate(0, 0);
        // The next round and the fixture's destructor both need a running service.
        service.InitSingleton();
    }
}

TEST_F(WorkerThreads, StayInServiceWhenTheirPriorityChanges) {
    std::promise<void> go;
    bool ended = false;
    // Keeps a worker occupied while the priority changes; its end must still arrive after the gate
    // opens.
    Queue([gate = go.get_future().share()](const Value&) { gate.wait(); }, [&](int32_t) { ended = true; });
    service.SetThreadPoolPriority(eWorkerThreadType::eWorkerLogic, ThreadPriority::Lowest);
    go.set_value();
    UpdateUntil([&] { return ended; });
}

}  // namespace
}  // namespace LightQz
