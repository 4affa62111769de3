#include <algorithm>
#include <vector>

#include "lua_api/ui/WidgetBridge.h"
#include "runtime/scene/Node.h"
#include "script/callbacks/CallbackId.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/input/UICamera.h"

namespace luaBridge {

namespace {

using LightQz::UICamera;

/// Gives scripts the settings of one event camera and the state that all of them share. It also keeps two lists of
/// callback ids, which only the scripts trigger.
struct UICameraBridge {
    static inline std::vector<CallbackId> OnScreenResizeList, OnHoverList;

    /// Removes the ids of earlier scripts.
    static std::vector<CallbackId>& Current(std::vector<CallbackId>& ids) {
        std::erase_if(ids, [](CallbackId id) { return !id.IsCurrent(); });
        return ids;
    }
    static void RemoveFirst(std::vector<CallbackId>& ids, CallbackId id) {
        if (const auto found = std::ranges::find(ids, id); found != ids.end()) {
            ids.erase(found);
        }
    }
    static void CallOnHover(int goComponentId, bool isOver) {
        // The called script may change the list.
        for (std::size_t i = 0; i < Current(OnHoverList).size(); ++i) {
            ZUroz::CsCallLuaMgr::LuaCallBackMgrCallBoolDelegate(OnHoverList[i], goComponentId, isOver);
        }
    }
    static bool IsHoveredSameObject(IdPair address) {
        const runtime::Node* node = address.FindNode(RootIndex::ZeroAndMinusOne);
        return node != nullptr && node == UICamera::hoveredObject();
    }
};

const auto kUICameraBridge =
    WidgetBridge<UICamera>("UICameraBridge")
        .Property("evtsGoToColliders", &UICamera::evtsGoToColliders)
        // A bit for each layer whose nodes can be hit.
        .Property("evtReceiverMask", &UICamera::evtReceiverMask)
        .Property("debug", &UICamera::debug)
        .Property("useMouse", &UICamera::useMouse)
        .Property("useTouch", &UICamera::useTouch)
        .Property("useKeyboard", &UICamera::useKeyboard)
        .Property("useController", &UICamera::useController)
        // If false, only the first finger is processed.
        .Property("allowMultiTouch", &UICamera::allowMultiTouch)
        .Property("stickyTooltip", &UICamera::stickyTooltip)
        // In seconds. It is also the length of a long press.
        .Property("tooltipDelay", &UICamera::tooltipDelay)
        .Property("longPressTooltip", &UICamera::longPressTooltip)
        .Property("doubleClickInterval", &UICamera::doubleClickInterval)
        // Pixels: more movement starts a drag, or means that a press is no click.
        .Property("mouseDragThreshold", &UICamera::mouseDragThreshold)
        .Property("mouseClickThreshold", &UICamera::mouseClickThreshold)
        .Property("touchDragThreshold", &UICamera::touchDragThreshold)
        .Property("touchClickThreshold", &UICamera::touchClickThreshold)
        .Property("rangeDistance", &UICamera::rangeDistance)
        .Property("horizontalAxisName", &UICamera::horizontalAxisName)
        .Property("verticalAxisName", &UICamera::verticalAxisName)
        .Property("horizontalPanAxisName", &UICamera::horizontalPanAxisName)
        .Property("verticalPanAxisName", &UICamera::verticalPanAxisName)
        .Property("scrollAxisName", &UICamera::scrollAxisName)
        .Property("commandClick", &UICamera::commandClick)
        .Function("ProcessMouse", &UICamera::ProcessMouse)
        .Function("ProcessTouches", &UICamera::ProcessTouches)
        .Function("ProcessOthers", &UICamera::ProcessOthers)
        // (pressed, released)
        .Function("ProcessTouch", &UICamera::ProcessTouch)
        .StaticProperty("showTooltips", &UICamera::showTooltips)
        .StaticProperty("ignoreAllEvents", &UICamera::ignoreAllEvents)
        .StaticProperty("ignoreControllerInput", &UICamera::ignoreControllerInput)
        .StaticProperty("lastWorldPosition", &UICamera::lastWorldPosition)
        .StaticProperty("currentTouchID", &UICamera::currentTouchID)
        .StaticProperty("autoResetLockState", &UICamera::autoResetLockState)
        .StaticProperty("isDragging", &UICamera::isDragging)
        .StaticProperty("disableController", &UICamera::disableController, &UICamera::SetdisableController)
        .StaticProperty("lastEventPosition", &UICamera::lastEventPosition, &UICamera::SetlastEventPosition)
        .Static("inputHasFocus", &UICamera::inputHasFocus)
        .Static("isOverUI", &UICamera::isOverUI)
        .Static("uiHasFocus", &UICamera::uiHasFocus)
        .Static("hoveredObject", &UICamera::hoveredObject)
        .Static("CountInputSources", &UICamera::CountInputSources)
        .Static("dragCount", &UICamera::dragCount)
        // (name)
        .Static("GetAxis", &UICamera::GetAxis)
        // (fingerId)
        .Static("RemoveTouch", &UICamera::RemoveTouch)
        // (x, y, z): whether a node is at this point of the screen.
        .Static("_Raycast", &UICamera::_Raycast)
        .Static("EngineCallCameraUpdate", &UICamera::EngineCallCameraUpdate)
        .Static("CancelNextTooltip", &UICamera::CancelNextTooltip)
        .Static("HideTooltip", [] { UICamera::HideTooltip(); })
        .Static("IsHoveredSameObject", &UICameraBridge::IsHoveredSameObject)
        // Each of the following registrations takes a callback id. Only the scripts trigger them, with
        // `CallOnScreenResize` and `CallOnHover`.
        .Static("RegistOnScreenResize",
                [](CallbackId id) { UICameraBridge::Current(UICameraBridge::OnScreenResizeList).push_back(id); })
        .Static("RemoveOnScreenResize",
                [](CallbackId id) {
                    UICameraBridge::RemoveFirst(UICameraBridge::Current(UICameraBridge::OnScreenResizeList), id);
                })
        .Static("CallOnScreenResize",
                [] {
                    const auto& ids = UICameraBridge::Current(UICameraBridge::OnScreenResizeList);
                    ZUroz::CsCallLuaMgr::LuaCallBackMgrCallOnScreenResizeDic({ids.begin(), ids.end()});
                })
        .Static("RegistOnHover",
                [](CallbackId id) { UICameraBridge::Current(UICameraBridge::OnHoverList).push_back(id); })
        .Static("RemoveOnHover",
                [](CallbackId id) {
                    UICameraBridge::RemoveFirst(UICameraBridge::Current(UICameraBridge::OnHoverList), id);
                })
        .Static("CallOnHover", &UICameraBridge::CallOnHover);

}  // namespace

}  // namespace luaBridge
