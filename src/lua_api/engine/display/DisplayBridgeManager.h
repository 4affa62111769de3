#pragma once

#include <cstdint>
#include <memory>

#include "lua_api/engine/display/PickResultBridge.h"

namespace LightQz {
class DisplayObjectQz;
}

namespace luaBridge {

/// The Lua module through which scripts create displays and drive them by handle. It keeps no state; events return to
/// the scripts through `CallBackManager`. This header has what other bridges use of it.
class DisplayBridgeManager {
public:
    /// Null for a handle without a display.
    static LightQz::DisplayObjectQz* Find(uint32_t handle);
    /// Throws NullReferenceError for a handle without a display.
    static LightQz::DisplayObjectQz& Require(uint32_t handle);
    /// Picks in the true world at a screen point. Null if nothing is there.
    static std::shared_ptr<PickResultBridge> GetPickResult(float x, float y, float z);
};

}  // namespace luaBridge
