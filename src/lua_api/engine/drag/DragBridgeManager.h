#pragma once

#include <array>

#include "lua_api/engine/drag/DragRegistry.h"

namespace luaBridge {

/// Lets scripts make a UI node follow the pointer, within a rectangle, from the moment when a trigger node is pressed.
class DragBridgeManager : public DragRegistry<DragData> {
public:
    /// `ids` holds the addresses of the trigger and of the target, then the two callback ids of `DragData`. Returns the
    /// index of the registration, or 0 if the trigger's instance is unknown.
    static int32_t RegDrag(std::array<int32_t, 6> ids, std::array<float, 4> rect);
    static void UnregDrag(int32_t index);
    /// Ends the drag and removes all registrations.
    static void Clear();
    /// Begins to drag the registration of this trigger, even if another one is being dragged.
    static void StartDrag(int32_t fatherId, int32_t componentId);
    static void DoEndDragHandler() { StopDrag(); }
    static bool EqualToZero(float x, float y, float z, float w) { return x == 0 && y == 0 && z == 0 && w == 0; }

    /// The target's local position at the start of the drag.
    static inline int32_t beginTargetX = 0, beginTargetY = 0;

private:
    static void OnPress(runtime::Node* node, bool pressed, CallbackId userID);
    static void Begin();
    static void Step();

    static const runtime::lua::Module kModule;
};

}  // namespace luaBridge
