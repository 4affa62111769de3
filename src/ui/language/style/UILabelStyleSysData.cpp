/*
 * Moves the label styles of a language between a binary stream, a map by id and a plain list. The
 * map is the working form: both stream methods use only it, while the reflected list exists for
 * JSON. ReadFromJson therefore has to run after the list is filled, and TransDicToListData before
 * the list is written out.
 */
#include "ui/language/style/UILabelStyleSysData.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Types.h"

namespace LightQz {

void UILabelStyleMainData::Describe(runtime::TypeInfo<UILabelStyleMainData>& type) {
    type.Name("LightQz.CommonSystem.UICommon.LabelStyle.Datas.UILabelStyleMainData")
        .Field("m_version", &UILabelStyleMainData::m_version)
        .Field("m_hashID", &UILabelStyleMainData::m_hashID)
        .Field("m_styleInfo", &UILabelStyleMainData::m_styleInfo)
        .Field("m_objPath", &UILabelStyleMainData::m_objPath);
}

void UILabelStyleSysData::Describe(runtime::TypeInfo<UILabelStyleSysData>& type) {
    type.Name("LightQz.CommonSystem.UICommon.LabelStyle.Datas.UILabelStyleSysData")
        .Field("m_allLabelListDatas", &UILabelStyleSysData::m_allLabelListDatas);
}

void UILabelStyleSysData::ReadFromStreamData(RuvoStream& stream) {
    // Version and id take one int each, and the style adds at least its own minimum.
    constexpr uint32_t kMinEntrySize = 2 * RuvoStream::s_IntSize + UILabelStylePropData::kMinStoredSize;
    for (int32_t left = ReadCountOrZero(stream, kMinEntrySize); left > 0; --left) {
        // The counter is compared after the entry, so a read that falls short anywhere inside it
        // throws before Set. Entries read earlier stay in the map.
        const uint32_t shortReads = stream.ShortReads();
        UILabelStyleMainData entry;
        entry.m_version = stream.ReadInt();
        entry.m_hashID = stream.ReadInt();
        entry.m_styleInfo.ReadFromStreamData(stream);
        if (stream.ShortReads() != shortReads) {
            throw OutOfRanceError("The label styles are incomplete");
        }
        // The map is not cleared first, so reading a second stream adds to the present entries.
        m_allLabelDatas.Set(entry.m_hashID, entry);
    }
}

void UILabelStyleSysData::SaveToStreamData(RuvoStream& stream) const {
    stream.WriteInt(static_cast<int32_t>(m_allLabelDatas.Size()));
    for (const auto& [id, entry] : m_allLabelDatas) {
        stream.WriteInt(entry.m_version);
        stream.WriteInt(entry.m_hashID);
        entry.m_styleInfo.SaveToStreamData(stream);
    }
}

void UILabelStyleSysData::ReadFromJson() {
    m_allLabelDatas.Clear();
    for (const UILabelStyleMainData& entry : m_allLabelListDatas) {
        m_allLabelDatas.Set(entry.m_hashID, entry);
    }
}

void UILabelStyleSysData::TransDicToListData() {
    m_allLabelListDatas.clear();
    for (const auto& [id, entry] : m_allLabelDatas) {
        m_allLabelListDatas.push_back(entry);
    }
}

UILabelStyleSysData& UILabelStyleGlobalData::m_allConfigDatas() {
    static UILabelStyleSysData table;
    return table;
}

std::map<std::string, UILabelStyleSysData>& UILabelStyleGlobalData::m_allLanConfigDatas() {
    static std::map<std::string, UILabelStyleSysData> tables;
    return tables;
}

void UILabelStyleGlobalData::Reset() {
    // Assigning an empty table keeps the object, so references to it stay valid, unlike those to
    // the tables of single languages.
    m_allConfigDatas() = {};
    m_allLanConfigDatas().clear();
}

}  // namespace LightQz
