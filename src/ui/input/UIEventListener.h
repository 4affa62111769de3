#pragma once

#include <string>

#include "ui/input/ListenerList.h"
#include "ui/input/UIDelegates.h"

namespace LightQz {

/// Passes the UI events of its node to registered handlers, together with the node's Lua callback id for that kind of
/// event. The Lua bridges, the UI facade and controls get it with `Get` and register their handlers.
class UIEventListener : public StreamDataBehaviour {
public:
    /// Returns the node's listener, and adds one if it has none. Throws NullReferenceError for a null node.
    static UIEventListener* Get(runtime::Node* node);
    bool isColliderEnabled() const;
    /// Removes all handlers. The callback ids stay.
    void Clear();
    void OnDestory() { Clear(); }

    // A handler is held once for each kind. Changes made during a delivery apply from the next one.
    void RegistonSubmit(const VoidDelegate& handler) { m_onSubmit.Regist(handler); }
    void RegistonBeforeClick(const VoidDelegate& handler) { m_onBeforeClick.Regist(handler); }
    void RegistonClick(const VoidDelegate& handler) { m_onClick.Regist(handler); }
    void RegistonAfterClick(const VoidDelegate& handler) { m_onAfterClick.Regist(handler); }
    void RegistonDoubleClick(const VoidDelegate& handler) { m_onDoubleClick.Regist(handler); }
    void RegistonHover(const BoolDelegate& handler) { m_onHover.Regist(handler); }
    void RegistOnPress(const BoolDelegate& handler) { m_onPress.Regist(handler); }
    void RegistonSelect(const BoolDelegate& handler) { m_onSelect.Regist(handler); }
    void RegistonScroll(const FloatDelegate& handler) { m_onScroll.Regist(handler); }
    void RegistonDragStart(const VoidDelegate& handler) { m_onDragStart.Regist(handler); }
    void RegistOnDrag(const VectorDelegate& handler) { m_onDrag.Regist(handler); }
    void RegistonDragOver(const VoidDelegate& handler) { m_onDragOver.Regist(handler); }
    void RegistonDragOut(const VoidDelegate& handler) { m_onDragOut.Regist(handler); }
    void RegistonDragEnd(const VoidDelegate& handler) { m_onDragEnd.Regist(handler); }
    void RegistonDrop(const ObjectDelegate& handler) { m_onDrop.Regist(handler); }
    void RegistonKey(const KeyCodeDelegate& handler) { m_onKey.Regist(handler); }
    void RegistonTooltip(const BoolDelegate& handler) { m_onTooltip.Regist(handler); }

    // An empty handler removes all handlers of the kind.
    void RemoveonSubmit(const VoidDelegate& handler) { m_onSubmit.Remove(handler); }
    void RemoveonBeforeClick(const VoidDelegate& handler) { m_onBeforeClick.Remove(handler); }
    void RemoveonClick(const VoidDelegate& handler) { m_onClick.Remove(handler); }
    void RemoveonAfterClick(const VoidDelegate& handler) { m_onAfterClick.Remove(handler); }
    void RemoveonDoubleClick(const VoidDelegate& handler) { m_onDoubleClick.Remove(handler); }
    void RemoveonHover(const BoolDelegate& handler) { m_onHover.Remove(handler); }
    void RemoveOnPress(const BoolDelegate& handler) { m_onPress.Remove(handler); }
    void RemoveonSelect(const BoolDelegate& handler) { m_onSelect.Remove(handler); }
    void RemoveonScroll(const FloatDelegate& handler) { m_onScroll.Remove(handler); }
    void RemoveonDragStart(const VoidDelegate& handler) { m_onDragStart.Remove(handler); }
    void RemoveOnDrag(const VectorDelegate& handler) { m_onDrag.Remove(handler); }
    void RemoveonDragOver(const VoidDelegate& handler) { m_onDragOver.Remove(handler); }
    void RemoveonDragOut(const VoidDelegate& handler) { m_onDragOut.Remove(handler); }
    void RemoveonDragEnd(const VoidDelegate& handler) { m_onDragEnd.Remove(handler); }
    void RemoveonDrop(const ObjectDelegate& handler) { m_onDrop.Remove(handler); }
    void RemoveonKey(const KeyCodeDelegate& handler) { m_onKey.Remove(handler); }
    void RemoveonTooltip(const BoolDelegate& handler) { m_onTooltip.Remove(handler); }

