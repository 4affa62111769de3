/*
 * UI events of a node are translated into triggers, and the one that matches the configured
 * trigger sends functionName to the target. The handlers all end in SendIf, which does the
 * filtering and the sending.
 */
#include "ui/controls/button/UIButtonMessage.h"

#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIButtonMessage>();

namespace LightQz {

static const runtime::Described<UIButtonMessage> describedUIButtonMessage;

void UIButtonMessage::Describe(runtime::TypeInfo<UIButtonMessage>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIButtonMessage")
        .Base<StreamDataBehaviour>()
        .Field("target", &UIButtonMessage::target)
        .Field("functionName", &UIButtonMessage::functionName)
        .Field("trigger", &UIButtonMessage::trigger)
        .Field("includeChildren", &UIButtonMessage::includeChildren)
        .Message("OnHover", &UIButtonMessage::OnHover)
        .Message("OnPress", &UIButtonMessage::OnPress)
        .Message("OnSelect", &UIButtonMessage::OnSelect)
        .Message("OnClick", &UIButtonMessage::OnClick)
        .Message("OnDoubleClick", &UIButtonMessage::OnDoubleClick);
}

void UIButtonMessage::OnEnable() {
    // Before Start has run, enabling sends nothing. Later, it reports mouse over or mouse out
    // according to the current highlight.
    if (mStarted) {
        OnHover(UICamera::IsHighlighted(&GetNode()));
    }
}

void UIButtonMessage::OnSelect(bool isSelected) {
    // Gaining the selection counts as hovering only with a controller, but losing it always counts
    // as leaving.
    if (!isSelected || UICamera::currentScheme() == UIEnum::eControlScheme::eController) {
        OnHover(isSelected);
    }
}

void UIButtonMessage::SendIf(Trigger event) {
    if (!Enabled() || event != trigger || functionName.empty()) {
        return;
    }
    // The argument stays the own node even if another node receives the message.
    runtime::Node& receiver = target ? *target : GetNode();
    if (includeChildren) {
        receiver.Broadcast(functionName, &GetNode());
    } else {
        receiver.Send(functionName, &GetNode());
    }
}

}  // namespace LightQz
