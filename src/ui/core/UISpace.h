#pragma once

#include "runtime/math/Vectors.h"
#include "ui/core/AnchorPoint.h"

namespace runtime {
class Node;
class Transform;
}  // namespace runtime

namespace LightQz {

/// Converts positions between UI nodes and the world as if all layers were shown. A layer is hidden by a tiny scale,
/// and a view may grow from nothing, so that nothing inside has a precise position in the world. Such a view counts at
/// its full size for whatever is inside it. Hit tests and drawing need what is seen, and use the Transform itself.
class UISpace {
public:
    /// Whether the node is too small to be seen, because its layer is hidden or because its view grows from nothing.
    static bool IsCollapsed(const runtime::Transform& node);

    static runtime::Vec3 ToWorld(const runtime::Transform& space, runtime::Vec3 point);
    static runtime::Vec3 ToLocal(const runtime::Transform& space, runtime::Vec3 point);
    /// Converts a point or a Quad from the space of one node to that of another. Null stands for the world.
    static runtime::Vec3 Convert(runtime::Vec3 point, const runtime::Transform* from, const runtime::Transform* to);
    static Quad Convert(const Quad& points, const runtime::Transform* from, const runtime::Transform* to);

    static runtime::Vec3 PositionOf(const runtime::Transform& node) { return ToWorld(node, {}); }
    static void MoveTo(runtime::Transform& node, runtime::Vec3 position);
    /// Moves a node below another one, or with null to the top of the scene, where it keeps its placement.
    static void SetParent(runtime::Node& node, runtime::Node* parent);
};

}  // namespace LightQz
