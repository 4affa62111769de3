#pragma once

#include "runtime/animation/Curve.h"

namespace LightQz {

/// Evaluates the curve segment between two keys. Key weights are ignored, and the cubic is extrapolated outside the
/// keys.
struct AnimationDataUtil {
    using Key = runtime::CurveKey;

    /// The keys must differ in time.
    static float EvaluateByTime(const Key& pre, const Key& next, float time);
    /// `t` is 0 at the first key and 1 at the second.
    static float EvaluateByPrecent(const Key& pre, const Key& next, float t);
    /// Evaluates the quadratic Bezier curve from x0 to x2 with control point x1.
    static float BeziorEvalute(float x0, float x1, float x2, float t);
};

}  // namespace LightQz
