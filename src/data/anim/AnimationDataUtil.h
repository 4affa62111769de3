#pragma once

#include "runtime/animation/Curve.h"

namespace LightQz {

/// Values between two single keys, for who has no whole curve. The keys' weights are not looked at, and the cubic goes
/// on outside of them.
struct AnimationDataUtil {
    using Key = runtime::CurveKey;

    /// The keys must differ in time.
    static float EvaluateByTime(const Key& pre, const Key& next, float time);
    /// `t` is 0 at the first key and 1 at the second.
    static float EvaluateByPrecent(const Key& pre, const Key& next, float t);
    /// The quadratic Bezier through x0 and x2.
    static float BeziorEvalute(float x0, float x1, float x2, float t);
};

}  // namespace LightQz
