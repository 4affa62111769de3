#pragma once

#include <cstdint>

#include "runtime/lua/Userdata.h"
#include "runtime/math/Vectors.h"

namespace luaBridge {

/// What a script receives from a pick. A display keeps its own record, and every pick of it returns that same one.
class PickResultBridge final : public runtime::lua::Shared {
public:
    // The values of `type` for things that are not displays.
    static constexpr int32_t INTERACTIVEITEM = 0, DP_ITEM = 14;

    PickResultBridge() = default;
    PickResultBridge(int32_t type, int32_t handleId, runtime::Vec3 pos = {})
        : type(type), handleId(handleId), pos(pos) {}

    const runtime::Type& ExactType() const override;
    static void Describe(runtime::TypeInfo<PickResultBridge>& type);

    int32_t type = 0;      // For a display, it is the value that the script passed when it created it.
    int32_t handleId = 0;  // the display's handle, the interactive item's engine handle or the dropped item's kind
    runtime::Vec3 pos;     // of an item
    int32_t animationID = 0, index = 0;  // of an interactive item
};

}  // namespace luaBridge
