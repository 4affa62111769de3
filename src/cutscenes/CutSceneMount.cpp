/*
 * Keeps a role's mount in step with its animation keys. A key is compared with the stored mount
 * and animation, and a change of mount starts a load while a placeholder or the previous mount
 * keeps the place. When the load ends, the new body takes over the pose and starts the stored
 * animation.
 */
#include "cutscenes/CutSceneMount.h"

#include <utility>

#include "cutscenes/CutSceneDisplays.h"
#include "cutscenes/data/CutSceneKeys.h"
#include "objects/display/DisplayObjectQz.h"
#include "runtime/scene/Node.h"

namespace LightQz {

using runtime::Bind;

void CutSceneMount::CheckHouse(const CutSceneAnimKey& key, eWorldType world) {
    // Zero means "no change" unless both fields are zero. With mount 12 playing 3, the key (0, 5)
    // changes only the animation, (12, 0) does nothing, and (0, 0) dismounts.
    if (key.mHouseID == 0 && key.mHouseAnim == 0) {
        UnRide();
    } else if (key.mHouseID != 0 && key.mHouseID != _curHouseID) {
        _curHouseID = key.mHouseID;
        _curHouseAnim = key.mHouseAnim != 0 ? key.mHouseAnim : _curHouseAnim;
        ChangeHouseDisplay(world);
    } else if (IsRiding() && key.mHouseAnim != 0 && key.mHouseAnim != _curHouseAnim) {
        _curHouseAnim = key.mHouseAnim;
        ChangeHouseAnim();
    }
}

void CutSceneMount::UnRide() {
    _curHouseID = _curHouseAnim = 0;
    runtime::Destroy(mPlaceholder.Get());
    DeleteDisplay(mReplacement);
    DeleteDisplay(_HouseDisplay);
}

void CutSceneMount::Follow(const runtime::Node& rider) {
    NodePose::Of(&rider).ApplyTo(HouseSceneNode());
}

runtime::Node* CutSceneMount::HouseSceneNode() const {
    // The placeholder takes precedence because a display object may already exist while its body
    // is still loading.
    return mPlaceholder || HouseDisplay() == nullptr ? mPlaceholder.Get() : _HouseDisplay->GetNode();
}

void CutSceneMount::ChangeHouseDisplay(eWorldType world) {
    const std::string id = std::to_string(_curHouseID);
    if (HouseSceneNode() == nullptr) {
        mPlaceholder = runtime::Node::Create(mPlaceholderPrefix + id);
    }
    if (!CutSceneDisplays::HasConfig(_curHouseID)) {
        LDebug::Error("AnimKeyCallBack.Ride , 坐骑形象信息没找到 " + id);
        return;
    }
    DisplayObjectQz* display =
        CutSceneDisplays::Create(_curHouseID, world, false, Bind<&CutSceneMount::OnHouseLoaded>(this));
    if (display == nullptr) {
        LDebug::Error("AnimKeyCallBack.Ride _Role._HouseDisplay = null!  mHouseDisplayId = " + id);
        return;
    }
    display->SetUseAnimationEventTree(false, 0);
    // Only the latest request counts, so an earlier replacement that is still loading is dropped.
    DeleteDisplay(mReplacement);
    if (HouseDisplay() == nullptr) {
        DeleteDisplay(_HouseDisplay);
        _HouseDisplay = display;
    } else {
        display->SetVisible(false);
        mReplacement = display;
    }
}

void CutSceneMount::ChangeHouseAnim() {
    // Before the body is ready nothing is played; OnHouseLoaded calls this again with the stored
    // animation.
    if (DisplayObjectQz* display = HouseDisplay(); display != nullptr && display->IsInited()) {
        display->PlayAnim(_curHouseAnim, 0, true);
    }
}

void CutSceneMount::OnHouseLoaded(DisplayObjectQz& display, int32_t /*useID*/, const runtime::Value& /*userData*/) {
    // The pose must be read before the placeholder or the old mount that holds it is destroyed.
    const NodePose pose = NodePose::Of(HouseSceneNode());
    runtime::Destroy(mPlaceholder.Get());
    if (mReplacement == &display) {
        DeleteDisplay(_HouseDisplay);
        _HouseDisplay = std::exchange(mReplacement, nullptr);
        display.SetVisible(true);
    }
    pose.ApplyTo(HouseSceneNode());
    ChangeHouseAnim();
}

void CutSceneMount::DeleteDisplay(DisplayRef& display) {
    CutSceneDisplays::Delete(display, Bind<&CutSceneMount::OnHouseLoaded>(this));
}

}  // namespace LightQz
