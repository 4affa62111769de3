/*
 * Checks work that crosses threads: the pool and its queue for the main thread, the log with its
 * listeners, and the clock that tests can freeze. Workers hand results back through QueueMain, and
 * RunMainQueue runs them on the main thread. Log lines likewise wait for NotifyListeners before a
 * listener hears them.
 */
#include "runtime/core/ThreadPool.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"

namespace runtime {
namespace {

TEST(ThreadPoolThreads, FinishWaitsForEverythingQueued) {
    const Log::Capture log;
    std::atomic<int> done = 0;
    // A plain int is enough, because what QueueMain takes runs on the main thread only.
    int onMain = 0;
    for (int round = 0; round < 3; ++round) {
        for (int i = 0; i < 200; ++i) {
            ThreadPool::Queue([&, i] {
                EXPECT_FALSE(IsMainThread());
                ThreadPool::QueueMain([&] { ++onMain; });
                // Queued from inside a work item, so Finish has to wait for work that did not
                // exist when it was called. Three rounds of 200 make 600.
                ThreadPool::Queue([&] { ++done; });
                if (i == 0) {
                    // Not even a std::exception, yet the worker must survive it. One throw per
                    // round gives the three log lines expected below.
                    throw 5;
                }
            });
        }
        ThreadPool::Finish();
    }
    EXPECT_EQ(done, 600);
    EXPECT_EQ(log.Lines().size(), 3u);
    ThreadPool::QueueMain([&] { ThreadPool::QueueMain([&] { onMain = -1; }); });
    ThreadPool::RunMainQueue();
    EXPECT_EQ(onMain, 600);  // what the queue's work queues waits for the next frame
    ThreadPool::RunMainQueue();
    EXPECT_EQ(onMain, -1);
    const int32_t id = ThreadId();
    std::thread([id] { EXPECT_NE(ThreadId(), id); }).join();
    EXPECT_EQ(ThreadId(), id);
}

TEST(LogThreads, ListenersHearEachLineOnceAndTheirOwnLater) {
    const Log::Capture log;
    // Delivers the lines still waiting, so that the listener added below hears only those of this
    // test.
    Log::NotifyListeners();
    std::vector<std::string> heard;
    const Delegate<void(const LogLine&)> listener = [&](const LogLine& line) {
        heard.push_back(line.text);
        if (line.text == "first") {
            // A line logged while listeners are being told waits for the next NotifyListeners,
            // which keeps a listener from feeding itself forever.
            Log::Warning("own");
        }
    };
    Log::Listeners().Add(listener);
    std::thread([] { Log::Error("first"); }).join();
    Log::NotifyListeners();
    EXPECT_EQ(heard, std::vector<std::string>{"first"});
    Log::NotifyListeners();
    EXPECT_EQ(heard.back(), "own");
    Log::Listeners().Remove(listener);
    Log::ErrorOnce("a missing font");
    Log::ErrorOnce("a missing font");
    // The lines are "first", "own" and one "a missing font", since ErrorOnce drops the repeated
    // text.
    EXPECT_EQ(log.Lines().size(), 3u);
    EXPECT_EQ(log.Lines()[1].level, LogLevel::Warning);
}

TEST(TimeTest, StandsStillWhenFrozen) {
    Time::Freeze(10);
    Time::SetUtc(1'000'000, 480);
    // Frozen clocks move only through Advance: a quarter of a second adds 0.25 to Real and 250
    // milliseconds to UTC.
    Time::Advance(0.25);
    EXPECT_EQ(Time::Real(), 10.25);
    EXPECT_EQ(Time::UtcMilliseconds(), 1'000'250);
    EXPECT_EQ(Time::ZoneMinutes(), 480);
    Time::Thaw();
    EXPECT_GT(Time::UtcMilliseconds(), 1'600'000'000'000);
    const double real = Time::Real();
    EXPECT_GE(Time::Real(), real);
}

}  // namespace
}  // namespace runtime
