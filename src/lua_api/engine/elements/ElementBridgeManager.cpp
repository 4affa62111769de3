#include "lua_api/engine/elements/ElementBridgeManager.h"

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "elements/ElementCombineLocation.h"
#include "lua_api/engine/Engine.h"
#include "runtime/lua/Module.h"
#include "script/callbacks/CallBackManager.h"

namespace luaBridge {
namespace {

using LightQz::eElementType;
using LightQz::ElementCombineLocation;
using ResName = std::optional<std::string_view>;

constexpr uint32_t kHandlesPerPlay = 1000;

/// The plays that scripts have made with one handle of the engine.
struct HandlePlays {
    uint32_t count = 0;
    uint64_t serial = 0;  // of the last one; cut scenes use the same handles
};
std::array<HandlePlays, 512> elementHandleCount;

void ElementPlayEndCallback(ElementCombineLocation& location) {
    CallBackManager::CallOnPlayCombineCom(location._useCallIDCombineEnd,
                                          {location._uElementCombineID, location._uHandleID});
}

OnElementBeAttackedVo HitNotification(uint32_t handle, const ElementCombineLocation& location, int32_t track,
                                      eElementType type) {
    return {0, handle, {location._uElementCombineID, location._uHandleID}, track, static_cast<int32_t>(type)};
}

bool ElementBeAttackedCallback(uint32_t handle, ElementCombineLocation& location, int32_t track, eElementType type) {
    CallBackManager::CallOnElementBeAttacked(location._useCallIDHitTarget,
                                             HitNotification(handle, location, track, type));
    return true;
}

bool ElementConfigTimeHitTargetCallback(uint32_t handle, ElementCombineLocation& location, int32_t track,
                                        eElementType type) {
    CallBackManager::CallOnElementConfigTime(location._useCallIDConfigTimeHitTarget,
                                             HitNotification(handle, location, track, type));
    return true;
}

/// A callback id of 0 means no callback.
uint32_t CreateElementCombine(int32_t elementId, uint32_t src, uint32_t dest, float srcX, float srcY, float srcZ,
                              float destX, float destY, float destZ, float srcRotate, float destRotate,
                              bool importElement, CallbackId animEventEnd, CallbackId combineEnd, CallbackId beAttacked,
                              float srcAnimationRate, float destAnimationRate, float elementRate, bool /*offsetStage*/,
                              int32_t worldType, ResName bindPosRes, ResName fly3DRes, ResName fly2DRes,
                              ResName splineFlyRes, bool preload, ResName weaponRotRes, float dropX, float dropY,
                              float dropZ, uint32_t dropItemHandle, CallbackId configTime, bool autoDestroy,
                              float multiScale, float reduceBlankTime) {
    LightQz::EngineBridge& engine = Engine();
    LightQz::Pooled<ElementCombineLocation> request = LightQz::Take<ElementCombineLocation>();
    ElementCombineLocation& location = *request;
    location._Engine = &engine;
    location._uElementCombineID = elementId;
    location._uHandleSrc = src;
    location._uHandleDest = dest;
    location._vSrcPos = {srcX, srcY, srcZ};
    location._vDestPos = {destX, destY, destZ};
    location._fYSrcPosRotate = srcRotate;
    location._fYDestPosRotate = destRotate;
    location._ImportElementCombine = importElement;
    location._fSrcUpdateScaleFactor = srcAnimationRate;
    location._fDestUpdateScaleFactor = destAnimationRate;
    location._fElementUpdateScaleFactor = elementRate;
    location._WorldType = LightQz::WorldType::IntToType(worldType);
    location._sBindPosResName = bindPosRes.value_or("");
    location._s3DFlyResName = fly3DRes.value_or("");
    location._s2DFlyResName = fly2DRes.value_or("");
    location._sSplineFlyResName = splineFlyRes.value_or("");
    location._sWeaponRotResName = weaponRotRes.value_or("");
    location._bPreload = preload;
    location._vDropItemPos = {dropX, dropY, dropZ};
    location._uDropItemHandleID = dropItemHandle;
    location._fMultiScale = multiScale;
    location._fReduceBlankTime = reduceBlankTime;

    location._useCallIDSkillAnimEvent = animEventEnd;
    if (animEventEnd != 0) {
        location._SrcSkillAnimEventEnd = &ElementBridgeManager::ElementAEventEndCallback;
    }
    location._useCallIDCombineEnd = combineEnd;
    if (combineEnd != 0) {
        location._ElementCombineEnd = &ElementPlayEndCallback;
    }
    location._useCallIDHitTarget = beAttacked;
    if (beAttacked != 0) {
        location._ElementHitTarget = &ElementBeAttackedCallback;
    }
    location._useCallIDConfigTimeHitTarget = configTime;
    if (configTime != 0) {
        location._ElementConfigTimeHitTarget = &ElementConfigTimeHitTargetCallback;
    }

    const uint32_t handle = engine.CreateElementCombine(std::move(request), autoDestroy);
    HandlePlays& plays = elementHandleCount.at(handle);
    plays.serial = engine.GetElementCombineSerial(handle);
    return handle + kHandlesPerPlay * ++plays.count;
}

void DeleteElementCombine(uint32_t handleId, bool toTargetState) {
    const uint32_t handle = handleId % kHandlesPerPlay;
    if (handle >= elementHandleCount.size()) {
        throw runtime::IndexError(std::to_string(handleId) + " is not the handle of an element combine.");
    }
    LightQz::EngineBridge& engine = Engine();
    const HandlePlays& plays = elementHandleCount[handle];
    if (handleId / kHandlesPerPlay == plays.count && engine.GetElementCombineSerial(handle) == plays.serial) {
        engine.DeleteElementCombine(handle, toTargetState);
    }
}

const auto kElementBridgeManager =
    runtime::lua::Module("luaBridge.manager.ElementBridgeManager")
        // Plays a skill and returns its handle. `src` and `dest` are the displays of the caster and the target, or 0,
        // and the positions and rotations (in degrees) are theirs. An important skill is exempt from the play limits.
        // The names replace the effects of one kind of track each, unless they are empty. The rates are speeds, 1 for
        // normal. Every track begins `reduceBlankTime` seconds earlier. `animEventEnd` is called when the caster's
        // animation has ended, `combineEnd` when the skill has, `beAttacked` for each hit, and `configTime` at the time
        // that the data gives for a hit. A skill that is refused, for example for an unknown id, also gets a handle
        // that is not 0, but none of its callbacks is called.
        .Function("CreateElementCombine", &CreateElementCombine)
        // With `toTargetState`, everything that the skill moves or changes is left as after its end.
        .Function("DeleteElementCombine", &DeleteElementCombine)
        // Always returns an empty text.
        .Function("PrintElementDetail", [] { return std::string(); })
        // The client calls this itself.
        .Function("ElementAEventEndCallback", &ElementBridgeManager::ElementAEventEndCallback);

}  // namespace

void ElementBridgeManager::ElementAEventEndCallback(const runtime::Value& /*endParameter*/, CallbackId useId) {
    CallBackManager::CallOnAEventEnd(useId);
}

}  // namespace luaBridge
