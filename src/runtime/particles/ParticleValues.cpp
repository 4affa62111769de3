/*
 * Evaluates the curves and gradients that particle settings are made of. The mode selects which
 * members count, time picks the point on a curve or gradient, and random blends between minimum
 * and maximum. Results pass through Bounded, so that odd settings do not spread into the
 * simulation. The Describe functions register the modes and members by name.
 */
#include "runtime/particles/ParticleValues.h"

#include "runtime/particles/ParticleMath.h"

namespace runtime {

using particles::Bounded;

float MinMaxCurve::At(float time, float random) const {
    switch (mode) {
        case Mode::Curve: return Bounded(curveMax.At(time) * multiplier);
        // With curves at 1 and 3, a random value of 0.25 and a multiplier of 2, the result is (1 +
        // 0.25 * 2) * 2 = 3.
        case Mode::TwoCurves: return Bounded(Lerp(curveMin.At(time), curveMax.At(time), random) * multiplier);
        // The ends are bounded before blending, because interpolating between infinite values can
        // give NaN. The multiplier is left out on purpose, as it belongs to the curves.
        case Mode::TwoConstants: return Lerp(Bounded(constantMin), Bounded(constantMax), random);
        default: return Bounded(constantMax);
    }
}

Color MinMaxGradient::At(float time, float random) const {
    switch (mode) {
        case Mode::Gradient: return Bounded(gradientMax.At(time));
        case Mode::TwoColors: return Bounded(Lerp(colorMin, colorMax, random));
        case Mode::TwoGradients: return Bounded(Lerp(gradientMin.At(time), gradientMax.At(time), random));
        // Random takes the place of time here, so the colour does not change with time as long as
        // the caller passes the same random value.
        case Mode::RandomColor: return Bounded(gradientMax.At(random));
        default: return Bounded(colorMax);
    }
}

void Describe(TypeInfo<MinMaxCurve::Mode>& type) {
    using enum MinMaxCurve::Mode;
    type.Name("NativeEngine.MinMaxCurveMode")
        .Value("Constant", Constant)
        .Value("Curve", Curve)
        .Value("TwoCurves", TwoCurves)
        .Value("TwoConstants", TwoConstants);
}

void MinMaxCurve::Describe(TypeInfo<MinMaxCurve>& type) {
    type.Name("NativeEngine.MinMaxCurve")
        .Field("mode", &MinMaxCurve::mode)
        .Field("constantMin", &MinMaxCurve::constantMin)
        .Field("constantMax", &MinMaxCurve::constantMax)
        .Field("multiplier", &MinMaxCurve::multiplier)
        .Field("curveMin", &MinMaxCurve::curveMin)
        .Field("curveMax", &MinMaxCurve::curveMax);
}

void Describe(TypeInfo<MinMaxGradient::Mode>& type) {
    using enum MinMaxGradient::Mode;
    type.Name("NativeEngine.MinMaxGradientMode")
        .Value("Color", Color)
        .Value("Gradient", Gradient)
        .Value("TwoColors", TwoColors)
        .Value("TwoGradients", TwoGradients)
        .Value("RandomColor", RandomColor);
}

void MinMaxGradient::Describe(TypeInfo<MinMaxGradient>& type) {
    type.Name("NativeEngine.MinMaxGradient")
        .Field("mode", &MinMaxGradient::mode)
        .Field("colorMin", &MinMaxGradient::colorMin)
        .Field("colorMax", &MinMaxGradient::colorMax)
        .Field("gradientMin", &MinMaxGradient::gradientMin)
        .Field("gradientMax", &MinMaxGradient::gradientMax);
}

}  // namespace runtime
