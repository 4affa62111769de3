#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <type_traits>

/// Runs two pieces of work in turns and compares the best time of each, so that a busy machine disturbs neither more
/// than the other. What the work returns is dropped outside its time. Prints the ratio and answers whether it stays
/// within the limit.
template <class Work, class Floor>
bool WithinRatio(const char* what, double limit, Work work, Floor floor) {
    using Clock = std::chrono::steady_clock;
    const auto since = [](Clock::time_point start) {
        return std::chrono::duration<double, std::micro>(Clock::now() - start).count();
    };
    const auto time = [since](auto& run) {
        const auto start = Clock::now();
        if constexpr (std::is_void_v<decltype(run())>) {
            run();
            return since(start);
        } else {
            [[maybe_unused]] const auto result = run();
            return since(start);
        }
    };
    constexpr double kEnough = 1e6;  // microseconds
    constexpr int kLeast = 15;
    double best = 1e9, bestFloor = 1e9;
    const auto start = Clock::now();
    // Beyond the limit, a busy neighbour of the core may be what holds the work up: then there are more turns.
    const auto enough = [&] { return since(start) >= (best > limit * bestFloor ? 10 * kEnough : kEnough); };
    for (int i = 0; i < kLeast || !enough(); ++i) {
        best = std::min(best, time(work));
        bestFloor = std::min(bestFloor, time(floor));
    }
    const double ratio = best / bestFloor;
    std::printf("%s: %.1f us, %.2f times the floor of %.1f us (at most %.2f)\n", what, best, ratio, bestFloor, limit);
    return ratio <= limit;
}
