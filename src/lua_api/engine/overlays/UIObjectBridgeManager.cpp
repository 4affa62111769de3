// The Lua module that releases a UI template by name.

#include <string>

#include "runtime/lua/Module.h"
#include "ui/resources/UIObjectSingleton.h"

namespace luaBridge {
namespace {

/// Drops the callbacks that wait for the template and optionally releases it. Its instances stay.
void DestroyUITemplate(const std::string& uiName, bool unloadResource) {
    LightQz::UIObjectSingleton::Require().DestroyUIByName(uiName, nullptr, unloadResource);
}

const runtime::lua::Module kUIObjectModule =
    runtime::lua::Module("luaBridge.manager.UIObjectBridgeManager").Function("DestroyUIByName", &DestroyUITemplate);

}  // namespace
}  // namespace luaBridge
