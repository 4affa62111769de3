#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace runtime {
class Component;
class Node;
}  // namespace runtime

namespace LightQz {

class RuvoStream;
class UILabelStyleSysData;
struct UILabelStyleMainData;

/// Lets a language restyle single labels of the authored UI, so that their translations fit. A label's id is the hash
/// of its node path and its authored text. `UIResource` stores it in a `UILabelMark`, which applies the style.
class UILabelStyleManager {
public:
    /// Replaces the table in use by the one in the stream, or by an empty one for null. In the authoring environment's
    /// development mode it comes from the current language's JSON file instead.
    static void InitData(RuvoStream* stream);
    static UILabelStyleSysData ReadDataFromeStream(RuvoStream& stream);
    static bool ContainsStyle(int32_t id);
    /// Does nothing for an unknown id or a node without a label.
    static void ApplyUILabelStyle(int32_t id, runtime::Node& node);
    /// Whether the node has a label of either kind.
    static bool IsNeedCollectNode(const runtime::Node& node);

    // Label ids. Without a root, the path starts at the label's topmost ancestor.
    /// Logs and returns 0 if the label has no valid path.
    static int32_t GetNewLabelHashCode(const runtime::Component& label, const runtime::Node* root);
    /// Returns a path such as "panel.bg.title_Hi", or none if an ancestor has no name.
    static std::optional<std::string> GetNodePath(const runtime::Component& label, const runtime::Node* root);
    static int32_t GetStringHashCode(std::string_view text);

    // For authoring tools. An empty language key means the current language.
    /// Returns the id in the node's mark, or 0.
    static int32_t GetLabelHashCode(const runtime::Node& node, const runtime::Node& root);
    /// Whether the id is the hash of the entry's path and is not taken by another path. A refusal is logged.
    static bool EnabelSaveToStyleData(const UILabelStyleMainData& entry);
    /// Adds the entry to the table in use and to those of all languages, or logs why it adds it to none.
    static bool AddStyleDataToSysData(const UILabelStyleMainData& entry);
    static bool AddStyleDataToSysData(const UILabelStyleMainData& entry, UILabelStyleSysData& table);
    static void RemoveStyleDataToSysData(int32_t id);
    /// A missing or damaged file is logged and gives an empty table.
    static UILabelStyleSysData ReadDataFromJson(const std::string& language);
    static UILabelStyleSysData ReadDataFromJsonPath(const std::string& path);
    /// Saves nothing if the path is empty.
    static void SaveDataToJson(UILabelStyleSysData& table, const std::string& path, bool rebuildList);
    /// Saves the table in use as that of the current language.
    static void SaveDataToJson();
    /// Throws KeyError for a language that is not configured.
    static void SaveDataToJson(const std::string& path, const std::string& language);
    static void SaveDataToStream(RuvoStream& stream);
    /// Converts the language's JSON file into the binary form that ends its translation resource.
    static void EditorSaveDataToStream(const std::string& language, RuvoStream& stream);
};

}  // namespace LightQz
