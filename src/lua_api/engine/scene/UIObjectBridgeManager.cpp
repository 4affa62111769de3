// The Lua module `UIObjectBridgeManager`, which releases UI templates.

#include <string>

#include "runtime/core/Required.h"
#include "runtime/lua/Module.h"
#include "ui/resources/UIObjectSingleton.h"

namespace luaBridge::ui_objects {
namespace {

void DestroyUIByName(const std::string& uiName, bool unloadResource) {
    runtime::Required(LightQz::UIObjectSingleton::Inst).DestroyUIByName(uiName, nullptr, unloadResource);
}

// `uiName` is the name of a screen's template, such as "login".
const auto kModule =
    runtime::lua::Module("luaBridge.manager.UIObjectBridgeManager").Function("DestroyUIByName", &DestroyUIByName);

}  // namespace
}  // namespace luaBridge::ui_objects
