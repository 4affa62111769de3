#pragma once

#include <map>

#include "runtime/core/OrderedMap.h"
#include "ui/language/style/UILabelStylePropData.h"

namespace LightQz {

/// The style of one label, under that label's id.
struct UILabelStyleMainData {
    static constexpr int32_t s_curVersion = 1;

    void Collect(const runtime::Node& node) { m_styleInfo.Collect(node); }
    static void Describe(runtime::TypeInfo<UILabelStyleMainData>& type);

    int32_t m_version = s_curVersion;
    int32_t m_hashID = 0;
    UILabelStylePropData m_styleInfo;
    /// The node path whose hash is the id. Only the JSON form stores it.
    std::string m_objPath;
};

/// The differences between a label and its stored style, for the reports of authoring tools.
struct UILabelStyleCompareData {
    int32_t m_sortIndex = 0;
    std::string m_descType;
    runtime::Ref<runtime::Node> m_labelTF;
    std::vector<UILabelStyleCompareItemData> m_logs;
    UILabelStyleMainData m_nodeData;
};

/// The label styles of one language. The client reads the binary form from the translation resource, and authoring
/// tools keep the JSON form.
class UILabelStyleSysData {
public:
    /// A later entry replaces an earlier one with the same id. Throws OutOfRanceError if the data is cut short.
    void ReadFromStreamData(RuvoStream& stream);
    void SaveToStreamData(RuvoStream& stream) const;
    /// Rebuilds the map from the list.
    void ReadFromJson();
    /// Rebuilds the list from the map.
    void TransDicToListData();
    static void Describe(runtime::TypeInfo<UILabelStyleSysData>& type);

    /// The entries as JSON stores them.
    std::vector<UILabelStyleMainData> m_allLabelListDatas;
    /// The entries by id.
    runtime::OrderedMap<int32_t, UILabelStyleMainData> m_allLabelDatas;
};

/// The style tables that `UILabelStyleManager` works on.
struct UILabelStyleGlobalData {
    static constexpr std::string_view s_jsonSavePathPrefix = "Assets/EditorData/Localization/labelstyle/";
    static constexpr std::string_view s_jsonSaveFileName = "labelstyle.json";

    /// The table in use.
    static UILabelStyleSysData& m_allConfigDatas();
    /// The JSON table of each configured language.
    static std::map<std::string, UILabelStyleSysData>& m_allLanConfigDatas();
    /// Empties all tables. For tests.
    static void Reset();
};

}  // namespace LightQz
