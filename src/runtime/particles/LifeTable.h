#pragma once

#include <vector>

#include "runtime/particles/ParticleMath.h"
#include "runtime/particles/ParticleValues.h"

namespace runtime::particles {

/// Three curves or a gradient over a particle's life, sampled in advance, because the simulation reads them for every
/// particle in every frame.
class LifeTable {
public:
    /// `trait` selects the random number with which a particle chooses between the minimum and the maximum.
    explicit LifeTable(Trait trait) : trait_(trait) {}

    /// Bakes the curves into x, y and z. The fourth value is 0.
    void Bake(const MinMaxCurve& x, const MinMaxCurve& y, const MinMaxCurve& z);
    void Bake(const MinMaxGradient& colors);
    void Clear();
    bool Empty() const { return high_.empty(); }

    /// `life` must lie between 0 and 1, and the table must not be empty.
    Float4 At(float life, uint32_t seed) const {
        const float position = (randomPoint_ ? RandomOf(seed, trait_) : life) * segments_;
        const auto index = static_cast<int32_t>(position);
        const float blend = position - static_cast<float>(index);
        const Float4 high = high_[index].At(blend);
        if (low_.empty()) {
            return high;
        }
        const Float4 low = low_[index].At(blend);
        return low + (high - low) * Choice(seed);
    }

private:
    struct Segment {
        Float4 start, change;
        Float4 At(float blend) const { return start + change * blend; }
    };

    Float4 Choice(uint32_t seed) const {
        const float choice = RandomOf(seed, trait_);
        // Each axis of a velocity makes its own choice, so that particles scatter in a volume and not along a line.
        return trait_ == Trait::Velocity ? Float4{choice, RandomOf(seed + 1, trait_), RandomOf(seed + 2, trait_), 0}
                                         : Float4{choice, choice, choice, choice};
    }
    /// `valueAt` takes the time and the random number. A stepped table does not blend between its samples.
    template <class Function>
    void Sample(const Function& valueAt, bool varies, bool hasRange, bool stepped);

    Trait trait_;
    bool randomPoint_ = false;  // Each particle keeps one random point of the table.
    float segments_ = 0;
    std::vector<Segment> high_;
    std::vector<Segment> low_;  // Empty unless each particle chooses between two values.
};

}  // namespace runtime::particles
