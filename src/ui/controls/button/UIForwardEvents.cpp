#include "ui/controls/button/UIForwardEvents.h"

#include "runtime/core/Scope.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIForwardEvents>();

namespace LightQz {

static const runtime::Described<UIForwardEvents> describedUIForwardEvents;

void UIForwardEvents::Describe(runtime::TypeInfo<UIForwardEvents>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIForwardEvents")
        .Base<StreamDataBehaviour>()
        .Field("target", &UIForwardEvents::target)
        .Field("onHover", &UIForwardEvents::onHover)
        .Field("onPress", &UIForwardEvents::onPress)
        .Field("onClick", &UIForwardEvents::onClick)
        .Field("onDoubleClick", &UIForwardEvents::onDoubleClick)
        .Field("onSelect", &UIForwardEvents::onSelect)
        .Field("onDrag", &UIForwardEvents::onDrag)
        .Field("onDrop", &UIForwardEvents::onDrop)
        .Field("onSubmit", &UIForwardEvents::onSubmit)
        .Field("onScroll", &UIForwardEvents::onScroll)
        .Message("OnHover", &UIForwardEvents::OnHover)
        .Message("OnPress", &UIForwardEvents::OnPress)
        .Message("OnClick", &UIForwardEvents::OnClick)
        .Message("OnDoubleClick", &UIForwardEvents::OnDoubleClick)
        .Message("OnSelect", &UIForwardEvents::OnSelect)
        .Message("OnDrag", &UIForwardEvents::OnDrag)
        .Message("OnDrop", &UIForwardEvents::OnDrop)
        .Message("OnSubmit", &UIForwardEvents::OnSubmit)
        .Message("OnScroll", &UIForwardEvents::OnScroll);
}

void UIForwardEvents::Forward(bool chosen, std::string_view eventName, const runtime::Value& argument) {
    // Targets that form a cycle would otherwise overflow the stack.
    if (chosen && target && !mForwarding) {
        const runtime::ScopedAssign forwarding(mForwarding, true);
        target->Send(eventName, argument);
    }
}

}  // namespace LightQz
