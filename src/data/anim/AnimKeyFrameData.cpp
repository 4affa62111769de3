/*
 * Implements copying and comparing for the key classes, so that code holding base pointers can do
 * both without knowing the value type. Pruning of repeated keys relies on IsEqual, which looks at
 * values and leaves the times out.
 */
#include "data/anim/AnimKeyFrameData.h"

#include "kernel/containers/BetterList.h"
#include "runtime/core/Log.h"

namespace LightQz {

// Compares component by component, so a quaternion and its negation count as different although
// they describe the same rotation.
static bool SameRotation(runtime::Quat a, runtime::Quat b) {
    return SameElement(runtime::Vec4{a.x, a.y, a.z, a.w}, runtime::Vec4{b.x, b.y, b.z, b.w});
}

std::unique_ptr<AnimKeyFrameBaseData> AnimKeyFrameBaseData::Clone() const {
    runtime::Log::Error("子类必须实现Clone");
    // A key class without its own Clone yields null, which the caller has to expect.
    return nullptr;
}

bool AnimKeyFrameBaseData::IsEqual(const AnimKeyFrameBaseData&) const {
    // The base key has no value besides its time, so there is nothing that could differ.
    return true;
}

std::unique_ptr<AnimKeyFrameBaseData> AnimKeyFramePostionData::Clone() const {
    return std::make_unique<AnimKeyFramePostionData>(*this);
}

bool AnimKeyFramePostionData::IsEqual(const AnimKeyFrameBaseData& other) const {
    // The unchecked cast holds because a track contains keys of one class only.
    return SameElement(_postion, static_cast<const AnimKeyFramePostionData&>(other)._postion);
}

std::unique_ptr<AnimKeyFrameBaseData> AnimKeyFrameRotateQuaternionData::Clone() const {
    return std::make_unique<AnimKeyFrameRotateQuaternionData>(*this);
}

bool AnimKeyFrameRotateQuaternionData::IsEqual(const AnimKeyFrameBaseData& other) const {
    return SameRotation(_rotaion, static_cast<const AnimKeyFrameRotateQuaternionData&>(other)._rotaion);
}

std::unique_ptr<AnimKeyFrameBaseData> AnimKeyFrameScaleData::Clone() const {
    return std::make_unique<AnimKeyFrameScaleData>(*this);
}

bool AnimKeyFrameScaleData::IsEqual(const AnimKeyFrameBaseData& other) const {
    return SameElement(_scale, static_cast<const AnimKeyFrameScaleData&>(other)._scale);
}

std::unique_ptr<AnimKeyFrameBaseData> AnimKeyFrameNormalData::Clone() const {
    return std::make_unique<AnimKeyFrameNormalData>(*this);
}

bool AnimKeyFrameNormalData::IsEqual(const AnimKeyFrameBaseData& other) const {
    const auto& key = static_cast<const AnimKeyFrameNormalData&>(other);
    return SameElement(_postion, key._postion) && SameRotation(_rotaion, key._rotaion) &&
           SameElement(_sacle, key._sacle);
}

}  // namespace LightQz
