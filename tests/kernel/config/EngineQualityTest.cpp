#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/HardwareConfig.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Device.h"

namespace LightQz {
namespace {

using runtime::Device;

class DeviceRating : public testing::Test {
protected:
    ~DeviceRating() override { Device::Reset(); }
};

TEST_F(DeviceRating, GoesByChipAndElseByProcessorAndMemory) {
    struct Case {
        const char* chip;
        int32_t mhz, megabytes, level;
    };
    const Case cases[] = {
        {"Adreno (TM) 630", 0, 0, 2},      {"Mali-T760 MP8", 3000, 8000, 0},  // by a part of the name
        {"GT7600 Plus", 0, 0, 2},          {"Mali-G71", 0, 0, 1},
        {"Something else", 2000, 2500, 2}, {"Something else", 2000, 2400, 1},
        {"Something else", 1799, 8000, 0}, {"", 1800, 1999, 0},
    };
    for (const Case& c : cases) {
        Device::Current().graphicsName = c.chip;
        Device::Current().processorMhz = c.mhz;
        Device::Current().memoryMegabytes = c.megabytes;
        EXPECT_EQ(GlobalConfig::GetDeviceLevel(), c.level) << c.chip << " " << c.mhz << " " << c.megabytes;
    }
}

TEST_F(DeviceRating, KnowsTheModelsOfOneMaker) {
    Device::Current().model = "iPad2,7";
    EXPECT_EQ(HardwareConfig::GetIOSDeviceLevel(), HardwareConfig::DeviceLevel::low);
    Device::Current().model = "iPhone11,8";
    EXPECT_EQ(HardwareConfig::GetIOSDeviceLevel(), HardwareConfig::DeviceLevel::high);
    Device::Current().model = "Desktop";
    runtime::Log::Capture log;
    EXPECT_EQ(HardwareConfig::GetIOSDeviceLevel(), HardwareConfig::DeviceLevel::unknowed);
    EXPECT_TRUE(log.Contains("unknowed model name:Desktop"));
}

TEST_F(DeviceRating, ReportsEveryCapabilityOnce) {
    Device::Current().processorCount = 12;
    Device::Current().more["supportsGyroscope"] = "True";
    const std::string report = HardwareConfig::GetSystemInfo();
    EXPECT_EQ(runtime::text::Split(report, "|").size(), 52u);
    EXPECT_TRUE(report.starts_with("supportsRawShadowDepthSampling:True|supportsMotionVectors:"));
    EXPECT_NE(report.find("|processorCount:12|systemMemorySize:"), std::string::npos);
    EXPECT_NE(report.find("|supportsGyroscope:True|supportsASTC_RGBA_8x8:"), std::string::npos);
}

class Quality : public testing::Test {
protected:
    Quality() { EngineQualitySet::SetQLevel(2); }
    ~Quality() override {
        EngineQualitySet::SetAllowPostEffect = nullptr;
        EngineQualitySet::SetEnableAutoQLevel(false);
        EngineQualitySet::SetQLevel(2);
        GlobalConfig::ResetClock();
        runtime::Time::Thaw();
    }
};

TEST_F(Quality, LevelsSetTheirLimits) {
    EngineQualitySet::SetQLevel(5);
    EXPECT_EQ(EngineQualitySet::QLevel(), 2);
    EXPECT_EQ(EngineQualitySet::s_MaxShowComplexObjectNums, 80);
    EXPECT_TRUE(EngineQualitySet::s_OpenRunTimerShadow);
    EngineQualitySet::SetQLevel(1);
    EXPECT_EQ(EngineQualitySet::s_MaxShowComplexObjectNums, 50);
    EXPECT_EQ(EngineQualitySet::s_MaxTheSameTimeElementCombineNums, 40);
    EXPECT_FALSE(EngineQualitySet::s_OpenRunTimerShadow);
    EngineQualitySet::SetQLevel(0);
    EXPECT_EQ(EngineQualitySet::s_MaxShowComplexObjectNums, 30);
    EXPECT_TRUE(EngineQualitySet::s_OpenSkeletonSmooth);

    for (int i = 0; i < 3; ++i) {
        EngineQualitySet::SetQLevel(-1);
    }
    EXPECT_EQ(EngineQualitySet::QLevel(), 0);
    EXPECT_EQ(EngineQualitySet::s_MaxTheSameTimeElementCombineNums, 25);
    EXPECT_EQ(EngineQualitySet::s_MaxDistortionObjectNums, 10);
    EXPECT_EQ(EngineQualitySet::s_MaxShowComplexObjectNums, 45);
    EXPECT_FALSE(EngineQualitySet::s_OpenSkeletonSmooth);
    EXPECT_EQ(Device::Current().qualityLevel, 0);
}

TEST_F(Quality, ChoosesThePostEffects) {
    std::map<int32_t, bool> allowed;
    EngineQualitySet::SetAllowPostEffect = [&](int32_t type, bool allow) { allowed[type] = allow; };
    const auto count = [&] { return std::ranges::count_if(allowed, [](const auto& entry) { return entry.second; }); };
    EngineQualitySet::SetQLevel(2);
    EXPECT_EQ(allowed.size(), 8u);
    EXPECT_EQ(count(), 8);
    EngineQualitySet::SetQLevel(1);
    EXPECT_EQ(count(), 3);
    EXPECT_TRUE(allowed[1] && allowed[9] && allowed[11]);
    EngineQualitySet::SetQLevel(0);
    EXPECT_EQ(count(), 0);
}

TEST_F(Quality, DropsWhenTheFrameRateStaysLow) {
    EngineQualitySet quality("quality");
    GlobalConfig::m_avgFPS = 20;
    EXPECT_FALSE(quality.CheckEngineState(100));  // not enabled
    EngineQualitySet::SetEnableAutoQLevel(true);
    EXPECT_FALSE(quality.CheckEngineState(15));
    GlobalConfig::m_avgFPS = 24;
    EXPECT_FALSE(quality.CheckEngineState(15));  // the rate recovered, so the period starts again
    GlobalConfig::m_avgFPS = 20;
    EXPECT_FALSE(quality.CheckEngineState(20));
    EXPECT_TRUE(quality.CheckEngineState(0.1f));
    EXPECT_EQ(EngineQualitySet::QLevel(), 1);
    EXPECT_FALSE(quality.CheckEngineState(20));
}

TEST_F(Quality, DropsOnASlowMachineButNotInACoveredWindow) {
    EngineQualitySet quality("quality");
    EngineQualitySet::SetEnableAutoQLevel(true);
    runtime::Time::Freeze(10);
    for (const auto& [frame, level] : {std::pair{1.0, 2}, {0.2, 1}}) {
        for (double seconds = 0; seconds < 30; seconds += frame) {
            runtime::Time::Advance(frame);
            GlobalConfig::_UpdateTime();
            quality.CheckEngineState(GlobalConfig::DTime());
        }
        EXPECT_EQ(EngineQualitySet::QLevel(), level) << frame;
    }
}

}  // namespace
}  // namespace LightQz
