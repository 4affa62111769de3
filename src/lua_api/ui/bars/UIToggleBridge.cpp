#include "lua_api/ui/EventHandlers.h"
#include "lua_api/ui/WidgetBridge.h"
#include "ui/controls/toggle/UIToggle.h"

namespace luaBridge {

namespace {

using LightQz::UIToggle;

const auto kUIToggleBridge = WidgetBridge<UIToggle>("UIToggleBridge")
                                 // Of the toggles with the same number, at most one is on. 0 means no group.
                                 .GetSet("Group", &UIToggle::group)
                                 .GetSet("InvertSpriteState", &UIToggle::invertSpriteState)
                                 .GetSet("StartsActive", &UIToggle::startsActive)
                                 .GetSet("InstantTween", &UIToggle::instantTween)
                                 // Whether all toggles of a group can be off.
                                 .GetSet("OptionCanBeNone", &UIToggle::optionCanBeNone)
                                 .GetSet("Value", &UIToggle::value, &UIToggle::Setvalue)
                                 .GetSet("IsChecked", &UIToggle::isChecked, &UIToggle::SetisChecked)
                                 .Function("GetIsColliderEnabled", &UIToggle::isColliderEnabled)
                                 // (state, notify): with the flag, the change handler is called.
                                 .Function("Set", &UIToggle::Set)
                                 // (callbackId): called when the state changes.
                                 .Function("AddEventHandler", &AddEventHandler<&UIToggle::onChange, UIToggle>)
                                 .Function("RemoveEventHandler", &RemoveEventHandler<&UIToggle::onChange, UIToggle>);

}  // namespace

}  // namespace luaBridge
