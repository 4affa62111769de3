/*
 * Reads and writes the rows of the map table, converting between the text of a packed column and
 * the fields it fills. Columns drives both directions: it formats the packed fields into local
 * strings, hands each column to the cell visitor and, when reading, moves the strings into the row
 * and parses them. ParsePair and FormatPair serve the columns that hold two numbers. A malformed
 * pair is logged but does not reject the row, and a part that is missing leaves its field as it
 * was.
 */
#include "scene/core/MapCsv.h"

#include "kernel/core/LDebug.h"
#include "kernel/data/StringProxy.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace LightQz {
namespace {

// The overloads let ParsePair choose the conversion by the type of its fields, so one template
// serves integer sizes and float positions.
void ParseNumber(std::string_view text, int32_t& value) {
    value = StringProxy::String2Int(text);
}
void ParseNumber(std::string_view text, float& value) {
    value = StringProxy::String2Float(text);
}

/// Parses two numbers joined by `separator`. Any other number of parts logs `error`, and a missing part keeps its
/// value.
template <class Number>
void ParsePair(std::string_view text, char separator, Number& first, Number& second, std::string_view error) {
    const std::vector<std::string> parts = StringProxy::Split(text, separator);
    if (parts.size() != 2) {
        LDebug::Error(error);
    }
    // Text that is not empty has at least one part, so parts[0] exists. A wrong count still stores
    // what is there: with 'x', "640" sets only the first number, and "640x480x2" stores 640 and
    // 480.
    if (!text.empty()) {
        ParseNumber(parts[0], first);
    }
    if (parts.size() >= 2) {
        ParseNumber(parts[1], second);
    }
}

// Must get the same separator as the matching ParsePair call, or the text cannot be split again. 8
// and 8 with '_' give "8_8".
template <class Number>
std::string FormatPair(Number first, char separator, Number second) {
    return runtime::ToText(first) + separator + runtime::ToText(second);
}

/// The parts of a preload column. "0", like every string of one character, means that there are none.
std::vector<std::string> PreLoadParts(std::string_view text) {
    return runtime::text::Length(text) > 1 ? StringProxy::Split(text, '|') : std::vector<std::string>();
}

}  // namespace

eMapType MapType::GetMapType(int32_t value) {
    // The enum has a fixed underlying type, so the cast is defined for any number, even one
    // without an enumerator. The next line narrows it: 3, the number of eMap_None, becomes eTalo.
    const auto type = static_cast<eMapType>(value);
    return type == eMapType::eBolobo || type == eMapType::eDefault2D ? type : eMapType::eTalo;
}

std::string_view MapType::GetMapString(eMapType type) {
    switch (type) {
        case eMapType::eBolobo: return "Bolobo地图";
        case eMapType::eTalo: return "Talo地图";
        case eMapType::eDefault2D: return "默认2D地图";
        default: return "error";
    }
}

void MAPCSV_STRUCT::MakeSize() {
    ParsePair(strSize, 'x', iSize_W, iSize_H, "map size invalid");
}

void MAPCSV_STRUCT::MakeSounds() {
    if (!strSounds) {
        return;
    }
    for (const std::string& sound : StringProxy::Split(*strSounds, ';')) {
        // ToSounds ends each id with ';', so its text has an empty part at the end. Skipping it
        // makes "12;7;" give 12 and 7 and no third id.
        if (!sound.empty()) {
            listSounds.push_back(StringProxy::String2Int(sound));
        }
    }
    const std::vector<std::string> delays = StringProxy::Split(strSoundDelay, '_');
    // The default "0" has no '_' and ends here too: the ids parsed above stay, and so do both
    // delay fields, which start at 40 and 1.
    if (delays.size() != 2) {
        LDebug::Warning("MapSoundDelayInfoError---MapID---", nMapID, {}, 2);
        return;
    }
    fSoundIntelVal = StringProxy::String2Float(delays[0]);
    fSoundBeingDelay = StringProxy::String2Float(delays[1]);
}

void MAPCSV_STRUCT::MakeBornPoint() {
    ParsePair(strBornPoint, '_', fBornX, fBornY, "出生点数据错误!");
}

void MAPCSV_STRUCT::MakePreLoadId() {
    // The ids are appended one by one, so a second call would double the list without this.
    listPreLoadId.clear();
    for (const std::string& part : PreLoadParts(strPreLoadId)) {
        listPreLoadId.push_back(StringProxy::String2Int(part));
        // A zero id is reported but stays in the list: "12|0" gives 12 and 0 and one error.
        if (listPreLoadId.back() == 0) {
            LDebug::Error(
                "Error in pre loading resource allocation 。 Please check the map.csv table .pre_load_id. column!");
        }
    }
}

void MAPCSV_STRUCT::MakePreLoadName() {
    listPreLoadName = PreLoadParts(strPreLoadName);
}

std::string MAPCSV_STRUCT::ToSize() const {
    return FormatPair(iSize_W, 'x', iSize_H);
}

std::string MAPCSV_STRUCT::ToSounds() const {
    std::string text;
    for (const int32_t sound : listSounds) {
        text += runtime::ToText(sound) + ';';
    }
    return text;
}

std::string MAPCSV_STRUCT::ToSoundDelay() const {
    return StringProxy::ToFixed(fSoundIntelVal, 4) + '_' + StringProxy::ToFixed(fSoundBeingDelay, 4);
}

