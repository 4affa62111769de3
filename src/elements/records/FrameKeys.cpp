/*
 * Passes a track's rotation, scale and offset keys through an archive and sorts key lists by time.
 * A flag comes first, and the three lists follow in fixed order only if it is true. Each list
 * stores its header and default key before its keys. Reading does not sort, so `maxTime` changes
 * only when `SortKeyFrames` is called.
 */
#include "elements/records/FrameKeys.h"

#include <algorithm>

#include "data/stream/RecordArchive.h"
#include "kernel/data/StringProxy.h"

namespace LightQz {

void FrameKeyVector_3DValueData::Fields(RecordArchive& field) {
    field.Marker(field.IsText() ? "KeyItem" : "FrameKeyVector_3DValueData");
    field(_frame, _value);
}

void FrameKeyVector_3DValueData::SetValue(std::span<const std::string> datas) {
    if (datas.empty()) {
        throw runtime::IndexError("A key needs a time.");
    }
    _frame = StringProxy::String2Float(datas.front());
}

void FrameKeyVector_3DTypeData::Fields(RecordArchive& field) {
    constexpr uint32_t kMinKeySize = 18;
    // Not kept in the record: writing stores 1, and reading drops whatever number was stored.
    int32_t valueCount = 1;
    field.Marker(ELEMENT_GLOBAL_DATA::FLAG_KEY_TYPE);
    field(_id, _name, _loop, valueCount);
    _defalutData.Fields(field);
    field.List(_keyFrames, kMinKeySize);
}

void FrameKeyVector_3DTypeData::SortKeyFrames() {
    if (!_keyFrames.empty()) {
        // Stable, so keys with equal times keep their stored order. Times 2, 0, 1 become 0, 1, 2
        // and `_maxTime` becomes 2.
        std::ranges::stable_sort(_keyFrames, {}, &FrameKeyVector_3DValueData::_frame);
        _maxTime = _keyFrames.back()._frame;
    }
}

void FrameKeyElementData::Fields(RecordArchive& field) {
    // Decides only when writing, because reading replaces it with the stored flag.
    bool hasKeys = IsNeedSave();
    field.Marker(ELEMENT_GLOBAL_DATA::FLAG_KEYS);
    field(hasKeys);
    if (hasKeys) {
        rotationFrame.Fields(field);
        scaleFrame.Fields(field);
        offsetFrame.Fields(field);
    }
}

bool FrameKeyElementData::IsNeedSave() const {
    return !rotationFrame._keyFrames.empty() || !scaleFrame._keyFrames.empty() || !offsetFrame._keyFrames.empty();
}

}  // namespace LightQz
