// The Lua modules for scroll views and for the nodes that forward drags to them.

#include "lua_api/ui/WidgetBridge.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/controls/scroll/SpringPanel.h"
#include "ui/input/UIEventListener.h"
#include "ui/widgets/list/MyUIGrid.h"
#include "ui/widgets/scroll/MyUIDragScrollView.h"
#include "ui/widgets/scroll/MyUIScrollView.h"

namespace luaBridge {
namespace {

using LightQz::MyUIDragScrollView;
using LightQz::MyUIScrollView;
using LightQz::UIScrollView;

// The handlers that the bridge adds to a view. Each queues the id that was last registered for the view's node.
constexpr auto kScrollDragStarted = &CallBackManager::CallOnDragStartNotification;
constexpr auto kScrollDragFinished = &CallBackManager::CallOnDragFinishedNotification;
void OnScrollDragMoving(runtime::Vec2 delta, runtime::Vec2 position, CallbackId callbackId) {
    CallBackManager::CallOnDragingNotification(callbackId, delta, position);
}

void RegistScrollDragStarted(UIScrollView& view, CallbackId callbackId) {
    UIScrollView::s_DicDragStart[view.GetNode().Id()] = callbackId;
    view.RegistonDragStarted(kScrollDragStarted);
}

void RegistScrollDragFinished(UIScrollView& view, CallbackId callbackId) {
    UIScrollView::s_DicProgressFiniish[view.GetNode().Id()] = callbackId;
    view.RegistonDragFinished(kScrollDragFinished);
}

void RegistScrollDragMoving(UIScrollView& view, CallbackId callbackId) {
    UIScrollView::s_DicDragID[view.GetNode().Id()] = callbackId;
    view.RegistonDragingMoving(&OnScrollDragMoving);
}

const auto kUIScrollViewBridge =
    WidgetBridge<UIScrollView>("UIScrollViewBridge")
        // An `eMovement`.
        .GetSet("Movement", &UIScrollView::movement)
        // An `eDragEffect`.
        .GetSet("DragEffect", &UIScrollView::dragEffect)
        .GetSet("RestrictWithinPanel", &UIScrollView::restrictWithinPanel)
        // Whether the content cannot leave the panel during a drag either.
        .GetSet("ConstrainOnDrag", &UIScrollView::constrainOnDrag)
        .GetSet("DisableDragIfFits", &UIScrollView::disableDragIfFits)
        // Whether content that is dragged past the edge follows at half speed.
        .GetSet("iOSDragEmulation", &UIScrollView::iOSDragEmulation)
        .GetSet("SmoothDragStart", &UIScrollView::smoothDragStart)
        .GetSet("ScrollWheelFactor", &UIScrollView::scrollWheelFactor)
        .GetSet("MomentumAmount", &UIScrollView::momentumAmount)
        .GetSet("DampenStrength", &UIScrollView::dampenStrength)
        .GetSet("ShowScrollBars", &UIScrollView::showScrollBars)
        // The factors x and y for the custom `Movement`.
        .GetSet("CustomMovement", &UIScrollView::customMovement)
        .GetSet("ContentPivot", &UIScrollView::contentPivot)
        // (callbackId): each view has one callback for each kind of event.
        .Function("RegistonDragStarted", &RegistScrollDragStarted)
        .Function(
            "RemoveonDragStarted", [](UIScrollView& view, int32_t) { view.RemoveonDragStarted(kScrollDragStarted); },
            Checked::Fully)
        .Static("CallonDragStarted",
                [](IdPair, int32_t id) { ZUroz::CsCallLuaMgr::LuaCallBackMgrCallOnDragStartNotification(id); })
        .Function("RegistonDragFinished", &RegistScrollDragFinished)
        .Function("RemoveonDragFinished",
                  [](UIScrollView& view, int32_t) { view.RemoveonDragFinished(kScrollDragFinished); })
        .Static("CallonDragFinished",
                [](IdPair, int32_t id) { ZUroz::CsCallLuaMgr::LuaCallBackMgrCallOnDragFinishedNotification(id); })
        // (callbackId): receives the movement since the last frame and the position, each as x and y.
        .Function("RegistonDragingMoving", &RegistScrollDragMoving)
        .Function("RemoveonDragingMoving",
                  [](UIScrollView& view, int32_t) { view.RemoveonDragingMoving(&OnScrollDragMoving); })
        // The callback queue has no kind of event for a view that stops, so this pair reports nothing.
        .Static("RegistonStoppedMoving",
                [](IdPair address, int32_t) { LightQz::UIEventListener::Get(&address.GetNode(RootIndex::None)); })
        .Static("RemoveonStoppedMoving", [](IdPair, int32_t) {})
        .Function("GetIsDragging", &UIScrollView::isDragging)
        .Function("canMoveHorizontally", &UIScrollView::canMoveHorizontally)
        .Function("canMoveVertically", &UIScrollView::canMoveVertically)
        // Whether the content is larger than the panel.
        .Function("shouldMoveHorizontally", &UIScrollView::shouldMoveHorizontally)
        .Function("shouldMoveVertically", &UIScrollView::shouldMoveVertically)
        .Function("CheckScrollbars", &UIScrollView::CheckScrollbars)
        // (instant, horizontal, vertical): brings the content back into the panel. Returns whether it was outside.
        .Function("RestrictWithinBounds", &UIScrollView::RestrictWithinBounds)
        .Function("DisableSpring", &UIScrollView::DisableSpring)
        // (recalculateBounds)
        .Function("UpdateScrollbars", &UIScrollView::UpdateScrollbars)
        // (x, y, unused): scrolls to this part of the content, from 0 to 1.
        .Function("SetDragAmount",
                  [](UIScrollView& view, float x, float y, bool) { view.SetDragAmountAndUpdate(x, y); })
        .Function("InvalidateBounds", &UIScrollView::InvalidateBounds)
        // Scrolls to the start.
        .Function("ResetPosition", &UIScrollView::ResetPosition)
        .Function("UpdatePosition", &UIScrollView::UpdatePosition)
        .Function("OnScrollBar", &UIScrollView::OnScrollBar)
        // (x, y, z): moves the content in UI units.
        .Function("MoveRelative", &UIScrollView::MoveRelative)
        // (pressed): the client calls these itself.
        .Function("Press", &UIScrollView::Press)
        .Function("Drag", &UIScrollView::Drag)
        .Function("Scroll", &UIScrollView::Scroll)
        .Function("LateUpdate", &UIScrollView::LateUpdate);

void ScrollInactiveView(MyUIScrollView& view, float delta) {
    view.ScrollNoActive(delta);
    view.LateUpdate();
}

/// Lua receives the section event among the drag-started events.
void RegistScrollSection(MyUIScrollView& view, IdPair grid, CallbackId callbackId) {
    view.RegiestGetSection(grid.Find<LightQz::MyUIGrid>(), kScrollDragStarted, callbackId);
}

const auto kMyUIScrollViewBridge =
    WidgetBridge<MyUIScrollView>("MyUIScrollViewBridge")
        .GetSet("PixelFix", &MyUIScrollView::PixelFix)
        // (delta): like a turn of the mouse wheel.
        .Function("DoScroll", &MyUIScrollView::Scroll)
        // (x, y): from 0 to 1.
        .Function("SetDragAmountAndUpdate", &MyUIScrollView::SetDragAmountAndUpdate)
        // (delta): the same for an inactive view.
        .Function("DoScrollNoActivite", &ScrollInactiveView)
        .Function("DoUpdateScrollbars", [](MyUIScrollView& view, bool) { view.UpdateScrollbars(true); })
        // (gridId, gridPart, callbackId): called when a drag ends past the end of the list, so that a script can load
        // more of it. For a grid with several columns, the view needs the field `CalcCellSize`.
        .Function("RegiestGetSection", &RegistScrollSection)
        .Function("RemoveGetSection", &MyUIScrollView::RemoveGetSection)
        // The height of the content, in heights of the panel.
        .Function("GetVerticalBoundPanelRatio", &MyUIScrollView::GetVerticalBoundPanelRatio)
        .Function("StopSpringPanel", &MyUIScrollView::DisableSpring)
        .Function("RemoveSpringPanel",
                  [](MyUIScrollView& view) { runtime::DestroyLater(view.GetNode().Get<LightQz::SpringPanel>()); });

const auto kMyUIDragScrollViewBridge = WidgetBridge<MyUIDragScrollView>("MyUIDragScrollViewBridge")
                                           // Whether the node looks for its view again after each release.
                                           .GetSet("AutoFind", &MyUIDragScrollView::mAutoFind)
                                           .GetSet("Started", &MyUIDragScrollView::mStarted)
                                           // (x, y)
                                           .Function("DoOnPan", &MyUIDragScrollView::OnPan);

}  // namespace
}  // namespace luaBridge
