#pragma once

#include "runtime/core/Delegate.h"
#include "ui/controls/drag/UIDragDropItem.h"

namespace LightQz {

class CommonDragDropItem;
using DragCloneEndCallBackDelegate = runtime::Delegate<void(CommonDragDropItem*, runtime::Node* surface)>;

/// The drag-and-drop item of the scripts, which `UIDragDropItemBridge` adds to both sources and targets. It drags a
/// translucent copy of a template and reports the drop through a callback.
class CommonDragDropItem : public UIDragDropItem {
public:
    void SetPressDragDis(float delta) { dragDelta = delta; }
    void SetManualTrigger(bool state) { triggerManual = state; }
    /// Begins the drag now, if the item is pressed.
    void Trigger();

    void StartDragging() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<CommonDragDropItem>& type);

    /// The script's id of the dragged object.
    int32_t LuaObjID = 0;
    /// The callback for a drop on this item.
    luaBridge::CallbackId LuaCallBackID;
    /// The callback for a drop of this item on anything but another item. The id -1 means none.
    luaBridge::CallbackId LuafailureCallbackID;
    /// Receives the dragged item and the node under the pointer, which may be null.
    DragCloneEndCallBackDelegate OnDragCloneEndCallBack;
    /// The node of which a copy is dragged. By default it is the item's own.
    runtime::Ref<runtime::Node> cloneTemplete;
    /// The movement in screen pixels that a press-and-hold drag must exceed before it begins.
    float dragDelta = 0;
    /// Only `Trigger` begins a drag.
    bool triggerManual = false;

protected:
    void OnClone(runtime::Node& original) override;
    void OnDragDropRelease(runtime::Node* surface) override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::CommonDragDropItem>();
