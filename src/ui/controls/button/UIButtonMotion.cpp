/*
 * Hover, press and selection events move a transform between its rest pose and two changed poses.
 * They meet in MoveTo, which makes sure that the rest pose is known and lets the subclass begin
 * the tween.
 */
#include "ui/controls/button/UIButtonMotion.h"

#include "ui/controls/tween/UITweener.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIButtonMotion>();

namespace LightQz {

void UIButtonMotion::Describe(runtime::TypeInfo<UIButtonMotion>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIButtonMotion")
        .Base<StreamDataBehaviour>()
        .Field("tweenTarget", &UIButtonMotion::tweenTarget)
        .Field("hover", &UIButtonMotion::hover)
        .Field("pressed", &UIButtonMotion::pressed)
        .Field("duration", &UIButtonMotion::duration)
        .Message("OnHover", &UIButtonMotion::OnHover)
        .Message("OnPress", &UIButtonMotion::OnPress)
        .Message("OnSelect", &UIButtonMotion::OnSelect);
}

void UIButtonMotion::Start() {
    // MoveTo may get here before the regular call of Start. The flag keeps a later call from
    // recording a pose that a tween has already changed.
    if (!std::exchange(mStarted, true)) {
        if (!tweenTarget) {
            tweenTarget = &Transform();
        }
        RememberRestPose(*tweenTarget);
    }
}

void UIButtonMotion::OnEnable() {
    if (mStarted) {
        OnHover(UICamera::IsHighlighted(&GetNode()));
    }
}

void UIButtonMotion::OnDisable() {
    if (mStarted && tweenTarget) {
        StopTween(tweenTarget->GetNode());
    }
}

void UIButtonMotion::OnHover(bool isOver) {
    if (Enabled()) {
        // A zero change means the rest pose itself.
        MoveTo(isOver ? hover : runtime::Vec3{});
    }
}

void UIButtonMotion::OnPress(bool isPressed) {
    // Set before any tween begins, so a subclass sees the new value in BeginTween. A release then
    // leads to the hover pose if the node is still highlighted, or else to the rest pose.
    mPressed = isPressed;
    if (!isPressed) {
        OnHover(UICamera::IsHighlighted(&GetNode()));
    } else if (Enabled()) {
        MoveTo(pressed);
    }
}

void UIButtonMotion::OnSelect(bool isSelected) {
    if (!isSelected || UICamera::currentScheme() == UIEnum::eControlScheme::eController) {
        OnHover(isSelected);
    }
}

void UIButtonMotion::MoveTo(runtime::Vec3 change) {
    // An event can arrive before Start, when neither the default target nor the rest pose is set.
    Start();
    if (UITweener* tween = tweenTarget ? BeginTween(tweenTarget->GetNode(), change) : nullptr) {
        tween->method = UIEnum::eUITweenerMethod::eEaseInOut;
    }
}

}  // namespace LightQz
