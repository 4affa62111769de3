/*
 * Creates the engine object of one attachment, prepares its node once it is loaded, and deletes it
 * with the record. `CreateAttach` starts the load, `_OnModelLoaded` receives the node, and the
 * first `SetParent` with a parent afterwards calls the request's callbacks. Settings may arrive at
 * any point: the setters for offsets, visible flags and shield store their value, and it is
 * applied when the object or node exists.
 */
#include "objects/display/attach/AttachInfo.h"

#include <utility>

#include "components/option/SceneNodeOption2D.h"
#include "kernel/config/GlobalConfig.h"
#include "objects/animevent/LQzAnimationEvent.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sprites/AnimationObject2D.h"

namespace LightQz {
namespace {

// Makes sure that the node has the option component of the game's kind. In a 2D game a plain
// `SceneNodeOption` is replaced; `GetExact` matches that type alone and not a class derived from
// it. In a 3D game an existing option is reused, and only a new one has to collect the node's
// components first.
SceneNodeOption& PrepareAttachedOption(runtime::Node& node) {
    if (GlobalConfig::Is2DGame()) {
        if (node.Get<SceneNodeOption2D>() == nullptr) {
            runtime::Destroy(node.GetExact<SceneNodeOption>());
            node.Add<SceneNodeOption2D>();
        }
        return *node.Get<SceneNodeOption2D>();
    }
    auto* option = node.Get<SceneNodeOption>();
    if (option == nullptr) {
        option = node.Add<SceneNodeOption>();
        option->CatchComponent(node, true);
        option->Optimize();
    }
    option->SetCloseShadow();
    return *option;
}

}  // namespace

// The offsets come in the order position, scale, rotation. The single `fScaleDelta` is spread over
// the three axes: 0.2 becomes {0.2, 0.2, 0.2}.
AttachInfo::AttachInfo(const DisplayAttachInfo& request, float size, const DISPLAYCONFIG::Offsets& offsets) {
    m_uResId = request.uResID;
    m_strResName = request.strResName;
    m_eObject = request.eObject;
    m_nROV = request.uRov;
    m_iSortingOrder = request.iSortingOrder;
    m_bNeedFlash = request.bNeedFlash;
    m_bone = request.ebone;
    m_bIsSkeleton = BoneName::IsSkeleton(request.ebone);
    m_fSize = size;
    m_fDeltaScale = {request.fScaleDelta, request.fScaleDelta, request.fScaleDelta};
    m_posOffset = offsets[0];
    m_scaleOffset = offsets[1];
    m_rotationOffset = offsets[2];
    m_bUseAbsSize = request.bFollowAbsoluteSize;
    m_bNeedRotation = request.bNeedRotation;
    m_bShow = request.bDefaultShow;
    m_fPlaySpeed = request.fPlaySpeed;
    m_bAutoPlay = request.bAutoPlay;
    m_bSyncAnimation = request.bSyncAnimation;
    m_bTemporary = request.bTemporary;
    m_onCreated = request.onCreated;
    m_ongobj = request.onGobjCreated;
    m_ongobjData = request.gobjCreatedData;
}

void AttachInfo::Destroy() {
    LeakTracker::Destroy();
    m_obj = nullptr;
    m_aobj = nullptr;
    m_sobj = nullptr;
    m_ent = nullptr;
    m_parent = nullptr;
    // The handle is set to 0 before the deletion, so a nested call cannot delete the object twice.
    // The notification is removed first, because it is bound to this record.
    m_state = eAttachState::eEnded;
    // The object is looked up again, because it may have deleted itself and may belong to another user by now.
    const uint32_t handle = std::exchange(m_uObjectHandle, 0);
    if (ObjectWrapper* object = handle != 0 ? ObjectSingleton::Inst->_GetObject(handle, false) : nullptr) {
        object->RemoveNotify();
        ObjectSingleton::Inst->_DeleteObject(handle, false, true);
    }
    runtime::Destroy(this);
}

void AttachInfo::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    LeakTracker::CloneTo(other, bShallowCopy);
    if (auto* copy = dynamic_cast<AttachInfo*>(other)) {
        // Assigning through the base class copies the attachment's fields, with the object handle
        // and references, but leaves `m_color` and the other base classes alone.
        static_cast<AttachFields&>(*copy) = *this;
    }
}

