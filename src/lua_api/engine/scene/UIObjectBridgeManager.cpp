// The Lua module `UIObjectBridgeManager`, which releases UI templates.

#include "runtime/lua/Module.h"
#include "ui/facade/UIResFacade.h"

namespace luaBridge::ui_objects {
namespace {

// (uiName, unloadResource): the name is that of a screen's template, such as "login".
const auto kModule = runtime::lua::Module("luaBridge.manager.UIObjectBridgeManager")
                         .Function("DestroyUIByName", &UIResFacade::DestroyUIByName);

}  // namespace
}  // namespace luaBridge::ui_objects
