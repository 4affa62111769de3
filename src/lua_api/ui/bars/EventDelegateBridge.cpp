#include "lua_api/ui/WidgetBridge.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/controls/field/UIInput.h"
#include "ui/controls/play/UIPlayAnimation.h"
#include "ui/controls/toggle/UIToggle.h"

namespace luaBridge {

namespace {

using LightQz::StreamDataBehaviour;
using LightQz::UIInput;
using LightQz::UIPlayAnimation;
using LightQz::UIToggle;

/// It is another function than the handler of the control's own bridge, so that both can be in one list.
void QueueControlEvent(CallbackId callbackId) {
    CallBackManager::CallEventCallback(callbackId);
}

/// A second call changes the id in the map, but the list keeps delivering the first.
template <class Control, auto List, StreamDataBehaviour::CallbackIds& ids>
void AddControlEvent(IdPair address, CallbackId callbackId) {
    Control& control = address.Get<Control>();
    ids[control.GetNode().Id()] = callbackId;
    LightQz::EventDelegate::AddCallShot(control.*List, &QueueControlEvent, callbackId, false);
}

template <class Control, auto List, StreamDataBehaviour::CallbackIds& ids>
void RemoveControlEvent(IdPair address) {
    Control& control = address.Get<Control>();
    ids.erase(control.GetNode().Id());
    LightQz::EventDelegate::RemoveCall(control.*List, &QueueControlEvent);
}

const auto kEventDelegateBridge =
    WidgetBridge<StreamDataBehaviour>("EventDelegateBridge")
        // (callbackId): called when the animation has ended, or when the state or the text has changed.
        .Static("AddEventToFinishedHandler",
                &AddControlEvent<UIPlayAnimation, &UIPlayAnimation::onFinished, UIPlayAnimation::s_DicFinish>)
        .Static("RemoveEventFromFinishedHandler",
                &RemoveControlEvent<UIPlayAnimation, &UIPlayAnimation::onFinished, UIPlayAnimation::s_DicFinish>)
        .Static("AddEventToChangeHandler", &AddControlEvent<UIToggle, &UIToggle::onChange, UIToggle::s_DicCheckChange>)
        .Static("RemoveEventFromChangeHandler",
                &RemoveControlEvent<UIToggle, &UIToggle::onChange, UIToggle::s_DicCheckChange>)
        .Static("AddEventInputChangeHandler", &AddControlEvent<UIInput, &UIInput::onChange, UIInput::s_DicCheckChange>)
        .Static("RemoveEventInputChangeHandler",
                &RemoveControlEvent<UIInput, &UIInput::onChange, UIInput::s_DicCheckChange>);

}  // namespace

}  // namespace luaBridge
