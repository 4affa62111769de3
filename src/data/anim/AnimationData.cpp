/*
 * Describes the binary layout of animations, states, clips, curves and keys once, in `Fields`
 * functions that serve both reading and writing. `Read` and `Save` wrap the stream in an archive
 * that knows its direction and call the virtual `Fields`, which descends through `Records` and
 * `Keys` into the nested lists. The order of the calls in `Fields` is the stored format, so moving
 * or inserting a field makes existing data unreadable.
 */
#include "data/anim/AnimationData.h"

#include "data/anim/AnimationDataPools.h"
#include "data/stream/RecordArchive.h"

namespace LightQz {

namespace {

// Minimum stored sizes of the records, with empty strings and lists.
constexpr uint32_t kKeySize = 28;
// Three empty strings of 2 bytes, four enumerations of 4, two key counts of 4 and one flag: 6 + 16
// + 8 + 1 = 31.
constexpr uint32_t kCurveSize = 31;
// Counted for version 1, which lacks the one-byte looping flag. A larger minimum could reject
// valid version 1 clips.
constexpr uint32_t kClipSize = 21;
constexpr uint32_t kStateSize = 39;

void Keys(RecordArchive& field, std::vector<runtime::CurveKey>& keys) {
    keys.resize(field.StrictCount(keys.size(), kKeySize));
    for (runtime::CurveKey& key : keys) {
        field(key.time, key.value, key.inTangent, key.outTangent, key.inWeight, key.outWeight, key.weighted);
    }
}

template <class Record>
void Records(RecordArchive& field, std::vector<std::unique_ptr<Record>>& records, uint32_t minRecordSize,
             std::unique_ptr<Record> (*make)()) {
    const std::size_t count = field.StrictCount(records.size(), minRecordSize);
    // Reading replaces the list with new records; writing walks the existing ones, which must not
    // be null.
    if (field.Reading()) {
        records.clear();
        records.reserve(count);
    }
    for (std::size_t i = 0; i < count; ++i) {
        (field.Reading() ? records.emplace_back(make()) : records[i])->Fields(field);
    }
}

}  // namespace

void AnimationBaseData::Read(RuvoStream& lf, int32_t /*version*/, int32_t /*readType*/) {
    RecordArchive archive(lf, RecordArchive::Read);
    Fields(archive);
}

void AnimationBaseData::Save(RuvoStream& lf, int32_t /*version*/, int32_t /*readType*/) {
    RecordArchive archive(lf, RecordArchive::Write);
    Fields(archive);
}

void AnimationCurveData::Fields(RecordArchive& field) {
    field(_path, _mainName);
    field.Enum(_mainType, &AnimMainType::IntToType);
    field(_propertyName);
    field.Enum(_propertyType, &AnimPropertyType::IntToResType);
    field.Enum(_postWrapMode, &WrapModeFunc::IntToType);
    field.Enum(_preWrapMode, &WrapModeFunc::IntToType);
    Keys(field, _keyFrame);
    field(_hasInsetKey);
    Keys(field, _insertKeys);
}

void AnimationCurveData::Destroy() {
    _keyFrame.clear();
    _insertKeys.clear();
}

void AnimationClipData::Fields(RecordArchive& field) {
    // Writing stores this value. Reading overwrites it, so the test below follows the version of
    // the data.
    int32_t version = s_AnimationClipVersion;
    field(version);
    field.Marker(ANIMATION_GLOBAL_DATA::s_EXT_FLAG);
    field(_name, _frameRate, _legacy);
    field.Enum(_wrapMode, &WrapModeFunc::IntToType);
    Records(field, _curves, kCurveSize, &AnimationDataPools::GetCurveData);
    if (version >= 2) {
        field(_isLooping);
    }
}

void AnimationClipData::Destroy() {
    _curves.clear();
}

void AnimationStateData::Fields(RecordArchive& field) {
    field(_name, _enabled, _layer, _normalizedSpeed, _normalizedTime, _speed, _time, _weight);
    field.Enum(_blendMode, &AnimationBlendModeFunc::IntToType);
    field.Enum(_wrapMode, &WrapModeFunc::IntToType);
    Records(field, _clip, kClipSize, &AnimationDataPools::GetClipData);
}

void AnimationStateData::Destroy() {
    _clip.clear();
}

void AnimationData::Fields(RecordArchive& field) {
    int32_t version = ANIMATION_GLOBAL_DATA::s_CUR_VERSION;
    field(version);
    field.Marker(ANIMATION_GLOBAL_DATA::s_EXT_FLAG);
    field(_name, _selectClipName, _animatePhysics);
    field.Enum(_cullingType, &AnimationCullingTypeFunc::IntToType);
    field(_playAutomatically);
    field.Enum(_wrapMode, &WrapModeFunc::IntToType);
    // The unary plus turns the lambda into a function pointer, without which `Record` could not be
    // deduced.
    Records(
        field, _states, kStateSize, +[] { return std::make_unique<AnimationStateData>(); });
}

}  // namespace LightQz
