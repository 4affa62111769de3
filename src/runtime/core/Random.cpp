#include "runtime/core/Random.h"

#include <atomic>
#include <cmath>
#include <random>

namespace runtime {
namespace {

std::atomic<uint64_t>& State() {
    static std::atomic<uint64_t> state = std::random_device()();
    return state;
}

/// One step of SplitMix64. The state is a plain counter, so threads need no lock.
uint64_t Draw() {
    constexpr uint64_t kStep = 0x9E3779B97F4A7C15;
    uint64_t bits = State().fetch_add(kStep, std::memory_order_relaxed) + kStep;
    bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9;
    bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EB;
    return bits ^ (bits >> 31);
}

}  // namespace

void Random::Seed(uint64_t seed) {
    State() = seed;
}

float Random::Next() {
    constexpr int kBits = 24;  // as many as a float holds
    return static_cast<float>(Draw() >> (64 - kBits)) / static_cast<float>((1 << kBits) - 1);
}

float Random::Range(float low, float high) {
    return std::lerp(low, high, Next());
}

int32_t Random::Range(int32_t low, int32_t high) {
    if (high <= low) {
        return low;
    }
    const auto count = static_cast<uint64_t>(int64_t{high} - low);
    return static_cast<int32_t>(low + static_cast<int64_t>(Draw() % count));
}

}  // namespace runtime
