#pragma once

#include "runtime/core/Value.h"
#include "script/callbacks/CallbackId.h"

namespace luaBridge {

/// The Lua module through which scripts play and stop element combines. The handle that a script receives is the
/// engine's handle plus 1000 times the number of plays that scripts have made with that handle, so a stale handle never
/// stops a later combine. A remainder of 0 means that the play was refused.
struct ElementBridgeManager {
    /// Queues the end of an animation event for Lua. The display bridge uses it for its events too.
    static void ElementAEventEndCallback(const runtime::Value& endParameter, CallbackId useId);
};

}  // namespace luaBridge
