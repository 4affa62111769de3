/*
 * Checks what one frame does and in which order. Watcher appends a number to a shared string in
 * each step it takes part in, and the tests compare the whole string after Frames has run. Other
 * tests cover fixed steps, scaled time, errors in notices and messages, quitting and the target
 * rate. Messages posted from several threads are checked at the end, without the fixture.
 */
#include "runtime/frame/FrameLoop.h"

#include <thread>

#include "runtime/core/ThreadPool.h"
#include "runtime/scene/Platform.h"
#include "runtime/scene/Routine.h"
#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

// Shared by all tests here. The fixture clears it at the start, and Heard empties it as it reads.
std::string heard;

/// Writes down the steps of the frame as it sees them.
struct Watcher : Behaviour {
    void FixedUpdate() override { heard += "4 "; }
    void Update() override { heard += "5 "; }
    void LateUpdate() override { heard += "8 "; }
    void OnNodeDestroyed() override { heard += "10 "; }
    void OnQuit() override { heard += "quit "; }
    void Message(const std::string& text) { heard += "3" + text + " "; }
    void Bare() { heard += "3 "; }
    void Fail() { throw ArgumentError("no message"); }
    // Has one step after LateUpdate and one before it: 6 comes once the wait for the next frame is
    // over, 12 at the end of that same frame.
    Steps Walk() {
        co_yield NextFrame();
        heard += "6 ";
        co_yield EndOfFrame();
        heard += "12 ";
    }
    static void Describe(TypeInfo<Watcher>& type) {
        type.Message("Message", &Watcher::Message).Message("Bare", &Watcher::Bare).Message("Fail", &Watcher::Fail);
    }
};

class FrameLoopTest : public SceneFixture {
protected:
    FrameLoopTest() { heard.clear(); }
    static std::string Heard() { return std::exchange(heard, ""); }
};

TEST_F(FrameLoopTest, RunsItsStepsInOrder) {
    Node* game = Node::Create("Game");
    auto* watcher = game->Add<Watcher>();
    StartRoutine(watcher, watcher->Walk());
    Platform::Post("Game", "Message", "text");
    // Takes effect after LateUpdate, as step 10, and ends the routine before it can write 12.
    DestroyLater(watcher);
    const int32_t frame = Time::FrameNumber();
    Frames();
    EXPECT_EQ(Heard(), "3text 4 5 6 8 10 ");  // the routine ended with its host
    EXPECT_EQ(Time::FrameNumber(), frame + 1);

    watcher = game->Add<Watcher>();
    StartRoutine(watcher, watcher->Walk());
    Frames();
    EXPECT_EQ(Heard(), "4 5 6 8 12 ");
}

TEST_F(FrameLoopTest, FixedStepsFollowTheClock) {
    struct Clock : Behaviour {
        void FixedUpdate() override {
            // Inside a fixed step, Delta is the length of the step and not that of the frame, and
            // Now advances from step to step within one frame.
            EXPECT_FLOAT_EQ(Time::Delta(), 0.02f);
            EXPECT_GT(Time::Now(), last);
            last = Time::Now();
            ++steps;
        }
        double last = -1;
        int steps = 0;
    };
    auto* clock = Node::Create()->Add<Clock>();
    // One second in all, at 0.02 per step, makes 50 steps, so time left over from one frame has to
    // count in the next.
    Frames(100, 0.01);
    EXPECT_EQ(std::exchange(clock->steps, 0), 50);
    Frames(1, 0.06);
    EXPECT_EQ(std::exchange(clock->steps, 0), 3);
    // Two seconds would need 100 steps. The loop stops at five, so that one long frame does not
    // cause another.
    Frames(1, 2);
    EXPECT_EQ(std::exchange(clock->steps, 0), 5);
    Frames(1, 0.02);  // the rest of the long frame is dropped
    EXPECT_EQ(std::exchange(clock->steps, 0), 1);
}

TEST_F(FrameLoopTest, ScaledTimeRunsAtItsOwnSpeed) {
    const double now = Time::Now(), unscaled = Time::UnscaledNow();
    Time::SetScale(0.5f);
    Frames(1, 1);
    Time::SetScale(1);
    EXPECT_FLOAT_EQ(Time::Delta(), 0.5f);
    EXPECT_FLOAT_EQ(Time::UnscaledDelta(), 1);
    // Half of the one second passes in full, although the number of fixed steps in a frame is
    // limited.
    EXPECT_NEAR(Time::Now() - now, 0.5, 1e-6);
    EXPECT_NEAR(Time::UnscaledNow() - unscaled, 1, 1e-6);
}

TEST_F(FrameLoopTest, NoticesAreCaughtAlone) {
    Node::Create("Game")->Add<Watcher>();
    bool next = false;
    // The plus turns the lambda into a plain function pointer. This listener throws first, and the
    // one added after it must still be called.
    FrameLoop::LowMemory().Add(+[] { throw ArgumentError("low memory"); });
    FrameLoop::LowMemory().Add([&next] { next = true; });
    FrameLoop::ReportLowMemory();
    Platform::Post("Game", "Fail");
    // No node has this name. The message is logged, and the one after it is still delivered.
    Platform::Post("Nobody", "Bare");
    Platform::Post("Game", "Bare");
    // A frame of no length runs no fixed step, which is why 4 is absent from the text.
    Frames(1, 0);
    EXPECT_EQ(Heard(), "3 5 8 ");
    EXPECT_TRUE(log.Contains("low memory"));
    EXPECT_TRUE(next);
    EXPECT_TRUE(log.Contains("no message"));
    EXPECT_TRUE(log.Contains("Nobody"));
}

TEST_F(FrameLoopTest, EveryComponentHearsTheEnd) {
    Node::Create("Game")->Add<Watcher>();
    FrameLoop::Quit();
    // Quit only asks for the end. The next frame tells the components, still runs its updates, and
    // then Running turns false.
    EXPECT_TRUE(FrameLoop::Running());
    Frames(1, 0);
    EXPECT_EQ(Heard(), "quit 5 8 ");
    EXPECT_FALSE(FrameLoop::Running());
}

TEST_F(FrameLoopTest, KeepsTheTargetRate) {
    FrameLoop::SetTargetRate(200);
    Frames();
    const auto start = std::chrono::steady_clock::now();
    Frames(10);
    // At 200 frames a second ten frames take 50 milliseconds. The bound leaves two for inaccuracy.
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(48));
}

TEST(PlatformThreads, MessagesComeFromAnyThread) {
    // There is no fixture here, so the test resets the state itself, before and after.
    FrameLoop::Reset();
    heard.clear();
    Node::Create("Game")->Add<Watcher>();
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([] {
            for (int n = 0; n < 100; ++n) {
                Platform::Post("Game", "Message", "x");
            }
        });
    }
    for (int i = 0; i < 20; ++i) {
        // Delivers while the threads are still posting. Only this thread runs Message, so the
        // string needs no lock.
        Platform::Deliver();
    }
    for (std::thread& thread : threads) {
        thread.join();
    }
    // Fetches what was posted after the last round above. It must follow the joins, or messages
    // could still arrive.
    Platform::Deliver();
    // 4 threads with 100 messages each, and "3x " is three characters long.
    EXPECT_EQ(heard.size(), 400 * 3u);
    FrameLoop::Reset();
}

}  // namespace
