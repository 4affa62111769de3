#include "cutscenes/keys/DisplayKeyCallBacks.h"

#include "cutscenes/CutSceneDisplays.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/equipment/EquipFeature.h"

namespace LightQz {
namespace {

/// The display id of what hangs on the slot, or 0.
int32_t AttachedDisplayID(const DisplayObjectQz& display, eBoneName bone) {
    const AttachFeature* attachments = display.GetAttachFeature();
    const DisplayObjectInfo* info = attachments != nullptr ? attachments->FindDisplayInfo(bone) : nullptr;
    return info != nullptr ? info->_displayID : 0;
}

int32_t SuitID(const DisplayObjectQz& display, eBoneName part) {
    const EquipFeature* equipment = display.GetEquipFeature();
    return equipment != nullptr ? equipment->GetSuitID(part) : 0;
}

/// 0 puts the body's own part back.
void SetSuit(DisplayObjectQz& display, eBoneName part, int32_t suitID) {
    if (suitID != 0) {
        display.ChangeEquipment_Engine(suitID, part, false);
    } else {
        display.RemoveEquipment(part);
    }
}

}  // namespace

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

void EquipKeyCallBack::Apply(const CutSceneEquipKeyData& entry, DisplayObjectQz& display) {
    using enum eCutSceneEquipType;
    const eBoneName bone = entry.mBoneName;
    const bool hasID = entry.mID != 0;
    if (entry.mType == eAttachDisplay || (entry.mType == eAttachRes && hasID)) {
        Attach(display, bone, entry.mID, entry.mType == eAttachDisplay);
    } else if (entry.mType == eDetachRes && hasID) {
        Detach(display, bone, DisplayObjectQz::GetFeatureIDByName(entry.mName), false);
    } else if (entry.mType == eDetachDisplay && hasID) {
        Detach(display, bone, AttachedDisplayID(display, bone), true);
    } else if (entry.mType == eChangePart) {
        ChangePart(display, bone, entry.mName.empty() ? 0 : entry.mID);
    }
}

void EquipKeyCallBack::Attach(DisplayObjectQz& display, eBoneName bone, int32_t id, bool isDisplay) {
    if (CutSceneDisplays::Attach(display, bone, id, isDisplay, mItem.WorldType())) {
        mUndo.emplace_back([bone, id, isDisplay](DisplayObjectQz& wearer) {
            if (!isDisplay || AttachedDisplayID(wearer, bone) == id) {
                wearer.DetachObject_Engine(bone, id, isDisplay);
            }
        });
    }
}

void EquipKeyCallBack::Detach(DisplayObjectQz& display, eBoneName bone, int32_t id, bool isDisplay) {
    if (display.DetachObject_Engine(bone, id, isDisplay)) {
        mUndo.emplace_back([bone, id, isDisplay](DisplayObjectQz& wearer) {
            CutSceneDisplays::Attach(wearer, bone, id, isDisplay, wearer.worldType());
        });
    }
}

void EquipKeyCallBack::ChangePart(DisplayObjectQz& display, eBoneName part, int32_t suitID) {
    const int32_t previous = SuitID(display, part);
    SetSuit(display, part, suitID);
    mUndo.emplace_back([part, previous, changed = SuitID(display, part)](DisplayObjectQz& wearer) {
        if (SuitID(wearer, part) == changed) {
            SetSuit(wearer, part, previous);
        }
    });
}

void EquipKeyCallBack::Undo() {
    DisplayObjectQz* display = DisplayObj();
    for (; display != nullptr && !mUndo.empty(); mUndo.pop_back()) {
        mUndo.back()(*display);
    }
}

}  // namespace LightQz
