#pragma once

#include "runtime/core/Delegate.h"
#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

// The handlers of UI events. The last argument is the Lua callback id of the node for that kind of event, or none.
using VoidDelegate = runtime::Delegate<void(runtime::Node*, luaBridge::CallbackId userID)>;
using BoolDelegate = runtime::Delegate<void(runtime::Node*, bool, luaBridge::CallbackId userID)>;
using FloatDelegate = runtime::Delegate<void(runtime::Node*, float, luaBridge::CallbackId userID)>;
using VectorDelegate = runtime::Delegate<void(runtime::Node*, runtime::Vec2, luaBridge::CallbackId userID)>;
using ObjectDelegate = runtime::Delegate<void(runtime::Node*, runtime::Node* other, luaBridge::CallbackId userID)>;
using KeyCodeDelegate = runtime::Delegate<void(runtime::Node*, int32_t key, luaBridge::CallbackId userID)>;
using OnDragNotification = runtime::Delegate<void(luaBridge::CallbackId userID)>;
using OnDragingNotification =
    runtime::Delegate<void(runtime::Vec2 movement, runtime::Vec2 position, luaBridge::CallbackId userID)>;

/// Makes the node's callback id the current `s_UserID` and returns it. A null node has none.
inline luaBridge::CallbackId SelectCallbackId(const StreamDataBehaviour::CallbackIds& ids, const runtime::Node* node) {
    if (node == nullptr) {
        return StreamDataBehaviour::s_UserID = {};
    }
    StreamDataBehaviour::SelectUserID(ids, *node);
    return StreamDataBehaviour::s_UserID;
}

}  // namespace LightQz
