/*
 * Connects the touch handlers of TouchManager with the callbacks of the scripts. Registration
 * gives each handler the same function, OnTouch, and stores the script's callback id in a map
 * under the handle that TouchManager returns. When a touch arrives, OnTouch passes on what was
 * picked, finds the id through the handler's handle and calls the script. The map and TouchManager
 * have to change together, which is why clearing goes through UnRegTouchState as well.
 */
#include "lua_api/engine/touch/TouchStateBridgeManager.h"

#include <map>
#include <memory>

#include "lua_api/engine/display/DisplayBridgeManager.h"
#include "runtime/core/Required.h"
#include "runtime/lua/Module.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/input/touch/TouchManager.h"

namespace luaBridge {

namespace {

// A static inside a function is created at its first use, so the map is ready even if another
// file's static initialiser gets here first.
std::map<uint32_t, CallbackId>& callbackIdDic() {
    static std::map<uint32_t, CallbackId> idsByHandle;
    return idsByHandle;
}

// TouchStateBridgeManager.h explains the arguments and the answers.
const auto kTouchStateBridgeManager =
    runtime::lua::Module("luaBridge.manager.TouchStateBridgeManager")
        // The second argument is the kind of touch: 1 begins, 2 ends, 3 is a click, 4 moves, 5 rests and 6 is a double
        // click. The third one is a label for debugging.
        .Function("AutoRegTouchState", &TouchStateBridgeManager::AutoRegTouchState)
        .Function("UnRegTouchState", &TouchStateBridgeManager::UnRegTouchState)
        .Function("GetCallbackIdByHandleId", &TouchStateBridgeManager::GetCallbackIdByHandleId);

}  // namespace

uint32_t TouchStateBridgeManager::AutoRegTouchState(CallbackId callbackId, LightQz::eInputTouchState tcType,
                                                    const std::string& eventName, int32_t fingerId) {
    auto handler = std::make_shared<LightQz::TouchState>(tcType, fingerId);
    handler->m_touchEvent = &OnTouch;
    const uint32_t handle = runtime::Required(LightQz::TouchManager::Inst).AutoRegTouchState(eventName, handler);
    // The handle is known only after the registration, so the id is stored last.
    callbackIdDic()[handle] = callbackId;
    return handle;
}

void TouchStateBridgeManager::UnRegTouchState(uint32_t handle) {
    runtime::Required(LightQz::TouchManager::Inst).UnRegTouchState(handle);
    // If there is no TouchManager, Required throws before this line and the entry stays.
    callbackIdDic().erase(handle);
}

CallbackId TouchStateBridgeManager::GetCallbackIdByHandleId(uint32_t handle) {
    const auto found = callbackIdDic().find(handle);
    // An unknown handle gives a default CallbackId, and the lookup adds no entry to the map.
    return found != callbackIdDic().end() ? found->second : CallbackId();
}

void TouchStateBridgeManager::ClearAllCallBackId() {
    // UnRegTouchState erases the entry, which would invalidate an iterator kept across rounds.
    // Each round therefore takes the first entry afresh until the map is empty.
    while (!callbackIdDic().empty()) {
        UnRegTouchState(callbackIdDic().begin()->first);
    }
}

bool TouchStateBridgeManager::OnTouch(LightQz::TouchState& handler, runtime::Vec3 lastPos, runtime::Vec3 curPos,
                                      double time, float deltaTime) {
    if (const auto picked = DisplayBridgeManager::GetPickResult(curPos.x, curPos.y, curPos.z)) {
        ZUroz::CsCallLuaMgr::LuaDisplayBridgeManagerInstSavePickResultData(picked->type, picked->handleId, picked->pos,
                                                                           picked->animationID, picked->index);
    } else {
        // A miss is reported too, so that the script does not take an earlier pick for this touch.
        ZUroz::CsCallLuaMgr::LuaDisplayBridgeManagerInstSaveNullResultData();
    }
    const CallbackId callbackId = GetCallbackIdByHandleId(handler.m_handle);
    // The script gets a copy of the handler's fields, in which `m_touchEvent` is the callback id
    // and not the native function.
    CallBackManager::CallOnTouch(callbackId, {.m_handle = handler.m_handle,
                                              .m_uData = handler.m_uData,
                                              .m_strDebug = handler.m_strDebug,
                                              .m_iFingerId = handler.m_iFingerId,
                                              .m_iOutCollideFingerID = handler.m_iOutCollideFingerID,
                                              .m_tcType = static_cast<int32_t>(handler.m_tcType),
                                              .m_touchEvent = callbackId,
                                              .value1 = lastPos,
                                              .value2 = curPos,
                                              .value3 = time,
                                              .value4 = deltaTime});
    return true;
}

}  // namespace luaBridge
