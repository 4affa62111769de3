/*
 * Evaluates keyframed curves and edits their keys. At brings a time outside the keys back into
 * range with WrapTime, looks for the segment around it and passes the two keys of that segment to
 * Between, which chooses a step, a Hermite spline or a weighted Bezier. SetKeys, Add and Move keep
 * the keys sorted and free of NaN times, because both the segment search and the insertion search
 * are binary and do not check the order.
 */
#include "runtime/animation/Curve.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace runtime {
namespace {

const Described<WrapMode> describedWrapMode;
const Described<CurveKey> describedKey;
const Described<AnimationCurve> describedCurve;

constexpr float kThird = 1.0f / 3;

/// The inner points of a cubic Bezier from 0 to 1 are `a` and `b`.
float Bezier(float a, float b, float s) {
    const float r = 1 - s;
    return 3 * r * r * s * a + 3 * r * s * s * b + s * s * s;
}

/// Returns the parameter at which the monotonic Bezier curve reaches `x`.
float FindOnBezier(float a, float b, float x) {
    // Newton steps inside a shrinking bracket. Starting at `x` is already exact when both weights
    // are a third, since the curve then reduces to x = s.
    float low = 0, high = 1, s = x;
    for (int step = 0; step < 24; ++step) {
        const float miss = Bezier(a, b, s) - x;
        if (std::abs(miss) < 1e-6f) {
            break;
        }
        (miss > 0 ? high : low) = s;
        const float r = 1 - s;
        const float slope = 3 * r * r * a + 6 * r * s * (b - a) + 3 * s * s * (1 - b);
        s -= miss / slope;
        // Written as a negation so that a NaN from a zero slope, like a step that leaves the
        // bracket, falls back to halving it.
        if (!(s > low && s < high)) {
            s = (low + high) / 2;
        }
    }
    return s;
}

float Between(const CurveKey& a, const CurveKey& b, float time) {
    constexpr float kInfinite = std::numeric_limits<float>::max();
    // Either infinite tangent, or a NaN one, holds the value of the earlier key for the whole
    // segment.
    if (!(std::abs(a.outTangent) < kInfinite && std::abs(b.inTangent) < kInfinite)) {
        return a.value;
    }
    const float length = b.time - a.time;
    const float t = (time - a.time) / length;
    const bool weightedOut = (a.weighted & 2) != 0;
    const bool weightedIn = (b.weighted & 1) != 0;
    if (weightedOut || weightedIn) {
        // Weights within 0 to 1 keep the time axis of the Bezier monotonic, which FindOnBezier
        // needs. An unweighted side gets a third, the weight at which Bezier and Hermite agree.
        const float out = weightedOut ? std::clamp(a.outWeight, 0.0f, 1.0f) : kThird;
        const float in = weightedIn ? std::clamp(b.inWeight, 0.0f, 1.0f) : kThird;
        const float s = FindOnBezier(out, 1 - in, t);
        const float r = 1 - s;
        return r * r * r * a.value + 3 * r * r * s * (a.value + a.outTangent * out * length) +
               3 * r * s * s * (b.value - b.inTangent * in * length) + s * s * s * b.value;
    }
    // Tangents are slopes per unit of time, so they are scaled by the segment length. With flat
    // tangents and values 0 and 1, t = 0.25 gives 3 * 0.0625 - 2 * 0.015625 = 0.15625.
    const float t2 = t * t;
    const float t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * a.outTangent * length +
           (t3 - t2) * b.inTangent * length + (3 * t2 - 2 * t3) * b.value;
}

}  // namespace

void Describe(TypeInfo<WrapMode>& type) {
    type.Name("NativeEngine.WrapMode")
        .Value("Default", WrapMode::Default)
        .Value("Once", WrapMode::Once)
        .Value("Loop", WrapMode::Loop)
        .Value("PingPong", WrapMode::PingPong)
        .Value("ClampForever", WrapMode::ClampForever);
}

void Describe(TypeInfo<CurveKey>& type) {
    type.Name("NativeEngine.CurveKey")
        .Field("time", &CurveKey::time)
        .Field("value", &CurveKey::value)
        .Field("inTangent", &CurveKey::inTangent)
        .Field("outTangent", &CurveKey::outTangent)
        .Field("inWeight", &CurveKey::inWeight)
        .Field("outWeight", &CurveKey::outWeight)
        .Field("weightedMode", &CurveKey::weighted);
}

void AnimationCurve::Describe(TypeInfo<AnimationCurve>& type) {
    // Going through SetKeys means that keys assigned through the description are sorted and
    // filtered too.
    type.Name("NativeEngine.AnimationCurve")
        .Property("keys", &AnimationCurve::Keys, &AnimationCurve::SetKeys)
        .Field("preWrapMode", &AnimationCurve::before)
        .Field("postWrapMode", &AnimationCurve::after);
}

