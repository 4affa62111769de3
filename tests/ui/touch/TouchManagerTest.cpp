/*
 * Reports touches to the input system, steps the touch manager and compares the handlers that ran,
 * written as a string of letters. Each Step runs a frame first and then updates the manager by
 * hand, so the manager sees the touch just reported. Take returns the letters and clears them, so
 * each check covers only what happened since the last one.
 */
#include "ui/input/touch/TouchManager.h"

#include <gmock/gmock.h>

#include "kernel/core/EngineErrors.h"
#include "runtime/input/Input.h"
#include "tests/support/Allocations.h"
#include "tests/support/SceneFixture.h"
#include "ui/input/touch/InputStates.h"

namespace {

using namespace LightQz;
using enum eInputTouchState;

class TouchManagerTest : public SceneFixture {
protected:
    using Phase = runtime::TouchPhase;

    TouchManagerTest() {
        service.InitSingleton();
        // The letters follow the order of the enum, starting at 1, because 0 is not a kind that
        // can be registered.
        for (const char letter : {'B', 'E', 'C', 'M', 'S', 'D'}) {
            Listen(eInputTouchState(++kinds), [this, letter] { events += letter; });
        }
    }
    // A finger of -1 listens to all fingers. The returned id is what UnRegTouchState needs.
    uint32_t Listen(eInputTouchState kind, std::function<void()> action, int32_t finger = -1) {
        auto handler = std::make_shared<TouchState>(kind, finger);
        handler->m_touchEvent = [action](TouchState&, runtime::Vec3, runtime::Vec3, float, float) {
            return action(), true;
        };
        return service.AutoRegTouchState("test", handler);
    }
    void Step(double seconds) {
        Frames(1, seconds);
        service.SingletonUpdate(0, 0);
    }
    void Touch(Phase phase, float x, double seconds = 0.02, int device = 0) {
        runtime::Input::ReportTouch(device, phase, {100 + x, 100});
        Step(seconds);
    }
    std::string Take() { return std::exchange(events, ""); }

    TouchManager service;
    std::string events;
    int kinds = 0;
};

TEST_F(TouchManagerTest, ClassifiesTapsHoldsAndMoves) {
    Touch(Phase::Began, 0);
    // A tap just inside its limits: 19 units of travel and 0.2 + 0.09 = 0.29 seconds. Below, 0.31
    // seconds is too long, and a cancelled touch ends without a click.
    Touch(Phase::Moved, 19, 0.2);
    Touch(Phase::Ended, 19, 0.09);
    EXPECT_EQ(Take(), "BEC");
    EXPECT_EQ(service.GetLastClickPos(), (runtime::Vec3{119, 100, 0}));

    Touch(Phase::Began, 0);
    Touch(Phase::Ended, 0, 0.31);
    Touch(Phase::Began, 0);
    Touch(Phase::Canceled, 0);
    EXPECT_EQ(Take(), "BEBE");

    Touch(Phase::Began, 0);
    // Four steps make 1.04 seconds, yet the hold is reported once, and the release after it is no
    // click.
    for (int i = 0; i < 4; ++i) {
        Step(0.26);
    }
    Touch(Phase::Ended, 0);
    EXPECT_EQ(Take(), "BSE");

    Touch(Phase::Began, 0);
    Touch(Phase::Moved, 20);
    // Travel of 20 made this a move, and it stays one even when the finger comes back within the
    // limit.
    Touch(Phase::Moved, 19);
    EXPECT_TRUE(service.IsTouched(0));
    Touch(Phase::Ended, 1);
    EXPECT_EQ(Take(), "BMME");
    EXPECT_EQ(service.GetFingerIDSteps(0)->m_kPathPots.size(), 3u);
    // The net distance from start to end, 1 - 0, not the length of the path. It can still be read
    // after the finger is lifted.
    EXPECT_EQ(service.GetFingerTotalDelta(0), (runtime::Vec2{1, 0}));
    EXPECT_EQ(service.GetFingerPos(12), runtime::Vec2{});
    EXPECT_FALSE(service.IsAnyTouched());
}

TEST_F(TouchManagerTest, HandlersFilterFingersAndMayUnregisterEachOther) {
    uint32_t later = 0;
    // Removal takes effect after the current round: x still runs for the first touch and is gone
    // for the second, where the same id is removed again without effect.
    Listen(eTC_Began, [&] { service.UnRegTouchState(later); });
    later = Listen(eTC_Began, [&] { events += 'x'; });
    Listen(
        eTC_Began, [&] { events += '1'; }, 1);
    Touch(Phase::Began, 0);
    Touch(Phase::Began, 50, 0.02, 1);
    EXPECT_EQ(Take(), "BxB1");
    EXPECT_EQ(service.AutoRegTouchState("none", nullptr), 0u);
    EXPECT_THROW(Listen(eInputTouchState(0), {}), runtime::IndexError);

    // While the UI is hit, the release is not processed: no handler runs and the finger still
    // counts as down.
    service.SetLastHitUI(true);
    Touch(Phase::Ended, 0);
    EXPECT_EQ(Take(), "");
    EXPECT_TRUE(service.IsTouched(0));
}

TEST_F(TouchManagerTest, AWarmUpdateAllocatesNothing) {
    Touch(Phase::Began, 0);
    Touch(Phase::Moved, 30);
    const Allocations allocations;
    // Updated without a new frame, so the same move is reported again and adds the second M. The
    // short string needs no heap memory for it.
    service.SingletonUpdate(0, 0);
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_EQ(Take(), "BMM");
}

TEST(InputStatesTest, OnlyKnownStatesAndTouchesAreFound) {
    EXPECT_EQ(InputKeyState::ToString(1), "None");
    EXPECT_EQ(InputMouseState::ToString(4), "Up");
    EXPECT_THROW(InputKeyState::ToString(0), OutOfRanceError);
    EXPECT_THROW(InputKeyState::ToString(5), OutOfRanceError);

    ENGINE_EXT_INPUT::Init();
    // A second Init must not add touches: the valid indices remain 0 to 2.
    ENGINE_EXT_INPUT::Init();
    EXPECT_EQ(ENGINE_EXT_INPUT::GetTouch(2).finger, 2);
    EXPECT_THROW(ENGINE_EXT_INPUT::ResetTouch(3), runtime::IndexError);
    EXPECT_THROW(ENGINE_EXT_INPUT::ResetTouch(-1), runtime::IndexError);
}

}  // namespace
