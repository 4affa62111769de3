/*
 * Reads, writes and copies combine definitions, and derives two things from them: keys in the
 * typed form, and the timing of the caster's animation. One `Fields` method per record serves both
 * directions, so the order of its calls is the stored layout, and the version checks leave out
 * what older files lack. Tracks and keys lie in two parallel lists that must keep the same order.
 * The typed keys are not stored; they have to be rebuilt after loading or cloning.
 */
#include "elements/records/ElementCombineData.h"

#include <algorithm>

#include "data/stream/RecordArchive.h"
#include "elements/records/CharacterRecords.h"
#include "kernel/config/GlobalConfig.h"

namespace LightQz {
namespace {

// An old track without key frames adds no list at all, so its default value is dropped too.
// Otherwise the default and the frames go through the same conversion, in their old order.
void AddTypedKeys(FrameKeyElementDataEx& track, const FrameKeyVector_3DTypeData& old, const char* name,
                  eElementKeyType type) {
    if (old._keyFrames.empty()) {
        return;
    }
    const auto convert = [](const FrameKeyVector_3DValueData& oldKey) {
        auto key = std::make_unique<ElementKeyValueVector3Data>();
        key->_time = oldKey._frame;
        key->_value = oldKey._value;
        return key;
    };
    ElementKeyTypeData& list = track._frameKeys.emplace_back();
    list._name = name;
    list._keyType = type;
    list._valueType = eElementKeyValueType::eVector3;
    list._defalutData = convert(old._defalutData);
    for (const FrameKeyVector_3DValueData& key : old._keyFrames) {
        list._keyFrames.push_back(convert(key));
    }
}

}  // namespace

void ELEMENTCOMBINE_SUB_DATA::Fields(RecordArchive& field) {
    // The cap changes the record itself, not just the written text: 8 seconds becomes 5.1 in
    // memory too. Binary writing leaves the value alone.
    if (field.IsText() && !field.Reading()) {
        _fMinBlankTime = std::min(_fMinBlankTime, ELEMENT_GLOBAL_DATA::s_EngineElementLimitTime);
    }
    field(_bNeedSrcHandle, _bNeedDestHandle, _bNeedSrcPosition, _bNeedDestPosition);
    if (field.Since(36)) {
        field(_fMinBlankTime);
    }
}

void ELEMENTCOMBINE_DATA::Fields(RecordArchive& field) {
    constexpr uint32_t kMinTrackSize = 33, kMinKeysSize = 3;
    field.Marker(ELEMENT_GLOBAL_DATA::FLAG_COMBINE);
    field(_uID, _strDesc, _strClass, _fLifeTime, _bForeverAlive, _creatNumWeight, _bRepeat);
    // The text's life time has to be read to reach the next field, but is then discarded: a stored
    // 12 still gives 5.
    if (field.IsText() && field.Reading()) {
        _fLifeTime = 5;
    }
    if (field.Since(32)) {
        field(_bHasDisplayAnim);
    }
    // Version 33 held a single integer here, which must be skipped so that the track count is read
    // from the right place. Version 32 and older have nothing at this point.
    if (field.Since(34)) {
        _subData.Fields(field);
    } else if (field.Since(33)) {
        field.Skip<int32_t>();
    }

    const std::size_t count = field.Count(_listElement.size(), kMinTrackSize);
    // This limits only the memory reserved up front. A count of 40 reserves 12 places, and the
    // loop still reads 40 tracks.
    _listElement.reserve(std::min<std::size_t>(count, ELEMENT_GLOBAL_DATA::MAX_TRACK_NUM));
    for (std::size_t i = 0; i < count; ++i) {
        // Reading appends without clearing, so it expects a fresh definition. `ReadNew` consumes
        // the marker and type that a record's own `Fields` emits when writing.
        if (field.Reading()) {
            _listElement.push_back(ELEMENTDATA::ReadNew(field));
        } else {
            _listElement[i]->Fields(field);
        }
    }
    field.List(_listKeys, kMinKeysSize);
}

ELEMENTSTREAMDATA* ELEMENTCOMBINE_DATA::CloneTo(ELEMENTSTREAMDATA* other) const {
    auto& copy = CloneTarget<ELEMENTCOMBINE_DATA>(other);
    copy._fLifeTime = _fLifeTime;
    copy._bForeverAlive = _bForeverAlive;
    copy._bRepeat = _bRepeat;
    copy._bHasDisplayAnim = _bHasDisplayAnim;
    copy._uID = _uID;
    copy._strDesc = _strDesc;
    copy._strClass = _strClass;
    copy._creatNumWeight = _creatNumWeight;
    copy._subData = _subData;
    copy._listKeys = _listKeys;
    // The records are owned through unique pointers, so each is cloned through its virtual
    // `Clone`, which keeps its real class. Filling a local list first leaves the target's tracks
    // intact until all clones exist, even if the target is this object.
    decltype(_listElement) records;
    for (const auto& record : _listElement) {
        records.push_back(record->Clone());
    }
    copy._listElement = std::move(records);
    return other;
}

std::shared_ptr<ELEMENTCOMBINE_DATA> ELEMENTCOMBINE_DATA::Clone() const {
    auto copy = std::make_shared<ELEMENTCOMBINE_DATA>();
    CloneTo(copy.get());
    return copy;
}

void ELEMENTCOMBINE_DATA::TransOldKeyDataToEx() {
    _listKeysEx.clear();
    for (const FrameKeyElementData& old : _listKeys) {
        // A track is added even when all three old lists are empty, so that the indices still
        // match `_listKeys`.
        FrameKeyElementDataEx& track = _listKeysEx.emplace_back();
        AddTypedKeys(track, old.rotationFrame, "旋转", eElementKeyType::eRotation);
        AddTypedKeys(track, old.offsetFrame, "平移", eElementKeyType::eOffset);
        AddTypedKeys(track, old.scaleFrame, "缩放", eElementKeyType::eScale);
    }
}

bool ELEMENT_ANIMATION_INFO_DATA::GetAnimationInfo(const ELEMENTCOMBINE_DATA& data) {
    for (auto record = data._listElement.rbegin(); record != data._listElement.rend(); ++record) {
        if (const auto* animation = dynamic_cast<const ANIMATION_ELEMENTDATA*>(record->get())) {
            _fBegainTime = animation->_fBeingTime;
            // The frame number is multiplied, so the factor acts as seconds per frame: with a
            // factor of 0.04, frame 10 would give 0.4 seconds.
            _fAttackTime = static_cast<float>(animation->_nBeAttackTime) * GlobalConfig::s_fAnimFPS;
            _uAnim = animation->_uAnim;
            _uAnimEvent = animation->_uAnimEvent;
            return true;
        }
    }
    return false;
}

}  // namespace LightQz
