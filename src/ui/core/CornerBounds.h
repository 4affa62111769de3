#pragma once

#include "runtime/math/Shapes.h"
#include "runtime/scene/Node.h"
#include "ui/core/UISpace.h"
#include "ui/core/panel/UIPanel.h"

namespace LightQz {

/// Collects the corners of widgets and panels in one space. `WgtMath` and `MyWgtMath` fill it as they walk a tree.
class CornerBounds {
public:
    /// Null stands for the world.
    explicit CornerBounds(const runtime::Transform* space) : space_(space) {
        if (space != nullptr) {
            worldToSpace_ = space->WorldToLocal();
            isCollapsed_ = UISpace::IsCollapsed(*space);
        }
    }

    void Add(UIRect& rect) {
        const Quad corners =
            isCollapsed_ ? UISpace::Convert(rect.GetLocalCorners(), &rect.Transform(), space_) : rect.GetWorldCorners();
        for (const runtime::Vec3& corner : corners) {
            const runtime::Vec3 point = isCollapsed_ ? corner : worldToSpace_.AffinePoint(corner);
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
    const runtime::Transform* space_;
    runtime::Mat4 worldToSpace_ = runtime::kIdentity;  // prepared once, because a walk converts thousands of corners
    bool isCollapsed_ = false;
    runtime::Vec3 min_, max_;
    bool isSet_ = false;
};

}  // namespace LightQz
