#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "data/anim/AnimationEnums.h"

namespace LightQz {

class RuvoStream;

// Animations as files hold them: a component's settings with its states, a state with its clips, a clip with its
// curves. AnimationDataParseUtil turns them into the runtime's clips. Reading touches no runtime object, so it may run
// on a worker.

struct ANIMATION_GLOBAL_DATA {
    static constexpr int32_t VERSION_ONE = 1;
    static constexpr int32_t s_CUR_VERSION = VERSION_ONE;
    /// Room for a note in the file. Written empty, passed over when reading.
    static constexpr std::string_view s_EXT_FLAG = "";
};

/// Base of what is stored as an animation. Versions stand in the data itself: what `version` and `readType` say is for
/// records of other classes.
class AnimationBaseData {
public:
    virtual ~AnimationBaseData() = default;

    virtual void Read(RuvoStream& /*lf*/, int32_t /*version*/, int32_t /*readType*/) {}
    virtual void Save(RuvoStream& /*lf*/, int32_t /*version*/, int32_t /*readType*/) const {}
    /// Drops the lists.
    virtual void Destroy() {}
};

class AnimationCurveData final : public AnimationBaseData {
public:
    void Read(RuvoStream& lf, int32_t version, int32_t readType) override;
    void Save(RuvoStream& lf, int32_t version, int32_t readType) const override;
    void Destroy() override;

    std::string _path;      // of the animated node, from the animated root
    std::string _mainName;  // of the component's type
    eAnimMainType _mainType = eAnimMainType::eNone;
    std::string _propertyName;  // as AnimationClip::SetCurve takes it
    eAnimPropertyType _propertyType = eAnimPropertyType::eNone;
    std::vector<runtime::CurveKey> _keyFrame;
    float _clipTimeLen = 0;  // not stored
    runtime::WrapMode _postWrapMode = runtime::WrapMode::Default;
    runtime::WrapMode _preWrapMode = runtime::WrapMode::Default;
    // Keys that the exporting tool added. They are kept for it; nothing plays them.
    bool _hasInsetKey = false;
    std::vector<runtime::CurveKey> _insertKeys;
};

class AnimationClipData final : public AnimationBaseData {
public:
    static constexpr int32_t s_AnimationClipVersion = 2;

    /// Data of version 1 does not tell whether the clip loops, and leaves `_isLooping` as it is.
    void Read(RuvoStream& lf, int32_t version, int32_t readType) override;
    void Save(RuvoStream& lf, int32_t version, int32_t readType) const override;
    void Destroy() override;

    std::string _name;
    float _frameRate = 60;
    bool _legacy = false;
    runtime::WrapMode _wrapMode = runtime::WrapMode::Default;
    bool _isLooping = false;  // overrules the wrap mode
    float _lenght = 0;        // not stored
    std::vector<std::unique_ptr<AnimationCurveData>> _curves;
};

class AnimationStateData final : public AnimationBaseData {
public:
    void Read(RuvoStream& lf, int32_t version, int32_t readType) override;
    void Save(RuvoStream& lf, int32_t version, int32_t readType) const override;
    void Destroy() override;

    std::string _name;
    bool _enabled = true;
    int32_t _layer = 0;
    float _normalizedSpeed = 1;
    float _normalizedTime = 0;
    float _speed = 1;
    float _time = 0;
    float _weight = 1;
    AnimationBlendMode _blendMode = AnimationBlendMode::Blend;
    runtime::WrapMode _wrapMode = runtime::WrapMode::Default;
    std::vector<std::unique_ptr<AnimationClipData>> _clip;
};

class AnimationData final : public AnimationBaseData {
public:
    void Read(RuvoStream& lf, int32_t version, int32_t readType) override;
    void Save(RuvoStream& lf, int32_t version, int32_t readType) const override;

    std::string _name;
    bool _animatePhysics = false;
    AnimationCullingType _cullingType = AnimationCullingType::AlwaysAnimate;
    bool _playAutomatically = false;
    runtime::WrapMode _wrapMode = runtime::WrapMode::Default;
    std::vector<std::unique_ptr<AnimationStateData>> _states;
    std::string _selectClipName;  // the clip that is played by default
};

/// The events of an animation. Files hold none, so it reads and writes nothing.
class AnimationEventData final : public AnimationBaseData {};

}  // namespace LightQz
