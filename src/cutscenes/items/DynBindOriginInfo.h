#pragma once

#include <cstdint>

#include "kernel/data/WorldType.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class DisplayObjectQz;

/// What a cut takes from the main player's display object when it borrows it. The cut's keys move only the body's node,
/// so afterwards the display has its own placement again, with everything that the game has changed meanwhile. The
/// object item records and restores it. Both operations log an error for null.
class DynBindOriginInfo {
public:
    /// Also makes the display visible, and moves it to the cut-scene world if `world` is that.
    void RecordOriginInfo(DisplayObjectQz* display, eWorldType world);
    /// Also returns the display to its default action.
    void ResetOriginInfo(DisplayObjectQz* display) const;

private:
    runtime::Vec3 mPos;
    bool mbHavePhysicsFeature = false;
    int32_t mnAnimTreeID = 0;
    eWorldType mWorld = eWorldType::eTrueWorld;
    eCullLayerDefine mLayer = eCullLayerDefine::eCL_Default;
};

}  // namespace LightQz
