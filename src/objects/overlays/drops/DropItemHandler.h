#pragma once

#include <cstdint>

namespace LightQz {

class DPBackground;

/// Loads the drop model and keeps the dropped items. The start-up sequence starts it, and the object registry updates
/// and ends it.
class DropItemHandler {
public:
    static constexpr int32_t s_resID = 19;

    /// Requests the drop model, unless that has been done.
    static void Initialization();
    /// Null until the model has loaded.
    static DPBackground* background();
    static void Update();
    /// Destroys all items and releases the model.
    static void Reset();
};

}  // namespace LightQz