void AttachInfo::CreateAttach() {
    Pooled<ObjectBaseInfo> info =
        m_uResId != 0 ? ObjectSingleton::_CreateBaseInfoByResID(m_uResId, eWorldType::eTrueWorld, false, {}, 0, 1)
                      : nullptr;
    // Without a resource or its base info no object is made, and `HasFailed` then returns true.
    if (info == nullptr) {
        return;
    }
    info->m_nAnimTree = m_treeId;
    info->m_eCulllayer = m_cullLayer;
    info->m_vPos = {};
    info->m_bUseAnimTree = true;
    info->m_bShield = m_bNeedShield;
    info->m_uROV = m_nROV;
    if (m_eObject != eObjectType::eMaxObjectTypeNums) {
        info->m_eObjectType = m_eObject;
    }
    if (CreateObject(std::move(info))) {
        m_obj->SetUpdateScale(m_fPlaySpeed);
        UpdateAttachVisible();
    }
}

// A node counts more than a failed load, so an object that arrives late is still placed.
bool AttachInfo::HasFailed() const {
    return !m_ent && (!m_obj || m_obj->HasLoadFailed());
}

bool AttachInfo::CreateObject(Pooled<ObjectBaseInfo> info) {
    ObjectSingleton& registry = *ObjectSingleton::Inst;
    info->m_nSortingOrder = m_iSortingOrder;
    m_uObjectHandle = registry._CreateBaseObject(runtime::Bind<&AttachInfo::_OnModelLoaded>(this), std::move(info));
    // The three references point to the same object; a cast to a kind that it does not have gives
    // null. The result depends on `m_obj` alone.
    m_obj = registry.GetDynamicObject<DynamicObject>(m_uObjectHandle);
    m_aobj = dynamic_cast<AnimationObject*>(m_obj.Get());
    m_sobj = dynamic_cast<AnimationObject2D*>(m_obj.Get());
    if (m_sobj) {
        m_sobj->SetNeedRotation(m_bNeedRotation);
    }
    return m_obj.Get() != nullptr;
}

void AttachInfo::_OnModelLoaded(EngineObject& object, uint32_t /*userValue*/, const runtime::Value& /*userObject*/) {
    // A repeated notification must not read the source position again, because it would then
    // include the offset. With a source of 1 and an offset of 2 the node is at 3; reading that as
    // the source would move it to 5.
    if (m_ent) {
        return;
    }
    m_obj = dynamic_cast<DynamicObject*>(&object);
    m_ent = m_obj ? m_obj->GetObject() : nullptr;
    if (!m_ent) {
        return;
    }
    PrepareAttachedOption(*m_ent).SetSortingOrder(m_iSortingOrder);
    // The node stays inactive here, and nothing in this class activates it.
    m_ent->SetActive(false);
    m_srcPosition = m_ent->Transform().LocalPosition();
    SetPositionOffset(m_posOffset);
    SetScaleOffset(m_scaleOffset);
    SetRotationOffset(m_rotationOffset);
    UpdateAttachVisible();
    m_bJustLoaded = true;
}

// The parent is remembered even before there is a node. Local values are kept on the change, so
// the offsets stay valid below the new parent. A null parent does not use up `m_bJustLoaded`.
void AttachInfo::SetParent(runtime::Node* parent, float absoluteScale) {
    m_parent = parent;
    if (!m_ent) {
        return;
    }
    m_ent->SetParent(parent, runtime::Keep::Local);
    if (!m_bJustLoaded || parent == nullptr) {
        return;
    }
    // Cleared before the callbacks, so one that calls `SetParent` again does not run them twice.
    // Each callback is called through a local copy, which outlives the record's own member.
    m_bJustLoaded = false;
    // Either callback may destroy the record, which then has no node.
    if (const OnObjectCreated callback = m_onCreated) {
        callback(m_uObjectHandle);
    }
    if (const OnSceneNodeCreated callback = m_ongobj; callback && m_ent) {
        callback(m_ent.Get(), m_ongobjData);
    }
    UpdateAbsScale({absoluteScale, absoluteScale, absoluteScale});
}

