#pragma once

#include "runtime/core/Delegate.h"
#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

// The handlers of UI events. The last argument is the Lua callback id of the node for that kind of event, or 0.
using VoidDelegate = runtime::Delegate<void(runtime::Node*, int32_t userID)>;
using BoolDelegate = runtime::Delegate<void(runtime::Node*, bool, int32_t userID)>;
using FloatDelegate = runtime::Delegate<void(runtime::Node*, float, int32_t userID)>;
using VectorDelegate = runtime::Delegate<void(runtime::Node*, runtime::Vec2, int32_t userID)>;
using ObjectDelegate = runtime::Delegate<void(runtime::Node*, runtime::Node* other, int32_t userID)>;
using KeyCodeDelegate = runtime::Delegate<void(runtime::Node*, int32_t key, int32_t userID)>;
using OnDragNotification = runtime::Delegate<void(int32_t userID)>;
using OnDragingNotification = runtime::Delegate<void(runtime::Vec2 movement, runtime::Vec2 position, int32_t userID)>;

/// Makes the node's callback id the current `s_UserID` and returns it. A null node has the id 0.
inline int32_t SelectCallbackId(const StreamDataBehaviour::CallbackIds& ids, const runtime::Node* node) {
    if (node == nullptr) {
        return StreamDataBehaviour::s_UserID = 0;
    }
    StreamDataBehaviour::SelectUserID(ids, *node);
    return StreamDataBehaviour::s_UserID;
}

}  // namespace LightQz
