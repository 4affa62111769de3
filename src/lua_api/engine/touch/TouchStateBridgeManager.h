#pragma once

#include <cstdint>
#include <string>

#include "script/callbacks/CallbackId.h"
#include "ui/input/touch/TouchState.h"

namespace luaBridge {

/// Registers handlers for touches in the world on behalf of the scripts. For each touch it first tells them what is
/// under the finger, and then passes the touch itself. Both calls are made at once, not through the callback queue.
class TouchStateBridgeManager {
public:
    /// Returns the handler's handle. The finger -1 stands for any finger.
    static uint32_t AutoRegTouchState(CallbackId callbackId, LightQz::eInputTouchState tcType,
                                      const std::string& eventName, int32_t fingerId);
    static void UnRegTouchState(uint32_t handle);
    /// None for an unknown handle.
    static CallbackId GetCallbackIdByHandleId(uint32_t handle);
    /// Unregisters all handlers. A restart of the scripts calls it.
    static void ClearAllCallBackId();

private:
    static bool OnTouch(LightQz::TouchState& handler, runtime::Vec3 lastPos, runtime::Vec3 curPos, double time,
                        float deltaTime);
};

}  // namespace luaBridge
