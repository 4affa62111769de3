#pragma once

#include <memory>
#include <vector>

#include "kernel/data/ObjectTypes.h"
#include "runtime/core/Value.h"
#include "runtime/math/Rotation.h"

namespace LightQz {

/// One key of a track: a time from the start of a pass, and the value that the subclass adds.
class AnimKeyFrameBaseData {
public:
    virtual ~AnimKeyFrameBaseData() = default;
    virtual std::unique_ptr<AnimKeyFrameBaseData> Clone() const;
    /// Whether the values are the same, to the last bit; the times do not matter. `other` is of the same class.
    virtual bool IsEqual(const AnimKeyFrameBaseData& other) const;

    float _time = 0;
};

class AnimKeyFramePostionData final : public AnimKeyFrameBaseData {
public:
    std::unique_ptr<AnimKeyFrameBaseData> Clone() const override;
    bool IsEqual(const AnimKeyFrameBaseData& other) const override;

    runtime::Vec3 _postion;
};

class AnimKeyFrameRotateQuaternionData final : public AnimKeyFrameBaseData {
public:
    std::unique_ptr<AnimKeyFrameBaseData> Clone() const override;
    bool IsEqual(const AnimKeyFrameBaseData& other) const override;

    runtime::Quat _rotaion;
};

class AnimKeyFrameScaleData final : public AnimKeyFrameBaseData {
public:
    std::unique_ptr<AnimKeyFrameBaseData> Clone() const override;
    bool IsEqual(const AnimKeyFrameBaseData& other) const override;

    runtime::Vec3 _scale;
};

/// A whole placement. Tools use it; no track plays it.
class AnimKeyFrameNormalData final : public AnimKeyFrameBaseData {
public:
    std::unique_ptr<AnimKeyFrameBaseData> Clone() const override;
    bool IsEqual(const AnimKeyFrameBaseData& other) const override;

    runtime::Vec3 _postion;
    runtime::Quat _rotaion;
    runtime::Vec3 _sacle{1, 1, 1};
};

/// A placement with alpha and visibility, angles in degrees. Not a key of a track.
struct AnimTransformKeyFrameData {
    AnimTransformKeyFrameData Clone() const { return *this; }

    float _time = 0;
    float _alpha = 1;
    bool _visible = true;
    runtime::Vec3 _postion;
    runtime::Vec3 _rotaion;
    runtime::Vec3 _sacle{1, 1, 1};
};

/// A track: the keys of one kind, in order of time, all of the class that the kind has.
struct AnimRenderNodeKeyData {
    int32_t _delayTime = 0;  // before the first pass, in the unit of the keys' times
    int32_t _loopTime = 0;   // passes after the first
    runtime::Value _extData;
    std::vector<std::unique_ptr<AnimKeyFrameBaseData>> _keys;
    eAnimKeyFrameType _type = eAnimKeyFrameType::eUnKnow;
    // Notes of the track's owner.
    bool _isMergerKey = false;
    int32_t _mergerIndex = 0;
};

/// Shared by who made the tracks and who plays them.
using AnimKeyTracks = std::vector<std::shared_ptr<AnimRenderNodeKeyData>>;

}  // namespace LightQz
