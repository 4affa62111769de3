/*
 * Switches a target node on or off by the current control scheme, once on enabling and again at
 * each change of scheme while enabled.
 */
#include "ui/controls/navigation/UIShowControlScheme.h"

#include "ui/input/UICamera.h"

namespace LightQz {

static const runtime::Described<UIShowControlScheme> describedUIShowControlScheme;

void UIShowControlScheme::Describe(runtime::TypeInfo<UIShowControlScheme>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIShowControlScheme")
        .Base<StreamDataBehaviour>()
        .Field("target", &UIShowControlScheme::target)
        .Field("mouse", &UIShowControlScheme::mouse)
        .Field("touch", &UIShowControlScheme::touch)
        .Field("controller", &UIShowControlScheme::controller)
        .Message("OnScheme", &UIShowControlScheme::OnScheme);
}

void UIShowControlScheme::OnEnable() {
    UICamera::RegistOnSchemeChange(runtime::Bind<&UIShowControlScheme::OnScheme>(this));
    // The registered callback reports only later changes, so the present scheme has to be applied
    // here.
    OnScheme();
}

void UIShowControlScheme::OnDisable() {
    // Binds the same method and object as OnEnable, which is how the registration is identified.
    UICamera::RemoveOnSchemeChange(runtime::Bind<&UIShowControlScheme::OnScheme>(this));
}

void UIShowControlScheme::OnScheme() {
    using enum UIEnum::eControlScheme;
    if (target) {
        const UIEnum::eControlScheme scheme = UICamera::currentScheme();
        // A scheme that is neither mouse nor touch takes the controller setting.
        target->SetActive(scheme == eMouse ? mouse : scheme == eTouch ? touch : controller);
    }
}

}  // namespace LightQz
