#pragma once

#include <memory>
#include <vector>

#include "data/anim/AnimationData.h"

namespace LightQz {

/// Pools of stored animation records. A reused record keeps the contents it had when it was pushed. Workers take
/// records without a lock, which is safe only while nothing is pushed concurrently.
class AnimationDataPools {
public:
    static constexpr std::size_t CURVE_MAX_NUM = 512, CLIP_MAX_NUM = 128, STATE_MAX_NUM = 128, KEY_MAX_NUM = 5000;

    static std::unique_ptr<AnimationCurveData> GetCurveData() { return Get(s_curveDatas); }
    static std::unique_ptr<AnimationClipData> GetClipData() { return Get(s_clipDatas); }
    static std::unique_ptr<AnimationStateData> GetStateData() { return Get(s_statesDatas); }
    /// Returns a key with this time and value; its other fields come from the last key pushed.
    static runtime::CurveKey GetKeyframe(float time, float value);

    // A record pushed to a full pool is dropped.
    static void PushCurveData(std::unique_ptr<AnimationCurveData> data) { Push(s_curveDatas, data, CURVE_MAX_NUM); }
    static void PushClipData(std::unique_ptr<AnimationClipData> data) { Push(s_clipDatas, data, CLIP_MAX_NUM); }
    static void PushStateData(std::unique_ptr<AnimationStateData> data) { Push(s_statesDatas, data, STATE_MAX_NUM); }
    static void PushKeyframe(runtime::CurveKey key) { Push(s_keyDatas, key, KEY_MAX_NUM); }

private:
    template <class Record>
    static std::unique_ptr<Record> Get(std::vector<std::unique_ptr<Record>>& pool) {
        if (pool.empty()) {
            return std::make_unique<Record>();
        }
        std::unique_ptr<Record> record = std::move(pool.back());
        pool.pop_back();
        return record;
    }
    template <class Item>
    static void Push(std::vector<Item>& pool, Item& item, std::size_t capacity) {
        if (pool.size() < capacity) {
            pool.push_back(std::move(item));
        }
    }

    static inline std::vector<std::unique_ptr<AnimationCurveData>> s_curveDatas;
    static inline std::vector<std::unique_ptr<AnimationClipData>> s_clipDatas;
    static inline std::vector<std::unique_ptr<AnimationStateData>> s_statesDatas;
    static inline std::vector<runtime::CurveKey> s_keyDatas;
};

inline runtime::CurveKey AnimationDataPools::GetKeyframe(float time, float value) {
    runtime::CurveKey key;
    if (!s_keyDatas.empty()) {
        key = s_keyDatas.back();
        s_keyDatas.pop_back();
    }
    key.time = time;
    key.value = value;
    return key;
}

}  // namespace LightQz