void AttachInfo::UpdateAbsScale(runtime::Vec3 scale) {
    m_vAbsScale = scale;
    if (m_bUseAbsSize && m_ent) {
        // The current local scale is multiplied, not replaced: 0.5 with a factor of 2 becomes 1.
        // `SetParent` therefore applies it once per load.
        const runtime::Vec3 local = m_ent->Transform().LocalScale();
        m_ent->Transform().SetLocalScale({local.x * scale.x, local.y * scale.y, local.z * scale.z});
    }
}

void AttachInfo::SetWorldType(eWorldType world) {
    if (m_obj) {
        m_obj->SetWorldType(world);
    }
}

bool AttachInfo::HasOption() const {
    return m_obj && m_obj->m_voz;
}

// `flag` is one of the three visible flags. It is written before the update reads it, and an
// unchanged value costs no update.
void AttachInfo::ChangeVisible(bool& flag, bool value) {
    if (std::exchange(flag, value) != value) {
        UpdateAttachVisible();
    }
}

// Without an instantiated object the flags are only kept; `_OnModelLoaded` calls this again.
void AttachInfo::UpdateAttachVisible() {
    if (HasOption()) {
        m_obj->SetVisible(IsVisible());
    }
}

// Ignores the owner and laid-aside flags, but does overwrite the scripts' request.
void AttachInfo::SetAttachVisible_Force(bool visible) {
    m_visible = visible;
    if (HasOption()) {
        m_obj->m_voz->Setvisible(visible);
    } else if (m_ent) {
        SceneNodeHelper::SetVisible(*m_ent, visible);
    }
}

void AttachInfo::SetAttachShow(bool show) {
    if (HasOption()) {
        m_obj->SetNeedShow(show);
    }
}

void AttachInfo::SetAttachShield(bool shield) {
    m_bNeedShield = shield;
    // An object that is still loading stores the flag, so it does not appear with the shield of its creation.
    if (m_obj) {
        m_obj->SetShield(shield);
    }
}

void AttachInfo::SetAnimationTree() {
    if (m_aobj && m_treeId != 0 && m_aobj->AnimEvent() != nullptr) {
        m_aobj->AnimEvent()->SetAnimationTree(m_treeId);
    }
}

// Measured from the position at load, so calls do not add up: with a source of 1, the offsets 2
// and then 5 give 3 and then 6.
void AttachInfo::SetPositionOffset(runtime::Vec3 offset) {
    m_posOffset = offset;
    if (m_ent) {
        m_ent->Transform().SetLocalPosition(m_srcPosition + offset);
    }
}

void AttachInfo::SetScaleOffset(runtime::Vec3 scale) {
    m_scaleOffset = scale;
    if (m_ent) {
        m_ent->Transform().SetLocalScale(scale);
    }
}

void AttachInfo::SetRotationOffset(runtime::Vec3 euler) {
    m_rotationOffset = euler;
    if (m_ent) {
        m_ent->Transform().SetLocalEuler(euler);
    }
}

void AttachScaleOffsetInfo::UpdateAbsSize(runtime::Vec3 size) {
    if (!m_ent) {
        return;
    }
    // Scales the node so that it covers the extent plus the margin. An extent of 2 with margin
    // 0.5, scale 1 and `m_fSize` 1 gives 2.5 * 0.5 = 1.25. An extent of 0 gives 0 and avoids the
    // division.
    const auto axis = [this](float extent, float margin, float scale) {
        return extent != 0 ? (extent + margin) * (scale / extent) * m_fSize : 0;
    };
    m_ent->Transform().SetLocalScale({axis(size.x, m_fDeltaScale.x, m_vAbsScale.x),
                                      axis(size.y, m_fDeltaScale.y, m_vAbsScale.y),
                                      axis(size.z, m_fDeltaScale.z, m_vAbsScale.z)});
}

}  // namespace LightQz
