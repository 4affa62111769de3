// The Lua modules for the behaviours that centre a scroll view on an item.

#include "lua_api/ui/WidgetBridge.h"
#include "ui/controls/scroll/UICenterOnChild.h"
#include "ui/facade/scroll/UICenterOnSelect.h"

namespace luaBridge {
namespace {

using LightQz::UICenterOnChild;
using LightQz::UICenterOnSelect;

const auto kUICenterOnChildBridge = WidgetBridge<UICenterOnChild>("UICenterOnChildBridge")
                                        .Function("SetEnable", &UICenterOnChild::SetEnabled)
                                        .Function("Recenter", &UICenterOnChild::Recenter);

const auto kUICenterOnSelectBridger =
    WidgetBridge<UICenterOnSelect>("UICenterOnSelectBridger")
        // Centres the item.
        .Function("OnSelect", &UICenterOnSelect::OnItemSelect)
        // Stops the movement to an item.
        .Static("StopSpring", [](IdPair view) { UICenterOnSelect::StopSpring(view.Find<runtime::Component>()); });

}  // namespace
}  // namespace luaBridge
