#pragma once

#include "objects/engine/BoneName.h"
#include "runtime/scene/Node.h"

namespace LightQz {

class DisplayObjectQz;

/// The point of a display object over which a floating text or a panel appears.
struct OverlayAnchor {
    /// The bone, or the body if the slot is `eMax_Bone` or empty. Without a target or a body it is the origin.
    static OverlayAnchor Of(const DisplayObjectQz* target, eBoneName bone);

    runtime::Vec3 position;
    runtime::Node* node = nullptr;  // null while the body is loading
};

/// The position of a point of the true world on the screen, in pixels. It is zero while that world has no camera.
runtime::Vec2 OverlayScreenPoint(runtime::Vec3 point);

}  // namespace LightQz
