/*
 * Drives timers by hand and records the steps in which their callbacks run. Each `Step` raises the
 * counter first and then updates the timer, which asks the static `getDistanceTime` hook how much
 * time has passed. The same update also drives the shared `CallTimer`, so its timers advance with
 * the same steps.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "kernel/app/DelayExecutor.h"
#include "kernel/app/IntervalTimer.h"

namespace ZUroz {
namespace {

using testing::ElementsAre;

// Time that passes in one step; it lies outside the fixture so that the static hook can read it
// without capturing anything.
double distance = 40;

/// Updates a new `IntervalTimer`, which also updates the shared `CallTimer`.
class Timers : public testing::Test {
protected:
    Timers() {
        distance = 40;
        IntervalTimer::getDistanceTime = [] { return distance; };
    }
    ~Timers() override { IntervalTimer::getDistanceTime = nullptr; }

    void Step(int count = 1) {
        for (int i = 0; i < count; ++i) {
            ++step;
            timer.SingletonUpdate(0, 0);
        }
    }
    DelayVoidDelegate Note() {
        return [this] { runs.push_back(step); };
    }

    IntervalTimer timer;
    int step = 0;
    std::vector<int> runs;  // the steps in which a callback ran
};

TEST_F(Timers, RunAsOftenAsAskedAndCarryTheRestOver) {
    // With 40 per step, a period of 100 is reached at 120 in step 3 and leaves 20, so the next run
    // comes at exactly 100 in step 5 and the third in step 8. A period shorter than a step still
    // runs once per step. A repeat of 0 means one run, -1 means no end, and a frame period of 0
    // acts like 1.
    const struct {
        bool frames;
        int32_t period, repeat;
        std::vector<int> runs;
    } cases[] = {
        {false, 100, 3, {3, 5, 8}}, {false, 100, 0, {3}}, {false, 30, 4, {1, 2, 3, 4}},
        {true, 1, 2, {1, 2}},       {true, 0, 2, {1, 2}}, {true, 3, -1, {3, 6, 9}},
    };
    for (const auto& c : cases) {
        runs.clear();
        step = 0;
        const int32_t key =
            c.frames ? timer.SetFrameLoop(Note(), c.period, c.repeat) : timer.SetInterval(Note(), c.period, c.repeat);
        Step(10);
        EXPECT_EQ(runs, c.runs) << c.frames << " " << c.period << " " << c.repeat;
        timer.ClearInterval(key);
        Step();
    }
}

TEST_F(Timers, KeysCountFromTwoAndEndWithTheirTimer) {
    EXPECT_EQ(timer.SetInterval(Note(), 10, 1), 2);
    EXPECT_EQ(timer.SetInterval(Note(), 10, -1), 3);
    // Unknown keys are ignored, and so is key 2 below, whose timer has already ended.
    timer.ClearInterval(0);
    timer.ClearInterval(99);
    Step();
    EXPECT_EQ(runs.size(), 2u);
    timer.ClearInterval(2);
    timer.ClearInterval(3);
    Step(3);
    EXPECT_EQ(runs.size(), 2u);
    // Keys are not reused, so an old key cannot clear a newer timer.
    EXPECT_EQ(timer.SetInterval(Note(), 10, 1), 4);
}

TEST_F(Timers, CallbacksMayClearThemselvesAndMakeOthers) {
    // Declared before the callback, which captures it by reference and reads it only when it runs,
    // after the key has been assigned.
    int32_t key = 0;
    key = timer.SetFrameLoop(
        [&, held = std::string(100, 'x')] {
            timer.ClearLoop(key);
            runs.push_back(static_cast<int>(held.size()));  // the callback's captured state is still valid
            timer.SetFrameLoop(Note(), 1, 1);
        },
        1, -1);
    Step();
    EXPECT_THAT(runs, ElementsAre(100));
    Step(3);
    // The loop made inside the callback starts with the next step, so it records 2 and not 1.
    EXPECT_THAT(runs, ElementsAre(100, 2));
}

TEST_F(Timers, ArgumentsChooseTheCallbackButNeverBlockTheTimer) {
    std::vector<std::string> texts;
    const DelayDelegate say = [&](const runtime::Value& value) {
        texts.push_back(value.IsNone() ? "none" : value.ToText());
    };
    timer.SetIntervalForParm(say, 1, 1, "hello");
    timer.SetIntervalForParm(say, 1, 1, false);
    timer.SetIntervalForParm(say, 1, 1, nullptr);
    // A timer without a callback must do no harm: the one set after it still runs in the same
    // step.
    timer.SetInterval(nullptr, 1, 1);
    timer.SetInterval(Note(), 1, 1);
    Step(3);
    EXPECT_THAT(texts, ElementsAre("hello", "False", "none"));
    EXPECT_THAT(runs, ElementsAre(1));
}

TEST_F(Timers, AFailingCallbackEndsTheUpdateOnly) {
    bool fail = true;
    timer.SetFrameLoop(
        [&] {
            if (fail) {
                throw runtime::ArgumentError("broken");
            }
            runs.push_back(-step);
        },
        2, 1);
    timer.SetFrameLoop(Note(), 1, -1);
    Step();
    // The exception leaves the update before the second loop gets its turn, so step 2 is missing
    // from the runs.
    EXPECT_THROW(Step(), runtime::ArgumentError);
    fail = false;
    Step(3);
    // The failed run does not use up the single repeat, but the period starts again, so the first
    // loop succeeds in step 4, ahead of the second loop's entry.
    EXPECT_THAT(runs, ElementsAre(1, 3, -4, 4, 5));
}

TEST_F(Timers, CallLaterRunsOnceAfterTheTimers) {
    const DelayVoidDelegate note = Note();
    const DelayVoidDelegate removed = [this] { runs.push_back(-1); };
    const DelayVoidDelegate first = [&] {
        runs.push_back(0);
        // Removing an action that is still waiting in the current round has to keep it from
        // running.
        timer.Remove(removed);
        timer.CallLater([this] { runs.push_back(-2); });  // removed with the list
    };
    timer.CallLater(first);
    timer.CallLater(removed);
    timer.CallLater(note);
    // Queued twice but run once, hence a single 1 in the result.
    timer.CallLater(note);
    timer.CallLater(nullptr);
    Step(2);
    EXPECT_THAT(runs, ElementsAre(0, 1));

    // A callback that throws is removed, and the others still run.
    runs.clear();
    timer.CallLater([] { throw runtime::ArgumentError("broken"); });
    timer.CallLater(note);
    EXPECT_THROW(Step(), runtime::ArgumentError);
    Step(2);
    // The throw ends step 3, so the remaining action runs in step 4 and is then gone.
    EXPECT_THAT(runs, ElementsAre(4));
}

TEST_F(Timers, CallTimerAnswersForItsTimers) {
    // This object is shared and outlives the fixture, so a timer left in it would carry on into
    // later tests.
    CallTimer& calls = *CallTimer::Inst();
    std::vector<int32_t> keys;
    const int32_t key =
        calls.SetIntervalForParm([&](int32_t k, const runtime::Value&) { keys.push_back(k); }, 1000, 1, "what");
    EXPECT_EQ(calls.GetTriggerParam(key), runtime::Value("what"));
    Step();  // adds it to the list
    Step(10);
    // The step that adds the timer counts no time, so ten further steps of 40 leave 1000 - 400 =
    // 600.
    EXPECT_EQ(calls.TriggerLeftTime(key), 600);
    EXPECT_EQ(calls.TriggerLeftTime(0), -1);
    // This makes 24 counted steps, or 960 in total; the next step reaches 1000 and runs the
    // callback.
    Step(14);
    EXPECT_TRUE(keys.empty());
    Step();
    EXPECT_THAT(keys, ElementsAre(key));
    EXPECT_EQ(calls.TriggerLeftTime(key), -1);
    EXPECT_TRUE(calls.GetTriggerParam(key).IsNone());
}

TEST_F(Timers, ADelayedRunStartsAnewWhenInvokedAgain) {
    DelayExecutor executor;
    // Named delegates are needed because `Stop` and a repeated invocation have to recognise the
    // same callback.
    const LuaDelayVoidDelegate note = Note(), other = [this] { runs.push_back(-step); };
    distance = 33;
    executor.InvokeFrame(note, 3);
    Step(3);
    executor.InvokeFrame(note, 3);
    executor.Invoke(other, 33);
    executor.Stop(other);
    Step(10);
    // The first run would be due in step 4. Invoking it again after step 3 restarts the wait: one
    // step to add it and three to count give step 7.
    EXPECT_THAT(runs, ElementsAre(7));
    executor.Invoke(note, 33);
    executor.Clear();
    Step(5);
    EXPECT_THAT(runs, ElementsAre(7));
}

}  // namespace
}  // namespace ZUroz
