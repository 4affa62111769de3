/*
 * Checks routines, coroutines that a host object runs step by step over frames: when they step,
 * what they can wait for and how they end. Host offers one coroutine for each behaviour, and all
 * of them write into one global text whose order the tests compare. Held adds a line when a
 * coroutine's locals are destroyed, which shows the moment a routine is dropped. The fixture's
 * host starts disabled, so its own "U" and "L" appear only in tests that enable it.
 */
#include "runtime/scene/Routine.h"

#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

std::string trace;

/// Says when the code that holds it is dropped.
struct Held {
    explicit Held(std::string name) : name(std::move(name)) {}
    ~Held() { trace += "drop " + name + " "; }
    std::string name;
};

struct Host : Behaviour {
    Routine own;

    void Update() override { trace += "U "; }
    void LateUpdate() override { trace += "L "; }

    Steps Count() {
        for (int i = 0; i < 3; ++i) {
            trace += std::to_string(i) + " ";
            co_yield NextFrame();
        }
    }
    Steps Sleep(float seconds) {
        trace += "sleep ";
        co_yield Seconds(seconds);
        trace += "awake ";
    }
    Steps Ends() {
        for (int i = 0; i < 2; ++i) {
            co_yield EndOfFrame();
            trace += "end ";
        }
        co_yield NextFrame();
        trace += "next ";
    }
    Steps StopsItself() {
        const Held held("it");
        // This wait is needed: own is assigned after StartRoutine returns, and the first step runs
        // inside that call.
        co_yield NextFrame();
        // Stopping from within takes effect at once for Running, but the step runs on to its next
        // co_yield, where the coroutine is dropped.
        own.Stop();
        EXPECT_FALSE(own.Running());
        trace += "goes on ";
        co_yield NextFrame();
        ADD_FAILURE();
    }
    Steps Throws() {
        const Held held("it");
        co_yield NextFrame();
        throw ArgumentError("thrown by a step");
    }
    // Takes the name by value, so the coroutine holds its own copy. A reference to the caller's
    // temporary string would dangle after the first wait.
    Steps Endless(std::string name) {
        const Held held(name);
        for (;;) {
            co_yield NextFrame();
        }
    }
    Steps WaitsFor(Routine other) {
        co_yield UntilEnded(other);
        trace += "after ";
    }
    Steps Empty() { co_return; }
    void Call() { trace += "call "; }
    void CallAndStop() {
        Call();
        own.Stop();
    }
};

class RoutineTest : public SceneFixture {
protected:
    RoutineTest() {
        host = Node::Create("host")->Add<Host>();
        host->SetEnabled(false);  // routines do not care
        trace.clear();
    }
    static std::string Heard() { return std::exchange(trace, ""); }

    Host* host = nullptr;
};

TEST_F(RoutineTest, StepsOnceAFrame) {
    const Routine routine = StartRoutine(host, host->Count());
    EXPECT_EQ(Heard(), "0 ");  // the first step runs inside the call
    host->SetEnabled(true);
    Frames();
    // Routines step after Update and before LateUpdate.
    EXPECT_EQ(Heard(), "U 1 L ");
    host->GetNode().SetActive(false);
    Frames();
    // An inactive node silences the host's updates, but its routine goes on.
    EXPECT_EQ(Heard(), "2 ");
    EXPECT_TRUE(routine.Running());
    Frames();
    // The third wait ends here, the loop is over and the coroutine returns.
    EXPECT_FALSE(routine.Running());
    EXPECT_FALSE(StartRoutine(host, host->Empty()).Running());
    EXPECT_FALSE(Routine().Running());
}

TEST_F(RoutineTest, RunsOnATransformUntilItsNodeIsDestroyed) {
    Node* node = Node::Create("other");
    // A transform is no Behaviour, yet it can be a host.
    const Routine routine = StartRoutine(&node->Transform(), host->Count());
    EXPECT_TRUE(routine.Running());
    Destroy(node);
    EXPECT_FALSE(routine.Running());
}

TEST_F(RoutineTest, OneStartedByAnotherWaitsForTheNextFrame) {
    struct Starter : Behaviour {
        void Update() override {
            if (!done) {
                done = true;
                StartRoutine(this, Walk());
            }
        }
        Steps Walk() {
            trace += "a ";
            co_yield NextFrame();
            trace += "b ";
            StartRoutine(this, Inner());
        }
        Steps Inner() {
            trace += "c ";
            co_yield NextFrame();
            trace += "d ";
        }
        bool done = false;
    };
    Node::Create()->Add<Starter>();
    Frames();
    // Walk started inside Update, before the routines of this frame step. Its NextFrame must still
    // not be met within the same frame.
    EXPECT_EQ(Heard(), "a ");
    Frames();
    EXPECT_EQ(Heard(), "b c ");
    Frames();
    EXPECT_EQ(Heard(), "d ");
}

