#pragma once

#include <vector>

#include "runtime/core/Types.h"

namespace runtime {

/// What happens before the first and after the last key. Once and the default hold the end values.
enum class WrapMode : int32_t { Default = 0, Once = 1, Loop = 2, PingPong = 4, ClampForever = 8 };
/// The time within a track of this length that `time` falls on. The end itself is still the end, not the next start.
float WrapTime(float time, float length, WrapMode mode);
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

/// A value over time through keys: cubic Hermite, or Bezier where a key is weighted. An infinite tangent makes a
/// step. Without keys it is 0.
class AnimationCurve {
public:
    AnimationCurve() = default;
    explicit AnimationCurve(std::vector<CurveKey> keys) { SetKeys(std::move(keys)); }
    static AnimationCurve Linear(float startTime, float startValue, float endTime, float endValue);
    static AnimationCurve EaseInOut(float startTime, float startValue, float endTime, float endValue);

    float At(float time) const {
        int32_t segment = 0;
        return At(time, segment);
    }
    /// The same, faster for times that follow each other: `segment`, 0 at first, remembers where the last one lay.
    float At(float time, int32_t& segment) const;

    // The keys stay in order of time; a key whose time is not a number is left out. Indexes outside throw IndexError.
    const std::vector<CurveKey>& Keys() const { return keys_; }
    void SetKeys(std::vector<CurveKey> keys);
    /// The new key's index, or -1 when there is a key at that time already.
    int32_t Add(const CurveKey& key);
    /// Replaces a key and gives its new index. It keeps its time when another key has the new one.
    int32_t Move(int32_t index, const CurveKey& key);
    void Remove(int32_t index);
    /// One slope for both sides, between those to the neighbours: weight 1 takes the one before, -1 the one after.
    void SmoothTangents(int32_t index, float weight);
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
