#include "elements/tracks/effects/AttachBoneElementTrack.h"

#include "objects/display/DisplayAttachInfo.h"
#include "objects/display/DisplayObjectQz.h"

namespace LightQz {

AttachBoneElementTrack::AttachBoneElementTrack(const TrackContext& context)
    : ResourceTrack(context), m_data(context.As<BIND_OBJECT_ELEMENTDATA>()) {
    m_bShowsEffect = true;
}

bool AttachBoneElementTrack::TryEffectLocation() {
    DisplayObjectQz* display = ReadyDisplay(BoundHandle());
    if (m_bAttach || m_data._sResName.empty() || display == nullptr) {
        return false;
    }
    m_attachedResID = GetResID();
    DisplayAttachInfo* request = NewAttachInfo(m_data, m_attachedResID);
    request->bFollowAbsoluteSize = true;
    request->bIsScaleOffset = m_data._bIsScaleOffset;
    request->fScaleDelta = m_data._fScaleDelta;
    const bool hasOrder = m_location._sortingOrder != ElementPlayOptions::kNoSortingOrder;
    request->iSortingOrder = hasOrder ? m_location._sortingOrder : m_data._iSortingOrder;
    request->bNeedRotation = m_data._bNeedRotation;
    request->uRov = m_location._uROVMask;
    m_bAttach = display->AttachByInfo(request);
    if (!m_bVisible) {
        OnVisibleChange();
    }
    return true;
}

void AttachBoneElementTrack::OnVisibleChange() {
    if (DisplayObjectQz* display = Carrier()) {
        display->SetAttachVisible_Engine(m_data._object1Bone, m_attachedResID, m_bVisible);
    }
}

void AttachBoneElementTrack::OnDestroy(bool toTargetState) {
    if (DisplayObjectQz* display = Carrier()) {
        display->DetachObject_Engine(m_data._object1Bone, m_attachedResID, false);
    }
    m_bAttach = false;
    ResourceTrack::OnDestroy(toTargetState);
}

}  // namespace LightQz
