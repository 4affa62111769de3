#include "lua_api/engine/drag/RoundRotateBridgeManager.h"

#include <algorithm>

#include "lua_api/ui/IdPair.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/facade/UIResFacade.h"
#include "ui/input/UIEventListener.h"

namespace luaBridge {

namespace {

/// The angle in degrees by which a circle turns when a point on it is pulled sideways, at most a half turn.
float AngleOfOffset(float offset, float radius) {
    const float distance = std::abs(offset);
    float angle = 180;
    if (distance < radius) {
        angle = std::asin(distance / radius) * runtime::kRadToDeg;
    } else if (distance < 2 * radius) {
        angle = 90 + std::asin((distance - radius) / radius) * runtime::kRadToDeg;
    }
    return offset < 0 ? -angle : angle;
}

}  // namespace

int32_t RoundRotateBridgeManager::RegDrag(int32_t traggleFatherId, int32_t traggleComponentId, int32_t targetFatherId,
                                          int32_t targetComponentId, float radius, bool vertical, CallbackId callbackId,
                                          CallbackId onBegin, CallbackId onEnd) {
    auto record = std::make_shared<RoundRotateData>();
    record->idx = NextIndex();
    if (UIResFacade::GetBinderByFindId(traggleFatherId) == nullptr) {
        return 0;
    }
    record->traggle = IdPair{traggleFatherId, traggleComponentId}.FindNode(RootIndex::None);
    record->target = IdPair{targetFatherId, targetComponentId}.FindNode(RootIndex::None);
    record->radius = radius;
    record->vertical = vertical;
    record->callbackId = callbackId;
    record->beginCallbackId = onBegin;
    record->endCallbackId = onEnd;
    LightQz::UIEventListener::Get(record->traggle.Get())->RegistOnDrag(&OnDrag);
    UpdateDragDic(record->idx, record);
    return record->idx;
}

void RoundRotateBridgeManager::UnregDrag(int32_t index) {
    if (index == currentDragIdx) {
        DoEndDragHandler();
    }
    runtime::Node* trigger = dragDic().At(index)->traggle.Get();
    dragDic().Remove(index);
    // A later registration of the same trigger shares the handler.
    const auto hasTrigger = [trigger](const auto& entry) { return entry.second->traggle == trigger; };
    if (trigger != nullptr && std::ranges::none_of(dragDic(), hasTrigger)) {
        LightQz::UIEventListener::Get(trigger)->RemoveOnDrag(&OnDrag);
    }
}

void RoundRotateBridgeManager::Clear() {
    DoEndDragHandler();
    dragDic().Clear();
}

void RoundRotateBridgeManager::DoEndDragHandler() {
    if (const RoundRotateData* drag = Current(); drag != nullptr && drag->endCallbackId != 0) {
        CallBackManager::CallVoidDelegate(drag->endCallbackId, {});
    }
    StopDrag();
}

void RoundRotateBridgeManager::OnDrag(runtime::Node* node, runtime::Vec2 /*delta*/, CallbackId /*userID*/) {
    if (currentDragIdx != 0 || !SelectTrigger(node)) {
        return;
    }
    const RoundRotateData& drag = *Current();
    beginTargetRZ = drag.target ? drag.target->Transform().LocalEuler().z : 0;
    FollowPointer();
    StartLoop(&Step);
    if (drag.beginCallbackId != 0) {
        CallBackManager::CallVoidDelegate(drag.beginCallbackId, {});
    }
}

void RoundRotateBridgeManager::Step() {
    if (HasLostTrigger()) {
        DoEndDragHandler();
        return;
    }
    const RoundRotateData* drag = Current();
    if (FollowPointer() == runtime::Vec2{} || !drag->target || drag->callbackId == 0) {
        return;
    }
    const float offset = drag->vertical ? static_cast<float>(lastMouseY) - static_cast<float>(beginY)
                                        : static_cast<float>(lastMouseX) - static_cast<float>(beginX);
    const float current = drag->target->Transform().LocalEuler().z;
    CallBackManager::CallFloat2Delegate(
        drag->callbackId, {.value1 = AngleOfOffset(offset, drag->radius) + beginTargetRZ - current, .value2 = current});
}

// RoundRotateBridgeManager.h, DragRegistry.h and DragRecords.h explain the functions and the fields.
const runtime::lua::Module RoundRotateBridgeManager::kModule =
    DeclareModule("luaBridge.manager.RoundRotateBridgeManager")
        .Property("beginTargetRZ", &beginTargetRZ)
        .Function("RegDrag", &RegDrag)
        .Function("UpdateDragDic", &UpdateDragDic)
        .Function("UnregDrag", &UnregDrag)
        .Function("Clear", &Clear)
        .Function("DoEndDragHandler", &DoEndDragHandler);

}  // namespace luaBridge
