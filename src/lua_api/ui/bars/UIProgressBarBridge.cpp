#include "lua_api/ui/EventHandlers.h"
#include "lua_api/ui/WidgetBridge.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/controls/bar/UISlider.h"

namespace luaBridge {

namespace {

using LightQz::UIProgressBar;
using LightQz::UISlider;

/// Unlike a second change handler, a second registration replaces the bar's callback id.
void RegistBarDragFinished(UIProgressBar& bar, CallbackId callbackId) {
    UIProgressBar::s_DicProgressFiniish[bar.GetNode().Id()] = callbackId;
    bar.RegistonDragFinished(&CallBackManager::CallOnDragFinishedNotification);
}

/// Ends the bar's registration, whatever id it has.
void RemoveBarDragFinished(UIProgressBar& bar, int32_t /*callbackId*/) {
    bar.RemoveonDragFinished(&CallBackManager::CallOnDragFinishedNotification);
    UIProgressBar::s_DicProgressFiniish.erase(bar.GetNode().Id());
}

const auto kUIProgressBarBridge =
    WidgetBridge<UIProgressBar>("UIProgressBarBridge")
        // The number of evenly spaced values. Below 2, the value is continuous.
        .GetSet("NumberOfSteps", &UIProgressBar::numberOfSteps)
        // An `eFillDirection`.
        .GetSet("FillDirection", &UIProgressBar::fillDirection, &UIProgressBar::SetfillDirection)
        // From 0 to 1.
        .GetSet("Value", &UIProgressBar::Value, &UIProgressBar::SetValue)
        .GetSet("Alpha", &UIProgressBar::alpha, &UIProgressBar::Setalpha)
        // (value, notify): with the flag, the change handler is called.
        .Function("Set", &UIProgressBar::Set)
        .Function("Start", &UIProgressBar::Start)
        .Function("Update", &UIProgressBar::Update)
        .Function("ForceUpdate", &UIProgressBar::ForceUpdate)
        .Function("OnPan", &UIProgressBar::OnPan)
        // (callbackId): called when the value changes.
        .Function("AddEventHandler", &AddEventHandler<&UIProgressBar::onChange, UIProgressBar>)
        .Function("RemoveEventHandler", &RemoveEventHandler<&UIProgressBar::onChange, UIProgressBar>)
        // (callbackId)
        .Function("RegistonDragFinished", &RegistBarDragFinished)
        .Function("RemoveonDragFinished", &RemoveBarDragFinished)
        .Static("CallonDragFinished", [](IdPair /*address*/, int32_t callbackId) {
            ZUroz::CsCallLuaMgr::LuaCallBackMgrCallOnDragFinishedNotification(callbackId);
        });

const auto kUISliderBridge = WidgetBridge<UISlider>("UISliderBridge")
                                 .Function("isColliderEnabled", &UISlider::isColliderEnabled)
                                 // From 0 to 1.
                                 .GetSet("SliderValue", &UISlider::sliderValue, &UISlider::SetsliderValue)
                                 .GetSet("Inverted", &UISlider::inverted, &UISlider::Setinverted);

}  // namespace

}  // namespace luaBridge
