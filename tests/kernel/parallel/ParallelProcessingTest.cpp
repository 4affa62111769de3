/*
 * Runs tasks on the thread pool through ParallelProcessing and checks how their ends get back to
 * the calling thread. A task reports its end with OnOneWaitEnd, and its end callback runs later,
 * during an update. The tests cover errors in tasks and in callbacks, the limit of two tasks at
 * once, and shutting down with work left.
 */
#include "kernel/parallel/ParallelProcessing.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "runtime/core/Log.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/platform/Device.h"

namespace LightQz {
namespace {

using runtime::Value;

class ParallelThreads : public testing::Test {
protected:
    ParallelThreads() {
        // Must be set before InitSingleton for the limit to be the same on every machine.
        runtime::Device::Current().processorCount = 1;  // two tasks still run at the same time
        service.InitSingleton();
    }
    ~ParallelThreads() override {
        // Worker threads have to be done before the members they use are destroyed.
        runtime::ThreadPool::Finish();
        runtime::Device::Reset();
    }
    void Update() {
        service.UpdateForCreate(0, 0);
        service.UpdateForDestroy(0, 0);
    }

    // Declared before the service so that it outlives it and catches whatever it logs.
    const runtime::Log::Capture log;
    ParallelProcessing service;
};

TEST_F(ParallelThreads, EveryTaskEndsOnTheMainThread) {
    constexpr int kTasks = 2000;
    std::atomic<int> running = 0, most = 0;
    // Needs no atomic, unlike the counters above, because end callbacks run on the thread that
    // calls Update.
    int ended = 0;
    for (int i = 1; i <= kTasks; ++i) {
        const int32_t handle = service.AddParallelTask(
            [&](const Value& state) {
                const int now = ++running;
                most = std::max<int>(most, now);
                --running;
                const int32_t own = *state.If<int32_t>();
                if (own % 500 == 0) {
                    // A task that throws before reporting its end is ended by the service, or the
                    // loop below would never finish.
                    throw 1;
                }
                ParallelProcessing::OnOneWaitEnd(own);
                if (own % 500 == 1) {
                    throw 1;  // its end is reported only once
                }
            },
            [&, i](int32_t over) {
                EXPECT_EQ(over, i);
                ++ended;
            });
        EXPECT_EQ(handle, i);
    }
    while (ended < kTasks) {
        Update();
    }
    EXPECT_LE(most, 2);
    // Four tasks throw before their report (500 to 2000) and four after it (1 to 1501), with one
    // line logged for each.
    EXPECT_EQ(log.Lines().size(), 8u);
    service.UnInitSingleton();
    EXPECT_EQ(log.Lines().size(), 8u);
}

TEST_F(ParallelThreads, AnEndCallbacksErrorPropagatesAndTheOthersRunNextFrame) {
    int ended = 0;
    for (int i = 0; i < 2; ++i) {
        service.AddParallelTask([](const Value& state) { ParallelProcessing::OnOneWaitEnd(*state.If<int32_t>()); },
                                [&](int32_t) {
                                    if (++ended == 1) {
                                        throw 1;
                                    }
                                });
    }
    service.UpdateForDestroy(0, 0);
    // Waits for the workers, so that an end has been reported before the next update and the throw
    // comes in a known frame.
    runtime::ThreadPool::Finish();
    EXPECT_THROW(Update(), int);
    EXPECT_EQ(ended, 1);
    Update();
    Update();
    EXPECT_EQ(ended, 2);
}

TEST_F(ParallelThreads, ATaskThatNeverSaysItIsOverKeepsItsPlace) {
    std::atomic<int> started = 0;
    for (int i = 0; i < 3; ++i) {
        // Nothing calls OnOneWaitEnd here, so both places stay taken, the third task never starts
        // and no end callback may run.
        service.AddParallelTask([&](const Value&) { ++started; }, [](int32_t) { FAIL(); });
    }
    Update();
    runtime::ThreadPool::Finish();
    Update();
    runtime::ThreadPool::Finish();
    EXPECT_EQ(started, 2);
    service.UnInitSingleton();
    // The count covers the waiting task as well as the two that ran.
    EXPECT_TRUE(log.Contains("3个并行任务没有执行完成"));
    ParallelProcessing::OnOneWaitEnd(1);  // too late
    Update();
}

}  // namespace
}  // namespace LightQz
