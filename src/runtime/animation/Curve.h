#pragma once

#include <vector>

#include "runtime/core/Types.h"
#include "runtime/math/Vectors.h"

namespace runtime {

/// What happens before the first and after the last key. Once and the default hold the end values.
enum class WrapMode : int32_t { Default = 0, Once = 1, Loop = 2, PingPong = 4, ClampForever = 8 };
/// The time within a track of this length that `time` falls on.
float WrapTime(float time, float length, WrapMode mode);

struct CurveKey {
    float time = 0;
    float value = 0;
    float inTangent = 0;
    float outTangent = 0;
    float inWeight = 1.0f / 3;
    float outWeight = 1.0f / 3;
    int32_t weighted = 0;  // 1 the in side, 2 the out side
    bool operator==(const CurveKey&) const = default;
};

/// A value over time through keys: cubic Hermite, or Bezier where a key is weighted. An infinite tangent makes a
/// step. Without keys it is 0.
class AnimationCurve {
public:
    AnimationCurve() = default;
    explicit AnimationCurve(std::vector<CurveKey> keys);
    static AnimationCurve Linear(float startTime, float startValue, float endTime, float endValue);
    static AnimationCurve EaseInOut(float startTime, float startValue, float endTime, float endValue);

    float At(float time) const;

    const std::vector<CurveKey>& Keys() const { return keys_; }
    /// Keeps the keys in order of time. -1 when there is a key at that time already.
    int32_t Add(const CurveKey& key);
    int32_t Move(int32_t index, const CurveKey& key);
    void Remove(int32_t index);
    void SetKeys(std::vector<CurveKey> keys);
    void SmoothTangents(int32_t index, float weight);
    float Length() const;  // time of the last key

    WrapMode before = WrapMode::ClampForever;
    WrapMode after = WrapMode::ClampForever;

    bool operator==(const AnimationCurve&) const = default;
    static void Describe(TypeInfo<AnimationCurve>& type);

private:
    std::vector<CurveKey> keys_;
};

}  // namespace runtime
