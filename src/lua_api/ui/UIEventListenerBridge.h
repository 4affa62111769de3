#pragma once

#include <cstdint>

#include "lua_api/ui/IdPair.h"

namespace LightQz {
class UIEventListener;
}

namespace luaBridge {

/// Carries the input events of UI nodes to the scripts. A script registers a callback id for a node and a kind of
/// event; the bridge's handler on the node's listener then queues that id with `CallBackManager`.
class UIEventListenerBridge {
public:
    /// Returns the listener of the addressed node, and adds one if it has none. Every index below 1 names the root.
    static LightQz::UIEventListener& GetListener(IdPair address);
    /// Stores the screen position of the last click in `Global`, and reports the world position of the clicked button
    /// if a script has asked for that. Tab bars call it, too.
    static void CallButtonClickFun(float x, float y);
    /// Forgets all registrations. For tests.
    static void Reset();
};

}  // namespace luaBridge
