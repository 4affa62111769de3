#include "cutscenes/keys/DisplayKeyCallBacks.h"

#include "cutscenes/CutSceneDisplays.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/equipment/EquipFeature.h"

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
    DisplayObjectQz* display = DisplayObj();
    if (display == nullptr || display->GetAttachFeature() == nullptr) {
        return;
    }
    for (const CutSceneEquipKeyData& entry : static_cast<const CutSceneEquipKey&>(key).mEquipKeyDatas) {
        Apply(entry, *display);
    }
}

void EquipKeyCallBack::Apply(const CutSceneEquipKeyData& entry, DisplayObjectQz& display) {
    using enum eCutSceneEquipType;
    const eBoneName bone = entry.mBoneName;
    const bool hasID = entry.mID != 0;
    if (entry.mType == eAttachRes && hasID) {
        Attach(display, bone, entry.mID);
    } else if (entry.mType == eDetachRes && hasID) {
        LayAside(display, bone, DisplayObjectQz::GetFeatureIDByName(entry.mName));
    } else if (entry.mType == eAttachDisplay && hasID) {
        Change(display, {.isSuit = false, .slot = bone}, entry.mID);
    } else if (entry.mType == eDetachDisplay && hasID) {
        Change(display, {.isSuit = false, .slot = bone}, 0);
    } else if (entry.mType == eChangePart) {
        Change(display, {.isSuit = true, .slot = bone}, entry.mName.empty() ? 0 : entry.mID);
    }
}

void EquipKeyCallBack::Attach(DisplayObjectQz& display, eBoneName bone, int32_t resID) {
    if (display.GetAttachFeature()->SetLaidAside(bone, resID, false)) {
        return;
    }
    if (CutSceneDisplays::Attach(display, bone, resID, false, mItem.WorldType())) {
        mAttached.emplace_back(bone, resID);
    }
}

void EquipKeyCallBack::LayAside(DisplayObjectQz& display, eBoneName bone, int32_t resID) {
    if (display.GetAttachFeature()->SetLaidAside(bone, resID, true)) {
        mLaidAside.emplace_back(bone, resID);
    }
}

void EquipKeyCallBack::Change(DisplayObjectQz& display, Place place, int32_t id) {
    const int32_t previousID = place.WornID(display);
    const uint32_t lastRequest = place.LastRequest(display);
    place.Fill(display, id, mItem.WorldType());
    const auto known = mChanges.find(place);
    const bool isOwn = known != mChanges.end() && known->second.request == lastRequest;
    mChanges[place] = {isOwn ? known->second.previousID : previousID, place.LastRequest(display)};
}

void EquipKeyCallBack::Undo() {
    DisplayObjectQz* display = DisplayObj();
    if (display == nullptr || display->GetAttachFeature() == nullptr) {
        return;
    }
    for (const auto& [bone, resID] : std::exchange(mLaidAside, {})) {
        display->GetAttachFeature()->SetLaidAside(bone, resID, false);
    }
    for (const auto& [bone, resID] : std::exchange(mAttached, {})) {
        display->GetAttachFeature()->DetachTemporary(bone, resID);
    }
    for (const auto& [place, change] : std::exchange(mChanges, {})) {
        if (place.LastRequest(*display) == change.request && place.WornID(*display) != change.previousID) {
            if (!place.isSuit) {
                place.Fill(*display, 0, display->worldType());
            }
            place.Fill(*display, change.previousID, display->worldType());
        }
    }
}

int32_t EquipKeyCallBack::Place::WornID(const DisplayObjectQz& display) const {
    if (isSuit) {
        const EquipFeature* equipment = display.GetEquipFeature();
        return equipment != nullptr ? equipment->GetSuitID(slot) : 0;
    }
    const DisplayObjectInfo* info = display.GetAttachFeature()->FindDisplayInfo(slot);
    return info != nullptr ? info->_displayID : 0;
}

uint32_t EquipKeyCallBack::Place::LastRequest(const DisplayObjectQz& display) const {
    if (isSuit) {
        const EquipFeature* equipment = display.GetEquipFeature();
        return equipment != nullptr ? equipment->LastRequest(slot) : 0;
    }
    return display.GetAttachFeature()->LastDisplayRequest(slot);
}

void EquipKeyCallBack::Place::Fill(DisplayObjectQz& display, int32_t id, eWorldType world) const {
    if (isSuit && id != 0) {
        display.ChangeEquipment_Engine(id, slot, false);
    } else if (isSuit) {
        display.RemoveEquipment(slot);
    } else if (id != 0) {
        CutSceneDisplays::Attach(display, slot, id, true, world);
    } else {
        display.DetachObject_Engine(slot, 0, true);
    }
}

}  // namespace LightQz
