/*
 * Fills a map of combine definitions from the binary or the text form, and answers lookups and
 * edits on it. Both readers clear the map, publish the file's version for the record readers,
 * check that it is supported, and then share `ReadCombines`. Definitions are handed out as shared
 * pointers, so a caller's definition outlives its removal from the map, and changes made through
 * it are seen by every holder. The map key and the id inside a definition are separate values that
 * the callers of `AddCombine` must keep equal.
 */
#include "elements/records/ElementCombineResource.h"

#include <algorithm>

#include "data/stream/ElementRuvoText.h"
#include "data/stream/RecordArchive.h"
#include "elements/records/ElementCombineData.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"

namespace LightQz {

bool ElementCombineResource::LoadCustom() {
    if (!HasData()) {
        return false;
    }
    // The result is ignored on purpose, as the header explains. An exception, however, leaves
    // before the flag is set.
    ReadFromStream(*m_Streamdata);
    m_bLoaded = true;
    return true;
}

bool ElementCombineResource::ReadFromStream(RuvoStream& stream) {
    using Data = ELEMENT_GLOBAL_DATA;
    using std::to_string;
    // Clearing comes before the version check, so a refused file leaves the map empty and not
    // filled with the previous data.
    RemoveAllCombine();
    const int32_t version = Data::s_dataVersion = stream.ReadInt();
    // With the current constants, versions 26 to 38 pass; 25 and 39 are refused before any record
    // is read.
    if (version > Data::s_curVersion) {
        runtime::Log::Error("elementdata load Fail， code version is to low(" + to_string(Data::s_curVersion) +
                            ") data version(" + to_string(version) + "）");
        return false;
    }
    if (version < Data::s_curCanLoadMinVer) {
        runtime::Log::Error("elementdata load Fail， data version is to low(" + to_string(version) +
                            ") engine support min version(" + to_string(Data::s_curCanLoadMinVer) + "）");
        return false;
    }
    RecordArchive archive(stream, RecordArchive::Read, version);
    // An unknown track type comes back as false and not as an exception, so the stream is closed
    // in that case as well.
    const bool whole = ReadCombines(archive, &stream);
    stream.Close();
    return whole;
}

bool ElementCombineResource::ReadFromeTxt(ElementRuvoText& text) {
    using Data = ELEMENT_GLOBAL_DATA;
    using std::to_string;
    RemoveAllCombine();
    const int32_t version = Data::s_dataVersion = text.ReadInt();
    if (version > Data::s_curVersion) {
        runtime::Log::Error("元素数据读取异常，无法使用低版本逻辑(" + to_string(Data::s_curVersion) +
                            ") 解析高版本数据(" + to_string(version) + "）");
        return false;
    }
    if (version < Data::s_curCanLoadMinVer) {
        runtime::Log::Error("元素数据版本过低，已经被引擎抛弃！！" + to_string(Data::s_curVersion));
        return false;
    }
    RecordArchive archive(text, RecordArchive::Read, version);
    // Unlike `LoadCustom`, the text form counts as loaded only after a complete read. A failure
    // leaves the flag as it was.
    if (!ReadCombines(archive, nullptr)) {
        return false;
    }
    m_bLoaded = true;
    return true;
}

/// `stream` is null for the text form, which has items for the human reader around each record.
bool ElementCombineResource::ReadCombines(RecordArchive& field, const RuvoStream* stream) {
    constexpr uint32_t kMinCombineSize = 28;
    // The stream's counter may already be above zero, so only a change from this starting value
    // shows that the data ended early.
    const uint32_t shortReads = stream != nullptr ? stream->ShortReads() : 0;
    field(ELEMENT_GLOBAL_DATA::s_extDataFlag);
    const std::size_t count = field.Count(0, kMinCombineSize);
    if (field.IsText()) {
        field.Skip<std::string>();
    } else {
        m_mapAllCombine.reserve(count);
    }
    try {
        for (std::size_t i = 0; i < count; ++i) {
            // Each combine needs a new object, because `Fields` appends to the track list.
            auto data = std::make_shared<ELEMENTCOMBINE_DATA>();
            if (field.IsText()) {
                // In the text form an integer and a string precede each combine and another string
                // follows it. They are read only to stay in step.
                field.Skip<int32_t, std::string>();
                data->Fields(field);
                field.Skip<std::string>();
            } else {
                data->Fields(field);
                // The check comes before the insertion, so a truncated combine never enters the
                // map. This exception is not caught below and reaches the caller, while the
                // combines already read stay.
                if (stream->ShortReads() != shortReads) {
                    throw OutOfRanceError("The element data ends inside a combine. ");
                }
            }
            const int32_t id = data->_uID;
            // If two combines carry the same id, the later one replaces the earlier.
            m_mapAllCombine.insert_or_assign(id, std::move(data));
        }
    } catch (const UnknownElementTypeError& error) {
        runtime::Log::Error(error.what());
        return false;
    }
    return true;
}

ElementCombineResource::Definition ElementCombineResource::GetElementCombineData(int32_t id) const {
    const auto found = m_mapAllCombine.find(id);
    return found != m_mapAllCombine.end() ? found->second : nullptr;
}

std::vector<int32_t> ElementCombineResource::GetElementRefResID(int32_t id) const {
    std::vector<int32_t> ids;
    if (const Definition data = GetElementCombineData(id)) {
        for (const auto& record : data->_listElement) {
            const RESOURCE_ELEMENTDATA* resource = record->AsResource();
            // Ids keep the order of their first appearance: records with 5, 0, 9 and 5 give 5 and
            // 9. An unknown combine id gives an empty list.
            if (resource != nullptr && resource->_uResID != 0 && std::ranges::count(ids, resource->_uResID) == 0) {
                ids.push_back(resource->_uResID);
            }
        }
    }
    return ids;
}

bool ElementCombineResource::TryCreateEC(int32_t id, std::string description, std::string className) {
    // Checking here keeps a taken id from reaching `AddCombine`, which would log a warning.
    if (m_mapAllCombine.contains(id)) {
        return false;
    }
    auto data = std::make_shared<ELEMENTCOMBINE_DATA>();
    data->_uID = id;
    data->_strDesc = std::move(description);
    data->_strClass = std::move(className);
    return AddCombine(id, std::move(data));
}

bool ElementCombineResource::RestBindEC(int32_t id, int32_t newId, std::string description, std::string className) {
    const Definition data = GetElementCombineData(id);
    if (data == nullptr) {
        return false;
    }
    data->_uID = newId;
    data->_strDesc = std::move(description);
    data->_strClass = std::move(className);
    // `data` still owns the definition, so erasing its entry does not destroy it. Erasing before
    // inserting also makes an unchanged id work: the entry is removed and put back.
    m_mapAllCombine.erase(id);
    m_mapAllCombine.insert_or_assign(newId, data);
    return true;
}

bool ElementCombineResource::AddCombine(int32_t id, Definition data) {
    // Null is tested first so that it is never stored. `try_emplace` keeps an existing definition,
    // and both cases give the same warning.
    if (data == nullptr || !m_mapAllCombine.try_emplace(id, std::move(data)).second) {
        runtime::Log::Warning("重复添加ElementCombine--id" + std::to_string(id));
        return false;
    }
    return true;
}

}  // namespace LightQz
