/*
 * Saves the state of a display object before a cut uses it and restores it afterwards.
 * RecordOriginInfo has to run before ResetOriginInfo, which would otherwise work from the default
 * values of the fields. The saved position is not written back; it serves to detect whether the
 * display has moved.
 */
#include "cutscenes/items/DynBindOriginInfo.h"

#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/display/features/PhysicsFeature.h"
#include "objects/engine/AnimationObject.h"
#include "objects/engine/SceneNodeHelper.h"
#include "runtime/scene/Node.h"

namespace LightQz {

void DynBindOriginInfo::RecordOriginInfo(DisplayObjectQz* display, eWorldType world) {
    if (display == nullptr) {
        LDebug::Error("DynBindOriginInfo.RecordOriginInfo display = null.");
        return;
    }
    display->GetPosValue(mPos);
    mbHavePhysicsFeature = display->GetPhysicsFeature() != nullptr;
    mnAnimTreeID = display->GetAnimationTreeID();
    // This has to be read before SetworldType below, or the cut-scene world would be saved as the
    // original one.
    mWorld = display->worldType();
    display->SetVisible(true);
    if (const runtime::Node* node = display->GetNode()) {
        mLayer = static_cast<eCullLayerDefine>(node->Layer());
    }
    if (world == eWorldType::eCutSceneWorld) {
        display->SetworldType(world);
    }
}

void DynBindOriginInfo::ResetOriginInfo(DisplayObjectQz* display) const {
    if (display == nullptr) {
        LDebug::Error("DynBindOriginInfo.ResetOriginInfo display = null.");
        return;
    }
    // A display that is no longer in the cut-scene world keeps its current world and layer.
    if (display->worldType() == eWorldType::eCutSceneWorld) {
        display->SetworldType(mWorld);
        if (runtime::Node* node = display->GetNode()) {
            SceneNodeHelper::SetSceneNodeToLayer(*node, mLayer);
        }
    }
    if (mbHavePhysicsFeature) {
        display->EnablePhysicsFeature(true);
        // If the game has moved the display on the map, nothing has put it on the ground there.
        runtime::Vec3 position;
        display->GetPosValue(position);
        // Height is left out of the comparison: from (10, 3, 20), a move to (10, 5, 20) passes
        // false and a move to (12, 3, 20) passes true.
        display->GetPhysicsFeature()->SetPosDirty(position.x != mPos.x || position.z != mPos.z);
    }
    display->_GetInnerObject()->ApplyPlacement();
    // The old tree comes back only if the display has none now, so a tree that it got in the
    // meantime stays.
    if (mnAnimTreeID > 0 && display->GetAnimationTreeID() == 0) {
        display->SetUseAnimationEventTree(true, mnAnimTreeID);
    }
    display->FastPassEvent(0, {}, {}, {});
    const AnimationObject* body = display->GetAnimationObject();
    if (body != nullptr && display->GetAnimationTreeID() == 0) {  // Without a tree, the event changes no animation.
        display->PlayAnim(body->GetDefaultAnim(), 0, true);
    }
}

}  // namespace LightQz
