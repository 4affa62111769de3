// The Lua module through which scripts read and anchor any rectangle: widgets and panels alike.

#include "lua_api/ui/WidgetBridge.h"
#include "runtime/scene/Node.h"
#include "ui/core/UIRect.h"
#include "ui/facade/UIShowFacade.h"

namespace luaBridge {
namespace {

using LightQz::UIRect;

void AnchorToScreenEdge(UIRect& rect, bool isLeft) {
    const UIShowFacade& facade = *UIShowFacade::inst();
    runtime::Node* edge = (isLeft ? facade.leftAdaptNode : facade.rightAdaptNode).Get();
    if (edge == nullptr) {
        throw runtime::NullReferenceError("The UI root has not been loaded, so there is no edge to anchor to.");
    }
    rect.SetAnchorTransform(&edge->Transform());
}

const auto kUIRectBridge = WidgetBridge<UIRect>("UIRectBridge")
                               .Property("finalAlpha", &UIRect::finalAlpha)
                               .GetSet("Alpha", &UIRect::GetAlpha, &UIRect::SetAlpha)
                               .Function("isFullyAnchored", &UIRect::isFullyAnchored)
                               .Function("GetIsAnchoredHorizontally", &UIRect::GetIsAnchoredHorizontally)
                               .Function("GetIsAnchoredVertically", &UIRect::GetIsAnchoredVertically)
                               .Function("GetCanBeAnchored", &UIRect::GetCanBeAnchored)
                               .Function("isAnchored", &UIRect::isAnchored)
                               // (frame): the alpha after multiplying with those of the parents.
                               .Function("CalculateFinalAlpha", &UIRect::CalculateFinalAlpha)
                               // These two return the corners, from the bottom left one clockwise.
                               .Function("GetLocalCorners", &UIRect::GetLocalCorners)
                               .Function("GetWorldCorners", &UIRect::GetWorldCorners)
                               // (includeChildren)
                               .Function("Invalidate", &UIRect::Invalidate)
                               .Function("UpdateAnchors", &UIRect::UpdateAnchors)
                               // (left, top, width, height): anchors the rectangle in pixels from the top left corner
                               // of its parent.
                               .Function("SetScreenRect", &UIRect::SetScreenRect)
                               .Function("ResetAnchors", &UIRect::ResetAnchors)
                               .Function("ResetAndUpdateAnchors", &UIRect::ResetAndUpdateAnchors)
                               // (x, y, width, height)
                               .Function("SetRect", &UIRect::SetRect)
                               .Function("ParentHasChanged", &UIRect::ParentHasChanged)
                               // (isLeft): anchors the rectangle to the left or right edge of the safe area.
                               .Function("SetAnchorTransform", &AnchorToScreenEdge);

}  // namespace
}  // namespace luaBridge
