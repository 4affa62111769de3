#include "ui/controls/toggle/UIToggledObjects.h"

#include "ui/controls/toggle/UIToggle.h"
#include "ui/core/WgtTools.h"
#include "ui/input/UIDelegates.h"

namespace LightQz {

template <class Target>
template <class Self>
runtime::TypeInfo<Self>& UIToggledTargets<Target>::DescribeTargets(runtime::TypeInfo<Self>& type) {
    return type.template Base<StreamDataBehaviour>()
        .Field("activate", &Self::activate)
        .Field("deactivate", &Self::deactivate)
        .Field("activateIdsQz", &Self::activateIdsQz)
        .Field("deactivateIdsQz", &Self::deactivateIdsQz)
        .Field("target", &Self::target)
        .Field("inverse", &Self::inverse);
}

template <class Target>
void UIToggledTargets<Target>::Wake() {
    if (target && activate.empty() && deactivate.empty()) {
        (inverse ? deactivate : activate).push_back(target);
    }
    target = nullptr;
    if (auto* toggle = GetNode().template Get<UIToggle>()) {
        EventDelegate::AddCallShot(toggle->onChange, runtime::Bind<&UIToggledTargets::Toggle>(this),
                                   SelectCallbackId(s_Dictoggle, &GetNode()), false);
    }
}

template <class Target>
void UIToggledTargets<Target>::Toggle(int32_t /*useID*/) {
    if (!Enabled() || UIToggle::current == nullptr) {
        return;
    }
    const auto setAll = [this](const std::vector<runtime::Ref<Target>>& targets, bool state) {
        for (const runtime::Ref<Target>& each : targets) {
            if (each) {
                Set(*each, state);
            }
        }
    };
    const bool isOn = UIToggle::current->value();
    setAll(activate, isOn);
    setAll(deactivate, !isOn);
}

template class UIToggledTargets<runtime::Node>;
template class UIToggledTargets<runtime::Behaviour>;

static const runtime::Described<UIToggledObjects> describedUIToggledObjects;
static const runtime::Described<UIToggledComponents> describedUIToggledComponents;

void UIToggledObjects::Describe(runtime::TypeInfo<UIToggledObjects>& type) {
    DescribeTargets(type).Name("LightQz.CommonSystem.UICommon.Interaction.UIToggledObjects");
}

void UIToggledObjects::Set(runtime::Node& node, bool state) {
    WgtTools::SetActive(&node, state);
}

void UIToggledComponents::Describe(runtime::TypeInfo<UIToggledComponents>& type) {
    DescribeTargets(type).Name("LightQz.CommonSystem.UICommon.Interaction.UIToggledComponents");
}

}  // namespace LightQz
