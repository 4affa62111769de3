/*
 * Checks the clock that Lua and the interval timers share. Construction starts the run time, each
 * SingletonUpdate fixes the total and the distance since the previous update, and the run time
 * moves on between updates. Results are in milliseconds, while the test clock is advanced in
 * seconds.
 */
#include "lua_api/app/SystemTimerBridge.h"

#include <gmock/gmock.h>

#include "kernel/app/IntervalTimer.h"
#include "tests/support/Allocations.h"
#include "tests/support/HostFixture.h"
#include "tests/support/TestLua.h"

namespace ZUroz {
namespace {

using SystemTimerBridgeTest = HostFixture;

TEST_F(SystemTimerBridgeTest, MeasuresTheTimeBetweenUpdatesForLuaAndTheIntervalTimers) {
    TestLua lua;
    lua.Run(R"(
        Timer = luaBridge.EngineBridge.SystemTimerBridge
        function Times() return {Timer.getTotalTime(), Timer.getDistanceTime(), Timer.getRunTime()} end
        function CallTimer.SingletonUpdate(time, delta) seen = {time, delta, Timer.getDistanceTime()} end
    )");
    CsCallLuaMgr::RegLuaTable();
    const auto numbers = [&lua](const char* expression) { return lua.Eval<std::vector<double>>(expression); };
    EXPECT_THAT(lua.ErrorOf("Times()"), testing::HasSubstr("not running"));
    {
        runtime::Time::Advance(8);
        SystemTimerBridge timer;
        runtime::Time::Advance(0.25);
        EXPECT_THAT(numbers("Times()"), testing::ElementsAre(0, 0, 250));
        timer.SingletonUpdate(3, 0.5f);
        EXPECT_THAT(numbers("seen"), testing::ElementsAre(3, 0.5, 250));
        runtime::Time::Advance(0.125);
        timer.SingletonUpdate(4, 0.5f);
        runtime::Time::Advance(1);
        // The updates came after 250 and another 125, so the total stops at 375, while the run
        // time includes the last second: 1375.
        EXPECT_THAT(numbers("Times()"), testing::ElementsAre(375, 125, 1375));
        EXPECT_EQ(IntervalTimer::getDistanceTime(), 125);
    }
    // The function object is empty again once the timer is destroyed.
    EXPECT_FALSE(IntervalTimer::getDistanceTime);
}

TEST_F(SystemTimerBridgeTest, AnUpdateAllocatesNothing) {
    TestLua lua;
    SystemTimerBridge timer;
    // One update before the count keeps one-time allocations out of it.
    timer.SingletonUpdate(0, 0);
    const Allocations allocations;
    timer.SingletonUpdate(1, 1);
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
}  // namespace ZUroz
