#pragma once

#include <vector>

#include "runtime/core/Types.h"

namespace runtime {

/// How a curve or clip continues before its first and after its last key. Once and Default hold the end values.
enum class WrapMode : int32_t { Default = 0, Once = 1, Loop = 2, PingPong = 4, ClampForever = 8 };
/// Maps `time` into a track of the given length. A time exactly at the end maps to the end, not to the start.
float WrapTime(double time, float length, WrapMode mode);
void Describe(TypeInfo<WrapMode>& type);

struct CurveKey {
    float time = 0;
    float value = 0;
    float inTangent = 0;
    float outTangent = 0;
    float inWeight = 1.0f / 3;
    float outWeight = 1.0f / 3;
    int32_t weighted = 0;  // bits: 1 the in side, 2 the out side
    bool operator==(const CurveKey&) const = default;
};
void Describe(TypeInfo<CurveKey>& type);

/// A keyframed value over time, interpolated as a cubic Hermite spline, or as a Bezier curve where a key is weighted.
/// An infinite tangent gives a step. A curve without keys evaluates to 0.
class AnimationCurve {
public:
    AnimationCurve() = default;
    explicit AnimationCurve(std::vector<CurveKey> keys) { SetKeys(std::move(keys)); }
    static AnimationCurve Linear(float startTime, float startValue, float endTime, float endValue);
    static AnimationCurve EaseInOut(float startTime, float startValue, float endTime, float endValue);

    float At(double time) const {
        int32_t segment = 0;
        return At(time, segment);
    }
    /// Faster for consecutive times: `segment`, initially 0, caches the segment of the previous call.
    float At(double time, int32_t& segment) const;

    // Keys are kept sorted by time, and a key whose time is NaN is dropped. An index out of range throws IndexError.
    const std::vector<CurveKey>& Keys() const { return keys_; }
    void SetKeys(std::vector<CurveKey> keys);
    /// Returns the index of the new key, or -1 if there is already a key at that time.
    int32_t Add(const CurveKey& key);
    /// Replaces a key and returns its new index. The key keeps its old time if another key already has the new time.
    int32_t Move(int32_t index, const CurveKey& key);
    void Remove(int32_t index);
    float Length() const { return keys_.empty() ? 0 : keys_.back().time; }  // time of the last key

    WrapMode before = WrapMode::ClampForever;
    WrapMode after = WrapMode::ClampForever;

    bool operator==(const AnimationCurve&) const = default;
    static void Describe(TypeInfo<AnimationCurve>& type);

private:
    void CheckIndex(int32_t index) const;

    std::vector<CurveKey> keys_;
};

}  // namespace runtime