std::string MAPCSV_STRUCT::ToBornPoint() {
    strBornPoint = StringProxy::ToFixed(fBornX, 3) + '_' + StringProxy::ToFixed(fBornY, 3);
    return strBornPoint;
}

std::string MAPCSV_STRUCT::ToMinDiv() const {
    return FormatPair(uMiniDivW, '_', uMiniDivH);
}

std::string MAPCSV_STRUCT::ToBlockSize() const {
    return FormatPair(iBlockSize_X, '_', iBlockSize_Y);
}

std::string MAPCSV_STRUCT::ToVisibleR() const {
    return FormatPair(fVisiableR_W, '_', fVisiableR_H);
}

std::string MAPCSV_STRUCT::ToPreLoadId() const {
    std::string text;
    for (std::size_t i = 0; i < listPreLoadId.size(); ++i) {
        // The separator goes before each id but the first, so 12 and 7 give "12|7", with none at
        // the end, unlike ToSounds.
        text += (i > 0 ? "|" : "") + runtime::ToText(listPreLoadId[i]);
    }
    return text;
}

std::string MAPCSV_STRUCT::ToPreLoadName() const {
    std::string text;
    for (std::size_t i = 0; i < listPreLoadName.size(); ++i) {
        // Names are joined as they are, so a name must not contain '|', or PreLoadParts would
        // split it in two.
        text += (i > 0 ? "|" : "") + listPreLoadName[i];
    }
    return text;
}

void MapCsv::AddMapCsv(int32_t mapId, Row row) {
    if (row == nullptr) {
        throw runtime::NullReferenceError();
    }
    // Has to be asked before Add, when the id can only belong to an earlier row. The error does
    // not stop the call.
    if (Contains(mapId)) {
        LDebug::Error("重复的地图");
    }
    // The table is keyed by nMapID, so the row needs its id before it is added.
    row->nMapID = mapId;
    Add(std::move(row));
}

// One column list serves both directions, which keeps the written and the read layout equal. A new
// packed column needs three steps: a local string formatted above, a cell call, and a parse after
// the Reading check.
void MapCsv::Columns(CsvCells& cell, MAPCSV_STRUCT& map) {
    // The columns that hold several fields are formatted for writing, and parsed after reading.
    std::string size = map.ToSize(), sounds = map.ToSounds(), soundDelay = map.ToSoundDelay();
    std::string bornPoint = map.ToBornPoint(), blockSize = map.ToBlockSize(), miniDiv = map.ToMinDiv();
    std::string visibleRange = map.ToVisibleR();

    cell(map.nMapID, "MapID", "地图ID");
    cell(map.strName, "MapName", "名字");
    cell(size, "Size", "大小");
    cell(map.uType, "Type", "类型");
    cell(map.uSceneCfgResID, "SID", "场景配置ID");
    cell(map.uTerrainResID, "TID", "地形ID");
    cell(map.uEntityStrategy, "EntityStrategy", "物件策略");
    cell(sounds, "Sounds", "背景音效");
    cell(soundDelay, "SoundsDelayInfo", "音效延迟");
    cell(bornPoint, "BornPoint", "出生点");
    cell(map.uEnvEffect, "EnvEffect", "环境特效");
    cell(blockSize, "BlockSize", "阻挡格大小");
    cell(miniDiv, "MiniDiv", "最小分块");
    cell(visibleRange, "VisiableR", "可见范围");
    cell(map.uOpenBloom, "OpenBloom", "泛光");
    cell(map.uOpenSSAO, "OpenSSAO", "环境光遮蔽");
    cell(map.fAngle, "Angle", "视角");
    cell(map.uIsFarMap, "isFarMap", "是否有远景");
    cell(map.uFarMapResID, "FarMapResID", "远景ID");
    cell(map.fFarMapSpeed, "FarMapSpeed", "远景速度");
    // The preload columns pass as their stored strings. A change to listPreLoadId or
    // listPreLoadName is written only after the matching To function's result is put into the
    // string.
    cell(map.strPreLoadId, "PreLoadId", "预加载ID");
    cell(map.strPreLoadName, "PreLoadName", "预加载名字");
    cell(map.fDefaultLevelHeight, "DefaultHeight", "默认高度");
    cell(map.iMapShadowState, "MapShadowState", "阴影状态");
    if (!cell.Reading()) {
        return;
    }

    map.strSize = std::move(size);
    map.MakeSize();
    // The cell may have stored any number in the enum, so it is brought down to a known type here.
    map.uType = MapType::GetMapType(static_cast<int32_t>(map.uType));
    map.strSounds = std::move(sounds);
    map.strSoundDelay = std::move(soundDelay);
    // Reads both strSounds and strSoundDelay, so both must be in the row by now.
    map.MakeSounds();
    map.strBornPoint = std::move(bornPoint);
    map.MakeBornPoint();
    // The row has no string field for these three columns, so they are parsed straight from the
    // locals.
    ParsePair(blockSize, '_', map.iBlockSize_X, map.iBlockSize_Y, "地图的阻挡范围不正确请确认大小");
    ParsePair(miniDiv, '_', map.uMiniDivW, map.uMiniDivH, "地图格式不正确请确认大小");
    ParsePair(visibleRange, '_', map.fVisiableR_W, map.fVisiableR_H, "地图可见范围不正确请确认大小");
    map.MakePreLoadId();
    map.MakePreLoadName();
}

}  // namespace LightQz
