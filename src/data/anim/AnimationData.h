#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "data/anim/AnimationEnums.h"

namespace LightQz {

class RecordArchive;
class RuvoStream;

// The stored form of animations: a component's settings and states, a state's clips, a clip's curves.
// `AnimationDataParseUtil` converts them to runtime clips. Reading touches no runtime object, so it may run on a
// worker.

struct ANIMATION_GLOBAL_DATA {
    static constexpr int32_t VERSION_ONE = 1;
    static constexpr int32_t s_CUR_VERSION = VERSION_ONE;
    /// The extension string of the file format. It is written empty and skipped when reading.
    static constexpr std::string_view s_EXT_FLAG = "";
};

/// Base class of the stored animation records. Their versions are part of the data, so the `version` and `readType`
/// arguments have no effect.
class AnimationBaseData {
public:
    virtual ~AnimationBaseData() = default;

    void Read(RuvoStream& lf, int32_t version, int32_t readType);
    void Save(RuvoStream& lf, int32_t version, int32_t readType);
    /// Passes the stored fields, in their order, to the archive.
    virtual void Fields(RecordArchive& /*field*/) {}
    /// Releases the record's lists.
    virtual void Destroy() {}
};

class AnimationCurveData final : public AnimationBaseData {
public:
    void Fields(RecordArchive& field) override;
    void Destroy() override;

    std::string _path;      // path of the animated node, relative to the animated root
    std::string _mainName;  // type name of the animated component
    eAnimMainType _mainType = eAnimMainType::eNone;
    std::string _propertyName;  // as AnimationClip::SetCurve takes it
    eAnimPropertyType _propertyType = eAnimPropertyType::eNone;
    std::vector<runtime::CurveKey> _keyFrame;
    float _clipTimeLen = 0;  // not stored
    runtime::WrapMode _postWrapMode = runtime::WrapMode::Default;
    runtime::WrapMode _preWrapMode = runtime::WrapMode::Default;
    // Keys inserted by the exporter. They are read and saved but never played.
    bool _hasInsetKey = false;
    std::vector<runtime::CurveKey> _insertKeys;
};

class AnimationClipData final : public AnimationBaseData {
public:
    static constexpr int32_t s_AnimationClipVersion = 2;

    /// Version 1 data has no looping flag and leaves `_isLooping` unchanged.
    void Fields(RecordArchive& field) override;
    void Destroy() override;

    std::string _name;
    float _frameRate = 60;
    bool _legacy = false;
    runtime::WrapMode _wrapMode = runtime::WrapMode::Default;
    bool _isLooping = false;  // overrides the wrap mode
    float _lenght = 0;        // not stored
    std::vector<std::unique_ptr<AnimationCurveData>> _curves;
};

class AnimationStateData final : public AnimationBaseData {
public:
    void Fields(RecordArchive& field) override;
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
    void Fields(RecordArchive& field) override;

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
