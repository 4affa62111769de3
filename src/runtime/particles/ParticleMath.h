#pragma once

#include <bit>
#include <cstdint>

#include "runtime/math/Vectors.h"

// Number helpers of the particle classes.

namespace runtime::particles {

/// Limits a value to a range. NaN gives `low`.
constexpr float Within(float value, float low, float high) {
    return value > low ? (value < high ? value : high) : low;
}

/// Settings come from files and may hold any value. `Bounded` turns NaN into 0 and limits the rest to this magnitude,
/// so that the products which the simulation forms stay finite.
constexpr float kLargestValue = 1e6f;

constexpr float Bounded(float value) {
    return value == value ? Within(value, -kLargestValue, kLargestValue) : 0;
}
constexpr Vec3 Bounded(Vec3 v) {
    return {Bounded(v.x), Bounded(v.y), Bounded(v.z)};
}
constexpr Color Bounded(Color c) {
    return {Bounded(c.r), Bounded(c.g), Bounded(c.b), Bounded(c.a)};
}

inline Vec3 Abs(Vec3 v) {
    return {std::abs(v.x), std::abs(v.y), std::abs(v.z)};
}

/// The unit vector along `v`, or `fallback` if there is none. Unlike `Normalize` it accepts very short vectors, because
/// artists orient resting particles with a tiny speed.
inline Vec3 DirectionOr(Vec3 v, Vec3 fallback) {
    const float squared = Dot(v, v);
    return squared > 1e-30f && squared < 1e36f ? v / std::sqrt(squared) : fallback;
}

/// Four floats that the processor computes in one instruction. The loops over all particles hold vectors and colours in
/// it, which makes them about twice as fast as with `Vec3`.
using Float4 [[gnu::vector_size(16)]] = float;

inline Float4 Wide(Vec3 v, float w = 0) {
    return Float4{v.x, v.y, v.z, w};
}
inline Float4 Wide(Color color) {
    return std::bit_cast<Float4>(color);
}
inline Vec3 Xyz(Float4 v) {
    return {v[0], v[1], v[2]};
}
// Both return the value of `b` where that of `a` is NaN.
inline Float4 Least(Float4 a, Float4 b) {
    return a < b ? a : b;
}
inline Float4 Most(Float4 a, Float4 b) {
    return a > b ? a : b;
}

/// The random choices that stay the same throughout a particle's life.
enum class Trait : uint32_t { Gravity, Velocity, Limit, Color, Size, Spin, Frame, StartFrame, Row, FlipU, FlipV };

constexpr uint32_t Scramble(uint32_t bits) {
    bits = (bits ^ bits >> 16) * 0x7FEB352DU;
    bits = (bits ^ bits >> 15) * 0x846CA68BU;
    return bits ^ bits >> 16;
}

/// A number from 0 up to but not including 1 that depends only on the arguments. A particle stores one seed instead of
/// a number for each trait.
constexpr float RandomOf(uint32_t seed, Trait trait) {
    return static_cast<float>(Scramble(seed + static_cast<uint32_t>(trait) * 0x9E3779B9U) >> 8) * 0x1p-24f;
}

/// The random number generator of one particle system, so that a fixed seed repeats an effect exactly.
class RandomStream {
public:
    explicit RandomStream(uint32_t seed = 0) : state_(Scramble(seed)) {}

    uint32_t NextSeed() { return Scramble(state_ += 0x9E3779B9U); }
    /// From 0 up to but not including 1.
    float Next() { return static_cast<float>(NextSeed() >> 8) * 0x1p-24f; }

private:
    uint32_t state_;
};

}  // namespace runtime::particles
