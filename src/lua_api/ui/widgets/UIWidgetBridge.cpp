// The Lua module through which scripts change the size, colour and depth of any widget.

#include "lua_api/ui/WidgetBridge.h"
#include "runtime/scene/Node.h"
#include "ui/text/UILabel.h"

namespace luaBridge {
namespace {

using LightQz::UIWidget;

/// Returns the widgets of the active nodes at and below the address, depth first.
std::vector<UIWidget*> WidgetsBelow(IdPair address) {
    const runtime::Node& start = address.GetNode(RootIndex::ZeroAndMinusOne);
    return start.GetAllBelow<UIWidget>();
}

/// Scripts may pass any integer, so the sum wraps around.
int32_t AddDepths(int32_t a, int32_t b) {
    return static_cast<int32_t>(int64_t{a} + b);
}

void SetChildrenDepth(IdPair address, int32_t depth) {
    int32_t position = 0;
    for (UIWidget* widget : WidgetsBelow(address)) {
        const bool isLabel = dynamic_cast<LightQz::UILabel*>(widget) != nullptr;
        widget->Setdepth(AddDepths(depth, position++ + (isLabel ? 1 : 10)));
    }
}

void AddChildrenDepth(IdPair address, int32_t depth) {
    for (UIWidget* widget : WidgetsBelow(address)) {
        widget->Setdepth(AddDepths(widget->depth(), depth));
    }
}

void SetWidgetColor(UIWidget& widget, float r, float g, float b, float a) {
    widget.Setcolor({r, g, b, a});
}

void SetWidgetBorder(UIWidget& widget, std::array<float, 4> sides) {
    widget.SetBorder({sides[0], sides[1], sides[2], sides[3]});
}

const auto kUIWidgetBridge = WidgetBridge<UIWidget>("UIWidgetBridge")
                                 .Property("autoResizeBoxCollider", &UIWidget::autoResizeBoxCollider)
                                 .Property("hideIfOffScreen", &UIWidget::hideIfOffScreen)
                                 // The width divided by the height.
                                 .Property("aspectRatio", &UIWidget::aspectRatio)
                                 .Property("fillGeometry", &UIWidget::fillGeometry)
                                 .Property("isForceRayHit", &UIWidget::isForceRayHit)
                                 .Property("width", &UIWidget::width, &UIWidget::Setwidth, Checked::Binder)
                                 .Property("height", &UIWidget::height, &UIWidget::Setheight, Checked::Binder)
                                 .Property("depth", &UIWidget::depth, &UIWidget::Setdepth)
                                 .GetSet("Alpha", &UIWidget::GetAlpha, &UIWidget::SetAlpha)
                                 // Left, bottom, right and top, in pixels. The setter takes them as one array.
                                 .GetSet("Border", &UIWidget::GetBorder, &SetWidgetBorder)
                                 // The pivot as a point of the rectangle, from (0, 0) at the bottom left to (1, 1).
                                 .Function("GetPivot", &UIWidget::pivotOffset)
                                 // (pivot): an `ePivot`.
                                 .Function("pivotSet", &UIWidget::Setpivot)
                                 .Function("color", &UIWidget::color)
                                 // Takes four separate numbers from 0 to 1.
                                 .Function("SetColor", &SetWidgetColor, Checked::Fully)
                                 .Function("GetGrayState", &UIWidget::grayState)
                                 .Function("isVisible", &UIWidget::isVisible)
                                 .Function("hasVertices", &UIWidget::hasVertices)
                                 .Function("raycastDepth", &UIWidget::raycastDepth)
                                 // These two return the corners, from the bottom left one clockwise.
                                 .Function("GetLocalCorners", &UIWidget::GetLocalCorners)
                                 .Function("GetWorldCorners", &UIWidget::GetWorldCorners)
                                 .Function("GetLocalSize", &UIWidget::GetLocalSize)
                                 .Function("localCenter", &UIWidget::localCenter)
                                 .Function("worldCenter", &UIWidget::worldCenter)
                                 // Left, bottom, right and top of the drawn area, relative to the node.
                                 .Function("GetDrawingDimensions", &UIWidget::GetDrawingDimensions)
                                 .Function("hasBoxCollider", &UIWidget::hasBoxCollider)
                                 .Function("GetMinWidth", &UIWidget::GetMinWidth)
                                 .Function("GetMinHeight", &UIWidget::GetMinHeight)
                                 // (width, height)
                                 .Function("SetDimensions", &UIWidget::SetDimensions)
                                 // (x, y, width, height): x and y are those of the bottom left corner, relative to the
                                 // parent node.
                                 .Function("SetRect", &UIWidget::SetRect)
                                 // (frame): the alpha after multiplying with those of the parents. It is computed once
                                 // for each frame number.
                                 .Function("CalculateFinalAlpha", &UIWidget::CalculateFinalAlpha)
                                 .Function("CalculateCumulativeAlpha", &UIWidget::CalculateCumulativeAlpha)
                                 // (includeChildren)
                                 .Function("Invalidate", &UIWidget::Invalidate)
                                 // (visibleByAlpha, visibleByPanel): returns whether anything changed.
                                 .Function("UpdateVisibility", &UIWidget::UpdateVisibility)
                                 // (frame): these two return whether anything changed. The panel calls them itself.
                                 .Function("UpdateTransform", &UIWidget::UpdateTransform)
                                 .Function("UpdateGeometry", &UIWidget::UpdateGeometry)
                                 .Function("ResizeCollider", &UIWidget::ResizeCollider)
                                 .Function("SetDirty", &UIWidget::SetDirty)
                                 .Function("RemoveFromPanel", &UIWidget::RemoveFromPanel)
                                 .Function("MarkAsChanged", &UIWidget::MarkAsChanged)
                                 .Function("CheckLayer", &UIWidget::CheckLayer)
                                 .Function("ParentHasChanged", &UIWidget::ParentHasChanged)
                                 .Function("MakePixelPerfect", &UIWidget::MakePixelPerfect)
                                 // (depth): gives all widgets at and below a node depths from this one upwards.
                                 .Static("SetChildrenDepth", &SetChildrenDepth)
                                 // (depth): adds to the depths of the same widgets.
                                 .Static("AddChildrenDepth", &AddChildrenDepth);

}  // namespace
}  // namespace luaBridge
