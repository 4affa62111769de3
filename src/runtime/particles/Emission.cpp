/*
 * Turns the time and distance of a step into a list of births. `Advance` cuts the step into
 * windows, one for each cycle it touches, and lets the bursts and then the two rates add births to
 * each. All draw on the same `room_`, so bursts come first when it is short. The carries hold
 * fractions of particles over to the next window, which makes low rates work with short steps.
 */
#include "runtime/particles/Emission.h"

#include <algorithm>

namespace runtime::particles {
namespace {

constexpr float kShortestDuration = 0.01f;
constexpr float kShortestBurstInterval = 0.0001f;
/// A step that spans more cycles than this skips the earlier ones.
constexpr double kMostCyclesInStep = 8;

}  // namespace

float Emission::Duration() const {
    return Within(settings_.main.duration, kShortestDuration, kLargestValue);
}

// Gives 0 during the start delay, when the time is negative, and 1 after the only cycle has ended.
float Emission::CycleTime() const {
    return Within(static_cast<float>(time_ / Duration()), 0, 1);
}

void Emission::Start(float delay) {
    running_ = true;
    time_ = -std::max(delay, 0.0f);
    timeCarry_ = distanceCarry_ = 0;
}

std::span<const Birth> Emission::Advance(float seconds, float distance, int32_t room, RandomStream& random) {
    births_.clear();
    room_ = room;
    if (!running_) {
        return {};
    }
    const EmissionModule& emission = settings_.emission;
    const double duration = Duration();
    double end = time_ + seconds;
    if (settings_.main.loop && end > duration * (kMostCyclesInStep + 1)) {
        // With a duration of 1, an end of 100.25 becomes 8.25, so the position within the cycle is
        // kept.
        end = std::fmod(end, duration) + duration * kMostCyclesInStep;
        time_ = 0;
    }
    while (end > 0) {
        // Times count from the start of the current cycle. With a duration of 5, a step from 4 to
        // 7 gives the window 4 to 5 with `stepEnd` 7, then 0 to 2 with `stepEnd` 2.
        const Window window{std::clamp(time_, 0.0, duration), std::min(end, duration), end};
        for (const EmissionModule::Burst& burst : emission.bursts) {
            EmitBurst(burst, window, random);
        }
        const double length = window.to - window.from;
        const auto middle = static_cast<float>((window.from + length / 2) / duration);
        EmitEvenly(emission.rateOverTime.At(middle, random.Next()) * length, timeCarry_, window);
        EmitEvenly(emission.rateOverDistance.At(middle, random.Next()) * (distance * length / seconds), distanceCarry_,
                   window);
        if (end < duration) {
            break;
        }
        if (!settings_.main.loop) {
            running_ = false;
            break;
        }
        time_ = 0;
        end -= duration;
    }
    time_ = end;
    return births_;
}

void Emission::EmitBurst(const EmissionModule::Burst& burst, const Window& window, RandomStream& random) {
    const int32_t least = std::max(std::min(burst.minCount, burst.maxCount), 0);
    const int32_t most = std::max(burst.minCount, burst.maxCount);
    if (most <= 0) {
        return;
    }
    const double start = Within(burst.time, 0, kLargestValue);
    const double interval = Within(burst.repeatInterval, kShortestBurstInterval, kLargestValue);
    // Counts the repeats strictly before `time`. With a start of 1 and an interval of 0.5, the
    // window 1 to 2 gets repeats 0 and 1; the one at 2 falls into the next window.
    const auto repeatsBefore = [&](double time) {
        const auto count = static_cast<int64_t>(std::max(std::ceil((time - start) / interval), 0.0));
        return burst.cycleCount > 0 ? std::min<int64_t>(count, burst.cycleCount) : count;
    };
    const int64_t end = repeatsBefore(window.to);
    // If not all repeats fit, the latest are taken, because their particles are the most likely to be still alive.
    const int64_t fitting = room_ / std::max(least, 1) + 1;
    for (int64_t repeat = std::max(repeatsBefore(window.from), end - fitting); repeat < end && room_ > 0; ++repeat) {
        const auto wanted = static_cast<int32_t>(least + (most - least + 1.0) * random.Next());
        const int32_t size = std::min(wanted, room_);
        for (int32_t i = 0; i < size; ++i) {
            Add(start + static_cast<double>(repeat) * interval, window, i, size);
        }
    }
}

/// Spreads `count` particles evenly over the window. If they do not all fit, the latest are taken.
void Emission::EmitEvenly(double count, double& carry, const Window& window) {
    // Also true for NaN, which the distance rate yields when `seconds` is 0.
    if (!(count > 0)) {
        return;
    }
    const double due = std::floor(carry + count);
    // A carry of 0.5 and a count of 2.25 give 2 births and a new carry of 0.75. They lie 1.75 and
    // 0.75 spacings before the window's end. Births that lack room are not made up for later.
    carry = carry + count - due;
    const double spacing = (window.to - window.from) / count;
    for (auto later = static_cast<int32_t>(std::min<double>(due, room_)) - 1; later >= 0; --later) {
        Add(std::max(window.to - (carry + later) * spacing, window.from), window, 0, 0);
    }
}

void Emission::Add(double time, const Window& window, int32_t burstIndex, int32_t burstSize) {
    births_.push_back({static_cast<float>(std::max(window.stepEnd - time, 0.0)), static_cast<float>(time / Duration()),
                       burstIndex, burstSize});
    --room_;
}

}  // namespace runtime::particles
