/*
 * Turns curves and gradients into evenly spaced samples that `At` can blend without evaluating
 * them again. Both `Bake` overloads wrap their source in a `valueAt` callback and pass it to
 * `Sample`, which fills `high_` and, for two-valued modes, `low_`.
 */
#include "runtime/particles/LifeTable.h"

namespace runtime::particles {

void LifeTable::Clear() {
    high_.clear();
    low_.clear();
}

template <class Function>
void LifeTable::Sample(const Function& valueAt, bool varies, bool hasRange, bool stepped) {
    constexpr int32_t kSegments = 128;
    // A constant needs one entry. With 0 segments, `At` multiplies life by 0 and reads index 0.
    const int32_t segments = varies ? kSegments : 0;
    segments_ = static_cast<float>(segments);
    const auto fill = [&](std::vector<Segment>& table, float random) {
        // The extra entry serves a life of exactly 1, which gives index 128. Its `change` stays
        // zero, as do all changes of a stepped table.
        table.assign(segments + 1, Segment());
        for (int32_t i = 0; i <= segments; ++i) {
            table[i].start = valueAt(static_cast<float>(i) / kSegments, random);
            if (i > 0 && !stepped) {
                table[i - 1].change = table[i].start - table[i - 1].start;
            }
        }
    };
    Clear();
    fill(high_, 1);
    if (hasRange) {
        fill(low_, 0);
    }
}

void LifeTable::Bake(const MinMaxCurve& x, const MinMaxCurve& y, const MinMaxCurve& z) {
    using enum MinMaxCurve::Mode;
    const auto any = [&](MinMaxCurve::Mode mode) { return x.mode == mode || y.mode == mode || z.mode == mode; };
    const auto valueAt = [&](float time, float random) {
        return Float4{x.At(time, random), y.At(time, random), z.At(time, random), 0};
    };
    Sample(valueAt, any(Curve) || any(TwoCurves), any(TwoCurves) || any(TwoConstants), false);
}

void LifeTable::Bake(const MinMaxGradient& colors) {
    using Mode = MinMaxGradient::Mode;
    randomPoint_ = colors.mode == Mode::RandomColor;
    // For a random colour the table runs over the random number instead of time, so the sample
    // position is passed as both.
    const auto valueAt = [&](float time, float random) { return Wide(colors.At(time, randomPoint_ ? time : random)); };
    Sample(valueAt, colors.mode == Mode::Gradient || colors.mode == Mode::TwoGradients || randomPoint_,
           colors.mode == Mode::TwoColors || colors.mode == Mode::TwoGradients,
           colors.gradientMax.mode == Gradient::Mode::Fixed);
}

}  // namespace runtime::particles
