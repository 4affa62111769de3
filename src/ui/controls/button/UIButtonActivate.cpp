/*
 * A click on the node applies the stored state to the target through WgtTools.
 */
#include "ui/controls/button/UIButtonActivate.h"

#include "ui/core/WgtTools.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIButtonActivate>();

namespace LightQz {

static const runtime::Described<UIButtonActivate> describedUIButtonActivate;

void UIButtonActivate::Describe(runtime::TypeInfo<UIButtonActivate>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIButtonActivate")
        .Base<StreamDataBehaviour>()
        .Field("target", &UIButtonActivate::target)
        .Field("state", &UIButtonActivate::state)
        .Message("OnClick", &UIButtonActivate::OnClick);
}

void UIButtonActivate::OnClick() {
    // The state is fixed and not toggled: with state set to false, the first click deactivates the
    // target and a second click asks for the same again.
    WgtTools::SetActive(target.Get(), state);
}

}  // namespace LightQz
