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
void OnScrollDragMoving(runtime::Vec2 delta, runtime::Vec2 position, int32_t callbackId) {
    CallBackManager::CallOnDragingNotification(callbackId, delta, position);
}

void RegistScrollDragStarted(UIScrollView& view, int32_t callbackId) {
    UIScrollView::s_DicDragStart[view.GetNode().Id()] = callbackId;
    view.RegistonDragStarted(kScrollDragStarted);
}

void RegistScrollDragFinished(UIScrollView& view, int32_t callbackId) {
    UIScrollView::s_DicProgressFiniish[view.GetNode().Id()] = callbackId;
    view.RegistonDragFinished(kScrollDragFinished);
}

void RegistScrollDragMoving(UIScrollView& view, int32_t callbackId) {
    UIScrollView::s_DicDragID[view.GetNode().Id()] = callbackId;
    view.RegistonDragingMoving(&OnScrollDragMoving);
}

const auto kUIScrollViewBridge =
    WidgetBridge<UIScrollView>("UIScrollViewBridge")
        .GetSet("Movement", &UIScrollView::movement)
        .GetSet("DragEffect", &UIScrollView::dragEffect)
        .GetSet("RestrictWithinPanel", &UIScrollView::restrictWithinPanel)
        .GetSet("ConstrainOnDrag", &UIScrollView::constrainOnDrag)
        .GetSet("DisableDragIfFits", &UIScrollView::disableDragIfFits)
        .GetSet("iOSDragEmulation", &UIScrollView::iOSDragEmulation)
        .GetSet("SmoothDragStart", &UIScrollView::smoothDragStart)
        .GetSet("ScrollWheelFactor", &UIScrollView::scrollWheelFactor)
        .GetSet("MomentumAmount", &UIScrollView::momentumAmount)
        .GetSet("DampenStrength", &UIScrollView::dampenStrength)
        .GetSet("ShowScrollBars", &UIScrollView::showScrollBars)
        .GetSet("CustomMovement", &UIScrollView::customMovement)
        .GetSet("ContentPivot", &UIScrollView::contentPivot)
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
        .Function("shouldMoveHorizontally", &UIScrollView::shouldMoveHorizontally)
        .Function("shouldMoveVertically", &UIScrollView::shouldMoveVertically)
        .Function("CheckScrollbars", &UIScrollView::CheckScrollbars)
        .Function("RestrictWithinBounds", &UIScrollView::RestrictWithinBounds)
        .Function("DisableSpring", &UIScrollView::DisableSpring)
        .Function("UpdateScrollbars", &UIScrollView::UpdateScrollbars)
        .Function("SetDragAmount",
                  [](UIScrollView& view, float x, float y, bool) { view.SetDragAmountAndUpdate(x, y); })
        .Function("InvalidateBounds", &UIScrollView::InvalidateBounds)
        .Function("ResetPosition", &UIScrollView::ResetPosition)
        .Function("UpdatePosition", &UIScrollView::UpdatePosition)
        .Function("OnScrollBar", &UIScrollView::OnScrollBar)
        .Function("MoveRelative", &UIScrollView::MoveRelative)
        .Function("Press", &UIScrollView::Press)
        .Function("Drag", &UIScrollView::Drag)
        .Function("Scroll", &UIScrollView::Scroll)
        .Function("LateUpdate", &UIScrollView::LateUpdate);

void ScrollInactiveView(MyUIScrollView& view, float delta) {
    view.ScrollNoActive(delta);
    view.LateUpdate();
}

/// Lua receives the section event among the drag-started events.
void RegistScrollSection(MyUIScrollView& view, IdPair grid, int32_t callbackId) {
    view.RegiestGetSection(grid.Find<LightQz::MyUIGrid>(), kScrollDragStarted, callbackId);
}

const auto kMyUIScrollViewBridge =
    WidgetBridge<MyUIScrollView>("MyUIScrollViewBridge")
        .GetSet("PixelFix", &MyUIScrollView::PixelFix)
        .Function("DoScroll", &MyUIScrollView::Scroll)
        .Function("SetDragAmountAndUpdate", &MyUIScrollView::SetDragAmountAndUpdate)
        .Function("DoScrollNoActivite", &ScrollInactiveView)
        .Function("DoUpdateScrollbars", [](MyUIScrollView& view, bool) { view.UpdateScrollbars(true); })
        .Function("RegiestGetSection", &RegistScrollSection)
        .Function("RemoveGetSection", &MyUIScrollView::RemoveGetSection)
        .Function("GetVerticalBoundPanelRatio", &MyUIScrollView::GetVerticalBoundPanelRatio)
        .Function("StopSpringPanel", &MyUIScrollView::DisableSpring)
        .Function("RemoveSpringPanel",
                  [](MyUIScrollView& view) { runtime::DestroyLater(view.GetNode().Get<LightQz::SpringPanel>()); });

const auto kMyUIDragScrollViewBridge = WidgetBridge<MyUIDragScrollView>("MyUIDragScrollViewBridge")
                                           .GetSet("AutoFind", &MyUIDragScrollView::mAutoFind)
                                           .GetSet("Started", &MyUIDragScrollView::mStarted)
                                           .Function("DoOnPan", &MyUIDragScrollView::OnPan);

}  // namespace
}  // namespace luaBridge
