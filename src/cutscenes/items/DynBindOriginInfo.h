#pragma once

#include <cstdint>

#include "kernel/data/WorldType.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class DisplayObjectQz;

/// The state of the main player's display object from before a cut took it over. The object item records and restores
/// it. Both operations log an error for null.
class DynBindOriginInfo {
public:
    /// Also makes the display visible, and moves it to the layer of the cut-scene world if `world` is that.
    void RecordOriginInfo(DisplayObjectQz* display, eWorldType world);
    /// Also returns the display to its default action.
    void ResetOriginInfo(DisplayObjectQz* display) const;

private:
    runtime::Vec3 mPos, mRotation;
    runtime::Vec3 mNodeScale{1, 1, 1};
    bool mbVisible = false;
    bool mbHavePhysicsFeature = false;
    int32_t mnAnimTreeID = 0;
    eCullLayerDefine mLayer = eCullLayerDefine::eCL_Default;
};

}  // namespace LightQz