    // These call the handlers as if the event had happened on `node`. An exception from a handler ends the delivery.
    void CallonSubmit(runtime::Node* node) { Deliver(m_onSubmit, s_DicSubmitID, node); }
    void CallonBeforeClick(runtime::Node* node);
    void CallonClick(runtime::Node* node) { Deliver(m_onClick, s_DicClickID, node); }
    void CallAfterClick(runtime::Node* node);
    void CallonDoubleClick(runtime::Node* node) { Deliver(m_onDoubleClick, s_DicDoubleClickID, node); }
    void CallonHover(runtime::Node* node, bool isOver) { Deliver(m_onHover, s_DicHover, node, isOver); }
    void CallOnPress(runtime::Node* node, bool isPressed) { Deliver(m_onPress, s_DicPressID, node, isPressed); }
    void CallonSelect(runtime::Node* node, bool selected) { Deliver(m_onSelect, s_DicSelect, node, selected); }
    void CallonScroll(runtime::Node* node, float delta) { Deliver(m_onScroll, s_DicScroll, node, delta); }
    void CallonDragStart(runtime::Node* node) { Deliver(m_onDragStart, s_DicDragStart, node); }
    void CallOnDrag(runtime::Node* node, runtime::Vec2 delta) { Deliver(m_onDrag, s_DicDragID, node, delta); }
    void CallonDragOver(runtime::Node* node) { Deliver(m_onDragOver, s_DicDragOver, node); }
    void CallonDragOut(runtime::Node* node) { Deliver(m_onDragOut, s_DicDragOut, node); }
    void CallonDragEnd(runtime::Node* node) { Deliver(m_onDragEnd, s_DicDragEnd, node); }
    void CallonDrop(runtime::Node* node, runtime::Node* dropped) { Deliver(m_onDrop, s_DicDrop, node, dropped); }
    void CallonKey(runtime::Node* node, int32_t key) { Deliver(m_onKey, s_DicKey, node, key); }
    void CallonTooltip(runtime::Node* node, bool show) { Deliver(m_onTooltip, s_DicTooltipID, node, show); }

    // The messages of the event camera. All but OnDragStart, OnDrag and OnDragEnd need an enabled collider.
    void OnSubmit();
    void OnClick();
    void OnDoubleClick();
    void OnHover(bool isOver);
    void OnPress(bool isPressed);
    void OnSelect(bool selected);
    void OnScroll(float delta);
    void OnDragStart() { CallonDragStart(&GetNode()); }
    void OnDrag(runtime::Vec2 delta) { CallOnDrag(&GetNode(), delta); }
    void OnDragOver();
    void OnDragOut();
    void OnDragEnd() { CallonDragEnd(&GetNode()); }
    void OnDrop(runtime::Node* dropped);
    void OnKey(int32_t key);
    void OnTooltip(bool show);

    static void Describe(runtime::TypeInfo<UIEventListener>& type);

    /// Free text that UI data or Lua attaches to the listener.
    std::string parameter;

private:
    template <class Handler, class... Argument>
    static void Deliver(const ListenerList<Handler>& handlers, const CallbackIds& ids, runtime::Node* node,
                        Argument... argument) {
        if (handlers.Exists()) {
            handlers.Call(node, argument..., SelectCallbackId(ids, node));
        }
    }

    ListenerList<VoidDelegate> m_onSubmit, m_onBeforeClick, m_onClick, m_onAfterClick, m_onDoubleClick, m_onDragStart,
        m_onDragOver, m_onDragOut, m_onDragEnd;
    ListenerList<BoolDelegate> m_onHover, m_onPress, m_onSelect, m_onTooltip;
    ListenerList<FloatDelegate> m_onScroll;
    ListenerList<VectorDelegate> m_onDrag;
    ListenerList<ObjectDelegate> m_onDrop;
    ListenerList<KeyCodeDelegate> m_onKey;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIEventListener>();
