/*
 * Reads and writes the head that all track records share, creates records of the right class from
 * their stored type, and picks the resource a track uses. `ReadNew` takes the marker and type
 * first, because the type decides which class to create, and then lets the new record read the
 * rest through its virtual `Fields`. Derived records call the base version first, so the head
 * precedes their own fields.
 */
#include "elements/records/ElementData.h"

#include "data/stream/RecordArchive.h"
#include "elements/ElementCombineLocation.h"
#include "elements/records/ElementGlobalData.h"
#include "elements/tracks/ElementTrackFactory.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

std::unique_ptr<ELEMENTDATA> ELEMENTDATA::LoadAndNew(RuvoStream& stream) {
    RecordArchive archive(stream, RecordArchive::Read, ELEMENT_GLOBAL_DATA::s_dataVersion);
    return ReadNew(archive);
}

std::unique_ptr<ELEMENTDATA> ELEMENTDATA::LoadAndNewByStr(ElementRuvoText& text) {
    RecordArchive archive(text, RecordArchive::Read, ELEMENT_GLOBAL_DATA::s_dataVersion);
    return ReadNew(archive);
}

std::unique_ptr<ELEMENTDATA> ELEMENTDATA::ReadNew(RecordArchive& field) {
    int32_t type = 0;
    field.Marker(ELEMENT_GLOBAL_DATA::FLAG_LOCUS);
    field(type);
    std::unique_ptr<ELEMENTDATA> record = ElementTrackFactory::CreateElementData(ElementType::IntToType(type));
    if (record == nullptr) {
        throw UnknownElementTypeError(type);
    }
    record->Fields(field);
    return record;
}

bool ELEMENTDATA::IsEndless() const {
    return _fEndTime >= ELEMENT_GLOBAL_DATA::MAX_TIME_VALUE;
}

void ELEMENTDATA::Fields(RecordArchive& field) {
    const auto capEndTime = [this] {
        if (EndTimeIsInvalid() || _fEndTime > ELEMENT_GLOBAL_DATA::MAX_TIME_VALUE) {
            _fEndTime = ELEMENT_GLOBAL_DATA::MAX_TIME_VALUE;
        }
    };
    if (!field.Reading()) {
        field.Marker(ELEMENT_GLOBAL_DATA::FLAG_LOCUS);
        field.Enum(_eType, ElementType::IntToType);
        // Text output gets the capped end time, while binary output gets the value as it stands.
        if (field.IsText()) {
            capEndTime();
        }
    }
    field(_fBeingTime, _fEndTime, _bPosBindSource, _nParentIndex, _nSelfIndex);
    field.Enum(_nLinkFlag, EleDataLinkType::IntToType);
    field(_nBeAttackTime, _bEnable, _bClamp);
    if (field.Since(29)) {
        field(_bRotBindSource);
    } else {
        // Before version 29 one flag covered both position and rotation, so the rotation takes
        // over the position's value.
        _bRotBindSource = _bPosBindSource;
    }
    if (field.Since(31)) {
        field(_bUpdateScaleEnable);
    }
    if (field.Reading()) {
        // The cap must follow the read, or the stored value would overwrite it. An end time of
        // 120000 becomes 99999, and a track that ends by itself gets 99999 whatever was stored,
        // which makes `IsEndless` true for it.
        capEndTime();
    }
}

void RESOURCE_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    int32_t noId = 0;
    // Writing text passes a local zero, so the record keeps its real id. In the other cases the
    // archive works on `_uResID` itself.
    field(field.IsText() && !field.Reading() ? noId : _uResID, _sResName, _bInnerScale);
    if (field.Since(30)) {
        field(_bCanReplaceByClinet);
    }
}

void RESOURCE_ELEMENTDATA::Save(RuvoStream& stream) {
    ELEMENTDATA::Save(stream);
    LDebug::Error("元素数据，在打包的时候没有自动校正id!", _sResName);
}

// Each obstacle falls back to the track's own id: no request, replacement not allowed, no name
// given, or a name that yields id 0. Only the last is logged.
int32_t RESOURCE_ELEMENTDATA::GetRealResID(const ElementCombineLocation* location) const {
    if (location == nullptr || !_bCanReplaceByClinet) {
        return _uResID;
    }
    const std::string_view name = GetLocationReplaceName(*location);
    if (name.empty()) {
        return _uResID;
    }
    const int32_t id = ElementCombineUtil::GetResId(std::string(name));
    if (id == 0) {
        LDebug::Warning("元素替换资源id获取失败！！", name, location->_uElementCombineID, 2);
        return _uResID;
    }
    return id;
}

}  // namespace LightQz
