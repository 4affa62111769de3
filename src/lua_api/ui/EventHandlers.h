#pragma once

#include "script/callbacks/CallBackManager.h"
#include "ui/input/EventDelegate.h"

namespace luaBridge {

// The functions by which a widget bridge lets a script listen to an `EventDelegateList` of its widget:
//
//     .Function("AddEventHandler", &AddEventHandler<&UIToggle::onChange, UIToggle>)

/// Queues the callback id for Lua whenever the list runs. If the list already has such an entry, its id stays.
template <auto List, class Widget>
void AddEventHandler(Widget& widget, CallbackId callbackId) {
    LightQz::EventDelegate::AddCallShot(widget.*List, &CallBackManager::CallEventCallback, callbackId, false);
}

template <auto List, class Widget>
void RemoveEventHandler(Widget& widget) {
    LightQz::EventDelegate::RemoveCall(widget.*List, &CallBackManager::CallEventCallback);
}

}  // namespace luaBridge
