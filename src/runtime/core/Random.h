#pragma once

#include <cstdint>

namespace runtime {

/// The process's random numbers. Any thread; the same seed gives the same row of numbers.
class Random {
public:
    static void Seed(uint64_t seed);
    /// 0 to 1, both included.
    static float Next();
    /// `low` to `high`, both included.
    static float Range(float low, float high);
    /// `low` up to but not including `high`; `low` when the range is empty.
    static int32_t Range(int32_t low, int32_t high);
};

}  // namespace runtime