float WrapTime(double time, float length, WrapMode mode) {
    if (!(length > 0)) {
        return 0;
    }
    if (time >= 0 && time <= length) {
        return static_cast<float>(time);
    }
    // Rounding down also handles negative times: with length 3, time 7 gives 7 - 2 * 3 = 1 and
    // time -1 gives -1 + 3 = 2. The clamp catches rounding errors.
    if (mode == WrapMode::Loop && std::isfinite(time)) {
        return std::clamp(static_cast<float>(time - std::floor(time / length) * length), 0.0f, length);
    }
    // Loops over a there-and-back track of double length, then folds it at the middle: with length
    // 3, time 4 gives 3 - |4 - 3| = 2.
    if (mode == WrapMode::PingPong && std::isfinite(time)) {
        return length - std::abs(WrapTime(time, 2 * length, WrapMode::Loop) - length);
    }
    return time > 0 ? length : 0;
}

AnimationCurve AnimationCurve::Linear(float startTime, float startValue, float endTime, float endValue) {
    const float slope = endTime != startTime ? (endValue - startValue) / (endTime - startTime) : 0;
    return AnimationCurve({{startTime, startValue, 0, slope}, {endTime, endValue, slope, 0}});
}

AnimationCurve AnimationCurve::EaseInOut(float startTime, float startValue, float endTime, float endValue) {
    // The tangents stay 0, so the curve leaves the first key and reaches the second one flat.
    return AnimationCurve({{startTime, startValue}, {endTime, endValue}});
}

float AnimationCurve::At(double elapsed, int32_t& segment) const {
    if (keys_.empty()) {
        return 0;
    }
    const CurveKey& first = keys_.front();
    const CurveKey& last = keys_.back();
    auto time = static_cast<float>(elapsed);
    // The negation also sends a NaN time through WrapTime, which turns it into offset 0.
    if (!(time >= first.time && time <= last.time)) {
        const WrapMode mode = time > last.time ? after : before;
        time = first.time + WrapTime(elapsed - first.time, last.time - first.time, mode);
    }
    if (!(time < last.time)) {  // also true for NaN, which non-finite key times can produce
        return last.value;
    }
    const auto holds = [&](std::size_t i) {
        return i + 1 < keys_.size() && keys_[i].time <= time && time < keys_[i + 1].time;
    };
    // Tries the cached segment, then the one after it, before searching. A stale index, for
    // instance after keys were removed, fails the test and leads to the search.
    std::size_t i = static_cast<uint32_t>(segment);
    if (!holds(i) && !holds(++i)) {
        // The time is at least that of the first key and below that of the last, so this index
        // always has a key on both sides. Among keys with equal times the last one starts the
        // segment.
        i = std::ranges::upper_bound(keys_, time, {}, &CurveKey::time) - keys_.begin() - 1;
    }
    segment = static_cast<int32_t>(i);
    return Between(keys_[i], keys_[i + 1], time);
}

void AnimationCurve::SetKeys(std::vector<CurveKey> keys) {
    // NaN has no place in the order, so these keys must go before the sort.
    std::erase_if(keys, [](const CurveKey& key) { return std::isnan(key.time); });
    std::ranges::stable_sort(keys, {}, &CurveKey::time);
    keys_ = std::move(keys);
}

int32_t AnimationCurve::Add(const CurveKey& key) {
    const auto position = std::ranges::lower_bound(keys_, key.time, {}, &CurveKey::time);
    if (std::isnan(key.time) || (position != keys_.end() && position->time == key.time)) {
        return -1;
    }
    return static_cast<int32_t>(keys_.insert(position, key) - keys_.begin());
}

int32_t AnimationCurve::Move(int32_t index, const CurveKey& key) {
    CheckIndex(index);
    const float oldTime = keys_[index].time;
    // With keys at 0, 1 and 2, moving key 0 to 1.5 returns 1. Moving it to 2 fails in Add, so the
    // key goes back to index 0 with its new value and its old time 0.
    if (key.time != oldTime) {
        keys_.erase(keys_.begin() + index);
        const int32_t moved = Add(key);
        if (moved >= 0) {
            return moved;
        }
        keys_.insert(keys_.begin() + index, key);
    }
    keys_[index] = key;
    keys_[index].time = oldTime;
    return index;
}

void AnimationCurve::Remove(int32_t index) {
    CheckIndex(index);
    keys_.erase(keys_.begin() + index);
}

void AnimationCurve::CheckIndex(int32_t index) const {
    if (index < 0 || index >= static_cast<int32_t>(keys_.size())) {
        throw IndexError("The curve has no key " + std::to_string(index));
    }
}

}  // namespace runtime
