/*
 * Combines a real-time clock, which tests can freeze, with frame values that change when a frame
 * is stepped. `StepFrame` measures the real time since the previous step and adds it to the scaled
 * and unscaled totals. `Now` and `Delta` read a separate shown pair, which a fixed step replaces
 * and `LeaveFixedStep` restores from the frame.
 */
#include "runtime/core/Clock.h"

#include <atomic>
#include <chrono>
#include <cmath>
#include <ctime>
#include <limits>

namespace runtime {
namespace {

using Steady = std::chrono::steady_clock;

const Steady::time_point processStart = Steady::now();

// What tests set; read from any thread.
std::atomic<double> frozen = std::numeric_limits<double>::quiet_NaN();
std::atomic<bool> utcSet = false;
std::atomic<int64_t> utcAtStart = 0;  // at real time 0
std::atomic<int32_t> zone = 0;

// These fields are neither atomic nor locked, so their getters belong on the thread that steps the
// frames.
struct Frame {
    int32_t number = 0;
    double start = std::numeric_limits<double>::quiet_NaN();  // none yet
    double now = 0;
    double unscaledNow = 0;
    float delta = 0;
    float unscaledDelta = 0;
    float scale = 1;
    // The values that `Now` and `Delta` return: those of the frame, or those of the current fixed step.
    double shownNow = 0;
    float shownDelta = 0;
};
constinit Frame frame;

}  // namespace

double Time::Real() {
    const double still = frozen.load(std::memory_order_relaxed);
    return std::isnan(still) ? std::chrono::duration<double>(Steady::now() - processStart).count() : still;
}

int32_t Time::FrameNumber() {
    return frame.number;
}

double Time::FrameStart() {
    return std::isnan(frame.start) ? 0 : frame.start;
}

double Time::Now() {
    return frame.shownNow;
}

float Time::Delta() {
    return frame.shownDelta;
}

double Time::UnscaledNow() {
    return frame.unscaledNow;
}

float Time::UnscaledDelta() {
    return frame.unscaledDelta;
}

float Time::ForShaders(double seconds) {
    // At 0.001 Hz exactly 9 cycles fit into the period, so the wrap falls on the start of a cycle.
    // Example: 9000.25 becomes 0.25.
    constexpr double kPeriod = 9000;
    return static_cast<float>(std::fmod(seconds, kPeriod));
}

float Time::Scale() {
    return frame.scale;
}

void Time::SetScale(float scale) {
    // A NaN fails the comparison, too, and becomes 0.
    frame.scale = scale > 0 ? scale : 0;  // time never runs backwards
}

int64_t Time::UtcMilliseconds() {
    if (utcSet) {
        return utcAtStart + std::llround(Real() * 1000);
    }
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

int32_t Time::ZoneMinutes() {
    if (utcSet) {
        return zone;
    }
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return static_cast<int32_t>(local.tm_gmtoff / 60);
}

void Time::Freeze(double real) {
    frozen = real;
    frame.start = real;
}

void Time::Advance(double seconds) {
    // Unless the clock is frozen, the sum stays NaN and real time keeps running.
    frozen = frozen + seconds;
}

void Time::Thaw() {
    frozen = std::numeric_limits<double>::quiet_NaN();
    utcSet = false;
    // `Real` already follows the steady clock here, so the next frame does not count the jump away
    // from the frozen time.
    frame.start = Real();
}

void Time::SetUtc(int64_t milliseconds, int32_t zoneMinutes) {
    // Example: 5000 set at real time 2 stores 3000, so at real time 3.5 the date reads 6500.
    utcAtStart = milliseconds - std::llround(Real() * 1000);
    zone = zoneMinutes;
    // Set last, so that a thread that sees the flag turn true also sees the date and zone.
    utcSet = true;
}

void Time::StepFrame() {
    const double real = Real();
    const double passed = std::isnan(frame.start) ? 0 : real - frame.start;
    ++frame.number;
    frame.start = real;
    frame.unscaledDelta = static_cast<float>(passed);
    // Example: 0.02 s at scale 0.5 gives a delta of 0.01, while the unscaled delta stays 0.02.
    frame.delta = static_cast<float>(passed * frame.scale);
    frame.unscaledNow += passed;
    frame.now += passed * frame.scale;
    LeaveFixedStep();
}

void Time::EnterFixedStep(double now, float step) {
    frame.shownNow = now;
    frame.shownDelta = step;
}

void Time::LeaveFixedStep() {
    frame.shownNow = frame.now;
    frame.shownDelta = frame.delta;
}

}  // namespace runtime
