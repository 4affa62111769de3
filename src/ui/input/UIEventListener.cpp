/*
 * Turns messages sent to a node by name into calls of the handlers registered on its listener.
 * `Describe` ties the names to methods. An `On` method here first asks for an enabled collider and
 * then uses its `Call` counterpart, which passes the matching handler list and id table to
 * `Deliver`. The `Call` methods skip the collider check, so a direct call reaches the handlers
 * even while the collider is disabled.
 */
#include "ui/input/UIEventListener.h"

#include "ui/input/UICamera.h"

// This is the one instantiation that the `extern template` declaration in the header refers to.
// Without it, users of the header would not link.
template const runtime::Type& runtime::TypeOf<LightQz::UIEventListener>();

namespace LightQz {

static const runtime::Described<UIEventListener> describedUIEventListener;

void UIEventListener::Describe(runtime::TypeInfo<UIEventListener>& type) {
    // Messages are found by these strings, so renaming a method in C++ leaves its message name
    // unchanged. Of the `Call` methods, just those that take nothing but a node are listed.
    type.Name("LightQz.CommonSystem.UICommon.Internal.UIEventListener")
        .Base<StreamDataBehaviour>()
        .Field("parameter", &UIEventListener::parameter)
        .Message("OnSubmit", &UIEventListener::OnSubmit)
        .Message("OnClick", &UIEventListener::OnClick)
        .Message("OnDoubleClick", &UIEventListener::OnDoubleClick)
        .Message("OnHover", &UIEventListener::OnHover)
        .Message("OnPress", &UIEventListener::OnPress)
        .Message("OnSelect", &UIEventListener::OnSelect)
        .Message("OnScroll", &UIEventListener::OnScroll)
        .Message("OnDragStart", &UIEventListener::OnDragStart)
        .Message("OnDrag", &UIEventListener::OnDrag)
        .Message("OnDragOver", &UIEventListener::OnDragOver)
        .Message("OnDragOut", &UIEventListener::OnDragOut)
        .Message("OnDragEnd", &UIEventListener::OnDragEnd)
        .Message("OnDrop", &UIEventListener::OnDrop)
        .Message("OnKey", &UIEventListener::OnKey)
        .Message("OnTooltip", &UIEventListener::OnTooltip)
        .Message("Clear", &UIEventListener::Clear)
        .Message("OnDestory", &UIEventListener::OnDestory)
        .Message("CallonSubmit", &UIEventListener::CallonSubmit)
        .Message("CallonBeforeClick", &UIEventListener::CallonBeforeClick)
        .Message("CallonClick", &UIEventListener::CallonClick)
        .Message("CallAfterClick", &UIEventListener::CallAfterClick)
        .Message("CallonDoubleClick", &UIEventListener::CallonDoubleClick)
        .Message("CallonDragStart", &UIEventListener::CallonDragStart)
        .Message("CallonDragOver", &UIEventListener::CallonDragOver)
        .Message("CallonDragOut", &UIEventListener::CallonDragOut)
        .Message("CallonDragEnd", &UIEventListener::CallonDragEnd);
}

UIEventListener* UIEventListener::Get(runtime::Node* node) {
    if (node == nullptr) {
        throw runtime::NullReferenceError();
    }
    return node->GetOrAdd<UIEventListener>();
}

bool UIEventListener::isColliderEnabled() const {
    // The answer is not cached, so a change to the collider counts from the next event.
    return UICamera::HasCollider(&GetNode());
}

void UIEventListener::Clear() {
    // Each kind has its own list. A list added to the class must be cleared here too, or its
    // handlers survive `Clear`.
    m_onSubmit.Clear();
    m_onBeforeClick.Clear();
    m_onClick.Clear();
    m_onAfterClick.Clear();
    m_onDoubleClick.Clear();
    m_onHover.Clear();
    m_onPress.Clear();
    m_onSelect.Clear();
    m_onScroll.Clear();
    m_onDragStart.Clear();
    m_onDrag.Clear();
    m_onDragOver.Clear();
    m_onDragOut.Clear();
    m_onDragEnd.Clear();
    m_onDrop.Clear();
    m_onKey.Clear();
    m_onTooltip.Clear();
}

void UIEventListener::OnSubmit() {
    if (isColliderEnabled()) {
        CallonSubmit(&GetNode());
    }
}

void UIEventListener::CallonBeforeClick(runtime::Node* node) {
    // With no handler for this kind, `s_UserID` keeps its value, because the id is selected only
    // on the way to a delivery.
    if (!m_onBeforeClick.Empty()) {
        Deliver(m_onBeforeClick, s_DicBeforeClickID, node);
    }
}

void UIEventListener::OnClick() {
    // The collider is checked once for all three stages. A before-click handler that disables it
    // does not stop the other two, but an exception from a handler skips the stages that remain.
    if (isColliderEnabled()) {
        CallonBeforeClick(&GetNode());
        CallonClick(&GetNode());
        CallAfterClick(&GetNode());
    }
}

void UIEventListener::CallAfterClick(runtime::Node* node) {
    if (!m_onAfterClick.Empty()) {
        // This selects the node's id again from the after-click table, since the click stage may
        // have left its own id in `s_UserID`.
        Deliver(m_onAfterClick, s_DicAfterClickID, node);
    }
}

void UIEventListener::OnDoubleClick() {
    if (isColliderEnabled()) {
        CallonDoubleClick(&GetNode());
    }
}

void UIEventListener::OnHover(bool isOver) {
    // The check covers leaving as well as entering. If the collider is disabled while the pointer
    // is over the node, the handlers are not told `false`.
    if (isColliderEnabled()) {
        CallonHover(&GetNode(), isOver);
    }
}

void UIEventListener::OnPress(bool isPressed) {
    // A release is filtered in the same way as a press.
    if (isColliderEnabled()) {
        CallOnPress(&GetNode(), isPressed);
    }
}

void UIEventListener::OnSelect(bool selected) {
    if (isColliderEnabled()) {
        CallonSelect(&GetNode(), selected);
    }
}

void UIEventListener::OnScroll(float delta) {
    if (isColliderEnabled()) {
        CallonScroll(&GetNode(), delta);
    }
}

void UIEventListener::OnDragOver() {
    if (isColliderEnabled()) {
        CallonDragOver(&GetNode());
    }
}

void UIEventListener::OnDragOut() {
    if (isColliderEnabled()) {
        CallonDragOut(&GetNode());
    }
}

void UIEventListener::OnDrop(runtime::Node* dropped) {
    if (isColliderEnabled()) {
        // The collider and the callback id are those of the receiving node. `dropped` is passed on
        // unchecked.
        CallonDrop(&GetNode(), dropped);
    }
}

void UIEventListener::OnKey(int32_t key) {
    if (isColliderEnabled()) {
        CallonKey(&GetNode(), key);
    }
}

void UIEventListener::OnTooltip(bool show) {
    if (isColliderEnabled()) {
        CallonTooltip(&GetNode(), show);
    }
}

}  // namespace LightQz
