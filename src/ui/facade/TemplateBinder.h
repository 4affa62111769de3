#pragma once

#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/facade/TemplateVariable.h"

namespace ZUroz {

/// The table on the root of a UI template that numbers the nodes and components which scripts may address. The UI
/// facades and the Lua bridges resolve a component index through it on every call.
///
/// Binders nest. A component index has two decimal digits for each level, outermost first, and at most four levels:
/// 1203 is variable 3 of the binder that is variable 12 of this one. An index that does not resolve is logged as an
/// error and gives null.
class TemplateBinder : public LightQz::StreamDataBehaviour {
public:
    runtime::Component* GetComponent(int32_t index) {
        const auto slot = static_cast<std::size_t>(index);
        runtime::Component* known = slot < m_components.size() ? m_components[slot].Get() : nullptr;
        return known != nullptr ? known : ResolveComponent(index);
    }
    /// Returns the bound node, or the node of the bound component. Index 0 is the binder's own node.
    runtime::Node* GetSceneNode(int32_t index) {
        const auto slot = static_cast<std::size_t>(index);
        runtime::Node* known = slot < m_nodes.size() ? m_nodes[slot].Get() : nullptr;
        return known != nullptr ? known : ResolveSceneNode(index);
    }

    /// Resolves the variables and indexes them by number, each once. Lookups call it.
    void InitializeIfNot(bool recursively);
    /// Forgets all variables. The UI facade calls it before it destroys the instance.
    void Destory();

    static void Describe(runtime::TypeInfo<TemplateBinder>& type);

    /// After the first lookup, variables may only be appended.
    std::vector<TemplateVariable> Variables;

private:
    /// Variable numbers below this make up one level of a component index.
    static constexpr int32_t kLevelSize = 100;

    /// Returns the binder that holds the last level of `index`, and replaces `index` by that level's number.
    TemplateBinder* FindInnermost(int32_t& index);
    runtime::Component* ResolveComponent(int32_t index);
    runtime::Node* ResolveSceneNode(int32_t index);
    runtime::Component* FindComponent(int32_t id);
    runtime::Node* FindSceneNode(int32_t id);
    TemplateVariable* FindVariable(int32_t id);
    void LogUnbound(int32_t id) const;
    void LogLookupError(std::string_view text) const;

    /// The position in `Variables` of each number.
    std::unordered_map<int32_t, std::size_t> variableCaches;
    /// The components and nodes that were found, by their numbers below `kLevelSize`.
    std::vector<runtime::Ref<runtime::Component>> m_components;
    std::vector<runtime::Ref<runtime::Node>> m_nodes;
    /// The number of variables that InitializeIfNot has handled.
    std::size_t m_indexed = 0;
};

/// Marks the root of a story UI that a cut scene shows.
class TemplateStoryUI : public LightQz::StreamDataBehaviour {
public:
    static void Describe(runtime::TypeInfo<TemplateStoryUI>& type);

    int32_t UI_ID = 0;
    /// The find id under which the cut-scene bridge has registered the node.
    int32_t findID = 0;
};

}  // namespace ZUroz

extern template const runtime::Type& runtime::TypeOf<ZUroz::TemplateBinder>();
