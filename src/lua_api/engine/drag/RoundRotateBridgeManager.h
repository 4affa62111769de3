#pragma once

#include "lua_api/engine/drag/DragRegistry.h"

namespace luaBridge {

/// Computes the rotation of a dial from the pointer's offset along one axis, from the moment when a trigger node is
/// dragged. It does not turn the dial: the script receives the rotation to add, and the current one.
class RoundRotateBridgeManager : public DragRegistry<RoundRotateData> {
public:
    /// Returns the index of the registration, or 0 if the trigger's instance is unknown.
    static int32_t RegDrag(int32_t traggleFatherId, int32_t traggleComponentId, int32_t targetFatherId,
                           int32_t targetComponentId, float radius, bool vertical, CallbackId callbackId,
                           CallbackId onBegin, CallbackId onEnd);
    /// Throws KeyError for an unknown index.
    static void UnregDrag(int32_t index);
    /// Ends the drag and removes all registrations.
    static void Clear();
    static void DoEndDragHandler();

    /// The target's local rotation about z at the start of the drag, in degrees.
    static inline float beginTargetRZ = 0;

private:
    static void OnDrag(runtime::Node* node, runtime::Vec2 delta, CallbackId userID);
    static void Step();

    static const runtime::lua::Module kModule;
};

}  // namespace luaBridge
