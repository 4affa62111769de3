#pragma once

#include <vector>

#include "runtime/particles/ParticleMath.h"
#include "runtime/particles/ParticleValues.h"

namespace runtime::particles {

/// A curve or gradient over a particle's life, sampled in advance, because the simulation reads it for every particle
/// in every frame.
template <class Value>
class LifeTable {
public:
    void Bake(const MinMaxCurve& curve) {
        using enum MinMaxCurve::Mode;
        Sample(curve, curve.mode == Curve || curve.mode == TwoCurves,
               curve.mode == TwoCurves || curve.mode == TwoConstants);
    }
    void Bake(const MinMaxGradient& colors) {
        using enum MinMaxGradient::Mode;
        const bool overTime = colors.mode == Gradient || colors.mode == TwoGradients;
        randomPoint_ = colors.mode == RandomColor;
        stepped_ = (overTime || randomPoint_) && colors.gradientMax.mode == runtime::Gradient::Mode::Fixed;
        Sample(colors, overTime || randomPoint_, colors.mode == TwoColors || colors.mode == TwoGradients);
    }

    /// `life` must lie between 0 and 1. The table must have been baked.
    Value At(float life, uint32_t seed, Trait trait) const {
        const float position = (randomPoint_ ? RandomOf(seed, trait) : life) * segments_;
        const auto index = static_cast<int32_t>(position);
        const float blend = stepped_ ? 0 : position - static_cast<float>(index);
        const Value high = Mix(high_[index], high_[index + 1], blend);
        return low_.empty() ? high : Mix(Mix(low_[index], low_[index + 1], blend), high, RandomOf(seed, trait));
    }

private:
    static constexpr int32_t kSegments = 128;

    static Value Mix(Value a, Value b, float blend) { return a + (b - a) * blend; }

    template <class Source>
    void Sample(const Source& source, bool varies, bool hasRange) {
        const int32_t segments = varies ? kSegments : 0;
        segments_ = static_cast<float>(segments);
        high_.clear();
        low_.clear();
        // The sample after the end lets `At` blend without a test for the last segment.
        for (int32_t i = 0; i <= segments + 1; ++i) {
            const float time = Within(static_cast<float>(i) / kSegments, 0, 1);
            high_.push_back(source.At(time, randomPoint_ ? time : 1));
            if (hasRange) {
                low_.push_back(source.At(time, 0));
            }
        }
    }

    std::vector<Value> high_;
    std::vector<Value> low_;  // Empty unless each particle chooses between two values.
    float segments_ = 0;
    bool stepped_ = false;      // Neighbouring samples are not blended.
    bool randomPoint_ = false;  // Each particle keeps one random point of the table.
};

}  // namespace runtime::particles
