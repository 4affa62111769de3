#include "cutscenes/items/DynBindOriginInfo.h"

#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/SceneNodeHelper.h"
#include "runtime/scene/Node.h"

namespace LightQz {

void DynBindOriginInfo::RecordOriginInfo(DisplayObjectQz* display, eWorldType world) {
    if (display == nullptr) {
        LDebug::Error("DynBindOriginInfo.RecordOriginInfo display = null.");
        return;
    }
    display->GetPosValue(mPos);
    mRotation = display->GetVecRotation();
    mbHavePhysicsFeature = display->GetFeature(eFeatureType::eFT_Physics) != nullptr;
    mnAnimTreeID = display->GetAnimationTreeID();
    mbVisible = display->IsShowing();
    display->SetVisible(true);
    if (runtime::Node* node = display->GetNode()) {
        mNodeScale = node->Transform().LocalScale();
        mLayer = static_cast<eCullLayerDefine>(node->Layer());
        if (world == eWorldType::eCutSceneWorld) {
            SceneNodeHelper::SetActiveNodesToLayer(*node, eCullLayerDefine::eCL_CutSceneWorld);
        }
    }
}

void DynBindOriginInfo::ResetOriginInfo(DisplayObjectQz* display) const {
    if (display == nullptr) {
        LDebug::Error("DynBindOriginInfo.ResetOriginInfo display = null.");
        return;
    }
    if (mbHavePhysicsFeature) {
        display->EnablePhysicsFeature(true);
    }
    if (mnAnimTreeID > 0) {
        display->SetUseAnimationEventTree(true, mnAnimTreeID);
    }
    display->SetPosXYZ(mPos.x, mPos.y, mPos.z);
    display->SetEuler(mRotation.x, mRotation.y, mRotation.z);
    display->SetVisible(mbVisible);
    display->FastPassEvent(0, {}, {}, 0);
    if (runtime::Node* node = display->GetNode()) {
        node->Transform().SetLocalScale(mNodeScale);
        SceneNodeHelper::SetActiveNodesToLayer(*node, mLayer);
    }
}

}  // namespace LightQz
