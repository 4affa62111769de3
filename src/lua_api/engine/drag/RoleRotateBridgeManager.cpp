#include "lua_api/engine/drag/RoleRotateBridgeManager.h"

#include "lua_api/ui/IdPair.h"
#include "runtime/core/Numbers.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/input/UIEventListener.h"

namespace luaBridge {

int32_t RoleRotateBridgeManager::RegDrag(int32_t traggleFatherId, int32_t traggleComponentId, float start) {
    auto record = std::make_shared<RoleRotateData>();
    record->idx = NextIndex();
    record->traggle = &IdPair{traggleFatherId, traggleComponentId}.GetNode(RootIndex::None);
    startAngle = start;
    LightQz::UIEventListener::Get(record->traggle.Get())->RegistOnPress(&OnPress);
    UpdateDragDic(record->idx, record);
    return record->idx;
}

void RoleRotateBridgeManager::UnregDrag(int32_t index) {
    if (index == currentDragIdx) {
        DoEndDragHandler();
    }
    dragDic().Remove(index);
}

void RoleRotateBridgeManager::OnPress(runtime::Node* node, bool pressed, CallbackId /*userID*/) {
    if (!pressed || currentDragIdx != 0 || !SelectTrigger(node)) {
        return;
    }
    curData = dragDic().At(currentDragIdx);
    startAngle = ZUroz::CsCallLuaMgr::GetDirection(currentDragIdx);
    if (currentDragIdx != 0) {  // The script may have ended the drag.
        StartLoop(&Step);
    }
}

void RoleRotateBridgeManager::Step() {
    if (HasLostTrigger()) {
        DoEndDragHandler();
        return;
    }
    // This bridge does not record the last position, so a resting pointer repeats its angle.
    const PointerPixel pointer = Pointer();
    if (curData != nullptr && (pointer.x != lastMouseX || pointer.y != lastMouseY)) {
        const float angle = startAngle + (static_cast<float>(beginX) - static_cast<float>(pointer.x));
        ZUroz::CsCallLuaMgr::RoleRotateMgrInstRotate(curData->idx, runtime::ToInt(angle));
    }
}

// RoleRotateBridgeManager.h, DragRegistry.h and DragRecords.h explain the functions and the fields.
const runtime::lua::Module RoleRotateBridgeManager::kModule = DeclareModule("luaBridge.manager.RoleRotateBridgeManager")
                                                                  .Property("startAngle", &startAngle)
                                                                  .Property("curData", &curData)
                                                                  .Function("RegDrag", &RegDrag)
                                                                  .Function("UnregDrag", &UnregDrag)
                                                                  .Function("DoEndDragHandler", &DoEndDragHandler);

}  // namespace luaBridge
