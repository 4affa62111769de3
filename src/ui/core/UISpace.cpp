/*
 * Converts points between nodes, and moves nodes, as if all layers were shown. While both ends
 * have a measurable size in the world, the runtime's own Transform does the work. Otherwise
 * ShownMatrix climbs the parents and builds a matrix that leaves out hidden layers and gives
 * collapsed views around the viewer a scale of 1. PathBetween joins such matrices into one path,
 * which ConvertAll applies to the points. MoveTo and SetParent build on the same conversions.
 */
#include "ui/core/UISpace.h"

#include <algorithm>

#include "runtime/scene/Node.h"
#include "ui/core/WgtTools.h"
#include "ui/facade/UIShowFacade.h"

namespace LightQz {

using runtime::Mat4;
using runtime::Node;
using runtime::Transform;
using runtime::Vec3;

namespace {

// One collapsed axis is enough, and z does not count, so a node flattened in z still has a size.
// Lengths are compared squared: a scale of 0.000001 gives 1e-12, which is below the limit of
// 1e-10.
bool HasNoSize(const Mat4& toWorld) {
    constexpr float kLeastScale = 1e-5f;
    const Vec3 x = toWorld.Direction({1, 0, 0}), y = toWorld.Direction({0, 1, 0});
    return std::min(Dot(x, x), Dot(y, y)) <= kLeastScale * kLeastScale;
}

/// Null stands for the world.
bool IsPrecise(const Transform* space) {
    return space == nullptr || !UISpace::IsCollapsed(*space);
}

// Both values must match exactly. A node with the same scale at another position is handled like
// an ordinary node.
bool IsHiddenLayer(const Transform& node) {
    using luaBridge::UIShowFacade;
    return node.LocalScale() == UIShowFacade::HIDE_S && node.LocalPosition() == UIShowFacade::HIDE_POS;
}

Mat4 PlacedIn(const Mat4& above, const Transform& node, Vec3 scale) {
    const runtime::Quat rotation = node.LocalRotation();
    if (rotation == runtime::kNoRotation) {
        return AffineProduct(above, {scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}, node.LocalPosition());
    }
    return AffineProduct(above, rotation * Vec3{scale.x, 0, 0}, rotation * Vec3{0, scale.y, 0},
                         rotation * Vec3{0, 0, scale.z}, node.LocalPosition());
}

/// Returns the matrix from the node's space to that of `end`, a node above it, or for null to the world. All layers are
/// shown, and everything that contains `viewer` has its full size.
Mat4 ShownMatrix(const Transform& node, const Transform& viewer, const Transform* end = nullptr) {
    if (&node == end) {
        return runtime::kIdentity;
    }
    // A node with a size has a precise world matrix, which ends the climb early. With an `end`,
    // the result is relative to that node, so the world matrix would not fit.
    if (end == nullptr && !UISpace::IsCollapsed(node)) {
        return node.World();
    }
    const Transform* parent = WgtTools::ParentOf(node);
    const Mat4 above = parent != nullptr ? ShownMatrix(*parent, viewer, end) : runtime::kIdentity;
    if (IsHiddenLayer(node)) {
        return above;  // A layer that is shown is at its parent's origin.
    }
    const Mat4 shown = PlacedIn(above, node, node.LocalScale());
    // Only views around the viewer get the full size. A collapsed node beside it keeps its tiny
    // scale.
    return HasNoSize(shown) && viewer.GetNode().IsBelow(node.GetNode()) ? PlacedIn(above, node, {1, 1, 1}) : shown;
}

/// Returns the scale of everything inside the node. Null stands for the world.
Vec3 ShownScale(const Transform* node) {
    return node != nullptr ? ScaleOf(ShownMatrix(*node, *node)) : Vec3{1, 1, 1};
}

/// Null stands for the world.
Mat4 PathBetween(const Transform* from, const Transform* to) {
    if (to == nullptr) {
        return ShownMatrix(*from, *from);
    }
    // The path stops at `to`, so nothing above that node matters and no inverse is needed.
    if (from != nullptr && from->GetNode().IsBelow(to->GetNode())) {
        return ShownMatrix(*from, *to, to);
    }
    // `to` is the viewer on both sides, so that views containing both nodes get the same scale and
    // cancel out.
    return Inverse(ShownMatrix(*to, *to)) * (from != nullptr ? ShownMatrix(*from, *to) : runtime::kIdentity);
}

template <std::size_t count>
std::array<Vec3, count> ConvertAll(std::array<Vec3, count> points, const Transform* from, const Transform* to) {
    if (IsPrecise(from) && IsPrecise(to)) {
        for (Vec3& point : points) {
            point = from != nullptr ? from->ToWorld(point) : point;
            point = to != nullptr ? to->ToLocal(point) : point;
        }
        return points;
    }
    const Mat4 path = PathBetween(from, to);
    for (Vec3& point : points) {
        point = path.AffinePoint(point);
    }
    return points;
}

}  // namespace

bool UISpace::IsCollapsed(const Transform& node) {
    return HasNoSize(node.World());
}

Vec3 UISpace::ToWorld(const Transform& space, Vec3 point) {
    return Convert(point, &space, nullptr);
}

Vec3 UISpace::ToLocal(const Transform& space, Vec3 point) {
    return Convert(point, nullptr, &space);
}

Vec3 UISpace::Convert(Vec3 point, const Transform* from, const Transform* to) {
    return ConvertAll(std::array{point}, from, to)[0];
}

Quad UISpace::Convert(const Quad& points, const Transform* from, const Transform* to) {
    return ConvertAll(points, from, to);
}

void UISpace::MoveTo(Transform& node, Vec3 position) {
    node.SetLocalPosition(Convert(position, nullptr, WgtTools::ParentOf(node)));
}

void UISpace::SetParent(Node& node, Node* parent) {
    Transform& transform = node.Transform();
    const Transform *before = WgtTools::ParentOf(transform),
                    *after = parent != nullptr ? &parent->Transform() : nullptr;
    if (before == after || (IsPrecise(before) && IsPrecise(after))) {
        node.SetParent(parent, runtime::Keep::World);
        return;
    }
    // Position and scale must be read before the move, because they depend on the old parent.
    const Vec3 position = PositionOf(transform);
    const Vec3 scale = Scale(transform.LocalScale(), ShownScale(before)), unit = ShownScale(after);
    const runtime::Ref<Node> moved(&node);
    if (node.SetParent(parent, runtime::Keep::World) && moved) {
        MoveTo(transform, position);
        // A local scale of 2 in a parent shown at 0.5 is 1 overall, and becomes 4 in a parent
        // shown at 0.25. The z of a parent may be 0, since HasNoSize ignores it.
        transform.SetLocalScale({scale.x / unit.x, scale.y / unit.y, unit.z != 0 ? scale.z / unit.z : 0});
    }
}

}  // namespace LightQz
