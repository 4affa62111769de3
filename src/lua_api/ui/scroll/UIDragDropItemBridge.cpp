// The Lua module that makes list items draggable, and tells the script where the clone of an item was dropped.

#include "lua_api/ui/WidgetBridge.h"
#include "runtime/core/Log.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/facade/drag/CommonDragDropItem.h"

namespace luaBridge {
namespace {

using LightQz::CommonDragDropItem;
using LightQz::UIEnum::eRestriction;

/// Queues the callback id of the drop target, or else the failure id of the item, with the id of the dragged object.
void OnDragCloneEndCallback(CommonDragDropItem* item, runtime::Node* surface) {
    if (const auto* target = surface != nullptr ? surface->Get<CommonDragDropItem>() : nullptr) {
        CallBackManager::CallVoidDelegate(target->LuaCallBackID, {.value0 = item->LuaObjID});
        return;
    }
    runtime::Log::Information("不可接收拖拽的对象");
    if (item->LuafailureCallbackID != -1) {
        CallBackManager::CallVoidDelegate(item->LuafailureCallbackID, {.value0 = item->LuaObjID});
    }
}

void AddDragDropItem(IdPair address, IdPair cloneTemplate, int32_t luaObjId, CallbackId callbackId,
                     CallbackId failureId) {
    runtime::Node& node = address.GetNode(RootIndex::BelowOne);
    runtime::Node* templateNode = cloneTemplate.FindNode(RootIndex::BelowOne);
    auto* item = node.GetOrAdd<CommonDragDropItem>();
    item->cloneTemplete = templateNode;
    item->cloneOnDrag = true;
    item->LuaObjID = luaObjId;
    item->LuaCallBackID = callbackId;
    item->LuafailureCallbackID = failureId;
    item->OnDragCloneEndCallBack = &OnDragCloneEndCallback;
}

CommonDragDropItem* FindDragDropItemOrLog(IdPair address, const std::string& function) {
    const runtime::Node* node = address.FindNode(RootIndex::BelowOne);
    auto* item = node != nullptr ? node->Get<CommonDragDropItem>() : nullptr;
    if (item == nullptr) {
        runtime::Log::Error("UIDragDropItemBridge." + function + " 找不到拖拽的" +
                            (node == nullptr ? "SceneNode" : "CommonDragDropItem") + "  fatherId：" +
                            std::to_string(address.fatherId) + " componentId：" + std::to_string(address.componentId));
    }
    return item;
}

void SetDragDropHoldDelay(IdPair address, float delay) {
    if (CommonDragDropItem* item = FindDragDropItemOrLog(address, "SetPressAndHoldDelay")) {
        item->restriction = delay != 0 ? eRestriction::ePressAndHold : eRestriction::eNone;
        item->pressAndHoldDelay = delay;
    }
}

void SetDragDropInteractable(IdPair address, int32_t value) {
    if (CommonDragDropItem* item = FindDragDropItemOrLog(address, "SetInteractable")) {
        item->interactable = value != 0;
    }
}

const auto kUIDragDropItemBridge =
    WidgetBridge<CommonDragDropItem>("UIDragDropItemBridge", RootIndex::BelowOne)
        // (templateId, templatePart, objectId, callbackId, failureId): lets the player drag a clone of the node. Where
        // it is dropped on another such node, the `callbackId` of that node is called with the `objectId` of the
        // dragged one. Anywhere else, its `failureId` is called, unless it is -1.
        .Static("AddComponent", &AddDragDropItem)
        // (restriction): an `eRestriction`, the movement that begins a drag.
        .Setter("SetRestriction", &CommonDragDropItem::restriction, Checked::Component)
        // (seconds): a drag begins after a press of this length, or at once for 0.
        .Static("SetPressAndHoldDelay", &SetDragDropHoldDelay)
        // (value): 0 switches dragging off.
        .Static("SetInteractable", &SetDragDropInteractable)
        // (isManual): a drag then begins only with `TriggerDrag`.
        .Function("SetTriggerManual", &CommonDragDropItem::SetManualTrigger, Checked::Component)
        .Function("TriggerDrag", &CommonDragDropItem::Trigger, Checked::Component)
        // (pixels): after the press, a drag begins only with more movement than this.
        .Function("SetPressDragDis", &CommonDragDropItem::SetPressDragDis, Checked::Component)
        .Static("GetDraggedItemsCount", [] { return static_cast<int32_t>(CommonDragDropItem::draggedItems().size()); });

}  // namespace
}  // namespace luaBridge
