/*
 * Finds a label's style by a 32-bit hash of its node path and text. Loading fills a table in use
 * and one table for each configured language; waking labels look only at the table in use, so
 * loading has to come first. Edits change the tables in memory and reach a file or stream only
 * through a save. Files that are missing or fail to parse become empty tables, which leave labels
 * with their authored look.
 */
#include "ui/language/style/UILabelStyleManager.h"

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Node.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/language/localize/LabelLocalization.h"
#include "ui/language/style/UILabelMark.h"
#include "ui/language/style/UILabelStyleSysData.h"
#include "ui/text/UILabel.h"

namespace LightQz {
namespace {

using Tables = UILabelStyleGlobalData;

constexpr int kStyleWarningLevel = 2;

/// Returns an empty path if there is no such language, or if its key would leave the folder.
std::string JsonPathOf(std::string language) {
    if (language.empty()) {
        if (LanguageSingleton::Inst == nullptr) {
            LDebug::Warning("获取语言信息，LanguageSingleton.Inst为null!!", {}, {}, kStyleWarningLevel);
            return {};
        }
        language = LanguageSingleton::Inst->GetCurLanguage();
    }
    // Still empty if the singleton exists but no language has been set; the path would then lack
    // its language part.
    if (language.empty()) {
        LDebug::Warning("请引擎启动时设置当前语言!!", {}, {}, kStyleWarningLevel);
        return {};
    }
    if (language == ".." || language.find_first_of("/\\") != language.npos) {
        return {};
    }
    return std::string(Tables::s_jsonSavePathPrefix) + language + "/" + std::string(Tables::s_jsonSaveFileName);
}

/// Logs and returns false if the table holds the entry's id for another path.
bool IsIdFree(const UILabelStyleMainData& entry, const UILabelStyleSysData& table) {
    // The same id with the same path counts as free, so an entry can be overwritten. A real clash
    // needs two paths with one hash, such as "ab" and "bC", which both give 3105.
    const UILabelStyleMainData* other = table.m_allLabelDatas.Find(entry.m_hashID);
    if (other == nullptr || other->m_objPath == entry.m_objPath) {
        return true;
    }
    runtime::Log::Error("已经存在相同的guid，无法写入！！" + std::to_string(entry.m_hashID) + "(" + entry.m_objPath +
                        "--" + other->m_objPath);
    return false;
}

}  // namespace

void UILabelStyleManager::InitData(RuvoStream* stream) {
    // In this mode the stream is not read at all, even if one is passed.
    if (runtime::Device::Current().platform == runtime::RunningPlatform::Editor && GlobalConfig::UseDevelop()) {
        Tables::m_allConfigDatas() = ReadDataFromJson("");
    } else {
        Tables::m_allConfigDatas() = stream != nullptr ? ReadDataFromeStream(*stream) : UILabelStyleSysData{};
    }
    if (LanguageSingleton::Inst != nullptr) {
        for (const auto& [language, config] : LanguageSingleton::Inst->GetLangList()) {
            // A language without a file still gets an empty table under its key. Saving by
            // language and adding an entry to all languages work only on keys that exist here.
            Tables::m_allLanConfigDatas()[language] = ReadDataFromJson(language);
        }
    }
}

UILabelStyleSysData UILabelStyleManager::ReadDataFromeStream(RuvoStream& stream) {
    UILabelStyleSysData table;
    table.ReadFromStreamData(stream);
    return table;
}

bool UILabelStyleManager::ContainsStyle(int32_t id) {
    return Tables::m_allConfigDatas().m_allLabelDatas.Contains(id);
}

void UILabelStyleManager::ApplyUILabelStyle(int32_t id, runtime::Node& node) {
    if (const UILabelStyleMainData* entry = Tables::m_allConfigDatas().m_allLabelDatas.Find(id)) {
        entry->m_styleInfo.Apply(node);
    }
}

bool UILabelStyleManager::IsNeedCollectNode(const runtime::Node& node) {
    return node.Get<UITextWidget>() != nullptr;
}

// Label ids.

int32_t UILabelStyleManager::GetNewLabelHashCode(const runtime::Component& label, const runtime::Node* root) {
    if (const std::optional<std::string> path = GetNodePath(label, root)) {
        return GetStringHashCode(*path);
    }
    runtime::Log::Error("获取UILabel hash数值异常!!  " + (root != nullptr ? root->Name() : "") + "(" + label.Name());
    return 0;
}

// Builds the path from the label upwards. For panel > bg > title with the text "Hi" it grows from
// "title" to "bg.title", then "panel.bg.title", then "panel.bg.title_Hi". Only the top name is put
// in lower case: in the loop if no root is given, after it otherwise. Both ways give the same
// path, and so the same id, when the root is the topmost node.
std::optional<std::string> UILabelStyleManager::GetNodePath(const runtime::Component& label,
                                                            const runtime::Node* root) {
    const runtime::Node& node = label.GetNode();
    std::string path = node.Name();
    for (const runtime::Node* child = &node; child->Parent() != nullptr && child->Parent() != root;
         child = child->Parent()) {
        const runtime::Node& parent = *child->Parent();
        if (parent.Name().empty()) {
            runtime::Log::Error("父节点名字为空！" + child->Name());
            return std::nullopt;
        }
        const bool standsForRoot = root == nullptr && parent.Parent() == nullptr;
        path = (standsForRoot ? runtime::text::ToLower(parent.Name()) : parent.Name()) + "." + path;
    }
    if (root != nullptr) {
        path = runtime::text::ToLower(root->Name()) + "." + path;
    }
    // The kept template text comes first because the label may already show a translation, which
    // would give each language another id.
    if (auto* localization = node.Get<LabelLocalization>()) {
        path += "_" + localization->TemplateText();
    } else if (const auto* plain = node.Get<UILabel>()) {
        path += "_" + plain->text();
    }
    if (path.empty()) {
        runtime::Log::Error("节点名字为空！" + node.Name());
        return std::nullopt;
    }
    return path;
}

// Computes hash * 31 + unit over UTF-16 units, so "ab" gives 97 * 31 + 98 = 3105. Unsigned
// arithmetic wraps on overflow, and the cast can make the id negative. Stored ids depend on this
// exact formula; changing it would detach existing styles from their labels.
int32_t UILabelStyleManager::GetStringHashCode(std::string_view text) {
    uint32_t hash = 0;
    for (const char16_t unit : runtime::text::ToUtf16(text)) {
        hash = hash * 31 + unit;
    }
    return static_cast<int32_t>(hash);
}

// Editing the tables.

int32_t UILabelStyleManager::GetLabelHashCode(const runtime::Node& node, const runtime::Node& root) {
    const auto* mark = node.Get<UILabelMark>();
    // Only a mark that holds 0 is logged; a node without a mark gives 0 silently.
    if (mark != nullptr && mark->m_hashID == 0) {
        runtime::Log::Error("获取UILabel hashID数值异常,UILabelMark中标记为0!!  " + root.Name() + "(" + node.Name());
    }
    return mark != nullptr ? mark->m_hashID : 0;
}

bool UILabelStyleManager::EnabelSaveToStyleData(const UILabelStyleMainData& entry) {
    if (entry.m_hashID == 0) {
        runtime::Log::Error("hash 数值为0，无法写入！！");
        return false;
    }
    if (entry.m_hashID != GetStringHashCode(entry.m_objPath)) {
        runtime::Log::Error("数据hashid 和 label路径字符串hash值不匹配！！" + entry.m_objPath);
        return false;
    }
    // Looks only at the table in use; the tables of the languages are checked when the entry is
    // added.
    return IsIdFree(entry, Tables::m_allConfigDatas());
}

bool UILabelStyleManager::AddStyleDataToSysData(const UILabelStyleMainData& entry) {
    // All language tables are checked before anything is written, so a clash in one of them leaves
    // every table unchanged. The zero id and the table in use are checked by the overload below.
    for (const auto& [language, table] : Tables::m_allLanConfigDatas()) {
        if (!IsIdFree(entry, table)) {
            return false;
        }
    }
    if (!AddStyleDataToSysData(entry, Tables::m_allConfigDatas())) {
        return false;
    }
    for (auto& [language, table] : Tables::m_allLanConfigDatas()) {
        table.m_allLabelDatas.Set(entry.m_hashID, entry);
    }
    return true;
}

bool UILabelStyleManager::AddStyleDataToSysData(const UILabelStyleMainData& entry, UILabelStyleSysData& table) {
    if (entry.m_hashID == 0) {
        runtime::Log::Error("guid 数值为0，无法写入！！");
        return false;
    }
    if (!IsIdFree(entry, table)) {
        return false;
    }
    table.m_allLabelDatas.Set(entry.m_hashID, entry);
    return true;
}

void UILabelStyleManager::RemoveStyleDataToSysData(int32_t id) {
    // The table in use decides: the language tables are touched only if it held the id.
    if (Tables::m_allConfigDatas().m_allLabelDatas.Remove(id)) {
        for (auto& [language, table] : Tables::m_allLanConfigDatas()) {
            table.m_allLabelDatas.Remove(id);
        }
    }
}

// Files.

UILabelStyleSysData UILabelStyleManager::ReadDataFromJson(const std::string& language) {
    return ReadDataFromJsonPath(JsonPathOf(language));
}

UILabelStyleSysData UILabelStyleManager::ReadDataFromJsonPath(const std::string& path) {
    if (path.empty()) {
        LDebug::Warning("UILabel样式文件路径为空!", {}, {}, kStyleWarningLevel);
        return {};
    }
    if (!runtime::Files::Exists(path)) {
        LDebug::Log("UILabel样式文件不存在!" + path);
        return {};
    }
    try {
        auto table = runtime::FromJson<UILabelStyleSysData>(runtime::Files::ReadText(path));
        // Runs inside the try block too, so a runtime error in this step also gives an empty table
        // instead of a half-prepared one.
        table.ReadFromJson();
        runtime::Log::Information("UILabel样式Json读取成功！" + path);
        return table;
    } catch (const runtime::Error& error) {
        LDebug::Error("读取UILabel样式文件失败!", error.what());
        return {};
    }
}

void UILabelStyleManager::SaveDataToJson(UILabelStyleSysData& table, const std::string& path, bool rebuildList) {
    if (path.empty()) {
        return;
    }
    // Edits go into m_allLabelDatas, so the list has to be rebuilt from it before the table is
    // written. Both overloads below ask for that.
    if (rebuildList) {
        table.TransDicToListData();
    }
    runtime::Files::WriteText(path, runtime::ToJson(table, true));
    runtime::Log::Information("UILabel样式保存成功！" + path);
}

void UILabelStyleManager::SaveDataToJson() {
    // The file is chosen by the language that is current now, so the table in use has to belong to
    // that language.
    SaveDataToJson(Tables::m_allConfigDatas(), JsonPathOf(""), true);
}

void UILabelStyleManager::SaveDataToJson(const std::string& path, const std::string& language) {
    // Uses find because operator[] would add an empty table for an unknown language, and that
    // would then be saved.
    const auto found = Tables::m_allLanConfigDatas().find(language);
    if (found == Tables::m_allLanConfigDatas().end()) {
        throw runtime::KeyError("There are no label styles for the language " + language);
    }
    SaveDataToJson(found->second, path, true);
}

void UILabelStyleManager::SaveDataToStream(RuvoStream& stream) {
    Tables::m_allConfigDatas().SaveToStreamData(stream);
}

void UILabelStyleManager::EditorSaveDataToStream(const std::string& language, RuvoStream& stream) {
    // Reads the file again, so edits in memory that were not saved to JSON are not included.
    ReadDataFromJson(language).SaveToStreamData(stream);
}

}  // namespace LightQz
