#include "data/anim/AnimationData.h"

#include "data/anim/AnimationDataPools.h"
#include "data/stream/ReadCount.h"

namespace LightQz {

namespace {

// Minimum stored sizes of the records, with empty strings and lists.
constexpr uint32_t kKeySize = 28;
constexpr uint32_t kCurveSize = 31;
constexpr uint32_t kClipSize = 21;
constexpr uint32_t kStateSize = 39;

std::vector<runtime::CurveKey> ReadKeys(RuvoStream& lf) {
    std::vector<runtime::CurveKey> keys(ReadCount(lf, kKeySize));
    for (runtime::CurveKey& key : keys) {
        key.time = lf.ReadFloat();
        key.value = lf.ReadFloat();
        key.inTangent = lf.ReadFloat();
        key.outTangent = lf.ReadFloat();
        key.inWeight = lf.ReadFloat();
        key.outWeight = lf.ReadFloat();
        key.weighted = lf.ReadInt();
    }
    return keys;
}

void SaveKeys(RuvoStream& lf, const std::vector<runtime::CurveKey>& keys) {
    lf.WriteInt(static_cast<int32_t>(keys.size()));
    for (const runtime::CurveKey& key : keys) {
        lf.WriteFloat(key.time);
        lf.WriteFloat(key.value);
        lf.WriteFloat(key.inTangent);
        lf.WriteFloat(key.outTangent);
        lf.WriteFloat(key.inWeight);
        lf.WriteFloat(key.outWeight);
        lf.WriteInt(key.weighted);
    }
}

template <class Record>
void ReadRecords(RuvoStream& lf, int32_t version, int32_t readType, uint32_t minRecordSize,
                 std::vector<std::unique_ptr<Record>>& records, std::unique_ptr<Record> (*make)()) {
    records.clear();
    const int32_t count = ReadCount(lf, minRecordSize);
    records.reserve(count);
    for (int32_t i = 0; i < count; ++i) {
        records.push_back(make());
        records.back()->Read(lf, version, readType);
    }
}

template <class Record>
void SaveRecords(RuvoStream& lf, int32_t version, int32_t readType,
                 const std::vector<std::unique_ptr<Record>>& records) {
    lf.WriteInt(static_cast<int32_t>(records.size()));
    for (const std::unique_ptr<Record>& record : records) {
        record->Save(lf, version, readType);
    }
}

}  // namespace

void AnimationCurveData::Read(RuvoStream& lf, int32_t, int32_t) {
    _path = lf.ReadString();
    _mainName = lf.ReadString();
    _mainType = AnimMainType::IntToType(lf.ReadInt());
    _propertyName = lf.ReadString();
    _propertyType = AnimPropertyType::IntToResType(lf.ReadInt());
    _postWrapMode = WrapModeFunc::IntToType(lf.ReadInt());
    _preWrapMode = WrapModeFunc::IntToType(lf.ReadInt());
    _keyFrame = ReadKeys(lf);
    _hasInsetKey = lf.ReadBool();
    _insertKeys = ReadKeys(lf);
}

void AnimationCurveData::Save(RuvoStream& lf, int32_t, int32_t) const {
    lf.WriteString(_path);
    lf.WriteString(_mainName);
    lf.WriteInt(AnimMainType::TypeToInt(_mainType));
    lf.WriteString(_propertyName);
    lf.WriteInt(AnimPropertyType::TypeToInt(_propertyType));
    lf.WriteInt(WrapModeFunc::TypeToInt(_postWrapMode));
    lf.WriteInt(WrapModeFunc::TypeToInt(_preWrapMode));
    SaveKeys(lf, _keyFrame);
    lf.WriteBool(_hasInsetKey);
    SaveKeys(lf, _insertKeys);
}

void AnimationCurveData::Destroy() {
    _keyFrame.clear();
    _insertKeys.clear();
}

void AnimationClipData::Read(RuvoStream& lf, int32_t, int32_t readType) {
    const int32_t version = lf.ReadInt();
    lf.ReadString();
    _name = lf.ReadString();
    _frameRate = lf.ReadFloat();
    _legacy = lf.ReadBool();
    _wrapMode = WrapModeFunc::IntToType(lf.ReadInt());
    ReadRecords(lf, version, readType, kCurveSize, _curves, &AnimationDataPools::GetCurveData);
    if (version >= 2) {
        _isLooping = lf.ReadBool();
    }
}

void AnimationClipData::Save(RuvoStream& lf, int32_t version, int32_t readType) const {
    lf.WriteInt(s_AnimationClipVersion);
    lf.WriteString(ANIMATION_GLOBAL_DATA::s_EXT_FLAG);
    lf.WriteString(_name);
    lf.WriteFloat(_frameRate);
    lf.WriteBool(_legacy);
    lf.WriteInt(WrapModeFunc::TypeToInt(_wrapMode));
    SaveRecords(lf, version, readType, _curves);
    lf.WriteBool(_isLooping);
}

void AnimationClipData::Destroy() {
    _curves.clear();
}

void AnimationStateData::Read(RuvoStream& lf, int32_t version, int32_t readType) {
    _name = lf.ReadString();
    _enabled = lf.ReadBool();
    _layer = lf.ReadInt();
    _normalizedSpeed = lf.ReadFloat();
    _normalizedTime = lf.ReadFloat();
    _speed = lf.ReadFloat();
    _time = lf.ReadFloat();
    _weight = lf.ReadFloat();
    _blendMode = AnimationBlendModeFunc::IntToType(lf.ReadInt());
    _wrapMode = WrapModeFunc::IntToType(lf.ReadInt());
    ReadRecords(lf, version, readType, kClipSize, _clip, &AnimationDataPools::GetClipData);
}

void AnimationStateData::Save(RuvoStream& lf, int32_t version, int32_t readType) const {
    lf.WriteString(_name);
    lf.WriteBool(_enabled);
    lf.WriteInt(_layer);
    lf.WriteFloat(_normalizedSpeed);
    lf.WriteFloat(_normalizedTime);
    lf.WriteFloat(_speed);
    lf.WriteFloat(_time);
    lf.WriteFloat(_weight);
    lf.WriteInt(AnimationBlendModeFunc::TypeToInt(_blendMode));
    lf.WriteInt(WrapModeFunc::TypeToInt(_wrapMode));
    SaveRecords(lf, version, readType, _clip);
}

void AnimationStateData::Destroy() {
    _clip.clear();
}

void AnimationData::Read(RuvoStream& lf, int32_t, int32_t readType) {
    const int32_t version = lf.ReadInt();
    lf.ReadString();
    _name = lf.ReadString();
    _selectClipName = lf.ReadString();
    _animatePhysics = lf.ReadBool();
    _cullingType = AnimationCullingTypeFunc::IntToType(lf.ReadInt());
    _playAutomatically = lf.ReadBool();
    _wrapMode = WrapModeFunc::IntToType(lf.ReadInt());
    ReadRecords(
        lf, version, readType, kStateSize, _states, +[] { return std::make_unique<AnimationStateData>(); });
}

void AnimationData::Save(RuvoStream& lf, int32_t version, int32_t readType) const {
    lf.WriteInt(ANIMATION_GLOBAL_DATA::s_CUR_VERSION);
    lf.WriteString(ANIMATION_GLOBAL_DATA::s_EXT_FLAG);
    lf.WriteString(_name);
    lf.WriteString(_selectClipName);
    lf.WriteBool(_animatePhysics);
    lf.WriteInt(AnimationCullingTypeFunc::TypeToInt(_cullingType));
    lf.WriteBool(_playAutomatically);
    lf.WriteInt(WrapModeFunc::TypeToInt(_wrapMode));
    SaveRecords(lf, version, readType, _states);
}

}  // namespace LightQz
