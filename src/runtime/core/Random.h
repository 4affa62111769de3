#pragma once

#include <cstdint>

namespace runtime {

/// The process-wide random number generator, usable from any thread. The same seed gives the same sequence.
class Random {
public:
    static void Seed(uint64_t seed);
    /// Returns a number from 0 to 1 inclusive.
    static float Next();
    /// Returns a number from `low` to `high` inclusive.
    static float Range(float low, float high);
    /// Returns an integer from `low` up to but not including `high`, or `low` if the range is empty.
    static int32_t Range(int32_t low, int32_t high);
};

}  // namespace runtime
