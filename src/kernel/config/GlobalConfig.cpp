/*
 * Advances the engine clock once per frame and applies the settings that need more than a plain
 * assignment. `_UpdateTime` turns the timer into real and scaled time, and the frame-rate figures
 * build on the deltas it stores. The setters keep dependent values in step, such as the frame
 * budget with the target rate. `GetDeviceLevel` prefers the GPU rating and falls back to clock
 * speed and memory.
 */
#include "kernel/config/GlobalConfig.h"

#include <algorithm>
#include <cmath>

#include "kernel/config/HardwareConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "kernel/legacy/Media.h"
#include "runtime/core/Object.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/platform/Device.h"

namespace LightQz {

void GlobalConfig::_UpdateTime() {
    GF::NewFrame();
    const double timer = GF::Timer();
    // `s_dTime` still holds the previous call's delta here. The floor of 0.001 prevents a division
    // by zero and caps the result at 1000.
    m_FPS = 1 / std::max(s_dTime, 0.001f);
    // Zero marks the first frame. Both clocks start at the timer, so the first delta is 0 instead
    // of the timer's whole value.
    if (s_tTime == 0) {
        s_tTime = s_unscaledTime = timer;
        m_avgFPS = m_FPS;
    }
    ++s_frameCount;

    // The difference is taken between real times, because the game time differs from them at any speed other than 1.
    const double unscaledDelta = timer - s_unscaledTime;
    const double delta = unscaledDelta * s_EngineUpdateSpeed;
    s_unscaledTime = timer;
    s_unscaledDeltaTime = static_cast<float>(unscaledDelta);
    s_tTime += delta;
    s_dTime = static_cast<float>(delta);
    s_tTime_ms = s_tTime * 1000;
    s_dTime_ms = static_cast<float>(delta * 1000);

    s_dSinTime = std::sin(s_dTime);
    s_dCosTime = std::cos(s_dTime);
    s_tSinTime = static_cast<float>(std::sin(s_tTime));
    s_tCosTime = static_cast<float>(std::cos(s_tTime));
    s_tSinTime_ms = static_cast<float>(std::sin(s_tTime_ms));
    s_tCosTime_ms = static_cast<float>(std::cos(s_tTime_ms));
    s_dSinTime_ms = std::sin(s_dTime_ms);
    s_dCosTime_ms = std::cos(s_dTime_ms);

    // Each frame halves the weight of the past: an average of 60 followed by two frames at 30
    // gives 45, then 37.5.
    m_avgFPS = (m_avgFPS + m_FPS) * 0.5f;
    m_MaxFPS = std::max(m_MaxFPS, m_FPS);
    m_MinFPS = std::min(m_MinFPS, m_FPS);
    s_fInstSceneNodeElsp = 0;
}

void GlobalConfig::ResetClock() {
    // A zero `s_tTime` sends the next `_UpdateTime` through its first-frame branch.
    s_tTime = s_tTime_ms = s_unscaledTime = 0;
    s_dTime = s_dTime_ms = s_unscaledDeltaTime = 0;
    s_tSinTime = s_tCosTime = s_dSinTime = s_dCosTime = 0;
    s_tSinTime_ms = s_tCosTime_ms = s_dSinTime_ms = s_dCosTime_ms = 0;
    s_EngineUpdateSpeed = 1;
    s_frameCount = 0;
    m_FPS = m_avgFPS = 0;
    m_MinFPS = std::numeric_limits<float>::max();
    m_MaxFPS = std::numeric_limits<float>::lowest();
    s_fInstSceneNodeElsp = 0;
}

void GlobalConfig::SetTargetFPS(int32_t value) {
    // The minimum also keeps the division below away from zero.
    m_TargetFPS = std::max(value, 30);
    m_OneFrameTime = 1.0f / static_cast<float>(m_TargetFPS);
    runtime::FrameLoop::SetTargetRate(m_TargetFPS);
}

float GlobalConfig::OneFrameRestTime() {
    return m_OneFrameTime - static_cast<float>(GF::RealTimer() - GF::Timer());
}

void GlobalConfig::SetUseDebug(bool value) {
    s_UseDebug = value;
    if (value) {
        LDebug::SetLogPassLevel(0);
    } else if (LDebug::LogPassLevel() < 2) {
        LDebug::SetLogPassLevel(1);
    }
}

void GlobalConfig::SetUseRemoteFileServer(bool value) {
    s_IsMiniClient = value;
    // Passing false does not restore these three switches.
    if (value) {
        s_UseCache = false;
        s_NeedUnpackRes = false;
        s_UseDevelop = false;
    }
}

void GlobalConfig::SetPhoneSafeArea(const runtime::Rect& value) {
    const runtime::Rect screen{0, 0, static_cast<float>(runtime::Screen::Width()),
                               static_cast<float>(runtime::Screen::Height())};
    s_PhoneSafeArea = value;
    s_bHasPhoneSafeArea = value != screen;
    s_bPhoneSafeAreaChange = true;
}

int32_t GlobalConfig::GetDeviceLevel() {
    const runtime::Device& device = runtime::Device::Current();
    // Only a zero limit is filled in, so a value set beforehand stays.
    if (s_MaxLockResSize == 0) {
        s_MaxLockResSize = device.memoryMegabytes >= 2000 ? 60000000 : 30000000;
    }
    const int32_t phoneLevel = HardwareConfig::GetPhoneLevel();
    // Ratings 1 to 3 become 0 to 2; 0 means the GPU is unknown and the checks below decide.
    if (phoneLevel > 0) {
        return phoneLevel - 1;
    }
    if (device.processorMhz >= 2000 && device.memoryMegabytes > 2499) {
        return 2;
    }
    return device.processorMhz >= 1800 && device.memoryMegabytes >= 2000 ? 1 : 0;
}

const std::string& GlobalConfig::GetSystemInfo() {
    static const std::string info = "\nDeviceModel:" + runtime::Device::Current().model +
                                    ",\nGraphicsDevice:" + runtime::Device::Current().graphicsName + ",";
    return info;
}

const std::string& GlobalConfig::GetFlashPlayerVersion() {
    return Capabilities::version;
}

void GlobalConfig::AutoGC() {
    runtime::UnloadUnusedAssets();
}

}  // namespace LightQz
