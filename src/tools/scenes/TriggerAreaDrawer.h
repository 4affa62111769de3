#pragma once

#include "runtime/math/Rotation.h"
#include "runtime/scene/Component.h"

namespace LightQz {

/// Draws the box of a trigger area with debug lines, whenever an authoring tool calls `Draw`.
class TriggerAreaDrawer final : public runtime::Behaviour {
public:
    /// Draws the box for one frame. Unless the box is the node's own, it also turns the node by one degree about x.
    void Draw();
    /// `size` holds the full lengths of the edges.
    static void DrawCube(runtime::Vec3 center, runtime::Vec3 size, runtime::Quat rotation, runtime::Color color);

    static void Describe(runtime::TypeInfo<TriggerAreaDrawer>& type);

    runtime::Color m_color{0, 1, 0, 1};
    bool m_visible = true;
    /// Whether the box is the node's world placement, in place of the three fields below.
    bool m_fromTransform = false;
    runtime::Vec3 m_pos, m_scale;
    runtime::Quat m_rotation;
};

}  // namespace LightQz
