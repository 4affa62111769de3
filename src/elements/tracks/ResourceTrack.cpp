#include "elements/tracks/ResourceTrack.h"

#include "elements/records/BindRecords.h"
#include "elements/tracks/FrameKeyLerpManager.h"
#include "kernel/core/LDebug.h"
#include "objects/display/DisplayAttachInfo.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"

namespace LightQz {

ResourceTrack::ResourceTrack(const TrackContext& context)
    : ElementTrack(context), m_resData(context.As<RESOURCE_ELEMENTDATA>()) {
    m_bNothingToPlay = m_resData._uResID == 0;
}

void ResourceTrack::OnVisibleChange() {
    if (m_Obj) {
        m_Obj->SetActive(m_bVisible);
    }
}

void ResourceTrack::OnDestroy(bool toTargetState) {
    ElementTrack::OnDestroy(toTargetState);
    m_Obj.Delete();
}

DynamicObject* ResourceTrack::BoundBody() const {
    const DisplayObjectQz* display = m_bound.Get();
    return display != nullptr ? display->_GetInnerObject() : nullptr;
}

bool ResourceTrack::GetObjPostion(const DisplayRef& object, bool bBindSource, runtime::Vec3& position,
                                  eBoneName bone) const {
    if (!object.WasSet()) {
        position = SidePosition(bBindSource);
        return true;
    }
    const DisplayObjectQz* display = Ready(object);
    if (display == nullptr) {
        return false;
    }
    if (!display->_GetInnerObject()->GetModelWorldBonePos(bone, true, position)) {
        LDebug::Error("can not find DisplayObject Bone Postion",
                      std::string(BoneName::GetBoneName(bone)) + ElementId());
    }
    return true;
}

Pooled<ObjectBaseInfo> ResourceTrack::NewEffectInfo(int32_t resID, runtime::Vec3 position, float facing) const {
    return ObjectSingleton::_CreateCommonBaseInfo(resID, m_location._WorldType, true, position, facing);
}

bool ResourceTrack::TryCreatEffect(runtime::Vec3 position, runtime::Vec3& offset, float facing,
                                   FrameKeyLerpManager* keys) {
    Pooled<ObjectBaseInfo> info = NewEffectInfo(GetResID(), position, facing);
    if (info != nullptr && m_location._sortingOrder != ElementPlayOptions::kNoSortingOrder) {
        info->m_nSortingOrder = m_location._sortingOrder;
    }
    return TryCreatObject(std::move(info), offset, keys);
}

bool ResourceTrack::TryCreatObject(Pooled<ObjectBaseInfo> info, runtime::Vec3& offset, FrameKeyLerpManager* keys) {
    if (info == nullptr) {
        return false;
    }
    SetLocationScale(info->m_vScale);
    runtime::Vec3 keyScale{1, 1, 1};
    if (const DynamicObject* body = UsesInnerScale() ? BoundBody() : nullptr) {
        keyScale = info->m_vScale = runtime::Scale(info->m_vScale, body->GetScale());
        offset = RotateToWorld(runtime::Scale(offset, body->GetScale()), GetSourceRot());
    }
    const runtime::Vec3 position = info->m_vPos += offset;
    if (!CreateFrom(std::move(info))) {
        return false;
    }
    if (keys != nullptr) {
        keys->InitLerp(*m_Obj.Get(), m_vKeys, position, keyScale);
    }
    return true;
}

bool ResourceTrack::CreateFrom(Pooled<ObjectBaseInfo> info) {
    info->m_uROV = m_location._uROVMask;
    if (!m_Obj.Create(std::move(info), runtime::Bind<&ResourceTrack::OnEngineObjectCreated>(this),
                      GetEffectUpdateScaleFactor())) {
        return false;
    }
    m_Obj->SetActive(m_bVisible);
    return true;
}

void ResourceTrack::OnEngineObjectCreated(EngineObject& /*object*/, uint32_t /*userValue*/,
                                          const runtime::Value& /*userObject*/) {
    if (m_Obj.IsReady()) {  // An object that is ready inside its creation is not yet stored; its creator handles it.
        OnObjectCreated();
    }
}

DisplayAttachInfo* ResourceTrack::NewAttachInfo(const BIND_OBJECT_ELEMENTDATA& record, int32_t resID) const {
    DisplayAttachInfo* request = DisplayAttachInfo::NewEmpty_Engine(record._object1Bone, resID, false, 0);
    request->fScale = (1 + m_location._fAddScale) * m_location._fMultiScale;
    request->vpos = UsesInnerScale() ? record._pos * request->fScale : record._pos;
    request->bUseDisplaySize = record._bAutoDisplayScale;
    request->fPlaySpeed = GetEffectUpdateScaleFactor();
    return request;
}

}  // namespace LightQz
