#include "elements/tracks/effects/AttachBoneElementTrack.h"

#include <algorithm>
#include <utility>

#include "objects/display/DisplayAttachInfo.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/display/attach/AttachFeature.h"

namespace LightQz {

AttachBoneElementTrack::AttachBoneElementTrack(const TrackContext& context)
    : ResourceTrack(context), m_data(context.As<BIND_OBJECT_ELEMENTDATA>()) {
    m_bShowsEffect = true;
}

bool AttachBoneElementTrack::TryEffectLocation() {
    DisplayObjectQz* display = Ready(m_bound);
    if (m_data._sResName.empty() || display == nullptr) {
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
    request->bTemporary = true;
    const bool isNew = display->AttachByInfo(request);
    if (!isNew && !IsAttached(false)) {
        m_attachedResID = 0;  // A script has attached it, so the track must not detach it.
        return true;
    }
    s_attached.push_back(this);
    if (!isNew || !m_bVisible) {
        OnVisibleChange();
    }
    return true;
}

bool AttachBoneElementTrack::IsAttached(bool mustBeVisible) const {
    return std::ranges::any_of(s_attached, [=, this](const AttachBoneElementTrack* track) {
        return track->m_attachedResID == m_attachedResID && track->m_data._object1Bone == m_data._object1Bone &&
               track->m_bound == m_bound.Get() && (track->m_bVisible || !mustBeVisible);
    });
}

void AttachBoneElementTrack::OnVisibleChange() {
    if (DisplayObjectQz* display = m_attachedResID != 0 ? m_bound.Get() : nullptr) {
        display->SetAttachVisible_Engine(m_data._object1Bone, m_attachedResID, IsAttached(true));
    }
}

void AttachBoneElementTrack::OnDestroy(bool toTargetState) {
    std::erase(s_attached, this);
    if (IsAttached(false)) {
        OnVisibleChange();
    } else if (const DisplayObjectQz* display = m_attachedResID != 0 ? m_bound.Get() : nullptr) {
        display->GetAttachFeature()->DetachTemporary(m_data._object1Bone, m_attachedResID);
    }
    m_attachedResID = 0;
    ResourceTrack::OnDestroy(toTargetState);
}

}  // namespace LightQz
