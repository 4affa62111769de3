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
    /// Whether the values are exactly equal; the times are not compared. `other` must be of the same class.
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

/// A key with position, rotation and scale. Only tools use it; no track plays it.
class AnimKeyFrameNormalData final : public AnimKeyFrameBaseData {
public:
    std::unique_ptr<AnimKeyFrameBaseData> Clone() const override;
    bool IsEqual(const AnimKeyFrameBaseData& other) const override;

    runtime::Vec3 _postion;
    runtime::Quat _rotaion;
    runtime::Vec3 _sacle{1, 1, 1};
};

/// A transform with alpha and visibility; angles are in degrees. It is not used as a track key.
struct AnimTransformKeyFrameData {
    AnimTransformKeyFrameData Clone() const { return *this; }

    float _time = 0;
    float _alpha = 1;
    bool _visible = true;
    runtime::Vec3 _postion;
    runtime::Vec3 _rotaion;
    runtime::Vec3 _sacle{1, 1, 1};
};

/// A track: keys in time order, all of the key class that corresponds to `_type`.
struct AnimRenderNodeKeyData {
    int32_t _delayTime = 0;  // before the first pass, in the unit of the keys' times
    int32_t _loopTime = 0;   // passes after the first
    runtime::Value _extData;
    std::vector<std::unique_ptr<AnimKeyFrameBaseData>> _keys;
    eAnimKeyFrameType _type = eAnimKeyFrameType::eUnKnow;
    // Bookkeeping for the track's owner.
    bool _isMergerKey = false;
    int32_t _mergerIndex = 0;
};

/// The creator of the tracks and their player share ownership of them.
using AnimKeyTracks = std::vector<std::shared_ptr<AnimRenderNodeKeyData>>;

}  // namespace LightQz
