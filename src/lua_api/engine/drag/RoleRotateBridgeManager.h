#pragma once

#include "lua_api/engine/drag/DragRegistry.h"

namespace luaBridge {

/// Turns a model by one degree for each pixel of horizontal pointer movement, from the moment when a trigger node is
/// pressed. It asks the Lua table `RoleRotateMgr` for the model's angle, and passes the new one to it in every frame.
class RoleRotateBridgeManager : public DragRegistry<RoleRotateData> {
public:
    /// Returns the index of the registration.
    static int32_t RegDrag(int32_t traggleFatherId, int32_t traggleComponentId, float start);
    static void UnregDrag(int32_t index);
    static void DoEndDragHandler() { StopDrag(); }

    /// The model's angle at the start of the drag.
    static inline float startAngle = 0;
    /// The registration that was dragged last.
    static inline std::shared_ptr<RoleRotateData> curData;

private:
    static void OnPress(runtime::Node* node, bool pressed, CallbackId userID);
    static void Step();

    static const runtime::lua::Module kModule;
};

}  // namespace luaBridge
