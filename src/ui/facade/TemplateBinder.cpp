#include "ui/facade/TemplateBinder.h"

#include <algorithm>
#include <array>
#include <span>
#include <string>

#include "runtime/core/Log.h"
#include "runtime/scene/Node.h"
#include "ui/facade/ComponentType.h"

template const runtime::Type& runtime::TypeOf<ZUroz::TemplateBinder>();

namespace ZUroz {

static const runtime::Described<TemplateBinder> describedTemplateBinder;
static const runtime::Described<TemplateStoryUI> describedTemplateStoryUI;

namespace {

/// UI data names the class by its namespace, while variables name it by `ComponentType::TemplateBinder`.
[[maybe_unused]] const bool kBinderAliased = [] {
    runtime::Types::Alias(ComponentType::TemplateBinder, runtime::TypeOf<TemplateBinder>());
    return true;
}();

TemplateBinder* AsBinder(runtime::Component* component) {
    const bool isBinder = component != nullptr && runtime::TypeOf<TemplateBinder>().Matches(component);
    return isBinder ? static_cast<TemplateBinder*>(component) : nullptr;
}

}  // namespace

runtime::Component* TemplateBinder::ResolveComponent(int32_t index) {
    if (index < kLevelSize) {
        return FindComponent(index);
    }
    TemplateBinder* binder = FindInnermost(index);
    return binder != nullptr ? binder->GetComponent(index) : nullptr;
}

runtime::Node* TemplateBinder::ResolveSceneNode(int32_t index) {
    if (index == 0) {
        return &GetNode();
    }
    if (index < kLevelSize) {
        return FindSceneNode(index);
    }
    TemplateBinder* binder = FindInnermost(index);
    if (binder == nullptr) {
        return nullptr;
    }
    return index == 0 ? binder->FindSceneNode(0) : binder->GetSceneNode(index);
}

TemplateBinder* TemplateBinder::FindInnermost(int32_t& index) {
    // The outermost of four levels takes all remaining digits.
    const std::array<int32_t, 4> digits{index / 1000000, index / 10000 % kLevelSize, index / 100 % kLevelSize,
                                        index % kLevelSize};
    const auto ids = std::span(digits).last(index < 10000 ? 2 : index < 1000000 ? 3 : 4);
    TemplateBinder* binder = this;
    for (std::size_t level = 0; level + 1 < ids.size(); ++level) {
        runtime::Component* component =
            ids[level] < kLevelSize ? binder->GetComponent(ids[level]) : FindComponent(ids[level]);
        if (component == nullptr) {
            return nullptr;
        }
        binder = AsBinder(component);
        if (binder == nullptr) {
            const std::string outermost = std::to_string(ids[0]);
            LogLookupError(level == 0 ? "it's not a templatebinder id : " + outermost
                                      : "it's not templatebinder id : " + outermost +
                                            " subid:" + std::to_string(ids[level == 1 ? 1 : 3]));
            return nullptr;
        }
    }
    index = ids.back();
    return binder;
}

runtime::Component* TemplateBinder::FindComponent(int32_t id) {
    TemplateVariable* variable = FindVariable(id);
    runtime::Component* component = variable != nullptr ? variable->Component() : nullptr;
    if (component == nullptr) {
        LogUnbound(id);
    } else if (id >= 0 && id < kLevelSize) {
        m_components.resize(std::max<std::size_t>(m_components.size(), id + 1));
        m_components[id] = component;
    }
    return component;
}

runtime::Node* TemplateBinder::FindSceneNode(int32_t id) {
    const TemplateVariable* variable = FindVariable(id);
    runtime::Node* node = variable != nullptr ? variable->SceneNode() : nullptr;
    if (node == nullptr) {
        LogUnbound(id);
    } else if (id > 0 && id < kLevelSize) {
        m_nodes.resize(std::max<std::size_t>(m_nodes.size(), id + 1));
        m_nodes[id] = node;
    }
    return node;
}

TemplateVariable* TemplateBinder::FindVariable(int32_t id) {
    InitializeIfNot(false);
    const auto found = variableCaches.find(id);
    return found != variableCaches.end() && found->second < Variables.size() ? &Variables[found->second] : nullptr;
}

void TemplateBinder::InitializeIfNot(bool recursively) {
    while (m_indexed < Variables.size()) {
        const std::size_t position = m_indexed++;
        TemplateVariable& variable = Variables[position];
        variable.ResolveComponent();
        if (TemplateBinder* nested = recursively ? AsBinder(variable.Component()) : nullptr) {
            nested->InitializeIfNot(true);
        }
        if (!variableCaches.try_emplace(variable.Id, position).second) {
            runtime::Log::Information("the same id:" + std::to_string(variable.Id) +
                                      " templatebinder sceneNode:" + GetNode().Name());
        }
    }
}

void TemplateBinder::Destory() {
    Variables.clear();
    variableCaches.clear();
    m_components.clear();
    m_nodes.clear();
    m_indexed = 0;
}

void TemplateBinder::LogUnbound(int32_t id) const {
    const runtime::Node* parent = GetNode().Parent();
    LogLookupError("find error bind variable id : " + std::to_string(id) +
                   " parent = " + (parent != nullptr ? parent->Name() : ""));
}

void TemplateBinder::LogLookupError(std::string_view text) const {
    runtime::Log::Error("scenenode : " + GetNode().Name() + ",  " + std::string(text));
}

void TemplateBinder::Describe(runtime::TypeInfo<TemplateBinder>& type) {
    type.Name("ZUroz.TemplateBinder.TemplateBinder")
        .Base<StreamDataBehaviour>()
        .Field("Variables", &TemplateBinder::Variables)
        .Message("Destory", &TemplateBinder::Destory);
}

void TemplateStoryUI::Describe(runtime::TypeInfo<TemplateStoryUI>& type) {
    type.Name("ZUroz.TemplateBinder.TemplateStoryUI")
        .Base<StreamDataBehaviour>()
        .Field("UI_ID", &TemplateStoryUI::UI_ID)
        .Field("findID", &TemplateStoryUI::findID);
}

}  // namespace ZUroz
