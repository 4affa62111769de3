#include "kernel/config/GlobalConfig.h"

#include <gtest/gtest.h>

#include "kernel/core/LDebug.h"
#include "kernel/legacy/Stage.h"
#include "runtime/core/Clock.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Graphics.h"

namespace LightQz {
namespace {

/// Replaces the real time by one that only `Frame` advances.
class EngineClock : public testing::Test {
protected:
    EngineClock() { StartAt(10); }
    ~EngineClock() override {
        runtime::Time::Thaw();
        GlobalConfig::ResetClock();
    }

    static void StartAt(double seconds) {
        GlobalConfig::ResetClock();
        runtime::Time::Freeze(seconds);
        GlobalConfig::_UpdateTime();
    }
    static void Frame(double seconds) {
        runtime::Time::Advance(seconds);
        GlobalConfig::_UpdateTime();
    }
};

TEST_F(EngineClock, StartsAtTheRealTimeAndStepsWithIt) {
    EXPECT_EQ(GlobalConfig::Time(), 10);
    EXPECT_EQ(GlobalConfig::DTime(), 0);
    EXPECT_FLOAT_EQ(GlobalConfig::GetFps(), 1000);  // the maximum
    EXPECT_FLOAT_EQ(GlobalConfig::GetAvgFps(), 1000);

    GlobalConfig::s_fInstSceneNodeElsp = 1;
    Frame(0.5);
    EXPECT_EQ(GlobalConfig::Time(), 10.5f);
    EXPECT_EQ(GlobalConfig::DTime_Ms(), 500);
    EXPECT_FLOAT_EQ(GlobalConfig::SinTime(), std::sin(10.5f));
    EXPECT_FLOAT_EQ(GlobalConfig::DCosTime(), std::cos(0.5f));
    EXPECT_EQ(GlobalConfig::FrameCount(), 2);
    EXPECT_EQ(GlobalConfig::s_fInstSceneNodeElsp, 0);
    Frame(0.5);
    EXPECT_EQ(GlobalConfig::GetFps(), 2);
    EXPECT_EQ(GlobalConfig::GetMinFPS(), 2);
    EXPECT_FLOAT_EQ(GlobalConfig::GetMaxFPS(), 1000);
}

TEST_F(EngineClock, KeepsEverySpeedAndLeavesItWithoutAJump) {
    for (const float scale : {0.5f, 3.0f, 0.0f, 1.0f}) {
        GlobalConfig::SetTimeScale(scale);
        for (int i = 0; i < 4; ++i) {
            Frame(0.25);
            ASSERT_EQ(GlobalConfig::DTime(), 0.25f * scale);
            ASSERT_EQ(GlobalConfig::unscaledDeltaTime(), 0.25f);
        }
    }
    EXPECT_EQ(GlobalConfig::Time(), 10 + 0.5f + 3 + 0 + 1);
    EXPECT_EQ(GlobalConfig::unscaledTime(), 14);
}

TEST_F(EngineClock, StepsExactlyAfterADay) {
    StartAt(86400);
    for (int i = 0; i < 3; ++i) {
        Frame(0.022);
        EXPECT_NEAR(GlobalConfig::DTime(), 0.022, 1e-6);
    }
}

TEST_F(EngineClock, TargetRateSetsTheFramesBudget) {
    GlobalConfig::SetTargetFPS(20);
    EXPECT_EQ(GlobalConfig::TargetFPS(), 30);
    EXPECT_EQ(Stage().frameRate(), 30);
    EXPECT_EQ(runtime::FrameLoop::TargetRate(), 30);

    GlobalConfig::SetTargetFPS(50);
    runtime::Time::Advance(0.015);
    EXPECT_NEAR(GlobalConfig::OneFrameRestTime(), 0.005, 1e-6);
    runtime::Time::Advance(0.015);
    EXPECT_NEAR(GlobalConfig::OneFrameRestTime(), -0.01, 1e-6);
    GlobalConfig::SetTargetFPS(60);
    runtime::FrameLoop::SetTargetRate(0);
}

TEST(GlobalConfigTest, DebugModeDecidesWhatTheLogPasses) {
    const int before = LDebug::LogPassLevel();
    GlobalConfig::SetUseDebug(false);
    EXPECT_EQ(LDebug::LogPassLevel(), 1);
    LDebug::SetLogPassLevel(3);
    GlobalConfig::SetUseDebug(false);
    EXPECT_EQ(LDebug::LogPassLevel(), 3);
    GlobalConfig::OpenDebug();
    EXPECT_EQ(LDebug::LogPassLevel(), 0);
    LDebug::SetLogPassLevel(before);
}

TEST(GlobalConfigTest, TheSafeAreaCountsWhenItIsNotTheWholeScreen) {
    runtime::GraphicsDevice::Install(std::make_unique<runtime::RecordingDevice>(1280, 720));
    GlobalConfig::SetPhoneSafeArea({0, 0, 1280, 720});
    EXPECT_FALSE(GlobalConfig::s_bHasPhoneSafeArea);
    EXPECT_TRUE(GlobalConfig::s_bPhoneSafeAreaChange);
    GlobalConfig::SetPhoneSafeArea({40, 0, 1240, 720});
    EXPECT_TRUE(GlobalConfig::s_bHasPhoneSafeArea);
    runtime::GraphicsDevice::Install(nullptr);
}

}  // namespace
}  // namespace LightQz