TEST_F(RoutineTest, WaitsForTimeAndTheFramesEnd) {
    StartRoutine(host, host->Sleep(0.05f));
    StartRoutine(host, host->Sleep(0));
    Frames(2);
    // Both first steps run at the start. A sleep of 0 ends within these two frames, while 0.05
    // needs a third.
    EXPECT_EQ(Heard(), "sleep sleep awake ");
    Frames();
    EXPECT_EQ(Heard(), "awake ");

    host->SetEnabled(true);
    StartRoutine(host, host->Ends());
    Frames(3);
    // The end of a frame comes after LateUpdate. The last wait is for the next frame, so "next"
    // falls between "U" and "L" again.
    EXPECT_EQ(Heard(), "U L end U L end U next L ");
}

TEST_F(RoutineTest, WaitsForAnotherRoutine) {
    const Routine inner = StartRoutine(host, host->Sleep(0.03f));
    // Started in either order, whoever waits goes on in the frame in which the other one ends.
    const Routine second = StartRoutine(host, host->WaitsFor(inner));
    StartRoutine(host, host->WaitsFor(second));
    Frames();
    EXPECT_EQ(Heard(), "sleep ");
    Frames();
    // The second waiter depends on the first, yet both go on in the frame in which the sleep ends.
    EXPECT_EQ(Heard(), "awake after after ");
    StartRoutine(host, host->WaitsFor(second));
    // Waiting for a routine that has already ended does not wait at all, so this comes from inside
    // the call above.
    EXPECT_EQ(Heard(), "after ");

    Routine endless = StartRoutine(host, host->Endless("it"));
    StartRoutine(host, host->WaitsFor(endless));
    endless.Stop();
    Frames();
    // Stopping counts as ending, so the waiter is released too.
    EXPECT_EQ(Heard(), "drop it after ");
}

TEST_F(RoutineTest, EndsInEveryWay) {
    host->own = StartRoutine(host, host->StopsItself());
    Frames(2);
    EXPECT_EQ(Heard(), "goes on drop it ");

    const Routine thrown = StartRoutine(host, host->Throws());
    Frames(2);
    EXPECT_EQ(Heard(), "drop it ");
    EXPECT_FALSE(thrown.Running());
    EXPECT_TRUE(log.Contains("thrown by a step"));

    // The lambda captures nothing, because the closure is gone after this statement while the
    // coroutine lives on.
    const Routine failing = StartRoutine(host, [](Routine) -> Steps {
        co_yield UntilTrue([]() -> bool { throw ArgumentError("thrown by a question"); });
        ADD_FAILURE();
    }({}));
    Frames();
    EXPECT_FALSE(failing.Running());
    EXPECT_TRUE(log.Contains("thrown by a question"));

    Host* other = Node::Create("other")->Add<Host>();
    const Routine first = StartRoutine(host, host->Endless("1"));
    const Routine second = StartRoutine(host, host->Endless("2"));
    const Routine third = StartRoutine(other, other->Endless("3"));
    Frames();
    // Throws away what was written so far, so the next check sees only the drops.
    Heard();
    StopRoutines(host);
    // Only this host's routines end, in the order in which they were started.
    EXPECT_EQ(Heard(), "drop 1 drop 2 ");
    EXPECT_TRUE(third.Running());
    Destroy(&other->GetNode());
    EXPECT_EQ(Heard(), "drop 3 ");
    EXPECT_FALSE(third.Running());
    EXPECT_FALSE(StartRoutine(other, other->Count()).Running());  // it is gone
    // Not even the "0 " of the first step appears: the body of a coroutine does not run until
    // StartRoutine accepts it.
    EXPECT_EQ(Heard(), "");
    EXPECT_THROW(StartRoutine(nullptr, host->Count()), NullReferenceError);
}

TEST_F(RoutineTest, AHostWithoutANodeStopsAndReportsThemToo) {
    Host* alone = Make<Host>();
    StartRoutine(alone, alone->Throws());
    const Routine endless = StartRoutine(alone, alone->Endless("1"));
    Frames();
    EXPECT_TRUE(log.Contains("thrown by a step"));
    EXPECT_TRUE(endless.Running());
    Heard();
    Destroy(alone);
    EXPECT_EQ(Heard(), "drop 1 ");
    EXPECT_FALSE(endless.Running());
}

TEST_F(RoutineTest, DelayedCalls) {
    CallLater(host, 0.03f, Bind<&Host::Call>(host));
    // First due after 0.01, then every 0.04: the first frame calls it, while the single call at
    // 0.03 comes in the second.
    Routine repeated = CallLater(host, 0.01f, Bind<&Host::Call>(host), 0.04f);
    Frames();
    EXPECT_EQ(Heard(), "call ");
    Frames();
    EXPECT_EQ(Heard(), "call ");
    Frames(4);
    EXPECT_EQ(Heard(), "call call ");
    // One whole second spans many periods of 0.04, but the missed calls are not made up for.
    Frames(1, 1);  // a long frame calls once
    EXPECT_EQ(Heard(), "call ");
    repeated.Stop();
    Frames(4);
    EXPECT_EQ(Heard(), "");
    host->own = CallLater(host, 0, Bind<&Host::CallAndStop>(host), 0.01f);
    Frames(4);
    // The call stops its own repetition, so four frames bring just one.
    EXPECT_EQ(Heard(), "call ");
}

}  // namespace
