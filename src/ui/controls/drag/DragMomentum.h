#pragma once

#include "runtime/scene/Node.h"
#include "ui/controls/tween/SpringPosition.h"

namespace LightQz {

/// The rules of momentum that `UIDragObject` and `UIDraggableCamera` share.
struct DragMomentum {
    /// The strengths of the springs that slow down the momentum and the wheel's movement.
    static constexpr float kDamping = 9, kScrollDamping = 20;

    /// Returns the momentum after a drag step of this offset.
    template <class Vector>
    static Vector AfterDrag(Vector momentum, Vector offset, float amount) {
        return runtime::Lerp(momentum, momentum + offset * (0.01f * amount), 0.67f);
    }
    /// Stops the spring that pulls the node back into its bounds.
    static void CancelSpring(const runtime::Node& node) {
        if (auto* spring = node.Get<SpringPosition>()) {
            spring->SetEnabled(false);
        }
    }
};

}  // namespace LightQz
