#include "ui/controls/button/UIEventTrigger.h"

#include "runtime/core/Scope.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIEventTrigger>();

namespace LightQz {

static const runtime::Described<UIEventTrigger> describedUIEventTrigger;

void UIEventTrigger::Describe(runtime::TypeInfo<UIEventTrigger>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIEventTrigger")
        .Base<StreamDataBehaviour>()
        .Field("onHoverOver", &UIEventTrigger::onHoverOver)
        .Field("onHoverOut", &UIEventTrigger::onHoverOut)
        .Field("onPress", &UIEventTrigger::onPress)
        .Field("onRelease", &UIEventTrigger::onRelease)
        .Field("onSelect", &UIEventTrigger::onSelect)
        .Field("onDeselect", &UIEventTrigger::onDeselect)
        .Field("onClick", &UIEventTrigger::onClick)
        .Field("onDoubleClick", &UIEventTrigger::onDoubleClick)
        .Field("onDragStart", &UIEventTrigger::onDragStart)
        .Field("onDragEnd", &UIEventTrigger::onDragEnd)
        .Field("onDragOver", &UIEventTrigger::onDragOver)
        .Field("onDragOut", &UIEventTrigger::onDragOut)
        .Field("onDrag", &UIEventTrigger::onDrag)
        .Message("OnHover", &UIEventTrigger::OnHover)
        .Message("OnPress", &UIEventTrigger::OnPress)
        .Message("OnSelect", &UIEventTrigger::OnSelect)
        .Message("OnClick", &UIEventTrigger::OnClick)
        .Message("OnDoubleClick", &UIEventTrigger::OnDoubleClick)
        .Message("OnDragOver", &UIEventTrigger::OnDragOver)
        .Message("OnDragOut", &UIEventTrigger::OnDragOut)
        .Message("OnDragStart", &UIEventTrigger::OnDragStart)
        .Message("OnDragEnd", &UIEventTrigger::OnDragEnd)
        .Message("OnDrag", &UIEventTrigger::OnDrag);
}

void UIEventTrigger::Run(EventDelegateList& list) {
    if (current == nullptr) {
        const runtime::ScopedAssign announcing(current, this);
        EventDelegate::Execute(list);
    }
}

void UIEventTrigger::RunIfCollidable(EventDelegateList& list) {
    if (UICamera::HasCollider(&GetNode())) {
        Run(list);
    }
}

}  // namespace LightQz
