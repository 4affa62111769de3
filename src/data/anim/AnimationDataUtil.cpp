/*
 * Interpolates between two keys with a cubic Hermite polynomial, and along a quadratic Bezier
 * curve.
 */
#include "data/anim/AnimationDataUtil.h"

#include <cmath>
#include <limits>

namespace LightQz {

float AnimationDataUtil::EvaluateByTime(const Key& pre, const Key& next, float time) {
    return EvaluateByPrecent(pre, next, (time - pre.time) / (next.time - pre.time));
}

float AnimationDataUtil::EvaluateByPrecent(const Key& pre, const Key& next, float t) {
    // A tangent this large, or infinite, marks a step: the first key's value holds, even at t = 1.
    constexpr float kStep = std::numeric_limits<float>::max();
    if (std::abs(pre.outTangent) >= kStep || std::abs(next.inTangent) >= kStep) {
        return pre.value;
    }
    // Tangents are slopes per unit of time, so the length scales them to the range of t.
    const float length = next.time - pre.time;
    const float t2 = t * t;
    const float t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * pre.value + (t3 - 2 * t2 + t) * pre.outTangent * length +
           (t3 - t2) * next.inTangent * length + (3 * t2 - 2 * t3) * next.value;
}

float AnimationDataUtil::BeziorEvalute(float x0, float x1, float x2, float t) {
    const float r = 1 - t;
    return r * r * x0 + 2 * t * r * x1 + t * t * x2;
}

}  // namespace LightQz
