#include "cutscenes/keys/DisplayKeyCallBacks.h"

#include "cutscenes/CutSceneDisplays.h"
#include "objects/display/DisplayObjectQz.h"

namespace LightQz {

void AnimKeyCallBack::KeyEnter(const CutSceneKeyBase& key) {
    _CurAnimKey = &static_cast<const CutSceneAnimKey&>(key);
    DisplayObjectQz* display = DisplayObj();
    if (_CurAnimKey->mAnim > 0 && _CurAnimKey->mAnim != mLastAnim && display != nullptr && display->IsInited()) {
        mLastAnim = _CurAnimKey->mAnim;
        display->PlayAnim(mLastAnim, _CurAnimKey->mCrossTime, true);
    }
    if (bCheckHouse) {
        mMount.CheckHouse(*_CurAnimKey, mItem.WorldType());
    }
}

void AnimKeyCallBack::OnItemResLoaded(const CutSceneKeyBase* currentKey) {
    if (currentKey != nullptr) {
        KeyEnter(*currentKey);
    }
    bCheckHouse = true;
}

void AnimKeyCallBack::Interpolate(float time, float /*coe*/) {
    if (!mMount.IsRiding()) {
        return;
    }
    mMount.Follow(Target().GetNode());
    if (_CurAnimKey->mPlayLength != 0 && time >= _CurAnimKey->KeyTime() + _CurAnimKey->mPlayLength) {
        if (DisplayObjectQz* display = DisplayObj()) {
            display->StopPlayAnim();
        }
        if (mMount.HouseDisplay() != nullptr) {
            mMount.UnRide();
        }
    }
}

void EquipKeyCallBack::KeyEnter(const CutSceneKeyBase& key) {
    if (DisplayObjectQz* display = DisplayObj()) {
        for (const CutSceneEquipKeyData& entry : static_cast<const CutSceneEquipKey&>(key).mEquipKeyDatas) {
            Apply(entry, *display);
        }
    }
}

void EquipKeyCallBack::Apply(const CutSceneEquipKeyData& entry, DisplayObjectQz& display) const {
    using enum eCutSceneEquipType;
    const eBoneName bone = entry.mBoneName;
    const bool hasID = entry.mID != 0;
    if (entry.mType == eAttachDisplay || (entry.mType == eAttachRes && hasID)) {
        CutSceneDisplays::Attach(display, bone, entry.mID, entry.mType == eAttachDisplay, mItem.WorldType());
    } else if (entry.mType == eDetachRes && hasID) {
        display.DetachObject(bone, entry.mName, false);
    } else if (entry.mType == eDetachDisplay && hasID) {
        display.DetachObject_Engine(bone, entry.mID, true);
    } else if (entry.mType == eChangePart && entry.mName.empty()) {
        display.RemoveEquipment(bone);
    } else if (entry.mType == eChangePart) {
        display.ChangeEquipment_Engine(entry.mID, bone, false);
    }
}

}  // namespace LightQz
