#include "script/state/LuaClassPreload.h"

#include "runtime/lua/State.h"

namespace LightQz {

void LuaClassPreload::LuaPreload(runtime::lua::State& state) {
    for (const std::string_view module : kModules) {
        state.Require(module);
    }
}

}  // namespace LightQz
