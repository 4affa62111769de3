#pragma once

#include <cstdint>
#include <memory>

#include "lua_api/engine/display/PickResultBridge.h"

namespace LightQz {
class DisplayObjectQz;
}

namespace luaBridge {

/// The Lua module through which scripts create displays and drive them by handle. Events return to the scripts through
/// `CallBackManager`. This header has what other classes use of it.
class DisplayBridgeManager {
public:
    /// Null for a handle without a display.
    static LightQz::DisplayObjectQz* Find(uint32_t handle);
    /// Throws NullReferenceError for a handle without a display.
    static LightQz::DisplayObjectQz& Require(uint32_t handle);
    /// Picks in the true world at a screen point. Null if nothing is there.
    static std::shared_ptr<PickResultBridge> GetPickResult(float x, float y, float z);
    /// Deletes all displays and anchors that scripts have created and not deleted. A restart of the scripts calls it,
    /// because the new ones do not know the handles.
    static void DeleteAll();
};

}  // namespace luaBridge
