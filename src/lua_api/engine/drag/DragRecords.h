#pragma once

#include "runtime/lua/Userdata.h"
#include "runtime/scene/Node.h"
#include "script/callbacks/CallbackId.h"

// The registrations of the drag bridges. Scripts can read and change their fields. A callback id of 0 means none.

namespace luaBridge {

/// A registration of `DragBridgeManager`.
struct DragData : runtime::lua::Shared {
    /// An axis whose two bounds both have this value does not move.
    static constexpr float kLocked = 2147483648.0f;

    const runtime::Type& ExactType() const override;
    static void Describe(runtime::TypeInfo<DragData>& type);

    /// The node that is pressed, and the node that moves.
    runtime::Ref<runtime::Node> traggle, target;
    /// The lowest x and y, then the highest x and y of the target's local position. Four zeros mean no bounds.
    runtime::Vec4 rect;
    int32_t idx = 0;
    /// Both are queued after each move. The second one also receives the distances.
    CallbackId callbackId, offsetCallbackId;
};

/// A registration of `RoleRotateBridgeManager`.
struct RoleRotateData : runtime::lua::Shared {
    const runtime::Type& ExactType() const override;
    static void Describe(runtime::TypeInfo<RoleRotateData>& type);

    /// The node that is pressed.
    runtime::Ref<runtime::Node> traggle;
    int32_t idx = 0;
};

/// A registration of `RoundRotateBridgeManager`.
struct RoundRotateData : runtime::lua::Shared {
    const runtime::Type& ExactType() const override;
    static void Describe(runtime::TypeInfo<RoundRotateData>& type);

    /// The node that is dragged, and the node whose rotation is measured.
    runtime::Ref<runtime::Node> traggle, target;
    /// The pointer's offset in pixels that gives a quarter turn.
    float radius = 0;
    /// The offset is measured along y instead of x.
    bool vertical = false;
    int32_t idx = 0;
    CallbackId callbackId, beginCallbackId, endCallbackId;
};

}  // namespace luaBridge
