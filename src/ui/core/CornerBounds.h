#pragma once

#include <algorithm>
#include <array>
#include <cmath>

#include "runtime/math/Shapes.h"
#include "runtime/scene/Node.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"

namespace LightQz {

/// Collects the corners of widgets and panels in one space. `WgtMath` and `MyWgtMath` fill it as they walk a tree.
class CornerBounds {
public:
    /// Null stands for the world.
    explicit CornerBounds(const runtime::Transform* space) : space_(space) {
        if (space != nullptr) {
            worldToSpace_ = space->WorldToLocal();
            isTiny_ = IsTiny(*space);
        }
    }

    /// Whether a node has no precise positions in the world, because its layer is hidden by its scale or because its
    /// view grows from nothing.
    static bool IsTiny(const runtime::Transform& node) {
        const runtime::Vec3 scale = node.Scale();
        return std::min(std::abs(scale.x), std::abs(scale.y)) < 1e-5f;
    }

    /// Whether a node above both is hidden in this way. The positions of the two are then precise only to each other.
    static bool AreTinyTogether(const runtime::Transform& a, const runtime::Transform& b) {
        const runtime::Transform* above = NearestAboveBoth(a, b);
        return above != nullptr && IsTiny(*above);
    }

    /// Moves points from the space of one node to that of another. Null stands for the world.
    template <std::size_t count>
    static std::array<runtime::Vec3, count> Convert(std::array<runtime::Vec3, count> points,
                                                    const runtime::Transform& from, const runtime::Transform* to) {
        const bool isTiny = to != nullptr && IsTiny(*to);
        const runtime::Mat4 path = isTiny ? PathBetween(from, *to) : runtime::kIdentity;
        for (runtime::Vec3& point : points) {
            if (isTiny) {
                point = path.AffinePoint(point);
            } else {
                point = from.ToWorld(point);
                point = to != nullptr ? to->ToLocal(point) : point;
            }
        }
        return points;
    }

    void Add(UIRect& rect) {
        const runtime::Mat4 toSpace = isTiny_ ? PathBetween(rect.Transform(), *space_) : worldToSpace_;
        for (const runtime::Vec3& corner : isTiny_ ? rect.GetLocalCorners() : rect.GetWorldCorners()) {
            const runtime::Vec3 point = toSpace.AffinePoint(corner);
            min_ = isSet_ ? Min(min_, point) : point;
            max_ = isSet_ ? Max(max_, point) : point;
            isSet_ = true;
        }
    }

    /// Adds the node's widget if it has an enabled one, and returns whether it has.
    bool AddWidgetOf(const runtime::Node& node) {
        UIWidget* widget = node.Get<UIWidget>();
        if (widget == nullptr || !widget->Enabled()) {
            return false;
        }
        Add(*widget);
        return true;
    }

    /// Returns whether a walk looks at the node's content. Below the root, a disabled panel hides its content, and a
    /// clipping panel is added in place of it.
    bool Enter(const runtime::Node& node, bool considerInactive, bool isRoot) {
        if (!considerInactive && !node.ActiveInTree()) {
            return false;
        }
        UIPanel* panel = isRoot ? nullptr : node.Get<UIPanel>();
        if (panel != nullptr && panel->Enabled() && panel->clipping() != UIEnum::eClipping::eNone) {
            Add(*panel);
            return false;
        }
        return panel == nullptr || panel->Enabled();
    }

    /// Without any corner, the result is a box of size 0 at `emptyCenter`.
    runtime::Bounds Result(runtime::Vec3 emptyCenter) const {
        return isSet_ ? runtime::Bounds::FromMinMax(min_, max_) : runtime::Bounds{emptyCenter, {}};
    }

private:
    /// Returns the matrix from one node's space to another's without the detour through the world.
    static runtime::Mat4 PathBetween(const runtime::Transform& from, const runtime::Transform& to) {
        const runtime::Transform* shared = NearestAboveBoth(from, to);
        return Inverse(PathUp(to, shared)) * PathUp(from, shared);
    }
    /// Returns null if the nodes have different roots.
    static const runtime::Transform* NearestAboveBoth(const runtime::Transform& a, const runtime::Transform& b) {
        const runtime::Transform* above = &b;
        while (above != nullptr && !a.GetNode().IsBelow(above->GetNode())) {
            above = WgtTools::ParentOf(*above);
        }
        return above;
    }
    static runtime::Mat4 PathUp(const runtime::Transform& start, const runtime::Transform* end) {
        runtime::Mat4 path = runtime::kIdentity;
        for (const runtime::Transform* at = &start; at != end; at = WgtTools::ParentOf(*at)) {
            path = runtime::Trs(at->LocalPosition(), at->LocalRotation(), at->LocalScale()) * path;
        }
        return path;
    }

    const runtime::Transform* space_;
    runtime::Mat4 worldToSpace_ = runtime::kIdentity;
    bool isTiny_ = false;
    runtime::Vec3 min_, max_;
    bool isSet_ = false;
};

}  // namespace LightQz
