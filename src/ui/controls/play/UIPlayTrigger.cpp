/*
 * Turns toggle changes into plays and reports their end, for subclasses that supply the playing
 * itself. While enabled, the component listens to its node's toggle; OnToggle filters each change
 * through the trigger setting and hands it to PlayForToggle. AnnounceFinish is the common way out,
 * with a callback list and an older message form, of which Wake keeps one.
 */
#include "ui/controls/play/UIPlayTrigger.h"

#include "ui/controls/toggle/UIToggle.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIPlayTrigger>();

namespace LightQz {

using UIEnum::eTrigger;

void UIPlayTrigger::Describe(runtime::TypeInfo<UIPlayTrigger>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIPlayTrigger")
        .Base<StreamDataBehaviour>()
        .Field("trigger", &UIPlayTrigger::trigger)
        .Field("playDirection", &UIPlayTrigger::playDirection)
        .Field("resetOnPlay", &UIPlayTrigger::resetOnPlay)
        .Field("ifDisabledOnPlay", &UIPlayTrigger::ifDisabledOnPlay)
        .Field("disableWhenFinished", &UIPlayTrigger::disableWhenFinished)
        .Field("onFinished", &UIPlayTrigger::onFinished)
        .Field("evenReceiver", &UIPlayTrigger::evenReceiver)
        .Field("callWhenFinished", &UIPlayTrigger::callWhenFinished)
        .Message("OnHover", &UIPlayTrigger::OnHover)
        .Message("OnToggle", &UIPlayTrigger::OnToggle);
}

void UIPlayTrigger::Wake() {
    // If the data has both forms, onFinished wins. Without this clearing, AnnounceFinish would
    // serve both receivers.
    if (EventDelegate::IsValid(onFinished)) {
        evenReceiver = nullptr;
        callWhenFinished.clear();
    }
}

void UIPlayTrigger::OnEnable() {
    // Until Start has run, enabling does not replay the hover state.
    if (mStarted) {
        OnHover(UICamera::IsHighlighted(&GetNode()));
    }
    // The two-state triggers take their state from the current touch, so a node that is already
    // pressed or hovered counts as activated.
    if (const PointerRecord& touch = UICamera::currentTouch) {
        if (trigger == eTrigger::eOnPress || trigger == eTrigger::eOnPressTrue) {
            mActivated = touch->pressed == &GetNode();
        } else if (trigger == eTrigger::eOnHover || trigger == eTrigger::eOnHoverTrue) {
            mActivated = touch->current == &GetNode();
        }
    }
    if (auto* toggle = GetNode().Get<UIToggle>()) {
        EventDelegate::AddCallShot(toggle->onChange, runtime::Bind<&UIPlayTrigger::OnToggle>(this),
                                   SelectCallbackId(s_Dictoggle, &GetNode()), false);
    }
}

void UIPlayTrigger::OnDisable() {
    if (auto* toggle = GetNode().Get<UIToggle>()) {
        EventDelegate::RemoveCall(toggle->onChange, runtime::Bind<&UIPlayTrigger::OnToggle>(this));
    }
}

// Example: with the trigger eOnActivateTrue, a toggle that turns off compares against
// eOnActivateFalse and gives false; eOnActivate accepts both changes.
bool UIPlayTrigger::IsTriggeredBy(bool state, eTrigger both, eTrigger onTrue, eTrigger onFalse) const {
    return Enabled() && (trigger == both || trigger == (state ? onTrue : onFalse));
}

void UIPlayTrigger::OnToggle(int32_t /*useID*/) {
    const UIToggle* toggle = UIToggle::current;
    if (toggle != nullptr &&
        IsTriggeredBy(toggle->value(), eTrigger::eOnActivate, eTrigger::eOnActivateTrue, eTrigger::eOnActivateFalse)) {
        PlayForToggle(toggle->value());
    }
}

void UIPlayTrigger::AnnounceFinish() {
    EventDelegate::Execute(onFinished);
    if (evenReceiver && !callWhenFinished.empty()) {
        evenReceiver->Send(callWhenFinished);
    }
}

}  // namespace LightQz
