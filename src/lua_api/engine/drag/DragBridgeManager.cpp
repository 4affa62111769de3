#include "lua_api/engine/drag/DragBridgeManager.h"

#include "lua_api/ui/IdPair.h"
#include "runtime/core/Numbers.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/facade/UIResFacade.h"
#include "ui/input/UIEventListener.h"

namespace luaBridge {

namespace {

/// Returns a coordinate after a move within the bounds of its axis. For a locked axis, it sets `delta` to 0.
float MoveOnAxis(float position, float& delta, float lowest, float highest, bool bounded) {
    if (lowest == DragData::kLocked && highest == DragData::kLocked) {
        delta = 0;
        return position;
    }
    const float moved = position + delta;
    return !bounded ? moved : moved < lowest ? lowest : moved > highest ? highest : moved;
}

}  // namespace

int32_t DragBridgeManager::RegDrag(std::array<int32_t, 6> ids, std::array<float, 4> rect) {
    auto record = std::make_shared<DragData>();
    record->idx = NextIndex();
    if (UIResFacade::GetBinderByFindId(ids[0]) == nullptr) {
        return 0;
    }
    record->traggle = IdPair{ids[0], ids[1]}.FindNode(RootIndex::None);
    record->target = IdPair{ids[2], ids[3]}.FindNode(RootIndex::None);
    record->rect = {rect[0], rect[1], rect[2], rect[3]};
    record->callbackId = CallbackId(ids[4]);
    record->offsetCallbackId = CallbackId(ids[5]);
    LightQz::UIEventListener::Get(record->traggle.Get())->RegistOnPress(&OnPress);
    UpdateDragDic(record->idx, record);
    return record->idx;
}

void DragBridgeManager::UnregDrag(int32_t index) {
    if (index == currentDragIdx) {
        DoEndDragHandler();
    }
    dragDic().Remove(index);
}

void DragBridgeManager::Clear() {
    DoEndDragHandler();
    dragDic().Clear();
}

void DragBridgeManager::StartDrag(int32_t fatherId, int32_t componentId) {
    SelectTrigger(IdPair{fatherId, componentId}.FindNode(RootIndex::None));
    if (currentDragIdx != 0) {
        Begin();
    }
}

void DragBridgeManager::OnPress(runtime::Node* node, bool pressed, CallbackId /*userID*/) {
    if (pressed && currentDragIdx == 0 && SelectTrigger(node)) {
        Begin();
    }
}

void DragBridgeManager::Begin() {
    if (const DragData* drag = Current(); drag != nullptr && drag->target) {
        const runtime::Vec3 position = drag->target->Transform().LocalPosition();
        beginTargetX = runtime::ToInt(position.x);
        beginTargetY = runtime::ToInt(position.y);
    }
    FollowPointer();
    StartLoop(&Step);
}

void DragBridgeManager::Step() {
    runtime::Vec2 delta = FollowPointer();
    if (HasLostTrigger()) {
        DoEndDragHandler();
        return;
    }
    const DragData* drag = Current();
    if (delta == runtime::Vec2{} || !drag->target) {
        return;
    }
    runtime::Transform& target = drag->target->Transform();
    const runtime::Vec3 from = target.LocalPosition();
    const auto [left, bottom, right, top] = drag->rect;
    const bool bounded = !EqualToZero(left, bottom, right, top);
    const float x = MoveOnAxis(from.x, delta.x, left, right, bounded);
    const float y = MoveOnAxis(from.y, delta.y, bottom, top, bounded);

    if (drag->offsetCallbackId != 0) {
        CallBackManager::CallOnDragingNotification(drag->offsetCallbackId, {std::abs(x - from.x), delta.x},
                                                   {std::abs(y - from.y), delta.y});
    }
    target.SetLocalPosition({x, y, 0});
    if (drag->callbackId != 0) {
        CallBackManager::CallVoidDelegate(drag->callbackId, {});
    }
}

// DragBridgeManager.h, DragRegistry.h and DragRecords.h explain the functions and the fields.
const runtime::lua::Module DragBridgeManager::kModule = DeclareModule("luaBridge.manager.DragBridgeManager")
                                                            .Property("beginTargetX", &beginTargetX)
                                                            .Property("beginTargetY", &beginTargetY)
                                                            .Function("RegDrag", &RegDrag)
                                                            .Function("UpdateDragDic", &UpdateDragDic)
                                                            .Function("UnregDrag", &UnregDrag)
                                                            .Function("Clear", &Clear)
                                                            .Function("StartDrag", &StartDrag)
                                                            .Function("DoEndDragHandler", &DoEndDragHandler)
                                                            .Function("EqualToZero", &EqualToZero);

}  // namespace luaBridge
