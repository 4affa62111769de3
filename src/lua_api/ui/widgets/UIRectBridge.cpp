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
                               .Function("CalculateFinalAlpha", &UIRect::CalculateFinalAlpha)
                               .Function("GetLocalCorners", &UIRect::GetLocalCorners)
                               .Function("GetWorldCorners", &UIRect::GetWorldCorners)
                               .Function("Invalidate", &UIRect::Invalidate)
                               .Function("UpdateAnchors", &UIRect::UpdateAnchors)
                               .Function("SetScreenRect", &UIRect::SetScreenRect)
                               .Function("ResetAnchors", &UIRect::ResetAnchors)
                               .Function("ResetAndUpdateAnchors", &UIRect::ResetAndUpdateAnchors)
                               .Function("SetRect", &UIRect::SetRect)
                               .Function("ParentHasChanged", &UIRect::ParentHasChanged)
                               .Function("SetAnchorTransform", &AnchorToScreenEdge);

}  // namespace
}  // namespace luaBridge
