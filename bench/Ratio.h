#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>

/// Runs two pieces of work in turns and compares the best time of each, so that a busy machine disturbs neither more
/// than the other. Prints the ratio and answers whether it stays within the limit.
template <class Work, class Floor>
bool WithinRatio(const char* what, double limit, Work work, Floor floor) {
    const auto time = [](auto& run) {
        const auto start = std::chrono::steady_clock::now();
        run();
        return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
    };
    double best = 1e9, bestFloor = 1e9;
    for (int i = 0; i < 2000; ++i) {
        best = std::min(best, time(work));
        bestFloor = std::min(bestFloor, time(floor));
    }
    const double ratio = best / bestFloor;
    std::printf("%s: %.1f us, %.2f times the floor of %.1f us (at most %.2f)\n", what, best, ratio, bestFloor, limit);
    return ratio <= limit;
}
