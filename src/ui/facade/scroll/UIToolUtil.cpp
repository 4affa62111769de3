/*
 * Merges the separately measured bounds of a subtree's widgets into one box.
 */
#include "ui/facade/scroll/UIToolUtil.h"

#include "runtime/scene/Node.h"
#include "ui/core/UIWidget.h"

namespace LightQz {

using namespace runtime;

Bounds UIToolUtil::GetTransformBounds(const Transform& transform, bool containInactive) {
    const std::vector<UIWidget*> widgets = transform.GetNode().GetAllBelow<UIWidget>(containInactive);
    if (widgets.empty()) {
        throw IndexError("The node " + transform.Name() + " has no widget to measure.");
    }
    // Starting with the first widget rather than an empty box keeps the origin from being counted
    // in. The loop includes this widget once more, which changes nothing.
    Bounds bounds = widgets.front()->CalculateBounds(nullptr);
    for (UIWidget* widget : widgets) {
        bounds.Include(widget->CalculateBounds(nullptr));
    }
    return bounds;
}

}  // namespace LightQz
