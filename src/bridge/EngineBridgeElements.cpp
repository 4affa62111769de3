/*
 * Forwards the creation, removal, limits and queries of element combines to
 * ElementCombineSingleton. Creation yields a handle that deletion and the serial query take,
 * whereas the resource, animation and reference queries take an element id, so the two kinds of
 * number must not be mixed. The singleton must exist before any of these calls.
 */
#include "bridge/EngineBridge.h"
#include "elements/ElementCombineLocation.h"
#include "elements/ElementCombineSingleton.h"

namespace LightQz {

// The pooled location is moved on, so the caller must not use it afterwards.
uint32_t EngineBridge::CreateElementCombine(Pooled<ElementCombineLocation> location, bool autoDestroy) {
    return ElementCombineSingleton::Inst->_CreateElementCombine(std::move(location), autoDestroy);
}

void EngineBridge::DeleteElementCombine(uint32_t handle, bool toTargetState) {
    ElementCombineSingleton::Inst->_DeleteElementCombine(handle, toTargetState);
}

// Combines created with autoDestroy = false are covered only when includeUnAutoDestroy is set.
void EngineBridge::ClearAllElementCombine(bool includeUnAutoDestroy, bool toTargetState) {
    ElementCombineSingleton::Inst->_ClearAllElementCombine(includeUnAutoDestroy, toTargetState);
}

uint64_t EngineBridge::GetElementCombineSerial(uint32_t handle) const {
    return ElementCombineSingleton::Inst->GetSerial(handle);
}

void EngineBridge::SetElementGroupLimit(int32_t group, int32_t limit) {
    ElementCombineSingleton::Inst->_SetElementGroupLimit(group, limit);
}

void EngineBridge::ClearElementGroupLimit(int32_t group) {
    ElementCombineSingleton::Inst->_ClearElementGroupLimit(group);
}

void EngineBridge::SetElementItemLimit(int32_t elementId, int32_t limit) {
    ElementCombineSingleton::Inst->_SetElementItemLimit(elementId, limit);
}

// The answer is written into info, and the return value tells whether the query succeeded.
bool EngineBridge::GetElementPlayInfo(ELEMENT_PLAY_INFO& info, bool detail) const {
    return ElementCombineSingleton::Inst->_GetCurrentElementPlayInfo(info, detail);
}

bool EngineBridge::GetElementResIsSafe(int32_t elementId, const ElementCombineLocation& location) const {
    return ElementCombineSingleton::Inst->_JudgeElementResIsSafe(elementId, location);
}

bool EngineBridge::GetElementAnimationInfo(int32_t elementId, ELEMENT_ANIMATION_INFO_DATA& info) const {
    return ElementCombineSingleton::Inst->_GetElementAnimationInfo(elementId, info);
}

// The result is a pointer to data the caller does not own, so check it for null and do not delete
// it.
const ELEMENTCOMBINE_SUB_DATA* EngineBridge::GetElementRefHandleInfo(int32_t elementId) const {
    return ElementCombineSingleton::Inst->_GetElementRefHandleInfo(elementId);
}

}  // namespace LightQz
