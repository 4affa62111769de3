#include <string>

#include "elements/records/ElementCombineData.h"
#include "lua_api/engine/Engine.h"
#include "lua_api/engine/elements/ElementUseInfoBridge.h"
#include "runtime/lua/Module.h"

// The element functions of the modules EngineBridgeManager and DisplayBridgeManager.

namespace luaBridge {
namespace {

bool HasElementAnimationInfo(int32_t elementId) {
    LightQz::ELEMENT_ANIMATION_INFO_DATA info;
    return Engine().GetElementAnimationInfo(elementId, info);
}

/// Has its defaults if the combine has no animation.
LightQz::ELEMENT_ANIMATION_INFO_DATA AnimationInfoOf(int32_t elementId) {
    LightQz::ELEMENT_ANIMATION_INFO_DATA info;
    Engine().GetElementAnimationInfo(elementId, info);
    return info;
}

bool CanCreateElement(int32_t elementId, uint32_t dest, uint32_t src) {
    const LightQz::ELEMENTCOMBINE_SUB_DATA* needs = Engine().GetElementRefHandleInfo(elementId);
    return needs == nullptr || ((dest != 0 || !needs->_bNeedDestHandle) && (src != 0 || !needs->_bNeedSrcHandle));
}

float GetElementMinBlankTime(int32_t elementId) {
    const LightQz::ELEMENTCOMBINE_SUB_DATA* needs = Engine().GetElementRefHandleInfo(elementId);
    return needs != nullptr ? needs->_fMinBlankTime : 0;
}

const auto kElementQueries =
    runtime::lua::Module("luaBridge.EngineBridge.EngineBridgeManager")
        // Whether the skill has an animation of the caster.
        .Function("HasElementAnimationInfo", &HasElementAnimationInfo)
        // The seconds from the start of the animation to the hit, or -1.
        .Function("GetElementAttackTime", [](int32_t elementId) { return AnimationInfoOf(elementId)._fAttackTime; })
        // The id of the caster's animation.
        .Function("GetElementAnim", [](int32_t elementId) { return AnimationInfoOf(elementId)._uAnim; })
        // Whether the skill can do without the displays that are 0.
        .Function("CanCreateElement", &CanCreateElement)
        // In seconds, from the data of the skill.
        .Function("GetElementMinBlankTime", &GetElementMinBlankTime)
        // Describes the playing skills and their limits, with colour markup.
        .Function("GetElementUseInfoString", &ElementUseInfoBridge::GetStringInfo)
        .Function("ClearAllElementCombine", [] { Engine().ClearAllElementCombine(false, true); });

const auto kElementLimits =
    runtime::lua::Module("luaBridge.manager.DisplayBridgeManager")
        // The number of skills of a group that show their effects at once. The limit table puts skills into groups.
        .Function("SetElementGroupLimit",
                  [](int32_t group, int32_t limit) { Engine().SetElementGroupLimit(group, limit); })
        // A group below 1 means all groups.
        .Function("ClearElementGroupLimit", [](int32_t group) { Engine().ClearElementGroupLimit(group); })
        .Function("SetElementItemLimit",
                  [](int32_t elementId, int32_t limit) { Engine().SetElementItemLimit(elementId, limit); });

}  // namespace
}  // namespace luaBridge
