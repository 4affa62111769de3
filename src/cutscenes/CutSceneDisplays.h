#pragma once

#include "kernel/data/WorldType.h"
#include "objects/display/DisplayObjectInfo.h"
#include "objects/registry/DisplayRef.h"
#include "runtime/math/Rotation.h"

namespace runtime {
class Node;
}

namespace LightQz {

/// The world position, world rotation and local scale of a node. A loaded model takes them over from its placeholder.
struct NodePose {
    /// Null gives the origin and the natural size.
    static NodePose Of(const runtime::Node* node);
    /// Null is ignored.
    void ApplyTo(runtime::Node* node) const;

    runtime::Vec3 position;
    runtime::Quat rotation = runtime::kNoRotation;
    runtime::Vec3 scale{1, 1, 1};
};

/// The operations on display objects that the items of a cut and their previews share.
struct CutSceneDisplays {
    static bool HasConfig(int32_t displayID);
    /// The resource id of the display's body, or 0 for an unknown display.
    static int32_t ModelOf(int32_t displayID);

    /// Returns null if the registry refuses it. `loaded` is never called before this returns.
    static DisplayObjectQz* Create(int32_t displayID, eWorldType world, bool important, OnInitedDisplayObject loaded);
    /// Creates the display object of a role. A failure is logged and gives null.
    static DisplayObjectQz* CreateRole(int32_t displayID, eWorldType world, OnInitedDisplayObject loaded);
    /// Removes the callback that was passed at its creation, deletes the display object and clears the reference.
    static void Delete(DisplayRef& display, const OnInitedDisplayObject& loaded);

    /// Attaches a resource for as long as a cut needs it, or another display if `isDisplay` is set. Returns false if it
    /// is refused.
    static bool Attach(DisplayObjectQz& display, eBoneName bone, int32_t id, bool isDisplay, eWorldType world);
};

}  // namespace LightQz
