/*
 * Checks background tasks at three levels: one Task called directly, a DispatchThread with a fixed
 * number of workers, and the TaskManager on top. Work is handed over as a function with a value
 * and a number, run on another thread, and collected afterwards as a list of finished handles.
 * Cancelling calls the same function once more with an empty value and -1, and the shared Endless
 * helper ends its loops on that call.
 */
#include "kernel/parallel/TaskManager.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <thread>

#include "kernel/parallel/DispatchThread.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

using runtime::Value;

/// A task that runs until it is stopped.
struct Endless {
    std::atomic<int> running = 0;
    std::atomic<bool> stop = false;
    // Serves both as the work and as its stop call. An empty value with number -1 sets the flag
    // that lets the loops in other threads end.
    eTaskErrCode Run(const Value& value, int32_t number) {
        if (value.IsNone() && number == -1) {
            stop = true;
            return eTaskErrCode::eEC_Stop;
        }
        // Raised before the loop, so a test that sees the count knows that the run has begun and
        // depends on the stop call to end.
        ++running;
        while (!stop) {
            std::this_thread::yield();
        }
        --running;
        return eTaskErrCode::eEC_OK;
    }
};

TEST(TaskTest, CancellingAsksTheFunctionToStopAndDropsIt) {
    Task task;
    EXPECT_EQ(task.DoTask(), eTaskErrCode::eEC_Wait);
    EXPECT_EQ(task.GetStatus(), eTaskStatus::eTS_Unstart);
    Endless work;
    task.SetTaskData(runtime::Bind<&Endless::Run>(&work), 5, 100, 7, "x");
    EXPECT_EQ(task.Gethandle(), 5);
    // The stop call is made inside Cancel on this thread, so the flag can be checked right after
    // it without waiting.
    EXPECT_TRUE(task.Cancel());
    EXPECT_TRUE(work.stop);
    EXPECT_EQ(task.Gethandle(), 0);
    EXPECT_EQ(task.GetStatus(), eTaskStatus::eTS_Cancel);
    EXPECT_EQ(task.GetErrorCode(), eTaskErrCode::eEC_Stop);
    EXPECT_EQ(task.DoTask(), eTaskErrCode::eEC_Wait);
}

// The function looks at its own task from within Cancel: handle 5 and the unstarted status must
// still be there, and are replaced after it returns.
TEST(TaskTest, TheStopCallComesBeforeTheTaskIsCompleted) {
    Task task;
    int32_t handleAtStop = -1;
    const auto stop = [&](const Value&, int32_t) {
        handleAtStop = task.Gethandle();
        EXPECT_EQ(task.GetStatus(), eTaskStatus::eTS_Unstart);
        return eTaskErrCode::eEC_Stop;
    };
    task.SetTaskData(stop, 5, 15, 0, {});
    task.Cancel();
    EXPECT_EQ(handleAtStop, 5);
}

TEST(TaskThreads, EveryTaskThatIsTakenIsRunAndReportedOnce) {
    const runtime::Log::Capture log;
    TaskManager tasks;
    const auto add = [&](const WantToDo& task, int32_t handle) { return tasks.AddTask(task, handle, 15, handle, "x"); };
    EXPECT_FALSE(add([](const Value&, int32_t) { return eTaskErrCode::eEC_OK; }, 1));
    tasks.Start(4);
    EXPECT_FALSE(add(nullptr, 1));
    constexpr int32_t kTasks = 5000;
    std::atomic<int64_t> sum = 0;
    std::vector<int32_t> done;
    // The handle advances when the task is taken. A refused one is offered again after the
    // finished handles have been collected.
    for (int32_t handle = 1; handle <= kTasks;) {
        const auto task = [&sum](const Value& text, int32_t number) {
            sum += *text.If<std::string>() == "x" ? number : 0;
            // The number is added before the throw, so handles 1000 to 5000 still count in the
            // sum. They are reported as done too, and leave the five log lines expected below.
            if (number % 1000 == 0) {
                throw 1;
            }
            return eTaskErrCode::eEC_OK;
        };
        if (add(task, handle)) {
            ++handle;
        } else {
            tasks.GetFinish(done);
        }
    }
    while (done.size() < kTasks) {
        tasks.GetFinish(done);
    }
    EXPECT_EQ(sum, int64_t{kTasks} * (kTasks + 1) / 2);
    std::ranges::sort(done);
    // Sorted handles that match 1 to 5000 one by one leave no room for a lost or doubled report.
    for (int32_t i = 0; i < kTasks; ++i) {
        ASSERT_EQ(done[i], i + 1);
    }
    EXPECT_EQ(log.Lines().size(), 5u);
}

TEST(TaskThreads, ACancelledThreadIsBusyUntilItsRunEnds) {
    for (const auto& [asked, made] : {std::pair{0, 0}, {3, 3}, {12, 10}}) {
        DispatchThread threads(asked);
        Endless task;
        int taken = 0;
        // Pushes until a task is refused, which counts the workers: asking for 12 gives 10, asking
        // for 0 gives none.
        while (threads.PushTasks(runtime::Bind<&Endless::Run>(&task), taken + 1, 100, 0, 1)) {
            ++taken;
        }
        EXPECT_EQ(taken, made);
        EXPECT_EQ(threads.DispatchTaskToWorkThread(), made > 0);
        // All the workers must be inside their loops, so that the cancel meets running tasks and
        // not waiting ones.
        while (task.running < made) {
        }
        threads.CancelAllTask();
        std::vector<int32_t> done;
        while (static_cast<int>(done.size()) < made) {
            threads.GetEndList(done);
        }
        EXPECT_EQ(task.running, 0);
        EXPECT_FALSE(threads.DispatchTaskToWorkThread());
    }
}

TEST(TaskThreads, StopEndsTasksThatAreRunningOrAboutToRun) {
    for (int round = 0; round < 60; ++round) {
        Endless task;
        TaskManager tasks;
        tasks.Start(3);
        for (int32_t i = 0; i < 3; ++i) {
            EXPECT_TRUE(tasks.AddTask(runtime::Bind<&Endless::Run>(&task), i, 15, 0, 1));
        }
        // Even rounds stop the manager when at least one task is running. Odd rounds stop it at
        // once, when the workers may not have picked up their tasks yet.
        if (round % 2 == 0) {
            while (task.running == 0) {
            }
        }
        tasks.Stop();
        EXPECT_EQ(task.running, 0);
    }
}

}  // namespace
}  // namespace LightQz
