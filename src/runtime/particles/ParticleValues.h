#pragma once

#include "runtime/animation/Curve.h"
#include "runtime/animation/Gradient.h"

namespace runtime {

/// A number of a particle system that may vary over time and from particle to particle. The modes with one value use
/// the maximum. An unknown mode evaluates like `Constant`.
struct MinMaxCurve {
    enum class Mode : int32_t { Constant, Curve, TwoCurves, TwoConstants };

    MinMaxCurve(float constant = 0) : constantMax(constant) {}
    /// `time` runs from 0 to 1, and `random` chooses between the minimum and the maximum. The result is always finite.
    float At(float time, float random) const;

    Mode mode = Mode::Constant;
    float constantMin = 0, constantMax = 0;
    float multiplier = 1;  // It applies only to the curves.
    AnimationCurve curveMin, curveMax;

    bool operator==(const MinMaxCurve&) const = default;
    static void Describe(TypeInfo<MinMaxCurve>& type);
};

/// A colour of a particle system, like `MinMaxCurve`. `RandomColor` takes a random point of the maximum gradient.
struct MinMaxGradient {
    enum class Mode : int32_t { Color, Gradient, TwoColors, TwoGradients, RandomColor };

    Color At(float time, float random) const;

    Mode mode = Mode::Color;
    Color colorMin = kWhite, colorMax = kWhite;
    Gradient gradientMin, gradientMax;

    bool operator==(const MinMaxGradient&) const = default;
    static void Describe(TypeInfo<MinMaxGradient>& type);
};

void Describe(TypeInfo<MinMaxCurve::Mode>& type);
void Describe(TypeInfo<MinMaxGradient::Mode>& type);

}  // namespace runtime
