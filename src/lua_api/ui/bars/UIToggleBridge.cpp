#include "lua_api/ui/EventHandlers.h"
#include "lua_api/ui/WidgetBridge.h"
#include "ui/controls/toggle/UIToggle.h"

namespace luaBridge {

namespace {

using LightQz::UIToggle;

const auto kUIToggleBridge = WidgetBridge<UIToggle>("UIToggleBridge")
                                 .GetSet("Group", &UIToggle::group)
                                 .GetSet("InvertSpriteState", &UIToggle::invertSpriteState)
                                 .GetSet("StartsActive", &UIToggle::startsActive)
                                 .GetSet("InstantTween", &UIToggle::instantTween)
                                 .GetSet("OptionCanBeNone", &UIToggle::optionCanBeNone)
                                 .GetSet("Value", &UIToggle::value, &UIToggle::Setvalue)
                                 .GetSet("IsChecked", &UIToggle::isChecked, &UIToggle::SetisChecked)
                                 .Function("GetIsColliderEnabled", &UIToggle::isColliderEnabled)
                                 .Function("Set", &UIToggle::Set)
                                 .Function("AddEventHandler", &AddEventHandler<&UIToggle::onChange, UIToggle>)
                                 .Function("RemoveEventHandler", &RemoveEventHandler<&UIToggle::onChange, UIToggle>);

}  // namespace

}  // namespace luaBridge
