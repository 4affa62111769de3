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

runtime::Component* TemplateBinder::GetComponent(int32_t index) {
    TemplateBinder* binder = index < kLevelSize ? this : FindInnermost(index);
    return binder != nullptr ? binder->FindComponent(index) : nullptr;
}

runtime::Node* TemplateBinder::GetSceneNode(int32_t index) {
    if (index == 0) {
        return &GetNode();
    }
    TemplateBinder* binder = index < kLevelSize ? this : FindInnermost(index);
    if (binder == nullptr) {
        return nullptr;
    }
    const TemplateVariable* variable = binder->FindVariable(index);
    runtime::Node* node = variable != nullptr ? variable->SceneNode() : nullptr;
    if (node == nullptr) {
        binder->LogUnbound(index);
    }
    return node;
}

TemplateBinder* TemplateBinder::FindInnermost(int32_t& index) {
    // The outermost of four levels takes all remaining digits.
    const std::array<int32_t, 4> digits{index / 1000000, index / 10000 % kLevelSize, index / 100 % kLevelSize,
                                        index % kLevelSize};
    const auto ids = std::span(digits).last(index < 10000 ? 2 : index < 1000000 ? 3 : 4);
    TemplateBinder* binder = this;
    for (std::size_t level = 0; level + 1 < ids.size(); ++level) {
        runtime::Component* component = binder->FindComponent(ids[level]);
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

inline runtime::Component* TemplateBinder::FindComponent(int32_t id) {
    TemplateVariable* variable = FindVariable(id);
    runtime::Component* component = variable != nullptr ? variable->Component() : nullptr;
    if (component == nullptr) [[unlikely]] {
        LogUnbound(id);
    }
    return component;
}

inline TemplateVariable* TemplateBinder::FindVariable(int32_t id) {
    const auto slot = static_cast<std::size_t>(id);
    if (slot < variableCaches.size() && static_cast<std::size_t>(variableCaches[slot]) < Variables.size()) [[likely]] {
        return &Variables[variableCaches[slot]];
    }
    return SearchVariable(id);
}

TemplateVariable* TemplateBinder::SearchVariable(int32_t id) {
    InitializeIfNot(false);
    const auto found = std::ranges::find(Variables, id, &TemplateVariable::Id);
    return found != Variables.end() ? &*found : nullptr;
}

void TemplateBinder::InitializeIfNot(bool recursively) {
    if (std::exchange(init, true)) {
        return;
    }
    for (TemplateVariable& variable : Variables) {
        variable.ResolveComponent();
        if (TemplateBinder* nested = recursively ? AsBinder(variable.Component()) : nullptr) {
            nested->InitializeIfNot(true);
        }
        if (FindVariable(variable.Id) != &variable) {
            runtime::Log::Information("the same id:" + std::to_string(variable.Id) +
                                      " templatebinder sceneNode:" + GetNode().Name());
        } else if (variable.Id >= 0 && variable.Id < kLevelSize) {
            variableCaches.resize(std::max<std::size_t>(variableCaches.size(), variable.Id + 1), -1);
            variableCaches[variable.Id] = static_cast<int32_t>(&variable - Variables.data());
        }
    }
}

void TemplateBinder::Destory() {
    Variables.clear();
    variableCaches.clear();
    init = false;
}

[[gnu::cold]] void TemplateBinder::LogUnbound(int32_t id) const {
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
        .Field("Variables", &TemplateBinder::Variables);
}

void TemplateStoryUI::Describe(runtime::TypeInfo<TemplateStoryUI>& type) {
    type.Name("ZUroz.TemplateBinder.TemplateStoryUI")
        .Base<StreamDataBehaviour>()
        .Field("UI_ID", &TemplateStoryUI::UI_ID)
        .Field("findID", &TemplateStoryUI::findID);
}

}  // namespace ZUroz
