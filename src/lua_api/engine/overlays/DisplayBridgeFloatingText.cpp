// The function of the display bridge that starts a floating text.

#include <string>
#include <vector>

#include "lua_api/engine/display/DisplayBridgeManager.h"
#include "objects/overlays/floating/FloatStringEffectManager.h"
#include "runtime/core/Required.h"
#include "runtime/lua/Module.h"

namespace luaBridge {
namespace {

/// With an unknown target, the text appears at the origin plus the offset.
void StartFloatingText(const std::vector<int32_t>& flow, const std::string& effectName, uint32_t target,
                       LightQz::eBoneName bone, float x, float y, float z) {
    runtime::Required(LightQz::FloatStringEffectManager::Inst)
        .SetFlowEffect(flow, effectName, DisplayBridgeManager::Find(target), bone, {x, y, z});
}

// `flow` is an array of sprite numbers in the atlas of floating texts. `effectName` is the animation that moves and
// fades them, and x, y, z is an offset in metres from the target's bone.
const runtime::lua::Module kFloatingTextFunctions =
    runtime::lua::Module("luaBridge.manager.DisplayBridgeManager").Function("SetFlowEffect", &StartFloatingText);

}  // namespace
}  // namespace luaBridge
