/*
 * Creates an element combine when the item starts and deletes it when the item is destroyed. Start
 * fills a pooled request, and Locate supplies the source and the target. The handle and serial
 * that Start keeps let Destroy tell whether that combine still exists.
 */
#include "cutscenes/items/ElementItem.h"

#include <utility>

#include "cutscenes/data/CutSceneItemData.h"
#include "cutscenes/data/CutSceneRoleManager.h"
#include "elements/ElementCombineLocation.h"
#include "elements/ElementCombineSingleton.h"
#include "runtime/scene/Node.h"

namespace LightQz {

void ElementItem::Start(float time) {
    CutSceneItem::Start(time);
    constexpr float kLongestLife = 1000;
    const auto& data = static_cast<const ElementCutSceneData&>(ItemData());
    Pooled<ElementCombineLocation> request = Take<ElementCombineLocation>();
    request->_uElementCombineID = data.mElementCombineID;
    request->_fOutterLifeTime = kLongestLife;
    request->_fReduceBlankTime = 0;
    request->_WorldType = WorldType();
    request->_ImportElementCombine = true;  // The limits are for the fights of the game.
    // If the source is not found, the target is not looked up. Without both sides no combine is
    // created, and mSerial stays 0.
    if (Locate(data.SrcRoleID(), data.mSrcPos, request->_uHandleSrc, request->_vSrcPos, request->_fYSrcPosRotate) &&
        Locate(data.DestRoleID(), data.mDestPos, request->_uHandleDest, request->_vDestPos,
               request->_fYDestPosRotate)) {
        mHandle = ElementCombineSingleton::Inst->_CreateElementCombine(std::move(request), true);
        mSerial = ElementCombineSingleton::Inst->GetSerial(mHandle);
    }
}

bool ElementItem::Locate(int32_t roleID, runtime::Vec3 fixedPosition, uint32_t& handle, runtime::Vec3& position,
                         float& yRotation) const {
    // A fixed point leaves handle and yRotation as they were in the request.
    if (roleID == 0) {
        position = fixedPosition;
        return true;
    }
    const CutSceneRoleInfo* role = RoleManager().GerRoleInfo(roleID);
    if (role == nullptr || role->sceneNode() == nullptr) {
        return false;
    }
    const runtime::Transform& transform = role->sceneNode()->Transform();
    handle = role->RoleHandle();
    position = transform.Position();
    // A role with handle 0, such as one with just a placeholder node, gets a rotation of 0 instead
    // of its node's.
    yRotation = handle != 0 ? transform.LocalEuler().y : 0;
    return true;
}

void ElementItem::Destroy() {
    CutSceneItem::Destroy();
    // Clearing the serial makes a second call do nothing. If the kept serial is 7 and the handle
    // now reports 9, the handle belongs to another combine, which must not be deleted.
    const uint64_t serial = std::exchange(mSerial, 0);
    if (serial != 0 && ElementCombineSingleton::Inst->GetSerial(mHandle) == serial) {
        ElementCombineSingleton::Inst->_DeleteElementCombine(mHandle, true);
    }
}

}  // namespace LightQz
